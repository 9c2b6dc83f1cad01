#!/usr/bin/env python3
"""Plugs in widgets on USB, some of them deaf, taken or of another kind, and reads what comes of it."""
import struct

from LiveProgram import enter_network, from_hex, run_live
from Screen import wait_for
from Widget import PARAMETERS, SECOND_PORT, Widget, message

SETTINGS = """1
c Provider EntTec DMX USB Pro
x ApiKey=01020304
#
"""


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


enter_network()
with run_live(SETTINGS) as program:
    plug_in_widgets(program)
