#!/usr/bin/env python3
"""Consoles that find the program by themselves, on the network and on USB, and a media server that the program finds:
in a network of the test's own.
"""
import pathlib
import struct
import tempfile
import time

import CITPPeer
from LiveProgram import Live, enter_network
from Screen import wait_for
from Widget import Widget


def find_by_announcements():
    """One a second, as long as nobody else uses the processor."""
    with CITPPeer.listen() as listener:
        listener.recv(2000)
        start = time.monotonic()
        listener.recv(2000)
        assert time.monotonic() - start > 0.5
    place, (kind, name, state) = CITPPeer.find_program()
    assert (kind, state) == ("Visualizer", "Running") and name.endswith(" (127.0.0.1)"), (kind, name, state)
    return place, name


def connect(live, place, name):
    desk = CITPPeer.Peer(place)
    greeting = desk.expect(("PINF", "PNam"), ("SDMX", "Capa"), ("QVEX", 0x30100))
    assert greeting[0] == CITPPeer.text(name)
    desk.send(CITPPeer.name("Desk"), CITPPeer.levels(0, [1, 2, 3]))
    live.expect("+ session Desk (127.0.0.1)")
    live.answer("universe 1", "Stage (Desk, Universe 1 (1 - 512)): 1 2 3")
    assert desk.expect(("QVEX", 0x20100)) == [CITPPeer.wide_text("quelmar")]
    return desk


def share_selection(live, desk):
    """Of lamps, by their channels."""
    desk.send(CITPPeer.select([2, 11]))
    live.expect("selected 2 11")
    live.ask("select 4 11")
    deselected, selected = desk.expect(("FSEL", "DeSe"), ("FSEL", "Sele"))
    assert (deselected, selected) == (b"\1\0\2\0", b"\0\0\1\0\4\0"), (deselected, selected)


def keep_the_patch(desk):
    """Whatever the console says, the project's fixtures are its own."""
    desk.send(CITPPeer.message("QVEX", 0x20100, CITPPeer.wide_text("Tour")))
    before = desk.read_list(1)
    assert len(CITPPeer.find_fixtures(before)) > 8, before
    desk.send(*CITPPeer.change_patch(before))
    assert desk.read_list(2) == before


def plug_in(live):
    """The widget's console answers after some noise."""
    widget = Widget()
    wait_for("a greeting", lambda: b"PINFPNam" in widget.read(100, 1))
    widget.send(b"noise" * 100 + CITPPeer.name("Cable"))
    live.expect("+ session Cable (0.0.0.0)")
    for byte in CITPPeer.levels(0, [4, 5, 6]):
        widget.send(bytes([byte]))
    live.expect("CITP/Cable/0 live 4 5 6")
    wait_for("another greeting", lambda: b"PINFPNam" in widget.read(100, 3))
    widget.unplug()
    live.expect("- session Cable (0.0.0.0)", "- universe CITP/Cable/0 (Cable, Universe 1 (1 - 512))")


def show_pictures(live, folder):
    """The server sends them as soon as somebody watches."""
    server = CITPPeer.MediaServer("Test")
    live.expect("+ stream CITP/Test/1 (Output 1)")
    file = pathlib.Path(folder, "picture.png")
    wait_for("a picture", lambda: live.ask(f"stream CITP/Test/1 {file}") == [])
    size = struct.unpack(">II", file.read_bytes()[16:24])
    assert size == (360, 203), size
    server.close()
    live.expect("- stream CITP/Test/1 (Output 1)")


def main():
    enter_network()
    with tempfile.TemporaryDirectory() as folder:
        live = Live(folder, "1\n#\n")
        try:
            desk = connect(live, *find_by_announcements())
            share_selection(live, desk)
            keep_the_patch(desk)
            plug_in(live)
            show_pictures(live, folder)
            desk.close()
            live.expect("- session Desk (127.0.0.1)")
        finally:
            live.close()


main()
