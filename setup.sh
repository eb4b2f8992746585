# Shared by ./run, ./test and ./deb: installs what is missing, builds, packs the content.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"
case "${1:-}" in -h | --help) sed -n 's/^    \(\.\/[a-z]* \)/\1/p' README.md; exit ;; esac

limit() {  # as many compilers or tests at once as there is memory for, if each takes so many MB
  at_once=$(awk -v each="$1" -v most="$(nproc)" \
    '/^MemAvailable/ { n = int($2 / 1000 / each); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo)
  export CMAKE_BUILD_PARALLEL_LEVEL=$at_once CTEST_PARALLEL_LEVEL=$at_once
}
limit 700

wanted_packages() { sed '/^# only/,$d' packages.txt; }  # ./test --all wants the rest, too

missing_packages() {
  comm -23 <(wanted_packages | grep -v '^#' | sort) \
    <(dpkg-query -W -f='${Package} ${db:Status-Status}\n' | sed -n 's/ installed$//p' | sort -u)
}

# Debian looks for updates by itself after switching on. Of its locks apt waits only for dpkg's.
alone() {
  local lock said=""
  for lock in /var/lib/apt/lists/lock /var/cache/apt/archives/lock; do
    while [ -e $lock ] && grep -q ":$(stat -c %i $lock) " /proc/locks; do
      [ -n "$said" ] || echo "waiting for another program that installs or updates"
      said=yes
      sleep 1
    done
  done
  "$@"
}

install_packages() {
  local missing root=""
  missing=$(missing_packages | xargs)
  [ -n "$missing" ] || return 0
  echo "installing: $missing"
  if [ "$(id -u)" -ne 0 ]; then
    root=sudo
    if ! sudo true; then
      echo "Please ask an administrator to run: apt-get install --no-install-recommends $missing"
      exit 1
    fi
  fi
  alone $root apt-get update -q || true  # one dead source; what is still missing in the end is told
  alone $root env DEBIAN_FRONTEND=noninteractive \
    apt-get install -y -q --no-install-recommends -o DPkg::Lock::Timeout=600 $missing
  missing=$(missing_packages | xargs)  # apt reports success when it was interrupted, too
  [ -z "$missing" ] || { echo "These packages are still missing: $missing"; exit 1; }
}

# command…: while another start builds or packs in this folder, it waits. The command holds the lock, too, since it goes
# on when only its start is killed.
in_turn() {
  mkdir -p build
  {
    flock -n 8 || { echo "waiting for another build in this folder"; flock 8; }
    "$@"
  } 8> build/lock
}

configure() {  # preset, settings…
  cmake --preset "$@" &> /dev/null || cmake --fresh --preset "$@" > /dev/null  # which a folder that was moved wants
}

build() { in_turn build_now "$@"; }  # preset, targets…
build_now() {
  configure "$1"
  cmake --build --preset "$1" --target "${@:2}"
}

pack_content() { in_turn "build/$1/pack" content package; }
