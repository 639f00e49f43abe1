# read_screen.py PROGRAM: starts a program, tells what a screen reader finds in its main window, and
# then what its first menu has when it is opened the same way.
import subprocess
import sys
import time

import gi

gi.require_version("Atspi", "2.0")
from gi.repository import Atspi  # noqa: E402


def parts(thing):
    thing.clear_cache()
    found = (thing.get_child_at_index(i) for i in range(thing.get_child_count()))
    return [part for part in found if part]


def everything(thing=None, depth=0):
    thing = thing or Atspi.get_desktop(0)
    yield depth, thing
    for part in parts(thing):
        yield from everything(part, depth + 1)


def wait_for(role, with_parts):
    end = time.monotonic() + 60
    while time.monotonic() < end:
        for _, thing in everything():
            if thing.get_role_name() == role and (parts(thing) or not with_parts):
                return thing
        time.sleep(0.1)
    sys.exit(f"There is no {role}.")


def tell(thing, prefix=""):
    print(f"{prefix}{thing.get_role_name()}: {thing.get_name()}")


program = subprocess.Popen(sys.argv[1:])
try:
    title = wait_for("menu item", False)
    for depth, thing in everything():
        tell(thing, "  " * depth)
    title.do_action(0)
    for item in parts(wait_for("popup menu", True)):
        tell(item, "opened: ")
finally:
    program.kill()
