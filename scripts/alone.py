#!/usr/bin/env python3
"""scripts/alone.py BUILD: whether each source compiles by itself.

Those that a build compiles together may lack headers that their neighbours bring. The debug preset compiles them one by
one, and so does this, without writing anything.
"""
import json
import os
import re
import shlex
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor


def sources(build):
    """Each source of a group, with the command that compiles the group.

    The first one, too: its templates are made at the group's end, with the headers of all others.
    """
    for entry in json.load(open(f"{build}/compile_commands.json")):
        if "/Unity/" in entry["file"]:
            command = shlex.split(entry["command"])
            del command[command.index("-o") :]  # "-o OBJECT -c SOURCE" are the last words
            found = re.findall('#include "(.*)"', open(entry["file"]).read())
            for source in found if len(found) > 1 else []:
                yield source, command + ["-fsyntax-only", source], entry["directory"]


def errors(task):
    source, command, folder = task
    result = subprocess.run(command, cwd=folder, capture_output=True, text=True)
    return f"{source} does not compile by itself:\n{result.stderr}" if result.returncode else ""


os.nice(10)
with ThreadPoolExecutor(os.cpu_count()) as threads:
    found = [text for text in threads.map(errors, sources(sys.argv[1])) if text]
print("\n".join(found))
sys.exit(bool(found))
