#!/usr/bin/env python3
"""Draws six piles of gold for the shop, and the flying coins that stand for 10, 100 and 1000 gold."""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/goods"

COIN = """\
  <defs>
    <linearGradient id="face" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#ffe680"/>
      <stop offset="1" stop-color="#f7a51e"/>
    </linearGradient>
    <linearGradient id="wood" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#d08a48"/>
      <stop offset="1" stop-color="#8a4316"/>
    </linearGradient>
    <g id="coin">
      <circle r="19" fill="#8a4a08"/>
      <circle r="16.5" cy="-0.5" fill="url(#face)"/>
      <path d="M0 -10 L3 -3.5 L10 -3 L4.5 2 L6.5 9 L0 5 L-6.5 9 L-4.5 2 L-10 -3 L-3 -3.5 Z" \
fill="#fff4b8" stroke="#d9800f" stroke-width="2"/>
    </g>
    <g id="flat">
      <path d="M-21 0 V8 A21 9 0 0 0 21 8 V0 Z" fill="#d9800f" stroke="#8a4a08" stroke-width="3"/>
      <ellipse rx="21" ry="9" fill="url(#face)" stroke="#8a4a08" stroke-width="3"/>
    </g>
  </defs>
"""

CHEST_BACK = """\
  <path d="M26 62 L20 26 C20 10 34 4 50 4 H110 C126 4 140 10 140 26 L134 62 Z" \
fill="url(#wood)" stroke="#421c07" stroke-width="5" stroke-linejoin="round"/>
  <path d="M34 58 L30 28 C30 18 40 14 50 14 H110 C120 14 130 18 130 28 L126 58 Z" fill="#4f1a0c"/>
"""
CHEST_FRONT = """\
  <rect x="16" y="74" width="128" height="60" rx="8" fill="url(#wood)" stroke="#421c07" stroke-width="5"/>
  <path d="M40 76 V132 M120 76 V132 M18 82 H142" stroke="#ffc93a" stroke-width="9"/>
  <path d="M66 72 H94 V92 C94 102 88 106 80 106 C72 106 66 102 66 92 Z" \
fill="#ffe27a" stroke="#421c07" stroke-width="5" stroke-linejoin="round"/>
  <path d="M80 84 V93" stroke="#421c07" stroke-width="7" stroke-linecap="round"/>
"""


def stack(x, height, bottom=124):
    return [("flat", x, bottom - 8 * i) for i in range(height)]


def row(y, *places):
    return [("coin", x, y) for x in places]


PILES = [
    stack(56, 2) + stack(104, 1) + row(100, 86),
    stack(36, 3) + stack(124, 2) + stack(80, 5) + row(112, 58, 104),
    stack(30, 5) + stack(130, 4) + stack(62, 8) + stack(100, 7) + row(114, 46, 82, 116),
    stack(26, 6) + stack(134, 6) + stack(56, 10) + stack(104, 9) + stack(80, 12)
    + row(114, 40, 68, 96, 122) + row(94, 54, 108),
    row(44, 62, 92) + row(56, 44, 78, 112) + row(68, 34, 60, 94, 124),
    row(22, 80) + row(36, 56, 104) + row(50, 42, 74, 100, 120) + row(66, 30, 56, 82, 108, 130),
]

for number, coins in enumerate(PILES, 1):
    heap = "".join(f'  <use href="#{kind}" x="{x}" y="{y}"/>\n' for kind, x, y in coins)
    if number > 4:
        heap = CHEST_BACK + heap + CHEST_FRONT
    if number == 6:
        heap += "".join(f'  <use href="#coin" x="{x}" y="{y}"/>\n' for _, x, y in row(122, 18, 46, 118, 142))
    (FOLDER / f"gold_pile_{number}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="160" height="144" viewBox="0 0 160 144">\n{COIN}{heap}</svg>\n'
    )

POUCH = """\
  <path d="M26 40 C8 56 2 92 24 92 H72 C94 92 88 56 70 40 Z" fill="url(#cloth)" stroke="#5e1022" stroke-width="5" stroke-linejoin="round"/>
  <path d="M24 62 C18 72 18 80 22 84" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.6"/>
"""
STRING = """\
  <path d="M24 38 Q48 48 72 38 V47 Q48 57 24 47 Z" fill="url(#face)" stroke="#8a4a08" stroke-width="4" stroke-linejoin="round"/>
"""
BOWL = """\
  <path d="M4 48 H92 C92 74 76 82 66 84 L70 93 H26 L30 84 C20 82 4 74 4 48 Z" fill="url(#jade)" stroke="#0a4257" stroke-width="5" stroke-linejoin="round"/>
  <path d="M14 58 C16 68 22 73 28 76" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.7"/>
  <path d="M48 54 L52 63 L62 64 L54 70 L57 79 L48 74 L39 79 L42 70 L34 64 L44 63 Z" fill="#ffe680" stroke="#8a4a08" stroke-width="3" stroke-linejoin="round"/>
"""
CLOTH = """\
  <defs>
    <linearGradient id="cloth" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#ff7a70"/><stop offset="1" stop-color="#c3243c"/></linearGradient>
    <linearGradient id="jade" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#5fe0ea"/><stop offset="1" stop-color="#15809f"/></linearGradient>
  </defs>
"""


def place(*coins, size=1.0):
    return "".join(f'  <use href="#{kind}" transform="translate({x} {y}) scale({size})"/>\n' for kind, x, y in coins)


FLYING = {
    10: place(*[("flat", 32, 68 - 8 * i) for i in range(3)], *[("flat", 64, 72 - 8 * i) for i in range(2)], size=1.25)
    + place(("coin", 56, 32), size=1.5),
    100: CLOTH + place(("coin", 33, 24), ("coin", 63, 24), ("coin", 48, 22), size=1.1) + POUCH + STRING
    + place(("coin", 48, 72), size=0.95),
    1000: CLOTH + place(("coin", 48, 19), ("coin", 32, 28), ("coin", 64, 28), ("coin", 20, 42), ("coin", 76, 42),
                        ("coin", 48, 38)) + BOWL,
}
for value, coins in FLYING.items():
    (FOLDER / f"gold_{value}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96">\n{COIN}{coins}</svg>\n'
    )
