#!/usr/bin/env bash
# A fault in a shader stops the build with a message that says where; only changed programs are checked again.
set -eu
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/Source"
cat > "$work/Programs.txt" << 'END'
vertex   TestVS  Test.glsl
fragment TestFS  Color.glsl  TestVS  (RED | GREEN) BRIGHT
END
echo 'void main() { gl_Position = vec4(0); }' > "$work/Source/Test.glsl"
printf '#include "Gx/Source/Common.glsl"\nlayout(location = 0) out vec4 color;\nvoid main() {\n    color = Get();\n}\n' > "$work/Source/Color.glsl"
printf 'vec4 Get() {\n#ifdef GREEN\n    return vec4(0, 1, 0, 1);\n#else\n    return vec4(1);\n#endif\n}\n' > "$work/Source/Common.glsl"

Build() { "$BUILD/Shaders" "$work" "$work/Items" "$work/Work" 2>&1; }
Expect() { [ "$1" = "$2" ] || { printf 'expected: %s\ngot:      %s\n' "$2" "$1"; exit 1; }; }

Expect "$(Build)" ""
Expect "$(ls "$work/Items/Gx/Shaders" | wc -l)" 3

# A type error in what one variant includes.
cp "$work/Source/Common.glsl" "$work/good"
sed -i 's/return vec4(0, 1, 0, 1)/return vec3(0, 1, 0)/' "$work/Source/Common.glsl"
Build > "$work/output" && { echo "a fault went through"; exit 1; }
grep -q "^Resources/Gx/Source/Common.glsl:3: .*return.*\[TestFS GREEN BRIGHT\]$" "$work/output" || { cat "$work/output"; exit 1; }
! grep -q 'RED' "$work/output"
mv "$work/good" "$work/Source/Common.glsl"
Expect "$(Build)" ""

# Checked again: the two fragment programs, not the vertex program.
sleep 0.02
touch "$work/mark"
sleep 0.02
sed -i 's/vec4(1)/vec4(0.5)/' "$work/Source/Common.glsl"
Build
Expect "$(find "$work/Work/checked" -newer "$work/mark" -type f | sed 's/.*[.]//' | xargs)" "frag frag"

# Two variants with one name, a missing source, a choice that isn't there.
printf 'vertex TestVS Test.glsl\nvertex TestVS Test.glsl\nvertex NobodyVS Nobody.glsl\n' > "$work/Programs.txt"
Build > "$work/output" && exit 1
grep -q '^TestVS: another variant has the same name' "$work/output"
grep -q '^NobodyVS: there is no Gx/Source/Nobody.glsl$' "$work/output"
echo 'vertex TestVS Test.glsl $nobody' > "$work/Programs.txt"
Expect "$(Build || true)" 'Resources/Gx/Programs.txt: line 1: there is no choice $nobody'
