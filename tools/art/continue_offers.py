#!/usr/bin/env python3
"""Draws the power-ups that the game offers for continuing a lost level: level/continue_POWER."""
from math import cos, pi, sin

from compose import embed, tile, write

GLOW = ('  <defs><radialGradient id="glow"><stop offset="0" stop-color="#fff6c4"/><stop offset="0.6" stop-color="#ffe08a" '
        'stop-opacity="0.7"/><stop offset="1" stop-color="#ffd36b" stop-opacity="0"/></radialGradient></defs>\n'
        '  <ellipse cx="160" cy="118" rx="156" ry="112" fill="url(#glow)"/>\n')


def sparkles(*places):
    star = "M0 -12 Q2 -2 12 0 Q2 2 0 12 Q-2 2 -12 0 Q-2 -2 0 -12 Z"
    return "".join(f'  <path d="{star}" transform="translate({x} {y}) scale({size})" fill="#fff" stroke="#ffb52e" stroke-width="2"/>\n'
                   for x, y, size in places)


def swirl(radius, start, end, colour, dark):
    points = [(160 + radius * cos(a * pi / 180), 118 + 0.8 * radius * sin(a * pi / 180)) for a in (start, end)]
    (x, y), (tx, ty) = points
    arc = f"M{x:.0f} {y:.0f} A{radius} {0.8 * radius:.0f} 0 0 1 {tx:.0f} {ty:.0f}"
    head = f'<path d="M-13 -15 L15 0 L-13 15 Z" transform="translate({tx:.0f} {ty:.0f}) rotate({end + 84})" '
    return (f'  <path d="{arc}" fill="none" stroke="{dark}" stroke-width="21" stroke-linecap="round"/>{head}fill="{dark}" stroke="{dark}" '
            f'stroke-width="9" stroke-linejoin="round"/><path d="{arc}" fill="none" stroke="{colour}" stroke-width="12" '
            f'stroke-linecap="round"/>{head}fill="{colour}" stroke="{colour}" stroke-width="2" stroke-linejoin="round"/>\n')


write("level/continue_bomb.svg", 320, 236, GLOW, tile(16, 22, 30, turn=-24, scale=0.74), tile(16, 196, 22, turn=22, scale=0.74),
      embed("goods/bomb.svg", 84, 52, 1.72), sparkles((36, 40, 1.2), (286, 190, 1.3), (40, 200, 0.9), (160, 22, 1)))
write("level/continue_shuffle.svg", 320, 236, GLOW, swirl(116, 196, 334, "#3cc3d6", "#0a4257"),
      swirl(116, 16, 154, "#ff7a5c", "#74131b"),
      tile(1, 62, 62, turn=-14, scale=0.62), tile(11, 174, 66, turn=13, scale=0.62), tile(22, 117, 52, turn=-2, scale=0.7),
      sparkles((30, 60, 1), (294, 62, 1.2)))
write("level/continue_time.svg", 320, 236, GLOW, tile(13, 20, 44, turn=-16, scale=0.7), tile(7, 202, 42, turn=15, scale=0.7),
      embed("goods/time.svg", 76, 28, 1.8), sparkles((30, 34, 1.1), (292, 36, 1.2), (160, 20, 0.9)))
