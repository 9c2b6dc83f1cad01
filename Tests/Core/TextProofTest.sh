#!/usr/bin/env bash
# Without a single font of the system the lists hold the faces of the asset pack, and texts are drawn.
set -eu
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
echo '<?xml version="1.0"?><!DOCTYPE fontconfig SYSTEM "fonts.dtd"><fontconfig/>' > "$work/fonts.conf"
export FONTCONFIG_FILE=$work/fonts.conf

"$BUILD/TextProof" > "$work/lists"
[ "$(grep -c '  Fonts/NotoSans' "$work/lists")" = 12 ] && [ "$(wc -l < "$work/lists")" = 16 ] || { cat "$work/lists"; exit 1; }

"$BUILD/TextProof" "$work/picture.png" 'ab 12 สวัสดี'
file=$(od -An -c -N 4 "$work/picture.png")
[ "$file" = ' 211   P   N   G' ] || { echo "no picture: $file"; exit 1; }
