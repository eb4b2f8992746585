#!/usr/bin/env bash
# Shows what has changed on the screens since a commit; default: HEAD. It plays the scripts in tests/plays/ as they were
# then and as they are now, and puts the screenshots that differ on sheets in build/changes/: before, now, and the
# difference. The largest differences come first. Those that no eye can see are only counted.
source "$(dirname "$(readlink -f "$0")")/../setup.sh"
commit=$(git rev-parse --verify "${1:-HEAD}^{commit}")
install_packages
sheets=$PWD/build/changes
rm -rf "$sheets"
mkdir -p "$sheets"/{before,now}

play() {  # argument: folder for the screenshots
  build release pack drive
  pack_content release
  grep -l '^shot ' tests/plays/* | SDL_VIDEODRIVER=offscreen LANGUAGE=en xargs -P "$jobs" -I{} bash -c '
    out=$0/$(basename {})
    build/release/drive --size 480 320 --out "$out" {} &> "$out.log" || echo "{} has failed. See $out.log"' "$sheets/$1"
}
play now
[ -e build/before ] || git clone -q --shared . build/before
cd build/before
git checkout -q --detach "$commit"
play before

cd "$sheets"
style="<style>g { isolation: isolate } g :last-child { mix-blend-mode: difference } .bright { filter: brightness(3) }
  .noise { filter: url(#noise) }</style>"
images() { echo "<image href='before/$1'/><image href='now/$1'/>"; }

# Prints the size of an image that has noise wherever the two screenshots visibly differ, and is empty elsewhere.
difference() {
  echo "<svg xmlns='http://www.w3.org/2000/svg' width='480' height='320'>$style
    <filter id='noise' x='0' y='0' width='1' height='1' color-interpolation-filters='sRGB'>
      <feColorMatrix values='0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  30 30 30 0 -7' result='visible'/>
      <feTurbulence baseFrequency='0.9'/><feComposite in2='visible' operator='in'/>
    </filter><g class='noise'>$(images "$1")</g></svg>" > difference.svg
  rsvg-convert difference.svg | wc -c
}
invisible=$(difference none)  # an image without noise
mapfile -t different < <(LC_ALL=C diff -qrN -x '*.log' before now | sed 's/.* now\/\(.*\) differ$/\1/')
mapfile -t changed < <(for name in "${different[@]}"; do echo "$(difference "$name") $name"; done |
  sort -rn | awk -v invisible="$invisible" '$1 > invisible { print $2 }')
for ((i = 0; i < ${#changed[@]}; i += 5)); do
  names=("${changed[@]:i:5}")
  {
    echo "<svg xmlns='http://www.w3.org/2000/svg' width='1440' height='$((${#names[@]} * 340))'>$style
      <rect width='100%' height='100%' fill='white'/>"
    for row in "${!names[@]}"; do
      name=${names[row]}
      echo "<svg y='$((row * 340))'><text x='4' y='15'>$name</text><image y='20' href='before/$name'/>
        <image x='480' y='20' href='now/$name'/><svg x='960' y='20'><g class='bright'>$(images "$name")</g></svg></svg>"
    done
    echo "</svg>"
  } > sheet.svg
  rsvg-convert sheet.svg -o "$(printf "sheet-%02d.png" $((i / 5 + 1)))"
done
echo "${#changed[@]} screenshots have changed. The sheets are in build/changes/." \
  "$((${#different[@]} - ${#changed[@]})) others differ, but no eye can see it."
