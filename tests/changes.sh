#!/usr/bin/env bash
# Shows what has changed on the screens since a commit; default: HEAD. It plays tests/plays/ as they were then and as
# they are now, and puts the screenshots that differ on sheets in build/changes/: before, now, and the difference.
source "$(dirname "$(readlink -f "$0")")/../setup.sh"
commit=$(git rev-parse --verify "${1:-HEAD}^{commit}")
install_packages
sheets=$PWD/build/changes
rm -rf "$sheets"
mkdir -p "$sheets"

play() {  # argument: folder for the screenshots
  build release pack drive
  pack_content release
  ls tests/plays | SDL_VIDEODRIVER=offscreen LANGUAGE=en xargs -P "$jobs" -I{} \
    build/release/drive --size 480 320 --out "$sheets/$1/{}" tests/plays/{} &> /dev/null || true
}
play now
[ -e build/before ] || git clone -q --shared . build/before
cd build/before
git checkout -q --detach "$commit"
play before

cd "$sheets"
mapfile -t changed < <(LC_ALL=C diff -qrN before now | sed 's/.* now\/\(.*\) differ$/\1/')
for ((i = 0; i < ${#changed[@]}; i += 5)); do
  names=("${changed[@]:i:5}")
  {
    echo "<svg xmlns='http://www.w3.org/2000/svg' width='1440' height='$((${#names[@]} * 340))'>
      <style>g { isolation: isolate; filter: brightness(3) } g :last-child { mix-blend-mode: difference }</style>
      <rect width='100%' height='100%' fill='white'/>"
    for row in "${!names[@]}"; do
      before="<image href='before/${names[row]}'/>" now="<image href='now/${names[row]}'/>"
      echo "<svg y='$((row * 340))'><text x='4' y='15'>${names[row]}</text><svg y='20'>$before</svg>
        <svg x='480' y='20'>$now</svg><svg x='960' y='20'><g>$before$now</g></svg></svg>"
    done
    echo "</svg>"
  } > sheet.svg
  rsvg-convert sheet.svg -o "$(printf "sheet-%02d.png" $((i / 5 + 1)))"
done
echo "${#changed[@]} screenshots have changed. The sheets are in build/changes/."
