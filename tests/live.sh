#!/usr/bin/env bash
# `drive` runs each command from standard input as soon as it arrives, and goes on after a wrong one.
set -e
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
coproc { "$1" --scene fingers --out "$folder" 2>&1; }
printf '%s\n' "tap name:nothing" "shot now.png" >&"${COPROC[1]}"
timeout 60 grep -m 1 "^done: shot" <&"${COPROC[0]}"  # the input is still open
tail -c 8 "$folder/now.png" | grep -q IEND           # the screenshot is complete

# With the same --home, a run begins at the date at which the last one ended.
for run in 1 2; do
  "$1" --scene fingers --home "$folder/home" <<< "wait 1000" > /dev/null 2>&1
  dates[run]=$(< "$folder/home/date")
done
[ "${dates[2]}" -gt "${dates[1]}" ]
