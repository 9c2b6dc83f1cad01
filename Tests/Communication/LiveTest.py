#!/usr/bin/env python3
"""Sends what consoles send to the real ports, in a network of the test's own, and reads what comes of it. Before, a
widget on USB does the same."""
import itertools
import pathlib
import socket
import struct
import subprocess
import tempfile
import time

from CITPPeer import find_program, listen
from LiveProgram import Live, enter_network, from_hex
from Screen import wait_for
from Widget import PARAMETERS, SECOND_PORT, Widget, message

SETTINGS = """1
c Provider sACN
x FirstUniverse=01000000
x LastUniverse=00020000
c Provider LasergraphDSP
x MulticastInterface=74A0B613
c Provider PangolinLD
x MulticastInterface=74A0B613
c Provider EntTec DMX USB Pro
x ApiKey=01020304
#
"""


ART_NET = "41 72 74 2d 4e 65 74 00"
POLL = from_hex(f"{ART_NET} 00 20 00 0e 02 00")
ACN = "00 10 00 00 41 53 43 2d 45 31 2e 31 37 00 00 00"


def sacn(sender, priority=100, options=0, universe=1, content="00 04 00 ff 80 40"):
    """Of levels, or of priorities with the start code dd."""
    return (from_hex(f"{ACN} 70 71 00 00 00 04") + sender * 16 + from_hex("70 5b 00 00 00 02 54 65 73 74 00x60") +
            struct.pack(">BHBBH", priority, 0, 0, options, universe) +
            from_hex(f"70 0e 02 a1 00 00 00 01 {content}"))


def old_sacn(sender):
    return (from_hex(f"{ACN} 70 4d 00 00 00 03") + sender * 16 +
            from_hex("70 37 00 00 00 02 54 65 73 74 00x28 64 00 00 01 70 0d 02 a1 00 00 00 01 00 03 ff 80 40"))


def discovery(*universes):
    length = 8 + 2 * len(universes)
    return (from_hex(f"{ACN} 70 6c 00 00 00 08") + b"C" * 16 + from_hex("70 56 00 00 00 02 54 65 73 74 00x64") +
            struct.pack(f">HIBB{len(universes)}H", 0x7000 | length, 1, 0, 0, *universes))


def plug_in_widgets(live):
    def expect_bytes(widget, content):
        received = widget.read(len(from_hex(content)))
        assert received == from_hex(content), received.hex(" ")

    def expect_questions(widget):
        """Whether it is a console, and whether it is one of these widgets."""
        header = widget.read(24)
        assert header.endswith(b"PINFPNam"), header
        widget.read(struct.unpack("<I", header[8:12])[0] - len(header))
        expect_bytes(widget, "7e 03 02 00 00 00 e7")

    taken = Widget("ttyUSB2", is_taken=True)
    other = Widget("ttyUSB0", vendor="1a86")
    widget = Widget("ttyUSB1")
    expect_questions(widget)  # It may be deaf while it starts.
    expect_questions(widget)
    widget.send(b"noise" + PARAMETERS)
    expect_bytes(widget, "7e 08 01 00 01 e7 7e 0e 00 00 e7")
    live.expect("+ universe EntTecDMXUSBPro/0/0 (EntTec DMX USB Pro 1, Universe 1)")
    levels = from_hex("7e 05 05 00 00 00 0a 14 1e e7")
    widget.send(levels[:6])
    widget.send(levels[6:])
    live.expect("EntTecDMXUSBPro/0/0 live 10 20 30")
    expect_bytes(widget, "7e 08 01 00 01 e7")
    shown = "Stage (EntTec DMX USB Pro 1, Universe 1): 10 20 30"
    live.answer("universe 1", shown)
    live.ask("reset 1")
    expect_bytes(widget, "7e 08 01 00 00 e7")  # It would say nothing more.
    assert shown not in live.ask("universe 1")
    widget.send(levels)
    expect_bytes(widget, "7e 08 01 00 01 e7")
    live.answer("universe 1", shown)

    # What is empty, bad or of another kind, noise, and a length that nothing has; then two channels change.
    for bad in ("7e 05 00 00 e7", "7e 09 00 00 e7", "7e 05 03 00 01 00 63 e7", "7e 05 01 00 00 e8", "00x3000", "7e 05 ff ff"):
        widget.send(from_hex(bad))
    widget.send(from_hex("7e 09 2e 00 00 06 00x4 63 64 00x38 e7"))
    live.expect("EntTecDMXUSBPro/0/0 live 99 100 30")
    # Of these eight channels the first is the last one that there is.
    widget.send(from_hex("7e 09 08 00 40 03 00x4 07 08 e7"))
    live.expect("EntTecDMXUSBPro/0/0 live 99 100 30" + " 0" * 508 + " 7")
    widget.send(message(5, from_hex("00 00 01 02 03x598")[:600]))
    live.expect("EntTecDMXUSBPro/0/0 live 1 2" + " 3" * 510)

    expect_bytes(widget, "7e 08 01 00 01 e7 " * 3)  # One for each whole message with label 5.
    widget.send(SECOND_PORT)
    expect_bytes(widget, "7e 0d 04 00 01 02 03 04 e7 7e ea 02 00 01 01 e7 7e 08 01 00 01 e7 7e c9 01 00 01 e7")
    widget.send(from_hex("7e eb 03 00 00 00 05 e7"))
    live.expect("+ universe EntTecDMXUSBPro/0/1 (EntTec DMX USB Pro 1, Universe 2)", "EntTecDMXUSBPro/0/1 live 5")

    widget.unplug()
    live.expect("- universe EntTecDMXUSBPro/0/0 (EntTec DMX USB Pro 1, Universe 1)",
                "- universe EntTecDMXUSBPro/0/1 (EntTec DMX USB Pro 1, Universe 2)")
    widget = Widget("ttyUSB1")
    for _ in range(3):
        expect_questions(widget)  # And no answer: it is left alone.
    wait_for("a closed port", lambda: not widget.is_open())
    assert widget.read(1, 3) == b"" and other.read(1, 0) == b""
    widget.unplug()
    widget = Widget("ttyUSB1")
    expect_questions(widget)  # Until it is plugged in again.
    widget.unplug()
    taken.release()
    expect_questions(taken)
    taken.unplug()


def count_groups(prefix=""):
    """Of sACN, whose addresses begin with 239.255; read from the end."""
    return pathlib.Path("/proc/net/igmp").read_text().count(f"{prefix}FFEF")


def plug_in_adapter():
    """Another network. Links without a chosen interface, as that of trackers, take it within 2 s. False where the
    kernel has no virtual cables."""
    if subprocess.run("ip link add show type veth peer name desk".split()).returncode != 0:
        return False
    for command in ("addr add 10.1.0.1/24 dev show", "link set desk up", "link set show up"):
        subprocess.run(["ip", *command.split()], check=True)
    return True


def expect_announcements(*addresses):
    """Consoles may reach only one of them."""
    found = set()
    with listen(addresses[0]) as listener:
        wait_for("all addresses", lambda: found.add(listener.recvfrom(2000)[1][0]) or found == set(addresses))


def expect_tracker_group():
    wait_for("the group of trackers", lambda: "0A0A0AEC" in pathlib.Path("/proc/net/igmp").read_text())


def open_cable(name):
    """Sends datagrams to everybody there, all from one computer."""
    cable = socket.socket(socket.AF_PACKET, socket.SOCK_RAW)
    cable.bind((name, 0))

    def send(data, port, address="255.255.255.255"):
        header = struct.pack(">BxH4xBBH4s4s", 0x45, 28 + len(data), 1, 17, 0, socket.inet_aton("10.1.0.9"),
                             socket.inet_aton(address))
        total = sum(struct.unpack(">10H", header))
        checksum = 0xFFFF - (total % 0x10000 + total // 0x10000)
        cable.send(from_hex("ffx6 02 00 00 00 00 01 08 00") + header[:10] + struct.pack(">H", checksum) + header[12:] +
                   struct.pack(">HHHH", 1, port, 8 + len(data), 0) + data)
    return send


def use_two_networks(live):
    """They are heard together. Then they are one, as by cable and by Wi-Fi: all comes twice, and later over one."""
    for command in ("addr add 10.0.0.1/24 dev office", "link set street up", "link set office up"):
        subprocess.run(["ip", *command.split()], check=True)
    cables = [open_cable(name) for name in ("desk", "street")]
    tracker = from_hex("55 67 28 80 00 00 0c 00 00x8 02 00 01 01 01 00 14 80 01 00 10 80 00 00 0c 00 00x12")

    def are_heard():
        for number, send in enumerate(cables, 1):
            send(sacn(b"A", universe=number, content=f"00 02 00 {number:02x}"), 5568, f"239.255.0.{number}")
        text = live.output.read_text()
        return "BSRE131/1 live 1\n" in text and "BSRE131/2 live 2\n" in text
    wait_for("a desk in each network", are_heard)

    def count(sign):
        return live.output.read_text().count(f"{sign} construct PosiStageNet/1 ")

    def is_tracked(send):
        send(tracker, 56565, "236.10.10.10")
        return count("+") > count("-")

    for send in cables:
        wait_for("a tracker", lambda: is_tracked(send))
        wait_for("its end", lambda: count("+") == count("-"))

    fast, slow = cables
    universes = itertools.count(2)

    def is_in_order():
        universe = next(universes)

        def send_levels(*levels):
            for send, level in levels:
                send(from_hex(f"{ART_NET} 00 50 00 0e 00 00") + struct.pack("<H", universe) + bytes([0, 2, level, 0]), 6454)
            live.expect(f"ArtNet/{universe} live {level}")
        send_levels((fast, 1))
        send_levels((slow, 1), (fast, 2), (slow, 1), (fast, 3), (slow, 2), (slow, 3), (fast, 4))
        lines = live.output.read_text().splitlines()
        return [line[-1] for line in lines if line.startswith(f"ArtNet/{universe} live")] == list("1234")
    wait_for("levels in their order", is_in_order)


def follow(live, has_adapter):
    """All over loopback, as programs on this computer do it."""
    console = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
    console.setsockopt(socket.IPPROTO_IP, socket.IP_MULTICAST_IF, socket.inet_aton("127.0.0.1"))
    console.setsockopt(socket.SOL_SOCKET, socket.SO_BROADCAST, 1)

    def send(packet, port, address="127.0.0.1"):
        console.sendto(packet, (address, port))

    # Those of two lasers are among them. sACN is heard over the adapter, too.
    wait_for("512 groups, that of discovery, and those of eight lasers",
             lambda: count_groups() == 521 + 513 * has_adapter)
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
    wait_for("the group of an announced universe", lambda: count_groups("5802") == 1 + has_adapter)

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


def main():
    enter_network()
    subprocess.run(["ip", "link", "set", "lo", "down"], check=True)
    with tempfile.TemporaryDirectory() as folder:
        live = Live(folder, SETTINGS)
        try:
            plug_in_widgets(live)
            subprocess.run(["ip", "link", "set", "lo", "up"], check=True)  # The links notice it within 2 s.
            subprocess.run("ip link add office type veth peer name street".split())  # Not connected yet.
            has_adapter = plug_in_adapter()
            follow(live, has_adapter)
            if has_adapter:
                expect_tracker_group()
                name = find_program("10.1.0.1")[1][1]
                assert name.endswith(" (10.1.0.1)"), name
                subprocess.run("ip addr add 10.1.0.2/16 dev show".split(), check=True)
                expect_announcements("10.1.0.1", "10.1.0.2")
                subprocess.run(["ip", "link", "del", "show"], check=True)
                plug_in_adapter()
            drive_lamp(live)
            if has_adapter:
                expect_tracker_group()
                use_two_networks(live)
        finally:
            live.close()


main()
