#!/usr/bin/python3
"""Writes the small fonts of the corpus, which the tests of platform/fonts use too.

Needs the Debian package python3-fonttools. Run it in this folder after a change.
"""
from fontTools.feaLib.builder import addOpenTypeFeaturesFromString
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.pens.ttGlyphPen import TTGlyphPen

ADVANCES = {".notdef": 500, "A": 600, "V": 700, "T": 400, "space": 250}


def draw(pen, name):
    """A box as wide as the advance less 100, with a curved side for "V"."""
    if name == "space":
        return
    right = ADVANCES[name] - 50
    pen.moveTo((50, 0))
    pen.lineTo((50, 700))
    pen.lineTo((right, 700))
    if name == "V":
        if isinstance(pen, TTGlyphPen):
            pen.qCurveTo((right + 40, 350), (right, 0))
        else:
            pen.curveTo((right + 40, 500), (right + 40, 200), (right, 0))
    else:
        pen.lineTo((right, 0))
    pen.closePath()


def build(path, truetype, features="", symbol=False):
    builder = FontBuilder(1000, isTTF=truetype)
    builder.setupGlyphOrder(list(ADVANCES))
    offset = 0xF000 if symbol else 0
    builder.setupCharacterMap(
        {offset + code: name for code, name in {65: "A", 86: "V", 84: "T", 32: "space"}.items()})
    if truetype:
        glyphs = {}
        for name in ADVANCES:
            pen = TTGlyphPen(None)
            draw(pen, name)
            glyphs[name] = pen.glyph()
        builder.setupGlyf(glyphs)
    else:
        strings = {}
        for name, advance in ADVANCES.items():
            pen = T2CharStringPen(advance, None)
            draw(pen, name)
            strings[name] = pen.getCharString()
        builder.setupCFF("Boxes", {}, strings, {})
    builder.setupHorizontalMetrics({name: (width, 50) for name, width in ADVANCES.items()})
    builder.setupHorizontalHeader(ascent=800, descent=-200, lineGap=300)
    builder.setupNameTable({"familyName": "Boxes", "styleName": "Regular"})
    builder.setupOS2(sTypoAscender=800, sTypoDescender=-200, usWinAscent=900, usWinDescent=250,
                     yStrikeoutPosition=260, yStrikeoutSize=48)
    builder.setupPost(underlinePosition=-110, underlineThickness=60, italicAngle=-12)
    if symbol:
        for table in builder.font["cmap"].tables:
            table.platEncID = 0 if table.platformID == 3 else table.platEncID
        builder.font["cmap"].tables = [t for t in builder.font["cmap"].tables if t.platformID == 3]
    if features:
        addOpenTypeFeaturesFromString(builder.font, features)
    builder.font["head"].created = builder.font["head"].modified = 0
    builder.font.recalcTimestamp = False
    builder.save(path)


# "A V" is a pair of its own; "T" stands nearer to both letters by their class.
PAIRS = """
feature kern {
    pos A V -80;
    @letters = [A V];
    pos [T] @letters -45;
} kern;
"""

build("corpus/pairs.ttf", True, PAIRS)
build("corpus/curves.otf", False, PAIRS)
build("corpus/symbols.ttf", True, symbol=True)
