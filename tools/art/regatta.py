#!/usr/bin/env python3
"""Draws the regatta: the boats, seen from behind, the water with the finish line, and the picture that announces the event."""
from math import sin
from pathlib import Path

from shapes import C, E, G, L, P, R, Shine, colours_used, define, star

FOLDER = Path(__file__).parents[2] / "assets/art/regatta"
SAILS = ["red", "blue", "green", "violet", "orange"]   # the first one is for the player's boat
WIDTH, HEIGHT = 620, 660
LANES = 5


def write(name, width, height, content, extra="", attributes=""):
    (FOLDER / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}"{attributes}>\n'
        f'  <defs>{define(colours_used(content))}{extra}</defs>\n{content}</svg>\n')


def boat(sail):
    """A boat, 100 x 122. The lower edge of the hull is in the water."""
    emblem = P(star(11), "yellow", w=3) if sail == "red" else C(0, 0, 8, "white", w=3)
    return (E(50, 112, 40, 8, "#ffffff55") + P("M50 10 V92", "none", "#7a3f16", 6)
            + P("M46 16 C20 34 12 60 12 82 L46 86 Z", sail) + P("M54 24 C76 40 84 62 86 80 L54 84 Z", "cream")
            + P("M50 4 L70 11 L50 18 Z", sail, w=3) + G("translate(32 62)", emblem) + Shine("M38 32 C28 42 22 54 20 66", 4)
            + P("M14 88 H86 C84 106 74 116 50 116 C26 116 16 106 14 88 Z", "wood") + L("M20 95 H80", "#ffe0a8", 4))


def waves(width, top, bottom, step):
    path = ""
    for row, y in enumerate(range(top, bottom, step)):
        for x in range(24 + row % 2 * 48, width - 40, 96):
            path += f"M{x} {y} q9 -9 18 0 t18 0 "
    return L(path, "#ffffff40", 4)


def buoys(x, top, bottom):
    return "".join(C(x + 2 * sin(y), y, 7, "orange" if y // 56 % 2 else "white", w=3) for y in range(top, bottom, 56))


def flags(width, y, size):
    rows = "".join(R(x * size, y + r * size, size, size, 0, "#ffffff" if (x + r) % 2 else "#2b2b3a")
                   for r in range(2) for x in range(width // size + 1))
    return rows


def water():
    clip = f'<clipPath id="edge"><rect width="{WIDTH}" height="{HEIGHT}" rx="34"/></clipPath>'
    sea = ('<linearGradient id="water" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#3cc3d6"/>'
           '<stop offset="1" stop-color="#15809f"/></linearGradient>')
    lane = WIDTH / LANES
    content = f'<rect width="{WIDTH}" height="{HEIGHT}" fill="url(#water)"/>' + waves(WIDTH, 110, HEIGHT - 100, 46)
    content += "".join(buoys(lane * i, 104, HEIGHT - 96) for i in range(1, LANES))
    content += flags(WIDTH, 38, 20) + L(f"M0 36 H{WIDTH} M0 80 H{WIDTH}", "#ffffff", 4)
    content += R(-10, HEIGHT - 84, WIDTH + 20, 100, 0, "wood") + L(" ".join(f"M{x} {HEIGHT - 80} V{HEIGHT}" for x in range(62, WIDTH, 62)), "#7a3f1688", 3)
    write("water", WIDTH, HEIGHT, f'<g clip-path="url(#edge)">{content}</g>\n'
          f'<rect x="2" y="2" width="{WIDTH - 4}" height="{HEIGHT - 4}" rx="32" fill="none" stroke="#0a4257" stroke-width="4"/>\n',
          clip + sea, ' data-scale="1.5"')


def intro():
    clip = '<clipPath id="edge"><rect width="600" height="380" rx="30"/></clipPath>'
    sky = ('<linearGradient id="evening" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#5b74d8"/><stop offset="0.6" stop-color="#ffb98a"/>'
           '<stop offset="1" stop-color="#ffe2b0"/></linearGradient><linearGradient id="water" x1="0" y1="0" x2="0" y2="1">'
           '<stop offset="0" stop-color="#3cc3d6"/><stop offset="1" stop-color="#15809f"/></linearGradient>')
    content = '<rect width="600" height="380" fill="url(#evening)"/>' + C(300, 176, 64, "#fff1c4")
    content += P("M0 180 C60 150 110 160 170 178 L170 200 L0 200 Z M600 172 C540 140 480 156 430 178 L430 200 L600 200 Z", "#8a6bb8")
    content += '<rect y="186" width="600" height="200" fill="url(#water)"/>' + waves(600, 216, 380, 34)
    for x, y, size, sail in [(70, 92, .8, "violet"), (456, 96, .8, "green"), (166, 112, 1.1, "blue"), (340, 108, 1.1, "orange"), (222, 118, 1.75, "red")]:
        content += G(f"translate({x} {y}) scale({size})", boat(sail))
    write("intro", 600, 380, f'<g clip-path="url(#edge)">{content}</g>\n'
          '<rect x="2" y="2" width="596" height="376" rx="28" fill="none" stroke="#0a4257" stroke-width="4"/>\n', clip + sky, ' data-scale="1.5"')


def main():
    FOLDER.mkdir(exist_ok=True)
    for number, sail in enumerate(SAILS):
        write(f"boat_{number}", 100, 122, boat(sail))
    write("button", 68, 68, G("translate(6 -1) scale(.57)", boat("red")))
    water()
    intro()


if __name__ == "__main__":
    main()
