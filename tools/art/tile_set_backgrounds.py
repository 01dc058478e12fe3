#!/usr/bin/env python3
"""Draws the background for each tile set, art/backgrounds/NAME: a shore at the top, and calm water behind the tiles.

Objects on the shore are between y = 300 and the waterline at y = 560. All phones show at least the middle 600 units of the width.
"""
import random

from compose import ART


def shape(d, fill, more=""):
    return f'<path d="{d}" fill="{fill}" {more}/>\n'


def line(d, colour, width):
    return f'<path d="{d}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round" stroke-linejoin="round"/>\n'


def dot(x, y, r, fill, more=""):
    return f'<circle cx="{x:g}" cy="{y:g}" r="{r:g}" fill="{fill}" {more}/>\n'


def at(x, y, size, *content):
    return f'<g transform="translate({x:g} {y:g}) scale({size:g})">\n{"".join(content)}</g>\n'


def hill(points, fill):
    """A hill whose outline goes through the points. It reaches down to the water."""
    d = f"M-10 570 V{points[0][1]}"
    for (x0, y0), (x1, y1) in zip([(-10, points[0][1])] + points, points):
        middle = (x0 + x1) / 2
        d += f" C{middle:g} {y0} {middle:g} {y1} {x1} {y1}"
    return shape(d + " L1110 570 Z", fill)


# --- By the sea: a lagoon with palms, a hut on stilts, and rocks

def palm(lean, leaf="#3f7f78", trunk="#7a5a62"):
    crown = "".join(shape(f"M0 0 C{dx * 0.4:g} {dy - 34} {dx * 0.9:g} {dy - 20} {dx} {dy} C{dx * 0.7:g} {dy - 6} {dx * 0.3:g} {dy * 0.4 + 2:g} 0 0 Z", leaf)
                    for dx, dy in ((-74, 22), (-62, -14), (-26, -44), (26, -46), (64, -12), (72, 26), (-34, 40), (36, 42)))
    return line(f"M0 0 Q{lean * 0.2:g} -80 {lean} -150", trunk, 11) + f'<g transform="translate({lean} -150)">{crown}</g>\n'


def hut(wall="#d9a08c", roof="#8a5a6a"):
    return (line("M-46 0 V-34 M46 0 V-34 M0 0 V-34", "#6a4a5c", 6) + shape("M-54 -32 H54 V-82 H-54 Z", wall) + shape("M-74 -76 L0 -134 L74 -76 Z", roof) + shape("M-16 -32 V-66 H16 V-32 Z", "#ffe0a0") + shape("M-46 -44 V-66 H-26 V-44 Z M26 -44 V-66 H46 V-44 Z", "#ffe0a0")
            + line("M-62 -32 H62", "#6a4a5c", 7))


SEA = (hill([(120, 430), (330, 478), (560, 440), (800, 486), (1110, 420)], "#7f9ec4") + hill([(80, 500), (300, 470), (520, 520), (760, 505), (960, 470), (1110, 500)], "#5f8fa8")
       + hill([(60, 530), (240, 512), (420, 540), (700, 552), (860, 520), (1110, 530)], "#ecc8a4")
       + at(250, 528, 1, palm(-34), at(46, 4, 0.8, palm(38))) + at(370, 540, 0.62, palm(28)) + at(880, 530, 0.95, palm(30), at(-50, 4, 0.75, palm(-40))) + at(700, 562, 0.95, hut()) + at(520, 562, 0.72, hut("#c9948c"))
       + line("M560 556 H650", "#6a4a5c", 6) + shape("M20 566 C30 520 70 506 104 530 C140 520 168 546 172 566 Z M960 566 C966 530 1000 520 1030 540 C1060 530 1090 548 1100 566 Z", "#6a7494"))


# --- The garden: terraces with trees in blossom, a glasshouse and hedges

def tree(crown, r=34):
    return line("M0 0 V-60", "#6a5560", 9) + dot(-r * 0.6, -66, r * 0.8, crown) + dot(r * 0.6, -66, r * 0.8, crown) + dot(0, -88, r, crown) + dot(-r * 0.3, -94, r * 0.4, "#fff", 'opacity="0.2"')


def glasshouse():
    return (shape("M-120 0 V-70 H120 V0 Z", "#9fc9b8") + shape("M-70 -70 C-70 -150 70 -150 70 -70 Z", "#b9dcc4") + shape("M-120 -70 C-120 -104 -70 -104 -70 -70 Z M70 -70 C70 -104 120 -104 120 -70 Z", "#aed3be")
            + line("M-120 -70 H120 M-96 0 V-92 M-70 0 V-84 M-40 0 V-122 M0 0 V-130 M40 0 V-122 M70 0 V-84 M96 0 V-92 M-120 -36 H120 M0 -130 V-150", "#f2f5d8", 4) + shape("M-20 0 V-46 A20 20 0 0 1 20 -46 V0 Z", "#ffe9a8"))


GARDEN = (hill([(150, 420), (380, 470), (600, 400), (860, 460), (1110, 410)], "#8fb49a") + hill([(100, 470), (340, 500), (640, 452), (900, 500), (1110, 462)], "#6f9c80")
          + "".join(at(x, y, s, tree(c)) for x, y, s, c in ((90, 500, 1, "#e0a0b4"), (200, 512, 0.8, "#8fbf7c"), (300, 516, 1, "#eab4c0"), (820, 506, 0.9, "#eab4c0"), (930, 508, 1.1, "#8fbf7c"), (1040, 492, 1, "#e0a0b4")))
          + at(560, 520, 1, glasshouse()) + hill([(60, 532), (260, 522), (560, 516), (860, 524), (1110, 528)], "#4f7f66")
          + "".join(dot(x, 540 + x * 7 % 13, 9, c) for x, c in zip(range(20, 1100, 34), ["#f0c0c8", "#f7dc8c", "#d6b0e0"] * 11)) + shape("M0 552 H1100 V570 H0 Z", "#3f6658"))


# --- The bakery: a quay of shops with awnings, roofs like icing

def shop(width, height, wall, roof, awning, kind):
    """A shop. Its roof looks like a gable with icing, a cupcake or a loaf of bread."""
    half = width / 2
    top = {"icing": shape(f"M{-half - 10} {-height} L0 {-height - 74} L{half + 10} {-height} Z", roof) + line(f"M{-half - 8} {-height} " + " ".join(f"q{(width + 16) / 12:g} 16 {(width + 16) / 6:g} 0" for _ in range(6)), "#fff0dc", 9),
           "cupcake": shape(f"M{-half - 6} {-height} C{-half - 20} {-height - 40} {-half * 0.5:g} {-height - 50} {-half * 0.5:g} {-height - 54} C{-half * 0.5:g} {-height - 90} {half * 0.5:g} {-height - 90} {half * 0.5:g} {-height - 54} C{half * 0.5:g} {-height - 50} {half + 20} {-height - 40} {half + 6} {-height} Z", roof) + dot(0, -height - 88, 13, "#d8606a"),
           "loaf": shape(f"M{-half - 8} {-height} C{-half - 8} {-height - 66} {half + 8} {-height - 66} {half + 8} {-height} Z", roof) + line(f"M{-half * 0.5:g} {-height - 14} l10 -26 M-4 {-height - 18} l10 -28 M{half * 0.5 - 8:g} {-height - 14} l10 -26", "#ffe0b0", 6)}[kind]
    windows = "".join(shape(f"M{x} {-height + 20} h24 v30 h-24 Z", "#ffe6a8") for x in range(int(-half + 16), int(half - 30), 38))
    stripes = "".join(shape(f"M{-half + i * width / 6:g} -62 h{width / 6:g} v18 a{width / 12:g} 8 0 0 1 {-width / 6:g} 0 Z", (awning, "#fff0dc")[i % 2]) for i in range(6))
    return shape(f"M{-half} 0 V{-height} H{half} V0 Z", wall) + top + windows + shape(f"M{-half + 12} 0 V-46 H{half - 12} V0 Z", "#ffdf9a") + line("M0 0 V-46", "#8a5560", 5) + stripes


BAKERY = (hill([(200, 420), (460, 470), (700, 430), (1110, 470)], "#c79a9c") + "".join(at(x, 556, s, shop(*look)) for x, s, look in (
    (60, 0.86, (130, 150, "#c98f88", "#a8685c", "#c9616a", "icing")), (196, 0.9, (120, 120, "#e0b494", "#b5785a", "#7f9cae", "loaf")), (322, 1, (120, 168, "#d6a0a0", "#e8b8c4", "#c9616a", "cupcake")),
    (452, 0.94, (126, 126, "#e6c09a", "#a8685c", "#d89a5c", "icing")), (586, 1.04, (130, 178, "#d89c8c", "#c98a5c", "#7f9cae", "loaf")), (722, 0.96, (122, 138, "#e0b4a4", "#e0c4d4", "#c9616a", "cupcake")),
    (850, 1, (124, 160, "#cf9788", "#a8685c", "#d89a5c", "icing")), (976, 0.9, (120, 124, "#e6c09a", "#c98a5c", "#c9616a", "loaf")), (1086, 0.95, (110, 156, "#d6a0a0", "#a8685c", "#7f9cae", "icing")))) + shape("M0 552 H1100 V570 H0 Z", "#7a4f5c"))


# --- Winter: a village in the snow below northern lights

def fir(snow="#eef4ff"):
    return shape("M-6 0 V-18 H6 V0 Z", "#4a4468") + shape("M0 -126 L26 -82 H14 L38 -46 H20 L48 -14 H-48 L-20 -46 H-38 L-14 -82 H-26 Z", "#4a6f8c") + shape("M0 -126 L18 -96 Q8 -90 0 -98 Q-8 -90 -18 -96 Z M-14 -82 L-30 -58 Q-18 -52 -8 -62 Q4 -50 14 -62 Q24 -52 30 -58 L14 -82 Z", snow)


def cottage(wall):
    return shape("M-46 0 V-54 H46 V0 Z", wall) + shape("M22 -84 V-114 H38 V-76 Z", "#7a5a74") + shape("M-64 -46 L0 -112 L64 -46 C52 -38 40 -50 28 -44 C16 -38 4 -50 -8 -44 C-20 -38 -32 -50 -44 -44 C-52 -40 -58 -42 -64 -46 Z", "#eef4ff") + shape("M-34 -12 V-36 H-14 V-12 Z M14 -12 V-36 H34 V-12 Z", "#ffdc8c") + line("M-24 -36 V-12 M24 -36 V-12", wall, 3)


WINTER = ("".join(f'<path d="M-20 {y} C220 {y - 120} 420 {y + 90} 640 {y - 30} S980 {y - 110} 1120 {y + 20}" fill="none" stroke="{c}" stroke-width="{w}" opacity="0.4" filter="url(#softer)"/>\n' for y, c, w in ((190, "#7ff0c8", 60), (240, "#a98cf0", 40), (150, "#7fd8f0", 30)))
          + shape("M-10 570 V430 L140 330 L230 400 L360 290 L520 430 L640 350 L780 440 L920 310 L1110 440 V570 Z", "#7f94c8") + shape("M360 290 L300 340 L330 352 L356 334 L384 356 L412 334 Z M920 310 L864 358 L900 366 L922 350 L950 368 L980 352 Z M140 330 L92 364 L136 372 L172 356 Z M640 350 L604 376 L640 384 L672 370 Z", "#eef4ff")
          + hill([(120, 480), (340, 500), (560, 470), (800, 502), (1110, 476)], "#c2d2f0") + "".join(at(x, y, s, fir()) for x, y, s in ((60, 524, 1), (130, 532, 0.8), (250, 524, 0.7), (470, 512, 0.8), (640, 510, 0.7), (880, 530, 0.9), (960, 524, 1.1), (1050, 530, 0.8)))
          + "".join(at(x, 548, s, cottage(c)) for x, s, c in ((200, 0.9, "#a8748c"), (340, 1, "#8c7aa8"), (560, 1.1, "#b5808c"), (720, 0.95, "#8c7aa8"), (830, 0.8, "#a8748c"))) + hill([(140, 548), (420, 540), (700, 546), (1110, 540)], "#dfe9fb"))


# Each place has the colours of the sky (from the top), the light, the water (from the horizon) and the haze above the shore.
PLACES = {
    "sea": (("#2f6fb0", "#6fb4d8", "#ffd0a8", "#ffe6b8"), "#fff0c0", ("#bfe0d8", "#5fb4c4", "#2a8aa8", "#125a80"), "#ffd8b8", SEA),
    "garden": (("#4a6f9c", "#8fb0b8", "#f2c8b0", "#ffe6b0"), "#fff0c0", ("#c2d0a8", "#7fa894", "#4a7f80", "#24505c"), "#f0dcb8", GARDEN),
    "bakery": (("#7a5a94", "#c9849c", "#ffb894", "#ffdca0"), "#ffe6b0", ("#e6a890", "#b87a88", "#85556f", "#4a2f4c"), "#ffc8a0", BAKERY),
    "winter": (("#141c50", "#2c3c84", "#6f7cc0", "#c8b8e0"), "#e6e0ff", ("#c2d2f0", "#7f9cd0", "#4468a8", "#1f3570"), "#b8c0ec", WINTER),
}


def gradient(name, stops, places):
    return f'<linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1">' + "".join(f'<stop offset="{at}" stop-color="{c}"/>' for at, c in zip(places, stops)) + "</linearGradient>\n"


def streaks(rng, count, spread, grow):
    return " ".join(f"M{rng.uniform(*spread(i)):.0f} {590 + i * grow} h{rng.uniform(60, 180):.0f}" for i in range(count))


# Places lanterns on the water. None of them is cut off by the edge of a phone's or tablet's screen, hidden by buttons, or
# close to another lantern.
def lanterns(rng):
    xs = []
    for i in range(10):
        free = [x for x in range(60, 1041) if all(abs(x - edge) >= 24 + i * 2.4 for edge in (126, 232, 296, 804, 868, 974))
                and all(abs(x - other) > 130 for other in xs[-3:])]
        xs.append(rng.choice(free))
    return "".join(at(x, 770 + i * 54, 0.5 + i * 0.05, '<use href="#lantern"/>\n') for i, x in enumerate(xs))


def draw(name, sky, glow, water, haze, shore):
    rng = random.Random(name)
    return f'''<svg xmlns="http://www.w3.org/2000/svg" width="1100" height="1700" viewBox="0 0 1100 1700" data-scale="1">
<defs>
{gradient("sky", sky, (0, 0.45, 0.8, 1))}{gradient("water", water, (0, 0.175, 0.42, 1))}<linearGradient id="haze" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{haze}" stop-opacity="0"/><stop offset="1" stop-color="{haze}" stop-opacity="0.45"/></linearGradient>
<linearGradient id="veil" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{water[1]}" stop-opacity="0"/><stop offset="1" stop-color="{water[1]}"/></linearGradient>
<radialGradient id="glow"><stop offset="0" stop-color="{glow}" stop-opacity="0.9"/><stop offset="1" stop-color="{glow}" stop-opacity="0"/></radialGradient>
<linearGradient id="ends" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#0a1030" stop-opacity="0.3"/><stop offset="0.22" stop-color="#0a1030" stop-opacity="0"/><stop offset="0.78" stop-color="#0a1030" stop-opacity="0"/><stop offset="1" stop-color="#0a1030" stop-opacity="0.3"/></linearGradient>
<radialGradient id="light"><stop offset="0" stop-color="#ffb84d" stop-opacity="0.75"/><stop offset="1" stop-color="#ff9a3c" stop-opacity="0"/></radialGradient>
<g id="lantern"><circle r="60" fill="url(#light)"/><path d="M-15 8 H15 L10 -18 H-10 Z" fill="#ffdf8e"/><path d="M-17 7 H17 L14 13 H-14 Z" fill="#8a3f2c"/><path d="M-12 22 H12 M-8 31 H8 M-5 40 H5" stroke="#ffc36b" stroke-width="4" stroke-linecap="round" opacity="0.5"/></g>
<filter id="soft" x="-10%" y="-10%" width="120%" height="120%"><feGaussianBlur stdDeviation="2.5"/></filter>
<filter id="softer" x="-10%" y="-60%" width="120%" height="220%"><feGaussianBlur stdDeviation="22"/></filter>
</defs>
<rect width="1100" height="570" fill="url(#sky)"/>
<ellipse cx="550" cy="560" rx="620" ry="330" fill="url(#glow)"/>
<g id="shore">
{shore}</g>
<rect y="300" width="1100" height="262" fill="url(#haze)"/>
<rect y="560" width="1100" height="1140" fill="url(#water)"/>
<svg y="560" width="1100" height="200" viewBox="0 560 1100 200"><use href="#shore" transform="matrix(1 0 0 -0.7 0 952)" opacity="0.25" filter="url(#soft)"/></svg>
<rect y="560" width="1100" height="200" fill="url(#veil)"/>
<path d="{streaks(rng, 58, lambda i: (0, 960), 18)}" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.08"/>
<path d="{streaks(rng, 40, lambda i: (470 - i * 2, 540), 16)}" stroke="{glow}" stroke-width="7" stroke-linecap="round" opacity="0.28"/>
<g opacity="0.8">
{lanterns(rng)}</g>
<rect width="1100" height="1700" fill="url(#ends)"/>
</svg>
'''


def main():
    for name, look in PLACES.items():
        (ART / f"backgrounds/{name}.svg").write_text(draw(name, *look))


if __name__ == "__main__":
    main()
