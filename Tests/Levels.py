"""Levels as consoles send them, and the settings of a program that hears 512 universes and ten lasers."""
import pathlib
import struct

from LiveProgram import from_hex

SETTINGS = """1
c Provider sACN
x FirstUniverse=01000000
x LastUniverse=00020000
c Provider LasergraphDSP
x MulticastInterface=74A0B613
c Provider PangolinLD
x MulticastInterface=74A0B613
#
"""
# It joins those of 512 universes, of discovery, and of eight lasers. Two more lasers are among the universes.
GROUPS = 521

ART_NET = "41 72 74 2d 4e 65 74 00"
ACN = "00 10 00 00 41 53 43 2d 45 31 2e 31 37 00 00 00"


def sacn(sender, priority=100, options=0, universe=1, content="00 04 00 ff 80 40"):
    """Of levels, or of priorities with the start code dd."""
    return (from_hex(f"{ACN} 70 71 00 00 00 04") + sender * 16 + from_hex("70 5b 00 00 00 02 54 65 73 74 00x60") +
            struct.pack(">BHBBH", priority, 0, 0, options, universe) +
            from_hex(f"70 0e 02 a1 00 00 00 01 {content}"))


def discovery(*universes):
    length = 8 + 2 * len(universes)
    return (from_hex(f"{ACN} 70 6c 00 00 00 08") + b"C" * 16 + from_hex("70 56 00 00 00 02 54 65 73 74 00x64") +
            struct.pack(f">HIBB{len(universes)}H", 0x7000 | length, 1, 0, 0, *universes))


def count_groups(prefix=""):
    """Of sACN, whose addresses begin with 239.255; read from the end."""
    return pathlib.Path("/proc/net/igmp").read_text().count(f"{prefix}FFEF")
