#!/usr/bin/env python3
"""Writes a C++ source that holds the given files as one document with attachments.

A file's name without its extension is the identifier under which the library finds it.
"""
import pathlib
import struct
import sys

source, *names = sys.argv[1:]
directory, data = "", b""
for path in map(pathlib.Path, sorted(names)):
    content = path.read_bytes()
    directory += f'<resource id="{path.stem}" offset="{len(data)}" size="{len(content)}"/>'
    data += content
xml = f"<solution><resources>{directory}</resources></solution>".encode()
block = struct.pack("<3I", 0, len(xml), len(data)) + xml + data

lines = (",".join(map(str, block[i : i + 32])) for i in range(0, len(block), 32))
pathlib.Path(source).write_text(
    '#include "module/resources.h"\n\nconst unsigned char kResources[] = {\n' + ",\n".join(lines) + "};\n"
    "const int kResourcesSize = sizeof kResources;\n"
)
