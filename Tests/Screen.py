"""What scripts need that use programs as people do."""
import contextlib
import os
import subprocess
import sys
import time

SLOWER = 10 if os.environ.get("SANITIZERS") else 1


def wait_for(what, check, seconds=30):
    end = time.monotonic() + seconds * SLOWER
    while time.monotonic() < end:
        found = check()
        if found:
            return found
        time.sleep(0.02)
    sys.exit(f"not seen: {what}")


@contextlib.contextmanager
def open_screen():
    """A screen of the test's own, until the end of the block."""
    reader, writer = os.pipe()
    server = subprocess.Popen(["Xvfb", "-noreset", "-nolisten", "tcp", "-screen", "0", "1600x1000x24", "-displayfd",
                               str(writer)], pass_fds=[writer], stderr=subprocess.DEVNULL)
    try:
        os.environ["DISPLAY"] = ":" + os.read(reader, 16).decode().strip()
        os.environ["LC_ALL"] = "C.UTF-8"
        yield
    finally:
        server.terminate()
        server.wait()
