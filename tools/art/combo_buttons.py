#!/usr/bin/env python3
"""Draws the ten buttons of the combo counter into assets/art/hud. Higher combos have warmer colours."""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/hud"

# colours: light, base, outline
COLOURS = [
    ("#7fe3f2", "#1f9dbd", "#0a4257"),
    ("#7df0cf", "#17a884", "#084a3c"),
    ("#a4e34f", "#3fb236", "#15591a"),
    ("#dff05a", "#9cc41c", "#46610a"),
    ("#fff07a", "#ffc01f", "#8a4a08"),
    ("#ffd56b", "#ff9a1f", "#8a3f08"),
    ("#ffb066", "#f9691c", "#822c08"),
    ("#ff8a6b", "#e03a34", "#74131b"),
    ("#ff8fd0", "#d930a0", "#6b0f50"),
    ("#d59bff", "#8c35e0", "#3b0d73"),
]

for number, (light, base, outline) in enumerate(COLOURS, 1):
    (FOLDER / f"combo_{number:02}.svg").write_text(f"""\
<svg xmlns="http://www.w3.org/2000/svg" width="84" height="84" viewBox="0 0 84 84">
  <defs>
    <linearGradient id="face" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="{light}"/>
      <stop offset="1" stop-color="{base}"/>
    </linearGradient>
  </defs>
  <circle cx="42" cy="42" r="41" fill="{outline}"/>
  <circle cx="42" cy="41" r="37" fill="url(#face)"/>
  <path d="M11 38 A31 31 0 0 1 73 38 C60 28 24 28 11 38 Z" fill="#fff" opacity="0.4"/>
</svg>
""")
