# Functions that ./run, ./test and ./deb share. They install missing packages, build the programs and pack the content.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"
case "${1:-}" in -h | --help) sed -n 's/^    \(\.\/[a-z]* \)/\1/p' README.md; exit ;; esac

# Sets how many compilers or tests run in parallel: as many as fit into memory, if each needs $1 MB.
limit_jobs() {
  jobs=$(awk -v each="$1" -v most="$(nproc)" \
    '/^MemAvailable/ { n = int($2 / 1000 / each); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo)
  export CMAKE_BUILD_PARALLEL_LEVEL=$jobs CTEST_PARALLEL_LEVEL=$jobs
}
limit_jobs 700

wanted_packages() { sed '/^# only/,$d' packages.txt; }  # only ./test --all needs the rest

missing_packages() {
  comm -23 <(wanted_packages | grep -v '^#' | sort) \
    <(dpkg-query -W -f='${Package} ${db:Status-Status}\n' | sed -n 's/ installed$//p' | sort -u)
}

# Runs a command, but first waits until no other program holds one of these two locks. After booting, Debian looks for
# updates by itself, and holds these locks meanwhile. apt can wait only for the lock of dpkg.
when_apt_is_free() {
  local lock said=""
  for lock in /var/lib/apt/lists/lock /var/cache/apt/archives/lock; do
    while [ -e $lock ] && grep -q ":$(stat -c %i $lock) " /proc/locks; do
      [ -n "$said" ] || echo "Waiting for another program that installs or updates packages."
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
  echo "Installing: $missing"
  if [ "$(id -u)" -ne 0 ]; then
    root=sudo
    if ! sudo true; then
      echo "Please ask an administrator to run: apt-get install --no-install-recommends $missing"
      exit 1
    fi
  fi
  # This fails even if only a single source is invalid, so the result is ignored. The last check finds missing packages.
  when_apt_is_free $root apt-get update -q || true
  when_apt_is_free $root env DEBIAN_FRONTEND=noninteractive \
    apt-get install -y -q --no-install-recommends -o DPkg::Lock::Timeout=600 $missing
  missing=$(missing_packages | xargs)  # apt reports success even if it was interrupted
  [ -z "$missing" ] || { echo "These packages are still missing: $missing"; exit 1; }
}

# Runs a command, but first waits until no other script builds or packs in this folder. The command inherits the lock,
# and keeps the folder locked even if only this script is killed.
with_build_lock() {
  mkdir -p build
  {
    flock -n 8 || { echo "Waiting for another build in this folder."; flock 8; }
    "$@"
  } 8> build/lock
}

configure() {  # argument: preset
  # The first command fails if this folder was moved. --fresh then discards CMake's old cache.
  cmake --preset "$1" &> /dev/null || cmake --fresh --preset "$1" > /dev/null
}

build() { with_build_lock build_now "$@"; }  # arguments: preset, targets…
build_now() {
  configure "$1"
  cmake --build --preset "$1" --target "${@:2}"
}

pack_content() { with_build_lock "build/$1/pack" content package; }
