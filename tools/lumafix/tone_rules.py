#!/usr/bin/env python3
"""Makes lumafix/tone_rules.h: the rules that choose a photo's tone curve, and the curves.

A rule program looks at three figures of a photo: how far up its highlights reach, how many of its
samples are dark, and how many are nearly black. The first two choose an entry, the third one of the
entry's curves. The curves here follow from the middle of what each rule catches, so that neighbours
differ little; the constants of STYLES are what was tuned by looking at photos.

Usage: tone_rules.py > lumafix/tone_rules.h
"""

from math import floor, log10

ALWAYS = 101  # a threshold in percent that every photo is below

POWER, KNEE, POLYNOMIAL = 1, 2, 3


class Style:
    """How a kind of photo wants to be treated."""

    def __init__(self, lift, contrast, open_shadows, middle=0.5):
        self.lift = lift  # how strongly dark photos are brightened
        self.contrast = contrast  # how steep the middle becomes
        self.open_shadows = open_shadows  # how far deep shadows are opened
        self.middle = middle  # the share of dark samples that is left as it is


STANDARD = Style(lift=0.62, contrast=0.30, open_shadows=1.0)
FLASH = Style(lift=0.50, contrast=0.18, open_shadows=1.0)
LANDSCAPE = Style(lift=0.50, contrast=0.40, open_shadows=0.8)
PORTRAIT = Style(lift=0.62, contrast=0.14, open_shadows=0.9)
NIGHT = Style(lift=0.35, contrast=0.22, open_shadows=0.15, middle=0.75)
NIGHT_FLASH = Style(lift=0.40, contrast=0.16, open_shadows=0.35, middle=0.65)


def multiply(a, b):
    product = [0.0] * (len(a) + len(b) - 1)
    for i, x in enumerate(a):
        for j, y in enumerate(b):
            product[i + j] += x * y
    return product


def add(a, b, factor):
    size = max(len(a), len(b))
    a, b = a + [0.0] * (size - len(a)), b + [0.0] * (size - len(b))
    return [x + factor * y for x, y in zip(a, b)]


def s_curve(style, highlight, dark, black):
    """Coefficients over 0..1 of a curve through (0, 0) and (1, 1); all arguments are shares."""
    lift = style.lift * (dark - style.middle)
    lift += 0.8 * max(0.0, 0.80 - highlight)  # room above the highlights
    lift = max(-0.18, min(0.75, lift))
    shadows = style.open_shadows * black
    # Contrast takes from both ends what it gives the middle; a photo full of deep shadows has none
    # to give.
    contrast = style.contrast * (1 - black)

    x, rest = [0.0, 1.0], [1.0, -1.0]
    hill = multiply(x, rest)
    curve = add(x, hill, lift)
    curve = add(curve, multiply(hill, [-1.0, 2.0]), contrast)
    shadow_hill = multiply(hill, multiply(rest, multiply(rest, rest)))
    return add(curve, shadow_hill, shadows)


def decimal(value):
    """Three bytes of mantissa, the highest first, and one of exponent, both signed."""
    if value == 0:
        return [0, 0, 0, 0]
    exponent = floor(log10(abs(value))) - 3  # four digits are all the curve's arithmetic keeps
    mantissa = round(value / 10.0**exponent)
    return list((mantissa & 0xFFFFFF).to_bytes(3, "big")) + [exponent & 0xFF]


class Entry:
    """Curves for photos whose share of dark samples is below a threshold.

    kinds names a curve for each record, from few black samples to many: "s" an S-curve, "power" one
    power over the whole range, a number a power above a knee at that level.
    """

    def __init__(self, threshold, parameter, *kinds):
        self.threshold, self.parameter, self.kinds = threshold, parameter, kinds


def black_thresholds(count):
    return {1: [ALWAYS], 2: [20, ALWAYS], 3: [10, 30, ALWAYS]}[count]


def records(style, entry, highlight, dark):
    data, lowest = [], 0
    thresholds = black_thresholds(len(entry.kinds))
    for threshold, kind in zip(thresholds, entry.kinds):
        highest = min(threshold, round(100 * dark))
        black = max(lowest, (lowest + highest) / 2) / 100
        if kind == "power":
            data += [threshold, POWER]
        elif kind == "s":
            coefficients = s_curve(style, highlight, dark, black)
            data += [threshold, POLYNOMIAL]
            for power, coefficient in enumerate(coefficients):
                data += decimal(coefficient * 255.0 ** (1 - power))
        else:
            data += [threshold, KNEE, kind]
        lowest = threshold
    return data


def program(style, weights, groups, length):
    """weights: of the black share in tenths, upper level of black, upper level of dark."""
    entries = [entry for _, group in groups for entry in group]
    data = [*weights, len(groups)]
    data += [len(group) for _, group in groups]
    data += [len(entry.kinds) for entry in entries]
    data += [threshold for threshold, _ in groups]
    for entry in entries:
        data += [entry.threshold, entry.parameter]
    lowest_highlight = 60
    for highlight, group in groups:
        lowest_dark = max(0, min(100, 215 - highlight))  # without highlights there is much dark
        for entry in group:
            dark = (lowest_dark + min(entry.threshold, 100)) / 200
            data += records(style, entry, (lowest_highlight + highlight) / 510, dark)
            lowest_dark = entry.threshold
        lowest_highlight = highlight
    data = list((len(data) + 3).to_bytes(2, "little")) + data
    data.append(sum(data) % 256)
    assert len(data) == length, len(data)
    return data


def bright_standard():
    return [
        Entry(33, 85, "power", "s", 30),
        Entry(47, 90, "power", "s", 20),
        Entry(60, 100, "power", "s"),
        Entry(74, 100, "power", "s", "s"),
        Entry(ALWAYS, 110, "power", 20),
    ]


def daylight(style):
    return program(
        style,
        (10, 40, 128),
        [
            (109, [Entry(ALWAYS, 100, "s")]),
            (184, [Entry(74, 100, "s", "s"), Entry(ALWAYS, 100, "s", "s")]),
            (215, [Entry(40, 100, "s", "s"), Entry(69, 100, "s", "s", "s"),
                   Entry(ALWAYS, 100, "s", "s")]),
            (255, bright_standard()),
        ],
        509,
    )


PROGRAMS = {
    "standard_rules": daylight(STANDARD),
    "standard_flash_rules": program(
        FLASH,
        (10, 40, 128),
        [
            (109, [Entry(ALWAYS, 100, "s")]),
            (144, [Entry(ALWAYS, 100, "s", "s")]),
            (199, [Entry(74, 100, "s", "s"), Entry(ALWAYS, 100, "s", "s")]),
            (224, [Entry(40, 100, "s", "s"), Entry(69, 100, "s", "s"),
                   Entry(ALWAYS, 100, "s", "s")]),
            (255, [Entry(33, 90, "power", "s", 30), Entry(47, 95, "power", 20),
                   Entry(60, 100, "power", "s", "s"), Entry(74, 100, "s", "s", "s"),
                   Entry(ALWAYS, 110, "power", 20)]),
        ],
        564,
    ),
    "landscape_rules": daylight(LANDSCAPE),
    "portrait_rules": program(
        PORTRAIT,
        (10, 40, 128),
        [
            (109, [Entry(ALWAYS, 100, "s")]),
            (179, [Entry(74, 100, "s", "s"), Entry(ALWAYS, 100, "s", "s")]),
            (229, [Entry(40, 100, "s", "s"), Entry(69, 100, "s", "s"),
                   Entry(ALWAYS, 100, "s", "s")]),
            (255, [Entry(33, 90, "power", 20, 30), Entry(47, 95, "power", 20, 30),
                   Entry(60, 100, "s", "s"), Entry(74, 100, "s", "s"),
                   Entry(ALWAYS, 110, "power", 20, 30)]),
        ],
        462,
    ),
    "night_rules": program(
        NIGHT,
        (10, 10, 60),
        [
            (99, [Entry(ALWAYS, 100, "s", "s")]),
            (199, [Entry(70, 100, "s", "s"), Entry(ALWAYS, 100, "s", "s")]),
            (255, [Entry(50, 95, "power"), Entry(80, 100, "s", "s"), Entry(ALWAYS, 105, "power")]),
        ],
        243,
    ),
    "night_flash_rules": program(
        NIGHT_FLASH,
        (10, 30, 90),
        [
            (109, [Entry(ALWAYS, 100, "s", "s")]),
            (199, [Entry(70, 100, "s", "s"), Entry(ALWAYS, 100, "s", "s")]),
            (255, [Entry(40, 95, "power"), Entry(60, 100, "s"), Entry(80, 100, "s", "s"),
                   Entry(ALWAYS, 110, "power")]),
        ],
        272,
    ),
}


def array(kind, name, values, per_line):
    print(f"inline constexpr {kind} {name}[{len(values)}] = {{")
    for start in range(0, len(values), per_line):
        print("    " + ", ".join(str(v) for v in values[start : start + per_line]) + ",")
    print("};\n")


def main():
    print("// The rules that choose a photo's tone curve. Made by tools/lumafix/tone_rules.py.")
    print("#pragma once\n\n#include <cstdint>\n\n// clang-format off\nnamespace lumafix {\n")
    print("// 10000 * i^0.01, the root that power curves are built from.")
    array("uint16_t", "hundredth_roots", [0] + [round(10000 * i**0.01) for i in range(1, 256)], 16)
    for name, data in PROGRAMS.items():
        array("uint8_t", name, data, 24)
    print("} // namespace lumafix")


main()
