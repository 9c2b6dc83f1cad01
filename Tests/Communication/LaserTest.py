#!/usr/bin/env python3
"""Plays laser controllers of all three kinds, as they send on a real network.

By hand, DAMAGED=60 sends damaged packets for a minute, and tells the memory that the program has then.
"""
import itertools
import os
import pathlib
import random
import socket
import struct
import tempfile
import time

from LiveProgram import Live, enter_network, from_hex
from Screen import wait_for
from Widget import Widget

PROJECTORS = 64
SETTINGS = f"""1
c Provider LasergraphDSP
x MulticastInterface=74A0B613
c Provider PangolinLD
x MulticastInterface=74A0B613
x DeviceCount={PROJECTORS:02x}000000
#
"""
STEP = 0x9E3779B9
TEXT = b"Pangolin-LightConverse v1.0".ljust(32, b"\0")
NATIVE = bytes(range(0xA0, 0xC0))
WHITE = (255, 255, 255)
RED = (255, 0, 0)


def scramble(payload, get_word):
    """The words are counted from 0."""
    payload += bytes(-len(payload) % 4)
    words = struct.unpack(f"<{len(payload) // 4}I", payload)
    return struct.pack(f"<{len(words)}I", *(word ^ get_word(i) % 2**32 for i, word in enumerate(words)))


def lasergraph(projector, frame, index, count, colors):
    """Each point has a color; all are in the middle."""
    seed = random.getrandbits(32)
    points = b"".join(bytes([0, 0, 0, *color]) for color in colors)
    payload = struct.pack("4x12s6B", b"Graph", projector, frame, index, count, len(colors), 0) + points
    return (b"Lasergraph DSP - Trelvan Venik\0\1" + struct.pack("<I", seed) +
            scramble(payload.ljust(1436, b"\0"), lambda i: seed + i * STEP))


def pangolin(identification, projector, frame, index, count, colors):
    """In two sections."""
    seed = random.getrandbits(32)
    points = [struct.pack("<hhH", 0, 0, (red >> 3) << 11 | (green >> 2) << 5 | blue >> 3) for red, green, blue in colors]
    half = len(points) // 2
    payload = struct.pack("<15sB4x4B4xH", b"Pango", projector, frame, index, count, 1, 2)
    for section in (points[:half], points[half:]):
        payload += struct.pack("<2xH", len(section)) + b"".join(section)
    words = {TEXT: lambda i: seed, NATIVE: lambda i: STEP * ((seed + i * (seed >> 10)) % 1024 + 1)}
    return identification + struct.pack("<I", seed) + scramble(payload, words[identification])


KINDS = {
    "LasergraphDSP": (235, lasergraph),
    "PangolinLD text": (229, lambda *piece: pangolin(TEXT, *piece)),
    "PangolinLD native": (229, lambda *piece: pangolin(NATIVE, *piece)),
}


def get_colors(live, key):
    """Of the points that are shown; none when the projector isn't there. Other lines may stand between them."""
    return [tuple(map(int, line.split()[2:])) for line in live.ask(f"laser {key}") if line[0].isdigit()]


def show_points(live, send):
    """By hand: two points, nothing scrambled."""
    def get_lines():
        send(TEXT + from_hex("00x4 54 65 73 74 00x11 00 00x4 01 01 01 01 00x4 01 00 00 00 02 00 00 80 ff 7f ff ff "
                             "ff 7f 01 80 00 f8"))
        return live.ask("laser PangolinLD/0")

    wait_for("two points", lambda: get_lines() == ["0.000 0.000  255 255 255", "1.000 1.000  255 0 0"])
    live.expect("+ stream PangolinLD/0 (Virtual Laser 1)")


def show_whole_frames(live, send):
    """A projector that shows no frame goes after three seconds, so frames are sent again and again."""
    for projector, (name, (room, make)) in enumerate(KINDS.items(), 1):
        link = name.split()[0]
        frames = itertools.count()

        def get_shown(color, *indices):
            frame = next(frames) % 256
            for index in indices:
                send(make(projector, frame, index, 3, [color] * (room if index < 3 else 10)))
            return get_colors(live, f"{link}/{projector}")

        # Pangolin's pieces have room for 233 points, and what is missing is black.
        wait_for(f"white, {name}", lambda: get_shown(WHITE, 1, 2, 3).count(WHITE) == 2 * room + 10)

        def is_later_one_shown():
            assert RED not in get_shown(RED, 1, 3), name
            send(make(projector + 10, 1, 1, 1, [RED]))
            return get_colors(live, f"{link}/{projector + 10}") == [RED]

        wait_for("what was sent later", is_later_one_shown)
        assert RED not in get_colors(live, f"{link}/{projector}"), name
        wait_for(f"red, {name}", lambda: get_shown(RED, 1, 2, 3).count(RED) == 2 * room + 10)


def show_many_projectors(live, send):
    """Each of them on its own group. A widget needs another file then."""
    def send_all():
        for projector in range(PROJECTORS):
            send(pangolin(TEXT, projector, 1, 1, 1, [RED]), f"239.255.{projector}.1")

    def count_streams():
        send_all()
        lines = live.output.read_text().splitlines()
        return len({line for line in lines if line.startswith("+ stream PangolinLD/")}) >= PROJECTORS

    wait_for("all projectors", count_streams)
    files = len(os.listdir(f"/proc/{live.process.pid}/fd"))
    assert files > 20 * PROJECTORS, files
    widget = Widget()
    assert len(widget.read(7)) == 7
    widget.unplug()


def send_damaged(live, send):
    packets = [make(20, 1, 1, 1, [WHITE] * room) for room, make in KINDS.values()]
    end = time.monotonic() + float(os.environ.get("DAMAGED", 0.5))
    while time.monotonic() < end:
        packet = bytearray(random.choice(packets))
        for _ in range(random.randrange(4)):
            packet[random.randrange(len(packet))] = random.randrange(256)
        send(packet[:random.choice((len(packet), random.randrange(1, len(packet))))])
    status = pathlib.Path(f"/proc/{live.process.pid}/status").read_text()
    print([line for line in status.splitlines() if line.startswith("VmRSS")])


def main():
    enter_network()
    sender = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    sender.setsockopt(socket.IPPROTO_IP, socket.IP_MULTICAST_IF, socket.inet_aton("127.0.0.1"))

    def send(packet, group="239.255.0.1"):
        sender.sendto(packet, (group, 5568))

    with tempfile.TemporaryDirectory() as folder:
        live = Live(folder, SETTINGS)
        try:
            wait_for("the groups", lambda: pathlib.Path("/proc/net/igmp").read_text().count("FFEF") >= PROJECTORS)
            show_points(live, send)
            show_whole_frames(live, send)
            show_many_projectors(live, send)
            send_damaged(live, send)
        finally:
            live.close()


main()
