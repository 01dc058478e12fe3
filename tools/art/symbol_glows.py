#!/usr/bin/env python3
"""Draws the glow of special tiles that are used up, with a colour for each type, into assets/art/fx."""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/fx"

COLOURS = {"bomb": "#ff8a3a", "hint": "#ffd93a", "time": "#4fc3ff", "combo": "#ff5a5a"}

for name, colour in COLOURS.items():
    (FOLDER / f"{name}_glow.svg").write_text(f"""\
<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200" viewBox="0 0 200 200" data-scale="1">
  <defs>
    <radialGradient id="light">
      <stop offset="0" stop-color="#fff"/>
      <stop offset="0.35" stop-color="{colour}" stop-opacity="0.85"/>
      <stop offset="1" stop-color="{colour}" stop-opacity="0"/>
    </radialGradient>
  </defs>
  <circle cx="100" cy="100" r="100" fill="url(#light)"/>
</svg>
""")
