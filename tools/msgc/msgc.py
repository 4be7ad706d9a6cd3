#!/usr/bin/env python3
"""The message compiler: turns src/net/msg/*.msg into the C++ of the records.

  msgc.py FOLDER FILE...    writes the sources of all FILEs below FOLDER
  msgc.py --check FILE...   only reports errors
  msgc.py --wire FILE...    prints what goes over the line, which tests/net/wire.txt holds
"""
import pathlib
import sys

import cpp
from schema import Schema


def main(arguments):
    if len(arguments) < 2:
        sys.exit(__doc__)
    schema = Schema()
    for name in sorted(arguments[1:]):
        schema.read(pathlib.Path(name))
    schema.check()
    for file, line, text in sorted(schema.errors):
        print(f'{file}:{line}: error: {text}', file=sys.stderr)
    if schema.errors:
        sys.exit(1)
    if arguments[0] == '--wire':
        print(*schema.wire_lines(), sep='\n')
    elif arguments[0] != '--check':
        cpp.write_sources(schema, pathlib.Path(arguments[0]))


main(sys.argv[1:])
