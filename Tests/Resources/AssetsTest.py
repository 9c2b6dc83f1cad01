#!/usr/bin/env python3
"""Compares the asset pack with its files, and with what the sources ask for.

Walks all sources of the program for names of assets ("Images/Key.png", or "Images/{0}.png" for any name) and for
phrases (GetPhrase(U"Section", U"Key")), and names each one that the pack lacks.
"""
import os
import pathlib
import re
import struct
import sys

SOURCE = pathlib.Path(os.environ["SOURCE"])
RESOURCES = pathlib.Path(os.environ["BUILD"]) / "Resources"

# Names that the program looks for and can do without.
MAY_BE_MISSING = [
    # Debian has these scripts only as one collection, which comes from the fonts of the system.
    r"Fonts/NotoSans(JP|KR|SC|TC|HK)[-.].*",
    # This edition comes without it.
    r"Models/CentrifugalPump\.obj",
    # In a library, not in the pack.
    r"Images/\{0\}/\{1\}\.img",
]

FOLDERS = "Gx|Images|Icons|ControlPane|Fonts|Models|Profiles|Textures|Texts"
LITERAL = r'(?:u8|[uUL])?"(?:[^"\\\n]|\\.)*"'
errors = []


def read_pack(path):
    data = path.read_bytes()
    size, magic = struct.unpack_from("<II", data, len(data) - 12)
    assert magic == 0x1CEDB10B
    items = {}
    position = len(data) - 12 - size
    while position < len(data) - 12:
        end = data.index(0, position)
        offset, length = struct.unpack_from("<II", data, end + 1)
        items[data[position:end].decode()] = data[offset:offset + length]
        position = end + 9
    return items


def read_phrases(text):
    """All pairs of section and key. A name that comes twice is an error: the program finds only the first."""
    phrases = set()
    section = None
    for line in text.splitlines():
        keyword, _, value = line.strip().partition(" ")
        if keyword == "Section":
            section = value
            name = (section, None)
        elif keyword == "Phrase":
            name = (section, value.split(" ", 1)[0])
        else:
            continue
        if name in phrases:
            errors.append(f"Texts/English.tvl: {name} comes twice")
        phrases.add(name)
    return phrases


def strip_comments(text):
    return re.sub(rf"({LITERAL})|//[^\n]*|/\*.*?\*/", lambda match: match[1] or " ", text, flags=re.S)


def get_literals(text):
    """The strings of a piece of code; those that stand side by side are one."""
    for run in re.findall(rf"{LITERAL}(?:\s*{LITERAL})*", text):
        yield "".join(re.findall(r'"((?:[^"\\\n]|\\.)*)"', run))


def get_arguments(text, start):
    """The arguments of the call whose opening parenthesis is just before the start."""
    arguments = [""]
    depth = 0
    for piece in re.finditer(rf"{LITERAL}|.", text[start:], flags=re.S):
        piece = piece[0]
        if piece in "([{":
            depth += 1
        elif piece in ")]}":
            if depth == 0:
                break
            depth -= 1
        if piece == "," and depth == 0:
            arguments.append("")
        else:
            arguments[-1] += piece
    return arguments


def check_assets(path, text, items):
    for name in get_literals(text):
        if not re.match(rf"({FOLDERS})/", name) or any(re.fullmatch(one, name) for one in MAY_BE_MISSING):
            continue
        # A folder alone is the beginning of a name.
        pattern = re.sub(r"\\\{\d\\\}", ".*", re.escape(name)) + (".*" if name.endswith("/") else "")
        if not any(re.fullmatch(pattern, item) for item in items):
            errors.append(f'{path}: the pack has no item "{name}"')


def check_phrases(path, text, phrases):
    for call in re.finditer(r"\bGetPhrase\(", text):
        arguments = get_arguments(text, call.end())
        if len(arguments) < 2:
            continue
        for section in get_literals(arguments[0]):
            for key in list(get_literals(arguments[1])) or [None]:
                if (section, key) not in phrases:
                    errors.append(f"{path}: Texts/English.tvl has no phrase {section} {key or ''}")


def check_options(path, text, phrases):
    """Options are called by their key, or by a second one: Option<Switch> name{*this, U"Key", ...}."""
    for option in re.finditer(rf"\bOption<\w+> \w+\{{\s*\*this, (?:\{{{LITERAL}, )?({LITERAL})", text):
        for key in get_literals(option[1]):
            if ("OptionsWindow", key) not in phrases:
                errors.append(f"{path}: Texts/English.tvl has no phrase OptionsWindow {key}")


def check_actions(path, text, phrases):
    """The table of commands: Action name{*this, number, U"Section", U"Key", ...}."""
    for action in re.finditer(rf"\bAction \w+\{{\s*\*this,\s*0x\w+,\s*({LITERAL}),\s*({LITERAL})", text):
        section, key = get_literals(f"{action[1]}, {action[2]}")
        if (section, key) not in phrases:
            errors.append(f"{path}: Texts/English.tvl has no phrase {section} {key}")


def check_picture(path):
    text = path.read_text()
    if re.search(r"<text\b", text):
        errors.append(f"{path}: letters must be paths, or the fonts of the machine change them")
    if not re.search(r"<svg\b(?=[^>]*\bwidth=)(?=[^>]*\bheight=)", text):
        errors.append(f"{path}: the width and the height in pixels are missing")


def check_shader(path):
    """NVIDIA's driver refuses what all others take: a whole number beside one with a point."""
    text = strip_comments(path.read_text())
    for call in re.finditer(r"\b(clamp|max|min|mix|mod|smoothstep|step)\(", text):
        arguments = map(str.strip, get_arguments(text, call.end()))
        numbers = [argument for argument in arguments if re.fullmatch(r"-?[\d.]+(e-?\d+)?", argument)]
        if len({bool(re.search("[.e]", number)) for number in numbers}) == 2:
            line = text.count("\n", 0, call.start()) + 1
            errors.append(f"{path}:{line}: NVIDIA's driver refuses {call[1]} with {' and '.join(numbers)}")


def main():
    items = read_pack(RESOURCES / "Assets.pack")
    packed = RESOURCES / "Packed"
    files = {str(path.relative_to(packed)): path.read_bytes() for path in packed.rglob("*") if path.is_file()}
    if not files.items() <= items.items():  # Other items come from folders of their own.
        errors.append("the pack differs from the folder that it was made of")

    phrases = read_phrases(items["Texts/English.tvl"].decode())
    for folder in ("Platform", "Core", "Source"):
        for path in sorted((SOURCE / folder).rglob("*")):
            if path.suffix in (".cpp", ".h"):
                text = strip_comments(path.read_text())
                name = path.relative_to(SOURCE)
                check_assets(name, text, items)
                check_phrases(name, text, phrases)
                check_options(name, text, phrases)
                check_actions(name, text, phrases)
    for path in sorted((SOURCE / "Resources").rglob("*.svg")):
        check_picture(path)
    for path in sorted((SOURCE / "Resources").rglob("*.glsl")):
        check_shader(path)
    sys.exit("\n".join(errors) or 0)


main()
