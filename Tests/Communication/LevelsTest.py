#!/usr/bin/env python3
"""Sends what consoles send to the real ports, in a network of the test's own, and reads what comes of it."""
import pathlib
import socket

from Levels import ACN, ART_NET, GROUPS, SETTINGS, count_groups, discovery, sacn
from LiveProgram import enter_network, from_hex, run_live
from Screen import wait_for

POLL = from_hex(f"{ART_NET} 00 20 00 0e 02 00")


def old_sacn(sender):
    return (from_hex(f"{ACN} 70 4d 00 00 00 03") + sender * 16 +
            from_hex("70 37 00 00 00 02 54 65 73 74 00x28 64 00 00 01 70 0d 02 a1 00 00 00 01 00 03 ff 80 40"))


def follow(live):
    """All over loopback, as programs on this computer do it."""
    console = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    console.setsockopt(socket.IPPROTO_IP, socket.IP_MULTICAST_IF, socket.inet_aton("127.0.0.1"))
    console.setsockopt(socket.SOL_SOCKET, socket.SO_BROADCAST, 1)

    def send(packet, port, address="127.0.0.1"):
        console.sendto(packet, (address, port))

    wait_for("all groups", lambda: count_groups() == GROUPS)
    wait_for("the last port", lambda: ":1010 " in pathlib.Path("/proc/net/udp").read_text())

    send(from_hex(f"{ART_NET} 00 50 00 0e 00 00 01 00 00 04 ff 80 40 00"), 6454, "127.255.255.255")
    live.expect("+ universe ArtNet/1 (ArtNet Universe 1, Sub-Net 0, Net 0 (Input 1))", "ArtNet/1 live 255 128 64")

    send(sacn(b"A"), 5568)
    live.expect("+ universe BSRE131/1 (sACN Universe 1)", "BSRE131/1 live 255 128 64")
    live.answer("universe 1", "Stage (sACN Universe 1): 255 128 64")
    send(sacn(b"A", content="00 04 00 ff 80 41"), 5568, "239.255.0.1")  # To the lasers' group, too.
    live.expect("BSRE131/1 live 255 128 65")
    send(sacn(b"A"), 5568)
    send(sacn(b"A", options=0x80, content="00 03 00 01 02"), 5568)
    live.expect("BSRE131/1 blind 1 2")
    # One priority for each channel: none for the first one, and more than anybody's for the second.
    send(sacn(b"B", content="00 03 00 07 08"), 5568)
    send(sacn(b"B", content="00 03 dd 00 c8"), 5568)
    live.expect("BSRE131/1 live 255 8 64")
    send(sacn(b"A", universe=512), 5568, "239.255.2.0")
    live.expect("BSRE131/512 live 255 128 64", "- universe BSRE131/1 (sACN Universe 1)")
    send(old_sacn(b"A"), 5568)
    live.expect("BSRE131/1 live 255 128 64")
    send(discovery(1, 600), 5568, "239.255.250.214")
    wait_for("the group of an announced universe", lambda: count_groups("5802") == 1)

    send(from_hex("00x5 01 03 00 00x16 fe 04 c8"), 4097)
    live.expect("CompuliteVC/0 live 0 0 0 0 200")

    poller = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    poller.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
    poller.bind(("127.0.0.2", 6454))
    for poll in (POLL, POLL + bytes(8)):
        poller.sendto(poll, ("127.0.0.1", 6454))
        outputs = set()
        while len(outputs) < 68:
            reply = poller.recv(1000)
            assert len(reply) == 239 and reply[200] == 6, reply
            outputs.update(reply[190:194])


def drive_lamp(live):
    """Full pan from the middle takes 1.5 s; the levels hold for 2.5 s, so they come again and again."""
    console = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)

    def shows(levels, text):
        console.sendto(sacn(b"C", priority=200, content=f"00 07 00 {levels}"), ("127.0.0.1", 5568))
        return any(text in line for line in live.ask("show 1"))

    wait_for("a beam to the left", lambda: shows("ff ff d5 54 ff 00", "towards (-1.000, 0.000, 0.000) in (0.9"))
    wait_for("a closed shutter", lambda: shows("ff ff d5 54 ff ff", "towards (-1.000, 0.000, 0.000) in (0.000"))


enter_network()
with run_live(SETTINGS) as program:
    follow(program)
    drive_lamp(program)
