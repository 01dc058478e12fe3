#!/usr/bin/env python3
"""Draws the coin with a star for golden tiles: on a tile, and without the tile. Also draws a small golden tile, as the goal of a level."""
from math import cos, pi, sin

from compose import ART
from shapes import star

TILE = ART / "tiles/golden_tile.svg"


def scallops(radius, count=12):
    """The wavy outline of the coin. Many other tiles show round things, so a circle could be confused with them."""
    points = [(radius * cos(2 * pi * i / count - pi / 2), radius * sin(2 * pi * i / count - pi / 2)) for i in range(count)]
    bow = radius * 2 * sin(pi / count) * 0.56
    return f"M{points[-1][0]:.1f} {points[-1][1]:.1f} " + " ".join(f"A{bow:.1f} {bow:.1f} 0 0 1 {x:.1f} {y:.1f}" for x, y in points) + " Z"


def coin(x, y, size):
    """A coin with the centre (x, y). It fits into a circle with the radius 48 * `size`."""
    return (f'  <g transform="translate({x} {y}) scale({size})" stroke="#7a4208" stroke-linejoin="round">\n'
            f'    <path d="{scallops(43)}" fill="url(#gold)" stroke-width="{5 / size:.2f}"/>\n'
            f'    <circle r="34" fill="#ffd84f" stroke="#d9860f" stroke-width="3.5"/>\n'
            f'    <path d="{star(27, 0.52)}" transform="translate(0 2)" fill="#fffbe0" stroke-width="{4.5 / size:.2f}"/>\n'
            '    <path d="M-38 -10 A39 39 0 0 1 -14 -36" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity="0.9"/>\n  </g>\n')


def small_tile():
    """The goal of a level. It mustn't look like the gold that players can spend, so it is a tile and not a coin."""
    return ('  <g stroke="#5e2c05" stroke-width="4.5" stroke-linejoin="round">\n'
            '    <rect x="17" y="11" width="40" height="51" rx="9" fill="#b3620a"/>\n'
            '    <rect x="11" y="6" width="40" height="51" rx="9" fill="url(#gold)"/>\n'
            f'    <path d="{star(15.5, 0.52)}" transform="translate(31 33)" fill="#fffbe0" stroke-width="4"/>\n  </g>\n'
            '  <path d="M17.5 24 V18 Q17.5 12.5 23 12.5 H30" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.9"/>\n')


GOLD = """  <defs>
    <radialGradient id="gold" cx="0.35" cy="0.3" r="0.8">
      <stop offset="0" stop-color="#fff3a0"/>
      <stop offset="0.5" stop-color="#ffc21f"/>
      <stop offset="1" stop-color="#d9800c"/>
    </radialGradient>
  </defs>
"""


def main():
    for path, width, height, content, scale in (("tiles/face_43.svg", 108, 140, coin(54.0, 70.0, 1.06), ' data-scale="1.5"'),
                                                ("hud/goal_gold.svg", 68, 68, small_tile(), "")):
        (ART / path).write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}"{scale}>\n'
                                f"{GOLD}{content}</svg>\n")
    body = TILE.read_text()
    body = body[:body.index("  <g ")].replace("  </defs>\n", GOLD.split("\n", 1)[1], 1) if 'id="gold"' not in body else body[:body.index("  <g ")]
    TILE.write_text(body + coin(63, 80, 0.98) + "</svg>\n")


if __name__ == "__main__":
    main()
