#!/usr/bin/env bash
# Windows, menus, message boxes and input as a user meets them: the gallery on a screen of its own.
set -eu
work=$(mktemp -d)
server=
gallery=
Stop() {
    [ -z "$gallery" ] || kill "$gallery" 2> /dev/null || true
    [ -z "$server" ] || kill "$server"
    rm -rf "$work"
}
trap Stop EXIT

Fail() {
    echo "$1; the gallery wrote:"
    cat "$work/log"
    exit 1
}

# Until the gallery has written a line, and not much longer.
Expect() {
    local i
    for i in $(seq 100); do
        grep -qxF -- "$1" "$work/log" && return
        sleep 0.05
    done
    Fail "expected '$1'"
}

Open() {
    [ -z "$gallery" ] || kill "$gallery"
    : > "$work/log"
    "$BUILD/Gallery" --page "$1" >> "$work/log" 2>&1 &
    gallery=$!
    xdotool search --sync --onlyvisible --name "^$1\$" > /dev/null
}

mkfifo "$work/number"
Xvfb -noreset -nolisten tcp -screen 0 1280x900x24 -displayfd 3 3> "$work/number" 2> /dev/null &
server=$!
read -r number < "$work/number"
export DISPLAY=:$number LC_ALL=C.UTF-8

# A menu by mouse and by keys; the bar off and on.
Open menus
xdotool mousemove 50 25 click 1
Expect "client 400 x 276"
xdotool mousemove 20 10 click 1 mousemove 60 60 click 1
Expect "chosen 2"
xdotool key F10 Right Down Down Return
Expect "chosen 11"
: > "$work/log"
xdotool key F11
Expect "client 400 x 300"
xdotool key F11
Expect "client 400 x 276"

# The desktop's scale changes.
xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER "Xft.dpi: 144"
Expect "client 600 x 413"
xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER "Xft.dpi: 96"

# No is the default answer.
Open "message boxes"
xdotool mousemove 80 57 click 1
xdotool search --sync --onlyvisible --name "^Replace\$" > /dev/null
xdotool key Return
Expect "answered 8"

# Dragging locks the pointer: it stays, and 500 pixels are reported.
Open input
setxkbmap us -variant intl
xdotool mousemove 100 100 mousedown 1
Expect "press 87, 87"
for _ in $(seq 50); do
    xdotool mousemove_relative 10 0
done
Expect "move 587, 87"
xdotool mouseup 1
Expect "release 587, 87"
xdotool getmouselocation | grep -q "^x:100 y:100 " || Fail "the pointer did not come back"

# Text by dead keys and beyond the basic plane.
xdotool key dead_acute key e
Expect "character é"
xdotool type --delay 100 "𝄞"
Expect "character 𝄞"
