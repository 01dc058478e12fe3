#!/usr/bin/env python3
"""Draws the button of a booster before a level, level/slot_STATE, and moving stripes for boosters from a video."""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/level"

# colours: outline, lip, frame (light, base), hollow, face (light, base)
STATES = {
    "idle": ("#6b3512", "#a5591f", "#ffcf7a", "#cf7f33", "#b3682a", "#fff9ea", "#ffe2ad"),
    "empty": ("#6b3512", "#a5591f", "#ffcf7a", "#cf7f33", "#b3682a", "#f3dcb4", "#e3bf88"),
    "locked": ("#0a3a50", "#0f5069", "#5aa7bd", "#2f7590", "#0a3a50", "#1f617b", "#174f67"),
    "chosen": ("#15591a", "#248a28", "#d3ff86", "#4cc23c", "#1f7a24", "#c8f77a", "#5dcb45"),
    "lucky": ("#0c4a35", "#147a56", "#ffe98a", "#f3b02a", "#0f6a4a", "#a8f0b4", "#2fb37c"),
    "video": ("#123f7c", "#1c62ae", "#ffe98a", "#f3b02a", "#174f94", "#a9e6ff", "#3b9dea"),
    "unlimited": ("#2a0f63", "#4a23a0", "#ffe98a", "#f3a52a", "#3b1680", "#d3b3ff", "#8450e6"),
}

SLOT = """<svg xmlns="http://www.w3.org/2000/svg" width="132" height="140" viewBox="0 0 132 140">
  <defs>
    <linearGradient id="frame" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{2}"/><stop offset="1" stop-color="{3}"/></linearGradient>
    <linearGradient id="face" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{5}"/><stop offset="1" stop-color="{6}"/></linearGradient>
    <filter id="soft" x="-20%" y="-20%" width="140%" height="150%"><feGaussianBlur stdDeviation="3.5"/></filter>
  </defs>
  <rect x="8" y="14" width="116" height="118" rx="32" fill="#2a1405" opacity="0.45" filter="url(#soft)"/>
  <rect x="4" y="3" width="124" height="129" rx="35" fill="{0}"/>
  <rect x="8" y="7" width="116" height="121" rx="31" fill="{1}"/>
  <rect x="8" y="7" width="116" height="112" rx="31" fill="url(#frame)"/>
  <rect x="10" y="9" width="112" height="108" rx="29" fill="none" stroke="#fff" stroke-width="3" opacity="0.55"/>
  <rect x="18" y="17" width="96" height="92" rx="22" fill="{4}"/>
  <rect x="18" y="21" width="96" height="88" rx="22" fill="url(#face)"/>
</svg>
"""

# Stripes that move behind a booster that the player got for a video. They can be repeated sideways. FACE masks them.
LINES = '<g fill="#fff" opacity="0.35"><path d="M-16 64 L48 0 H80 L16 64 Z M48 64 L112 0 H144 L80 64 Z"/></g>'
FACE = '<rect width="96" height="88" rx="22" fill="#fff"/>'


def main():
    FOLDER.mkdir(exist_ok=True)
    for state, colours in STATES.items():
        (FOLDER / f"slot_{state}.svg").write_text(SLOT.format(*colours))
    for name, width, height, shape in (("moving_lines", 64, 64, LINES), ("slot_face", 96, 88, FACE)):
        (FOLDER / f"{name}.svg").write_text(
            f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}">\n'
            f'  {shape}\n</svg>\n')


if __name__ == "__main__":
    main()
