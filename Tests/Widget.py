"""Plays an EntTec DMX USB Pro behind a pseudo terminal, for programs that run in namespaces of their own."""
import fcntl
import os
import pathlib
import select
import shutil
import subprocess
import termios
import time
import tty

BUS = pathlib.Path("/sys/bus")
PORTS = BUS / "usb-serial/devices"

PARAMETERS = bytes.fromhex("7e 03 05 00 2c 01 09 01 28 e7")
SECOND_PORT = bytes.fromhex("7e 0e 00 00 e7")


def message(label, data):
    return bytes([0x7E, label, len(data) % 256, len(data) // 256]) + data + b"\xe7"


def hide_devices():
    """Takes the computer's own away from this mount namespace, so that there is room for widgets."""
    subprocess.run(["mount", "-t", "tmpfs", "none", BUS], check=True)
    PORTS.mkdir(parents=True)


class Widget:
    """Plugged in from the start on, under a port's name such as ttyUSB0."""

    count = 0

    def __init__(self, port="ttyUSB0", vendor="0403", is_taken=False):
        self.master, self.slave = os.openpty()
        tty.setraw(self.slave)
        node = os.ttyname(self.slave).removeprefix("/dev/")
        if is_taken:
            fcntl.ioctl(self.slave, termios.TIOCEXCL)
        else:
            self.release()
        self.link = PORTS / port
        self.usb = BUS / "usb" / port
        entry = self.usb / "interface" / port
        (entry / "tty" / port).mkdir(parents=True)
        (entry / "tty" / port / "uevent").write_text(f"MAJOR=188\nMINOR=0\nDEVNAME={node}\n")
        Widget.count += 1
        for name, value in (("idVendor", vendor), ("devnum", Widget.count), ("product", "DMX USB PRO")):
            (self.usb / name).write_text(f"{value}\n")
        self.link.symlink_to(entry)

    def release(self):
        """By another program, which had it for itself."""
        fcntl.ioctl(self.slave, termios.TIOCNXCL)
        os.close(self.slave)

    def send(self, content):
        os.write(self.master, content)

    def read(self, count, seconds=30):
        """As many bytes as arrive in this time."""
        content = b""
        end = time.monotonic() + seconds
        while len(content) < count and time.monotonic() < end:
            if select.select([self.master], [], [], 0.1)[0]:
                try:
                    content += os.read(self.master, count - len(content))
                except OSError:  # Nobody has it open.
                    time.sleep(0.01)
        return content

    def is_open(self):
        """By anybody but the widget itself."""
        poll = select.poll()
        poll.register(self.master, 0)
        return not poll.poll(0)

    def unplug(self):
        self.link.unlink()
        shutil.rmtree(self.usb)
        os.close(self.master)
