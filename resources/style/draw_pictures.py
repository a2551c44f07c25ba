#!/usr/bin/python3
"""Draws every picture of the style "Default" and of the library itself.

usage: draw_pictures.py FOLDER

What default.xml names goes to FOLDER/style, what the code loads by name to FOLDER/module. Coordinates are
pixels from the top left corner, so a sharp line of one pixel runs through x.5. Angles are degrees, clockwise
from the right.
"""
import math
import pathlib
import shutil
import struct
import sys

import cairo

# Colours ---------------------------------------------------------------------------------------------------


def rgb(digits, alpha=255):
    return (*bytes.fromhex(digits), alpha)


def grey(level, alpha=255):
    return (level, level, level, alpha)


def veil(alpha):
    return grey(0xFF, alpha)


# Elements are grey: the style tints each with one of the user's main colours, which keeps the brightness.
DISC, WELL, SCREEN, CARD, LINE, TITLE = grey(0x0C), grey(0x18), grey(0x1C), grey(0x32), grey(0x3C), grey(0x42)
EDGE, DIM, MID, FOCUS = grey(0x50), grey(0x70), grey(0x90), grey(0xE6)
MARK, DRAGGED, FULL = grey(0xD8), grey(0xF0), grey(0xFF)

# Icons are never tinted. These repeat the colours of default.xml.
TEXT, SHAPE, RED, GREEN, NOTICE = map(rgb, ("E0E7EE", "8FD3FF", "FF665E", "7BDC8C", "A9C4E0"))
BLACK, WHITE = grey(0x00), grey(0xFF)

# Shapes: each is a function that draws itself with the context's colour and line width ---------------------


def stroked(path):
    return lambda c: (c.new_path(), path(c), c.stroke())


def filled(path):
    return lambda c: (c.new_path(), path(c), c.fill())


def through(numbers, closed=False):
    def path(c):
        for x, y in zip(numbers[::2], numbers[1::2]):
            c.line_to(x, y)
        if closed:
            c.close_path()

    return path


def rounded(x, y, width, height, radius, bottom_radius=None):
    below = radius if bottom_radius is None else bottom_radius

    def path(c):
        c.arc(x + width - radius, y + radius, radius, -math.pi / 2, 0)
        c.arc(x + width - below, y + height - below, below, 0, math.pi / 2)
        c.arc(x + below, y + height - below, below, math.pi / 2, math.pi)
        c.arc(x + radius, y + radius, radius, math.pi, 1.5 * math.pi)
        c.close_path()

    return path


def line(*numbers):
    return stroked(through(numbers))


def outline(*numbers):
    return stroked(through(numbers, closed=True))


def solid(*numbers):
    """A filled polygon with the line's round corners."""
    return lambda c: (filled(through(numbers))(c), outline(*numbers)(c))


def curve(x, y, *numbers):
    """Cubic pieces of six numbers each."""

    def path(c):
        c.move_to(x, y)
        for start in range(0, len(numbers), 6):
            c.curve_to(*numbers[start : start + 6])

    return stroked(path)


def arc(x, y, radius, start, end):
    return stroked(lambda c: c.arc(x, y, radius, math.radians(start), math.radians(end)))


def ring(x, y, radius):
    return arc(x, y, radius, 0, 360)


def oval(x, y, radius_x, radius_y):
    def path(c):
        c.save()
        c.transform(cairo.Matrix(radius_x, 0, 0, radius_y, x, y))
        c.arc(0, 0, 1, 0, 2 * math.pi)
        c.restore()

    return stroked(path)


def dot(x, y, radius):
    return filled(lambda c: c.arc(x, y, radius, 0, 2 * math.pi))


def frame(x, y, width, height, radius=1.5):
    return stroked(rounded(x, y, width, height, radius))


def block(x, y, width, height, radius=0.7, bottom_radius=None):
    return filled(rounded(x, y, width, height, radius, bottom_radius))


# Pictures and their files ----------------------------------------------------------------------------------


class Picture:
    """Every operation returns the picture, so that layers read from the bottom up."""

    def __init__(self, width, height, zoom=1):
        self.width, self.height = width, height
        self.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
        self.context = cairo.Context(self.surface)
        self.context.set_line_cap(cairo.LINE_CAP_ROUND)
        self.context.set_line_join(cairo.LINE_JOIN_ROUND)
        self.context.scale(zoom, zoom)
        self.clear_colour = None

    def draw(self, colour, *shapes, pen=1):
        if colour:
            self.clear_colour = self.clear_colour or colour
            self.context.set_source_rgba(*(part / 255 for part in colour))
            self.context.set_line_width(pen)
            for shape in shapes:
                shape(self.context)
        return self

    def inside(self, path):
        path(self.context)
        self.context.clip()
        return self

    def transposed(self):
        picture = Picture(self.height, self.width)
        picture.context.transform(cairo.Matrix(0, 1, 1, 0, 0, 0))
        picture.context.set_source_surface(self.surface)
        picture.context.paint()
        picture.clear_colour = self.clear_colour
        return picture

    def pixels(self):
        """Blue, green, red, alpha; not premultiplied. Clear pixels have the lowest layer's colour, or enlarging
        the picture would mix black into its edges."""
        self.surface.flush()
        clear = (*(self.clear_colour or BLACK)[2::-1], 0)
        for *colour, alpha in struct.iter_unpack("4B", self.surface.get_data()):
            yield (*(round(part * 255 / alpha) for part in colour), alpha) if alpha else clear

    def as_tga(self):
        true_colour, top_row_first, alpha_bits = 2, 0x20, 8
        header = struct.pack("<2xB9x2H2B", true_colour, self.width, self.height, 32, top_row_first | alpha_bits)
        return header + b"".join(map(bytes, self.pixels()))

    def as_mask(self):
        """The file that RAlphaMask loads: tiles of 16 by 16 coverages."""
        tile, detailed = 16, 1
        alphas = [pixel[3] for pixel in self.pixels()]
        lefts, tops = range(0, self.width, tile), range(0, self.height, tile)
        data = struct.pack("<2I2H8x", self.width, self.height, len(lefts), len(tops))
        for top in tops:
            for left in lefts:
                data += struct.pack("<I", detailed) + bytes(
                    alphas[y * self.width + x] if x < self.width and y < self.height else 0
                    for y in range(top, top + tile)
                    for x in range(left, left + tile)
                )
        return data + b"MASK"


# Elements. They are stretched between their corners and raise a control's minimal size, so they are small --


def box(fill, edge=None, radius=3):
    return Picture(12, 12).draw(fill, block(0, 0, 12, 12, radius)).draw(edge, frame(0.5, 0.5, 11, 11, radius - 0.5))


def card(fill, edge=None):
    return Picture(16, 16).draw(fill, block(1, 1, 14, 14, 5)).draw(edge, frame(1.5, 1.5, 13, 13, 4.5))


def footed(fill, foot, bottom_radius=3):
    picture = Picture(12, 12).inside(rounded(0, 0, 12, 12, 3, bottom_radius))
    return picture.draw(fill, block(0, 0, 12, 10, 0)).draw(foot, block(0, 10, 12, 2, 0))


def check_mark(is_round, state, colour):
    radius = 7 if is_round else 3
    body, picture = block(0, 0, 14, 14, radius), Picture(14, 14)
    if state == "on" and not is_round:
        return picture.draw(colour, body).draw(WELL, line(3.6, 7.3, 6, 9.7, 10.5, 4.5), pen=1.9)
    inner = {"off": [], "on": [dot(7, 7, 3.6)], "grayed": [block(3, 6, 8, 2, 1)]}[state]
    return picture.draw(WELL, body).draw(colour, frame(0.5, 0.5, 13, 13, radius - 0.5), *inner)


def dial(size, colour):
    middle = size / 2
    picture = Picture(size, size).draw(colour, arc(middle, middle, middle - 3.5, 135, 405), pen=1.4)
    return picture.draw(DISC, dot(middle, middle, middle - 6))


def scroll_bar(thickness):
    """The size factor makes a bar thicker, but not its ends longer."""
    middle, arm = thickness / 2, 0.225 * thickness
    chevrons = (
        line(x + depth, middle - arm, x - depth, middle, x + depth, middle + arm)
        for x, depth in ((5.8, arm / 2), (26.2, -arm / 2))
    )
    return Picture(32, thickness).draw(veil(12), block(0, 0, 32, thickness, 3)).draw(FOCUS, *chevrons, pen=1.3)


def elements():
    # A caption bar is cut, not stretched, to its height: these are tall enough for the largest size factor.
    yield "windowtitle", Picture(12, 68).draw(TITLE, block(0, 0, 12, 68, 0))
    yield "cardtitle", Picture(16, 50).draw(TITLE, block(1, 1, 14, 49, 5, 0))
    yield "card", card(CARD)
    yield "screen", card(SCREEN, LINE)
    yield "screenfocused", card(SCREEN, MID)
    for name, edge in ("track", LINE), ("well", EDGE), ("wellhl", MID), ("wellfocused", FOCUS):
        yield name, box(WELL, edge)

    yield "clear", box(None)
    yield "focus", box(None, FOCUS)
    yield "faint", box(veil(12))
    yield "captionbutton", box(veil(20))
    for suffix, rest, pressed in ("", 32, 72), ("hl", 60, 88):
        yield "button" + suffix, box(veil(rest))
        yield "buttonfocused" + suffix, box(veil(rest), FOCUS)
        yield "buttonclicked" + suffix, box(veil(pressed), FULL)

    for kind, is_round in ("check", False), ("radio", True):
        for state, rest, hl in ("off", grey(0x9C), FOCUS), ("on", MARK, FULL), ("grayed", MARK, FULL):
            yield kind + state, check_mark(is_round, state, rest)
            yield kind + state + "hl", check_mark(is_round, state, hl)

    yield "level", footed(veil(88), FULL)
    yield "levelhl", footed(veil(108), FULL)
    yield "leveldragged", footed(grey(0xF0, 56), DRAGGED)
    yield "leveldisabled", footed(veil(22), DIM)
    yield "valuehl", Picture(20, 12).draw(veil(32), block(2, 0, 18, 12, 3))

    for name, size in ("knob", 36), ("rotator", 51):
        yield name, dial(size, MID)
        yield name + "focused", dial(size, FOCUS)
    # The size of its face is the size of a knob.
    for name, edge in ("knobface", None), ("knobfacefocused", FOCUS):
        yield name, Picture(140, 36).draw(veil(12), block(0, 0, 140, 36, 3)).draw(edge, frame(0.5, 0.5, 139, 35, 2.5))
    for suffix, colour in ("", FULL), ("dragged", DRAGGED), ("disabled", DIM):
        yield "pointer" + suffix, Picture(8, 8).draw(colour, dot(4, 4, 3))

    for thickness in 12, 18, 24:
        yield f"hscrollbar{thickness}", scroll_bar(thickness)
        yield f"vscrollbar{thickness}", scroll_bar(thickness).transposed()
    for suffix, colour in ("", MID), ("hl", FOCUS), ("dragged", DRAGGED):
        yield "locator" + suffix, Picture(12, 12).draw(colour, block(3, 3, 6, 6, 2))

    yield "tab", footed(grey(0xE0, 40), FULL, bottom_radius=0)
    yield "tabdisabled", footed(veil(22), DIM, bottom_radius=0)
    wash = grey(0xE0, 56)
    row = Picture(12, 12).inside(rounded(0, 0, 12, 12, 2))
    yield "row", row.draw(wash, block(0, 0, 12, 12, 0)).draw(FULL, block(0, 0, 2, 12, 0))
    yield "rowcursor", box(None, MID, radius=2)
    yield "menurow", box(wash, radius=2)
    for state in "off", "on", "grayed":
        picture = Picture(14, 14)
        picture.context.translate(-1, -1)
        yield "rowcheck" + state, picture.draw(TEXT, *ICONS["checkbox" + state], pen=1.3)

    for suffix, colour in ("", DIM), ("hl", FOCUS), ("clicked", FULL):
        splitter = Picture(5, 5).draw(colour, block(0, 2, 5, 1, 0))
        yield "hsplitter" + suffix, splitter
        yield "vsplitter" + suffix, splitter.transposed()


# Icons, 16 by 16 -------------------------------------------------------------------------------------------


def gear():
    numbers = []
    for tooth in range(0, 360, 60):
        for angle, radius in (-20, 4.2), (-12, 6), (12, 6), (20, 4.2):
            turn = math.radians(tooth + angle)
            numbers += 8 + radius * math.sin(turn), 8 - radius * math.cos(turn)
    return outline(*numbers)


PAGE = outline(3.5, 1.5, 9.5, 1.5, 12.5, 4.5, 12.5, 14.5, 3.5, 14.5)
FOLDER = outline(1.5, 3.5, 6, 3.5, 7.5, 5.5, 14.5, 5.5, 14.5, 13.5, 1.5, 13.5)
TRAY = line(2.5, 10.5, 2.5, 13.5, 13.5, 13.5, 13.5, 10.5)
LENS = ring(7, 7, 4.7), line(10.6, 10.6, 14, 14)
SQUARE = frame(2.5, 2.5, 11, 11)


def plus(x, y, arm):
    return line(x, y - arm, x, y + arm), line(x - arm, y, x + arm, y)


def cross(x, y, arm):
    return line(x - arm, y - arm, x + arm, y + arm), line(x + arm, y - arm, x - arm, y + arm)


ICONS = {
    "left": [line(10, 4, 6, 8, 10, 12)],
    "right": [line(6, 4, 10, 8, 6, 12)],
    "up": [line(4, 10, 8, 6, 12, 10)],
    "down": [line(4, 6, 8, 10, 12, 6)],
    "add": [ring(8, 8, 6), *plus(8, 8, 2.7)],
    "delete": [
        line(2.5, 4.5, 13.5, 4.5),
        line(6, 4.5, 6.5, 2.5, 9.5, 2.5, 10, 4.5),
        line(4, 4.5, 4.7, 13.5, 11.3, 13.5, 12, 4.5),
    ],
    "moveup": [line(8, 13.5, 8, 3), line(4, 7, 8, 3, 12, 7)],
    "movedown": [line(8, 2.5, 8, 13), line(4, 9, 8, 13, 12, 9)],
    "duplicate": [frame(5.5, 5.5, 9, 9), line(2.5, 10.5, 2.5, 2.5, 10.5, 2.5), *plus(10, 10, 2)],
    "report": [PAGE, line(6, 7.5, 10, 7.5), line(6, 10.5, 10, 10.5)],
    "list": [shape for y in (4.5, 8.5, 12.5) for shape in (dot(3, y, 1), line(6, y, 13.5, y))],
    "eye": [curve(1.5, 8, 4.5, 2.7, 11.5, 2.7, 14.5, 8, 11.5, 13.3, 4.5, 13.3, 1.5, 8), dot(8, 8, 2)],
    "plus": plus(8.5, 8.5, 4.5),
    "minus": [line(4, 8.5, 13, 8.5)],
    "mul": [line(8, 3.5, 8, 12.5), line(4.1, 5.75, 11.9, 10.25), line(4.1, 10.25, 11.9, 5.75)],
    "div": [line(3.5, 8.5, 12.5, 8.5), dot(8, 5, 1.1), dot(8, 12, 1.1)],
    "close": cross(8, 8, 4),
    "maximize": [frame(3.5, 3.5, 9, 9)],
    "unmaximize": [frame(3.5, 6.5, 7, 7), line(6.5, 3.5, 13.5, 3.5, 13.5, 10.5)],
    "minimize": [line(4, 11.5, 12, 11.5)],
    "help": [curve(5.4, 5.8, 5.4, 2.6, 10.7, 2.6, 10.7, 5.7, 10.7, 7.8, 8, 7.6, 8, 9.8), dot(8, 12.5, 1)],
    "collapse": [line(3.5, 3.5, 12.5, 3.5), line(4, 11.5, 8, 7.5, 12, 11.5)],
    "load": [TRAY, line(8, 10, 8, 2.5), line(5, 5.5, 8, 2.5, 11, 5.5)],
    "save": [TRAY, line(8, 2.5, 8, 10), line(5, 7, 8, 10, 11, 7)],
    "saveas": [TRAY, line(6.5, 2.5, 6.5, 10), line(4, 7.5, 6.5, 10, 9, 7.5), *plus(12.5, 4.5, 2)],
    "deletefile": [PAGE, *cross(8, 9, 1.8)],
    "directory": [FOLDER],
    "directoryup": [FOLDER, line(8, 11.5, 8, 8), line(6, 9.7, 8, 7.7, 10, 9.7)],
    "cancel": [ring(8, 8, 6), *cross(8, 8, 2.2)],
    "ok": [line(3, 8.5, 6.5, 12, 13, 4.5)],
    "default": [arc(8, 8.3, 5, -140, 165), line(3.3, 2.3, 3.5, 5.7, 6.9, 5.5)],
    "enable": [arc(8, 8.6, 4.9, -52, 232), line(8, 2.4, 8, 7.6)],
    "pencil": [outline(3, 13, 3.7, 10, 10.7, 3, 13, 5.3, 6, 12.3), line(9.2, 4.6, 11.4, 6.8)],
    "selector": [
        line(8 + 5.5 * x, 8 + 2.5 * y, 8 + 5.5 * x, 8 + 5.5 * y, 8 + 2.5 * x, 8 + 5.5 * y)
        for x in (-1, 1)
        for y in (-1, 1)
    ],
    "eraser": [
        outline(2.3, 10, 9.3, 3, 13.7, 7.4, 7.6, 13.5, 5.8, 13.5),
        line(5.5, 6.8, 9.9, 11.2),
        line(8, 13.5, 13.5, 13.5),
    ],
    "arrow": [line(3.5, 12.5, 12.5, 3.5), line(8, 3.5, 12.5, 3.5, 12.5, 8), line(3.5, 8, 3.5, 12.5, 8, 12.5)],
    "clipboardcopy": [frame(5.5, 5.5, 8, 9), line(2.5, 10.5, 2.5, 2.5, 9.5, 2.5)],
    "clipboardpaste": [
        line(5, 3.5, 3.5, 3.5, 3.5, 14.5, 12.5, 14.5, 12.5, 3.5, 11, 3.5),
        block(5.5, 1.5, 5, 3.5),
        line(6, 8.5, 10, 8.5),
        line(6, 11.5, 10, 11.5),
    ],
    "process": [gear(), ring(8, 8, 1.7)],
    "play": [solid(5, 3.5, 12.5, 8, 5, 12.5)],
    "pause": [block(4, 3, 3, 10), block(9, 3, 3, 10)],
    "zoomin": [*LENS, *plus(7, 7, 2)],
    "zoomout": [*LENS, line(5, 7, 9, 7)],
    "zoomdefault": [*LENS, dot(7, 7, 1.5)],
    "bullet1": [dot(8, 8, 2.6)],
    "bullet2": [ring(8, 8, 2.6)],
    "bullet3": [block(5.5, 5.5, 5, 5)],
    "checkboxoff": [SQUARE],
    "checkboxon": [SQUARE, line(5.2, 8.2, 7.2, 10.2, 10.8, 6)],
    "checkboxgrayed": [SQUARE, line(5.5, 8, 10.5, 8)],
    "www": [ring(8, 8, 6), oval(8, 8, 2.6, 6), line(2, 8, 14, 8)],
    "mail": [frame(1.5, 3.5, 13, 9), line(2.5, 4.8, 8, 9, 13.5, 4.8)],
    "phone": [frame(4.5, 1.5, 7, 13), dot(8, 12, 0.9)],
}

# The pictures of message boxes: drawn like icons, two and a half times as large.
BADGE = ring(8, 8, 7.2)
MESSAGES = {
    "yes": (GREEN, BADGE, line(4.8, 8.3, 7, 10.5, 11.2, 5.8)),
    "no": (RED, BADGE, *cross(8, 8, 2.5)),
    "notice": (NOTICE, BADGE, line(8, 7.3, 8, 11.5), dot(8, 4.9, 0.65)),
    "question": (
        NOTICE,
        BADGE,
        curve(5.9, 6.3, 5.9, 3.7, 10.1, 3.7, 10.1, 6.2, 10.1, 7.9, 8, 7.7, 8, 9.4),
        dot(8, 11.5, 0.65),
    ),
    "exclamation": (RED, outline(8, 1.6, 15.1, 14, 0.9, 14), line(8, 6, 8, 9.7), dot(8, 11.8, 0.65)),
}

# Cursors, 21 by 21. Their hot spots stand in default.xml.
CURSORS = {
    "arrow": [solid(4, 3, 4, 16, 7.3, 13, 9.7, 18, 11.3, 17.2, 9, 12.3, 13.3, 12.3)],
    "wait": [outline(6, 3.5, 15, 3.5, 15, 5.5, 10.5, 10.5, 15, 15.5, 15, 17.5, 6, 17.5, 6, 15.5, 10.5, 10.5, 6, 5.5)],
    "cross": plus(10.5, 10.5, 7.5),
    "ibeam": [line(10.5, 4, 10.5, 17), line(8, 3.5, 13, 3.5), line(8, 17.5, 13, 17.5)],
    "link": [solid(8, 3, 9.3, 3, 9.3, 9, 15.5, 10.3, 15.5, 14.5, 14.3, 18, 8.5, 18, 4.5, 12.5, 5.5, 11.6, 8, 13.5)],
    "no": [ring(10.5, 10.5, 6.5), line(6, 6, 15, 15)],
    "pen": [solid(3.5, 17.5, 4.5, 14, 14, 4.5, 16.5, 7, 7, 16.5)],
    "eraser": [solid(3.5, 13, 11.5, 5, 16.5, 10, 9.5, 17, 7.5, 17)],
    "selection": [*plus(6.5, 6.5, 4), line(13.5, 10.5, 17.5, 10.5, 17.5, 17.5, 10.5, 17.5, 10.5, 13.5)],
    "move": [
        *plus(10.5, 10.5, 7.5),
        solid(8.7, 5, 10.5, 3, 12.3, 5),
        solid(8.7, 16, 10.5, 18, 12.3, 16),
        solid(5, 8.7, 3, 10.5, 5, 12.3),
        solid(16, 8.7, 18, 10.5, 16, 12.3),
    ],
    "size": [line(5, 5, 16, 16), solid(4.5, 8.5, 4.5, 4.5, 8.5, 4.5), solid(16.5, 12.5, 16.5, 16.5, 12.5, 16.5)],
    "arrowud": [line(10.5, 4, 10.5, 17), solid(7.7, 6.3, 10.5, 3, 13.3, 6.3), solid(7.7, 14.7, 10.5, 18, 13.3, 14.7)],
    "arrowlr": [line(4, 10.5, 17, 10.5), solid(6.3, 7.7, 3, 10.5, 6.3, 13.3), solid(14.7, 7.7, 18, 10.5, 14.7, 13.3)],
    "hollow": [],
}

# The equalizer's kinds of band, 26 by 16.
BANDS = {
    "peak": curve(1, 12.5, 10, 12.5, 10, 3, 13, 3, 16, 3, 16, 12.5, 25, 12.5),
    "lowshelf": curve(1, 3.5, 17, 3.5, 9, 12.5, 25, 12.5),
    "highshelf": curve(1, 12.5, 17, 12.5, 9, 3.5, 25, 3.5),
    "lowpass": curve(1, 4.5, 6, 4.5, 10, 4.5, 13, 4.5, 19, 4.5, 20, 9, 22, 14),
    "highpass": curve(25, 4.5, 20, 4.5, 16, 4.5, 13, 4.5, 7, 4.5, 6, 9, 4, 14),
    "bandpass": curve(5, 14, 8, 8, 9, 3, 13, 3, 17, 3, 18, 8, 21, 14),
    "notch": curve(1, 3.5, 11, 3.5, 12, 5, 13, 14, 14, 5, 15, 3.5, 25, 3.5),
}

# The numbers in its points, 19 by 19. Strokes look the same on every machine; a system font would not.
DIGITS = {
    1: [line(7.5, 7, 9.9, 5.5, 9.9, 13.5)],
    2: [curve(7.1, 7.6, 7.1, 4.7, 11.8, 4.7, 11.8, 7.6, 11.8, 9.6, 8.6, 11.3, 7.1, 13.5), line(7.1, 13.5, 12, 13.5)],
    3: [arc(9.5, 7.4, 1.95, -160, 100), arc(9.5, 11.4, 2.15, -100, 160)],
    4: [line(10.9, 13.5, 10.9, 5.5, 6.5, 11.5, 12.4, 11.5)],
    5: [line(11.6, 5.5, 7.7, 5.5, 7.4, 9.3), arc(9.3, 11, 2.55, -138, 145)],
    6: [ring(9.5, 11.1, 2.45), curve(11.4, 6.1, 9.6, 4.6, 7.05, 5.8, 7.05, 11.1)],
}

# Masks take their colour where they are drawn: width, height, shapes.
MASKS = {
    "shape": (24, 24, curve(2, 12, 5, 1, 9, 1, 12, 12, 15, 23, 19, 23, 22, 12)),
    "harmonics": (24, 24, *(block(x, 20 - height, 3, height) for x, height in ((3, 16), (8, 11), (13, 8), (18, 4)))),
    "keyboard": (18, 16, frame(1.5, 3.5, 15, 9), line(6, 10, 12, 10), *(dot(x, 6.7, 0.8) for x in (5, 7.7, 10.3, 13))),
    "enter": (24, 12, line(21.5, 1.5, 21.5, 7.5, 3, 7.5), line(6, 4.5, 3, 7.5, 6, 10.5)),
    "backspace": (20, 5, line(19, 2.5, 1.5, 2.5), line(4, 0.7, 1.5, 2.5, 4, 4.3)),
}


def files():
    for name, picture in elements():
        yield f"style/{name}.tga", picture.as_tga()
    for name, shapes in ICONS.items():
        yield f"style/icon{name}.tga", Picture(16, 16).draw(TEXT, *shapes, pen=1.3).as_tga()
    for name, (colour, *shapes) in MESSAGES.items():
        yield f"style/bitmap{name}.tga", Picture(40, 40, zoom=2.5).draw(colour, *shapes, pen=0.8).as_tga()
    for name, shapes in CURSORS.items():
        cursor = Picture(21, 21).draw(BLACK, *shapes, pen=3.2).draw(WHITE, *shapes, pen=1.2)
        yield f"style/cursor{name}.tga", cursor.as_tga()

    for name, shape in BANDS.items():
        yield f"module/eq{name}.tga", Picture(26, 16).draw(SHAPE, shape, pen=1.4).as_tga()
    for number, shapes in DIGITS.items():
        point = Picture(19, 19).draw(rgb("151A21"), dot(9.5, 9.5, 8.5)).draw(SHAPE, ring(9.5, 9.5, 8.5), pen=1.5)
        yield f"module/eqeqpoint{number}.tga", point.draw(WHITE, *shapes, pen=1.5).as_tga()
    for name, (width, height, *shapes) in MASKS.items():
        yield f"module/mask{name}.mask", Picture(width, height).draw(WHITE, *shapes, pen=1.3).as_mask()


def main(folder):
    for part in folder / "style", folder / "module":
        shutil.rmtree(part, ignore_errors=True)  # a picture that is drawn no more must not stay in the library
        part.mkdir(parents=True)
    for name, content in files():
        (folder / name).write_bytes(content)


if __name__ == "__main__":
    main(pathlib.Path(sys.argv[1]))
