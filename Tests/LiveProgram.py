"""Runs Live, the live links without a window, in a network of its own."""
import contextlib
import fcntl
import os
import pathlib
import socket
import struct
import subprocess
import sys
import tempfile

from Screen import wait_for
from Widget import hide_devices

BUILD = pathlib.Path(os.environ["BUILD"])


def from_hex(text):
    """Two digits for each byte; "00x60" stands for 60 zeros."""
    words = (word.partition("x") for word in text.split())
    return b"".join(bytes.fromhex(byte) * int(count or 1) for byte, _, count in words)


def enter_network():
    """With loopback alone, and without the computer's own widgets. Begins the script again, in there."""
    if "OWN_NETWORK" not in os.environ:
        os.environ["OWN_NETWORK"] = "1"
        os.execvp("unshare", ["unshare", "-rnm", sys.executable, *sys.argv])
    with socket.socket(socket.AF_INET, socket.SOCK_DGRAM) as any_socket:
        fcntl.ioctl(any_socket, 0x8914, struct.pack("16sh", b"lo", 0x41))  # SIOCSIFFLAGS: up and running
    hide_devices()


class Live:
    """The program, with the lines that it has printed."""

    def __init__(self, folder, text):
        settings = pathlib.Path(folder, "settings.cfg")
        settings.write_text(text)
        self.output = pathlib.Path(folder, "output")
        self.process = subprocess.Popen([BUILD / "Live", "--settings", settings, "--project", BUILD / "quelmar.bin"],
                                        stdin=subprocess.PIPE, stdout=self.output.open("w"))

    def expect(self, *lines):
        for line in lines:
            wait_for(line, lambda: line in self.output.read_text().splitlines())

    def ask(self, command):
        """The lines that are printed until the command has run."""
        before = len(self.output.read_text())
        self.process.stdin.write(f"{command}\nend\n".encode())
        self.process.stdin.flush()
        end = "! unknown: end\n"
        wait_for("an answer", lambda: end in self.output.read_text()[before:])
        return self.output.read_text()[before:].partition(end)[0].splitlines()

    def answer(self, command, line):
        """The levels may still be on their way, so it asks again."""
        wait_for(line, lambda: line in self.ask(command))

    def close(self):
        self.process.stdin.close()
        if self.process.wait() != 0:
            sys.exit("it failed")


@contextlib.contextmanager
def run_live(settings):
    """Until the end of the block."""
    with tempfile.TemporaryDirectory() as folder:
        live = Live(folder, settings)
        try:
            yield live
        finally:
            live.close()
