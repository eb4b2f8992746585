# Shared by ./run and ./test: installs what is missing, builds, packs the content.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"
case "${1:-}" in -h | --help) sed -n 's/^    \(\.\/[a-z]* \)/\1/p' README.md; exit ;; esac

install_packages() {
  local missing=() package
  for package in $(grep -v '^#' packages.txt); do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "installing: ${missing[*]}"
  local root=""
  if [ "$(id -u)" -ne 0 ]; then
    root=sudo
    if ! command -v sudo > /dev/null; then
      echo "Please ask an administrator to run: apt-get install --no-install-recommends ${missing[*]}"
      exit 1
    fi
  fi
  $root env DEBIAN_FRONTEND=noninteractive apt-get update -q
  $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}"
}

build() {  # preset, targets…
  cmake --preset "$1" > /dev/null
  cmake --build --preset "$1" --target "${@:2}"
}

pack_content() { "build/$1/pack" content package; }
