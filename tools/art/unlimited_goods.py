#!/usr/bin/env python3
"""Draws goods that are unlimited for some time: the picture of the good, with an infinity sign above the place for the amount."""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/goods"

GOODS = {
    "unlimited_hearts": "heart",
    "unlimited_bomb": "boost_bombs",
    "unlimited_bunny": "boost_bunny",
    "unlimited_score": "boost_score",
    "unlimited_highlight": "boost_highlight",
}

SIGN = """\
  <g transform="translate(32 -36) scale(0.66)">
    <rect x="32" y="57" width="62" height="37" rx="18.5" fill="#2a8de0" stroke="#123f7c" stroke-width="5"/>
    <path d="M63 75.5 C58 66 44 66 44 75.5 C44 85 58 85 63 75.5 C68 66 82 66 82 75.5 C82 85 68 85 63 75.5 Z" \
fill="none" stroke="#fff" stroke-width="6.5"/>
  </g>
</svg>
"""

for name, good in GOODS.items():
    (FOLDER / f"{name}.svg").write_text((FOLDER / f"{good}.svg").read_text().replace("</svg>\n", SIGN))
