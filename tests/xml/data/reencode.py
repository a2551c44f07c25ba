"""Reads a compressed document and writes the same tree again, both with Python's own libraries."""
import sys
import xml.etree.ElementTree as tree
import zlib

root = tree.fromstring(zlib.decompress(sys.stdin.buffer.read()))
sys.stdout.buffer.write(zlib.compress(tree.tostring(root, "utf-8", xml_declaration=True), 1))
