#!/usr/bin/env python3
"""Draws skins for the lighthouse in art/streak: art/streak_NAME. If a skin lacks a picture, the game shows the normal one."""
import re

from compose import ART

SNOW = 'fill="#f6fbff" stroke="#a9c0de" stroke-width="4" stroke-linejoin="round"'


def snow(x0, x1, y, depth=15):
    """Snow on an edge, from which it hangs down a little."""
    step = (x1 - x0) / round((x1 - x0) / 46)
    count = round((x1 - x0) / step)
    drips = "".join(f" q{-step / 2:g} {(depth * 2, depth * 0.9)[i % 2]:g} {-step:g} 0" for i in range(count))
    return f'  <path d="M{x0} {y} Q{x0 + 4} {y - depth} {x0 + 26} {y - depth} H{x1 - 26} Q{x1 - 4} {y - depth} {x1} {y}{drips} Z" {SNOW}/>\n'


def flakes(width, height, count):
    return "".join(f'  <circle cx="{(i * 197 + i * i * 31) % width}" cy="{(i * 131 + i * i * 17) % height}" r="{2 + i % 4}" fill="#fff" opacity="0.85"/>\n' for i in range(count))


ROOF = f'  <path d="M120 122 C126 72 170 46 210 40 C250 46 294 72 300 122 q-14 -18 -28 -4 q-16 -24 -32 -2 q-15 -20 -30 0 q-16 -22 -32 2 q-14 -16 -30 2 q-12 -12 -28 2 Z" {SNOW}/>\n'

SKINS = {
    "winter": dict(
        colours={"#fff3dc": "#f2f8ff", "#f0584a": "#4a86d8", "#b9b4d6": "#aab9de", "#8f4a78": "#4a5c9c", "#d9a05a": "#b98a6c", "#b0609a": "#5a6fb8", "#ffb07a": "#c8b8e0", "#3a2a7c": "#141c50", "#1c6f96": "#2c5a98"},
        floor=snow(46, 374, 203), floor_lit_cat=snow(46, 374, 203), floor_lit_flowers=snow(46, 374, 203), floor_lit_lamp=snow(46, 374, 203),
        terrace=ROOF + snow(24, 396, 262, 13), balcony=snow(30, 390, 16, 11), base=None, event_intro=flakes(600, 420, 60), event_info=flakes(600, 420, 60), button=flakes(120, 120, 14)),
}


def main():
    for name, skin in SKINS.items():
        folder = ART / f"streak_{name}"
        folder.mkdir(exist_ok=True)
        for picture in (key for key in skin if key != "colours"):
            text = (ART / f"streak/{picture}.svg").read_text()
            for old, new in skin["colours"].items():
                text = text.replace(old, new)
            more = skin[picture]
            if picture == "base":   # the tower must stay in the middle, whatever the width of the rocks is
                middle = int(re.search(r'width="(\d+)"', text)[1]) // 2
                more = snow(middle - 164, middle + 164, 47)
            (folder / f"{picture}.svg").write_text(text.replace("</svg>", more + "</svg>"))


if __name__ == "__main__":
    main()
