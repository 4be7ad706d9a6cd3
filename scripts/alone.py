#!/usr/bin/env python3
"""scripts/alone.py BUILD: checks whether each source compiles by itself.

Sources that a build compiles together may lack headers that their neighbours include. The debug preset compiles them
one by one, and so does this script, without making programs. It takes as long as a build. A source that has passed is
not compiled again until it or one of its headers changes; the compiler's cache remembers that for new folders, too.
"""
import json
import os
import re
import shlex
import sys

rule = """builddir = alone
rule check
  command = $compile -fsyntax-only -MD -MF $out.d $in && touch $out || { echo $in does not compile by itself; exit 1; }
  depfile = $out.d
  deps = gcc
"""


def escape(path):
    return re.sub("([$: ])", r"$\1", path)


def checks(build):
    """Yields a check for each source of a group: the group's command for this source alone.

    The first source needs one, too: its templates are made at the group's end, with the headers of all others.
    """
    for entry in json.load(open(f"{build}/compile_commands.json")):
        if "/Unity/" in entry["file"]:
            command = shlex.split(entry["command"])
            del command[command.index("-o") :]  # "-o OBJECT -c SOURCE" are the last words
            found = re.findall('#include "(.*)"', open(entry["file"]).read())
            precompiled = [word + ".gch" for word in command if os.path.exists(word + ".gch")]
            needs = " | " + escape(precompiled[0]) if precompiled else ""
            for source in map(escape, found if len(found) > 1 else []):
                compile = shlex.join([f"{home}/cmake/compile.sh", home] + command).replace("$", "$$")
                yield f"build alone{source}: check {source}{needs}\n  compile = {compile}\n"


build = sys.argv[1]
home = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
with open(f"{build}/alone.ninja", "w") as file:
    file.write(rule)
    file.writelines(checks(build))
os.execlp("ninja", "ninja", "--quiet", "-C", build, "-f", "alone.ninja", "-k", "0")
