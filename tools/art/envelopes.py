#!/usr/bin/env python3
"""Draws the paper flaps of the envelopes around tiles: assets/art/tiles.

The corners of a flap are relative to the centre of the tile. The face of the tile reaches from (-60, -77) to (60, 77). Open
flaps are outside the face. Those on the left and at the top are drawn behind the tile, the others in front of it.
"""
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/tiles"

# colours: lit paper, paper in the shade, stripe, outline
PAPERS = {
    "normal": ("#c4e3fb", "#8fc1ec", "#e8434a", "#17407a"),
    "super": ("#ff9a84", "#e8604f", "#ffd14a", "#6b1018"),
}

OPEN = {
    "left": [(-56, -62), (-56, 62), (-78, 50), (-78, -62)],
    "right": [(58, -60), (78, -46), (78, 64), (58, 66)],
    "top": [(-46, -73), (46, -73), (34, -97), (-46, -97)],
    "bottom": [(-46, 75), (46, 75), (48, 99), (-32, 99)],
}
HEM = {
    "top": [(-52, -77), (52, -77), (48, -67), (-48, -67)],
    "bottom": [(-52, 77), (52, 77), (48, 67), (-48, 67)],
}
FRAME = {
    "left": [(-60, -68), (-60, 68), (-49, 58), (-49, -58)],
    "right": [(60, -68), (60, 68), (49, 58), (49, -58)],
    "top": [(-51, -77), (51, -77), (42, -66), (-42, -66)],
    "bottom": [(-51, 77), (51, 77), (42, 66), (-42, 66)],
}
DOORS = {
    "left": [(-60, -60), (-54, -71), (-43, -77), (2, -77), (2, 77), (-43, 77), (-54, 71), (-60, 60)],
    "right": [(60, -60), (54, -71), (43, -77), (-2, -77), (-2, 77), (43, 77), (54, 71), (60, 60)],
}
COVER = {
    "left": [(-60, -60), (-54, -71), (4, -4), (4, 4), (-54, 71), (-60, 60)],
    "right": [(60, -60), (54, -71), (-4, -4), (-4, 4), (54, 71), (60, 60)],
    "top": [(-54, -71), (-43, -77), (43, -77), (54, -71), (6, 8), (-6, 8)],
    "bottom": [(-54, 71), (-43, 77), (43, 77), (54, 71), (6, -8), (-6, -8)],
}

# Normal envelopes only depend on the neighbours on the left and on the right. So the other two sides always look the same.
KINDS = {
    "normal_envelope_closed": ("normal", FRAME | HEM),
    "normal_envelope_open": ("normal", OPEN | HEM),
    "super_envelope_closed": ("super", FRAME),
    "super_envelope_open": ("super", OPEN),
    "opaque_normal_envelope_closed": ("normal", DOORS | HEM),
    "opaque_super_envelope_closed": ("super", COVER),
}


def towards(corner, middle, share):
    return tuple(a + (b - a) * share for a, b in zip(corner, middle))


def path(corners):
    return "M" + " L".join(f"{x:.4g} {y:.4g}" for x, y in corners) + " Z"


def draw(name, side, corners, paper):
    light, shade, stripe, outline = PAPERS[paper]
    left, top = (min(c[i] for c in corners) - 3 for i in (0, 1))
    width, height = (max(c[i] for c in corners) + 3 - low for i, low in ((0, left), (1, top)))
    fill = light if side in ("left", "top") else shade
    middle = tuple(sum(c[i] for c in corners) / len(corners) for i in (0, 1))
    stitches = path([towards(c, middle, 0.25) for c in corners]) if min(width, height) > 20 else ""
    (FOLDER / f"{name}_{side}.svg").write_text(f"""\
<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="{left} {top} {width} {height}" data-scale="1.5" \
data-pivot="{-left / width:.4f} {1 + top / height:.4f}">
  <path d="{path(corners)}" fill="{fill}" stroke="{outline}" stroke-width="5" stroke-linejoin="round"/>
  <path d="{stitches}" fill="none" stroke="{stripe}" stroke-width="4" stroke-linejoin="round" stroke-dasharray="9 7"/>
</svg>
""")


for name, (paper, sides) in KINDS.items():
    for side, corners in sides.items():
        draw(name, side, corners, paper)
