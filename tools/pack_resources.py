#!/usr/bin/env python3
"""Packs files into one stored document with attachments (RXmlDocument).

A file's name without its extension is the identifier under which it is found. A folder stands for its files.
"""
import argparse
import pathlib
import struct
from xml.etree import ElementTree

parser = argparse.ArgumentParser(description=__doc__)
parser.add_argument("--definition", help="the document's XML; its resource elements get their place in the data")
parser.add_argument("document", type=pathlib.Path)
parser.add_argument("files", type=pathlib.Path, nargs="+")
arguments = parser.parse_args()

root = ElementTree.parse(arguments.definition).getroot() if arguments.definition else ElementTree.Element("solution")
directory = root.find("resources")
if directory is None:
    directory = ElementTree.SubElement(root, "resources")

data = b""
for given in arguments.files:
    for path in sorted(given.iterdir()) if given.is_dir() else [given]:
        entry = directory.find(f"resource[@id='{path.stem}']")
        if entry is None:
            entry = ElementTree.SubElement(directory, "resource", id=path.stem)
        content = path.read_bytes()
        entry.attrib.update(offset=str(len(data)), size=str(len(content)))
        data += content

# A style shows nothing, without a word, for a picture that it cannot find.
packed = {entry.get("id") for entry in directory if "size" in entry.attrib}
if missing := {element.get("id") for element in root.iterfind(".//*[@id]")} - packed:
    parser.error(f"no file for {', '.join(sorted(missing))}")

xml = ElementTree.tostring(root, encoding="utf-8")
arguments.document.write_bytes(struct.pack("<3I", 0, len(xml), len(data)) + xml + data)
