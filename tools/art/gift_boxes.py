#!/usr/bin/env python3
"""Draws the gift boxes: gifts/LOOK_body, LOOK_lid and LOOK_glow.

All bodies are 160 x 112, and all lids 160 x 100. So the game can change the look of a box by replacing three sprites. If the
box is closed, the upper edge of the lid is 54 above that of the body.
"""
import re
from pathlib import Path

FOLDER = Path(__file__).parents[2] / "assets/art/gifts"

# colours: light, base, dark
COLOURS = {
    "teal": ("#5fe0ea", "#15809f", "#0a4257"),
    "blue": ("#6fd3ff", "#2a7fe0", "#123f7c"),
    "violet": ("#b98ffb", "#6a35cc", "#2a0f63"),
    "pink": ("#ffa6cf", "#e8468f", "#7d1349"),
    "red": ("#ff8a6b", "#d92f32", "#74131b"),
    "orange": ("#ffb75a", "#ef6c1a", "#7d2c08"),
    "yellow": ("#ffe36b", "#ffab1f", "#8a4a08"),
    "green": ("#a4e34f", "#35a532", "#15591a"),
    "cream": ("#fff8e8", "#f3d6a2", "#8a5a2b"),
    "white": ("#ffffff", "#cfdfeb", "#3d5a78"),
    "wood": ("#e5a35c", "#a85b24", "#5a2a0c"),
    "bronze": ("#f0b07a", "#b0602b", "#5e2a10"),
    "silver": ("#f4f9ff", "#9db2c8", "#3a4c63"),
    "gold": ("#fff0a0", "#f7a51e", "#8a4a08"),
    "night": ("#5b74d8", "#232a78", "#0c1038"),
    "fur": ("#ffd9a0", "#e39a48", "#5a2c0c"),
    "card": ("#edc793", "#c08a4e", "#6b4226"),
}


def star(radius, inner=0.5):
    from math import cos, pi, sin
    points = [(radius * (1 if i % 2 == 0 else inner) * sin(i * pi / 5), -radius * (1 if i % 2 == 0 else inner)
               * cos(i * pi / 5)) for i in range(10)]
    return "M" + " L".join(f"{x:.1f} {y:.1f}" for x, y in points) + " Z"


HEART = "M0 17 C-25 -1 -19 -18 -9 -17 C-4 -17 -1 -14 0 -10 C1 -14 4 -17 9 -17 C19 -18 25 -1 0 17 Z"

# The emblem of each look. It is drawn within 20 units of the centre, on a seal or on top of the lid.
EMBLEMS = {
    "star": f'<path d="{star(20)}" fill="#ffe36b" stroke="#8a4a08"/>',
    "blue_star": f'<path d="{star(20)}" fill="#8fe0ff" stroke="#123f7c"/>',
    "heart": f'<path d="{HEART}" fill="#ff5a6e" stroke="#74131b"/>',
    "friends": '<g fill="#fff1d6" stroke="#123f7c"><path d="M-21 17 C-21 0 -2 0 -2 17 Z M2 17 C2 0 21 0 21 17 Z"/>'
               '<circle cx="-11" cy="-6" r="8"/><circle cx="11" cy="-6" r="8"/></g>',
    "ring": '<circle r="14" fill="none" stroke="#74131b" stroke-width="14"/><circle r="14" fill="none" stroke="#fff"'
            ' stroke-width="8"/><circle r="14" fill="none" stroke="#e03a34" stroke-width="8" stroke-dasharray="11 11"/>',
    "gem": '<path d="M-19 -5 L-10 -16 H10 L19 -5 L0 18 Z" fill="#7fe9ff" stroke="#123f7c"/>'
           '<path d="M-17 -5 H17 M-7 -5 L0 15 L7 -5 L0 -15 Z" fill="none" stroke="#2a8de0" stroke-width="2.5"/>',
    "wheel": '<circle r="18" fill="#ffe36b" stroke="#8a4a08"/><path d="M0 0 V-16 A16 16 0 0 1 14 -8 Z M0 0 L14 8'
             ' A16 16 0 0 1 0 16 Z M0 0 L-14 8 A16 16 0 0 1 -14 -8 Z" fill="#e03a34"/><circle r="5" fill="#fff" '
             'stroke="#8a4a08" stroke-width="3"/>',
    "flag": '<path d="M-10 -16 Q2 -22 16 -14 L10 -5 L16 4 Q2 -4 -10 2 Z" fill="#ff6b52" stroke="#74131b"/>'
            '<path d="M-11 -18 V19" stroke="#74131b" stroke-width="5"/>',
    "question": '<path d="M-9 -8 C-9 -20 11 -20 10 -7 C10 1 0 1 0 8" fill="none" stroke="#3b1680" stroke-width="12"/>'
                '<circle cy="17" r="6.5" fill="#3b1680"/><path d="M-9 -8 C-9 -20 11 -20 10 -7 C10 1 0 1 0 8" fill="none" '
                'stroke="#ffe36b" stroke-width="6"/><circle cy="17" r="3.5" fill="#ffe36b"/>',
    "lighthouse": '<path d="M-7 -6 H7 L11 18 H-11 Z" fill="#fff" stroke="#74131b"/><path d="M-8.5 2 H8.5 L10 10 H-10 Z" '
                  'fill="#e03a34"/><rect x="-7" y="-16" width="14" height="10" fill="#ffe36b" stroke="#74131b"/>'
                  '<path d="M-9 -16 L0 -22 L9 -16 Z" fill="#e03a34" stroke="#74131b"/>',
    "tile": '<rect x="-12" y="-15" width="26" height="33" rx="6" fill="#d98a3c" stroke="#6b3a10"/>'
            '<rect x="-15" y="-18" width="26" height="33" rx="6" fill="#fff8e8" stroke="#6b3a10"/>'
            '<circle cx="-2" cy="-2" r="7" fill="#e03a34"/>',
    "lantern": '<path d="M0 -14 V-20 M0 14 V20" stroke="#74131b"/><ellipse rx="16" ry="13" fill="#ff5a3c" '
               'stroke="#74131b"/><path d="M0 -13 C-9 -6 -9 6 0 13 C9 6 9 -6 0 -13" fill="#ffb347" stroke="#74131b" '
               'stroke-width="3"/><path d="M-7 -14 H7 M-7 14 H7" stroke="#ffd54a" stroke-width="5"/>',
    "envelope": '<rect x="-20" y="-13" width="40" height="27" rx="4" fill="#fff8e8" stroke="#123f7c"/>'
                '<path d="M-18 -11 L0 4 L18 -11" fill="none" stroke="#123f7c"/>',
    "crown": '<path d="M-20 13 L-22 -10 L-11 0 L0 -17 L11 0 L22 -10 L20 13 Z" fill="#ffe36b" stroke="#8a4a08"/>'
             '<circle cy="5" r="4.5" fill="#e03a34"/>',
    "flame": '<path d="M0 -20 C4 -10 16 -4 15 7 C14 16 7 20 0 20 C-8 20 -15 15 -15 6 C-15 0 -10 -3 -9 -9 C-5 -7 -2 -12 0 -20 Z"'
             ' fill="#ff8a2b" stroke="#74131b"/><path d="M0 1 C5 6 8 9 6 13 C4 17 -4 17 -6 13 C-8 9 -3 7 0 1 Z" fill="#ffe36b"/>',
    "compass": '<circle r="19" fill="#fff8e8" stroke="#7a3f16"/><path d="M0 -15 L5 0 H-5 Z" fill="#e03a34"/>'
               '<path d="M0 15 L5 0 H-5 Z" fill="#2a8de0"/>',
    "anchor": '<g fill="none" stroke="{dark}" stroke-width="11"><path d="M0 -10 V17 M-15 4 C-14 14 -7 17 0 17 C7 17 14 14 15 4 '
              'M-8 -3 H8"/><circle cy="-14" r="4"/></g><g fill="none" stroke="#fff8e8" stroke-width="5"><path d="M0 -10 V17 '
              'M-15 4 C-14 14 -7 17 0 17 C7 17 14 14 15 4 M-8 -3 H8"/><circle cy="-14" r="4"/></g>',
    "hands": f'<g stroke="#7d1349"><path d="{HEART}" transform="translate(-7 3) scale(.72) rotate(-12)" fill="#ff8fbd"/>'
             f'<path d="{HEART}" transform="translate(8 -2) scale(.72) rotate(12)" fill="#ff4f7d"/></g>',
    "boat": '<g stroke="#5a2a0c" stroke-width="3.5"><path d="M3 -21 C14 -12 19 -2 19 8 H3 Z" fill="#fff8ee"/><path d="M-3 -17 V8 H-18 Z" '
            'fill="#e03a34"/><path d="M-22 10 H22 L14 21 H-14 Z" fill="#e8963f"/></g>',
    "temple": '<g stroke="#123f7c"><path d="M-20 -5 L0 -20 L20 -5 Z" fill="#ffe36b"/><path d="M-14 -5 H-6 V14 H-14 Z M-4 -5 H4 V14 H-4 Z '
              'M6 -5 H14 V14 H6 Z" fill="#fff8e8" stroke-width="3"/><path d="M-20 13 H20 V19 H-20 Z" fill="#fff8e8"/></g>',
    "bolt": '<path d="M5 -21 L-13 4 H-2 L-6 21 L13 -5 H2 Z" fill="#ffe36b" stroke="#8a4a08"/>',
}

PATTERNS = {
    "dots": "".join(f'<circle cx="{x + (y // 22 % 2) * 13}" cy="{y}" r="5"/>' for y in range(44, 112, 22)
                    for x in range(8, 160, 26)),
    "stripes": '<path d="' + " ".join(f"M{x} 24 H{x + 13} L{x - 27} 112 H{x - 40} Z" for x in range(20, 220, 28)) + '"/>',
    "stars": "".join(f'<path d="{star(8)}" transform="translate({x + (y // 24 % 2) * 15} {y}) rotate({x})"/>'
                     for y in range(48, 112, 24) for x in range(6, 160, 30)),
    "hearts": "".join(f'<path d="{HEART}" transform="translate({x + (y // 24 % 2) * 15} {y}) scale(.42)"/>'
                      for y in range(48, 112, 24) for x in range(6, 160, 30)),
    "waves": '<path d="' + " ".join(f"M0 {y} " + "q10 -12 20 0 t20 0 " * 4 for y in range(50, 116, 17))
             + '" fill="none" stroke="#fff" stroke-width="6"/>',
    "checks": "".join(f'<rect x="{x}" y="{y}" width="16" height="16"/>' for y in range(32, 112, 16)
                      for x in range((y // 16 % 2) * 16, 160, 32)),
    "rays": '<path d="' + " ".join(f"M80 70 L{x} {y} L{x2} {y2} Z" for x, y, x2, y2 in
            [(80, -60, 110, -50), (160, -10, 200, 20), (220, 60, 220, 100), (170, 180, 130, 180), (80, 190, 50, 190),
             (-10, 170, -50, 140), (-60, 80, -60, 40), (-20, -20, 20, -50)]) + '"/>',
    "plain": "",
}

# Each look has a colour, a ribbon, a pattern, an emblem for the seal, an emblem on top of the lid, and a shape.
LOOKS = {
    "level_won_1": ("teal", "yellow", "dots", None, "bow", "box"),
    "level_won_2": ("violet", "yellow", "stars", None, "bow", "box"),
    "level_won_3": ("red", "gold", "rays", "star", "crown", "box"),
    "level_won_free": ("green", "white", "stripes", "star", "bow", "box"),
    "landmark": ("blue", "white", "waves", "temple", "bow", "box"),
    "facebook": ("blue", "cream", "dots", "friends", "bow", "box"),
    "support": ("white", "red", "waves", "ring", "bow", "box"),
    "iap": ("gold", "violet", "rays", "gem", "bow", "box"),
    "daily_spin": ("pink", "yellow", "stripes", "wheel", "bow", "box"),
    "tournament_1": ("gold", "red", "rays", "crown", "jewel", "chest"),
    "tournament_2": ("silver", "blue", "rays", "star", "jewel", "chest"),
    "tournament_3": ("bronze", "green", "rays", "star", None, "chest"),
    "tournament_4": ("wood", "yellow", "plain", "star", None, "chest"),
    "tournament_5": ("wood", "silver", "plain", None, None, "chest"),
    "challenge_1": ("orange", "cream", "dots", "flag", "bow", "box"),
    "challenge_2": ("red", "cream", "checks", "flag", "bow", "box"),
    "challenge_3": ("violet", "gold", "rays", "flag", "star", "box"),
    "simple_box": ("card", "cream", "plain", "anchor", None, "box"),
    "pig": ("pink", None, "plain", None, None, "pig"),
    "tiles_1": ("cream", "teal", "plain", "tile", "bow", "box"),
    "tiles_2": ("cream", "violet", "dots", "tile", "bow", "box"),
    "tiles_3": ("teal", "yellow", "stars", "tile", "crown", "box"),
    "dog": ("fur", None, "plain", None, None, "dog"),
    "heart": ("pink", "white", "hearts", "heart", "heart", "round"),
    "battle_pass_standard": ("blue", "silver", "stripes", "compass", "bow", "round"),
    "battle_pass_brand": ("night", "gold", "stars", "lantern", "star", "round"),
    # in the colours of the chests that the ranking shows
    "endgame_1": ("gold", "red", "rays", "anchor", "jewel", "chest"),
    "endgame_2": ("silver", "blue", "rays", "anchor", "jewel", "chest"),
    "endgame_3": ("bronze", "green", "rays", "anchor", None, "chest"),
    "endgame_4": ("wood", "yellow", "plain", "anchor", None, "chest"),
    "mystery_1": ("teal", "violet", "dots", "question", "bow", "box"),
    "mystery_2": ("violet", "teal", "checks", "question", "bow", "box"),
    "mystery_3": ("night", "gold", "stars", "question", "question", "box"),
    "friendship_1": ("pink", "cream", "dots", "hands", "bow", "round"),
    "friendship_2": ("red", "cream", "hearts", "hands", "bow", "round"),
    "friendship_3": ("violet", "gold", "hearts", "hands", "heart", "round"),
    "deeplink": ("white", "blue", "stripes", "envelope", "bow", "box"),
    "daily_spin_golden": ("gold", "red", "stripes", "wheel", "star", "box"),
    "blue_gift": ("blue", "yellow", "plain", None, "bow", "box"),
    "purple_gift": ("violet", "pink", "plain", None, "bow", "box"),
    "teal_gift": ("teal", "orange", "plain", None, "bow", "box"),
    "orange_gift": ("orange", "blue", "plain", None, "bow", "box"),
    "green_gift": ("green", "red", "plain", None, "bow", "box"),
    "welcome_week_final_gift": ("yellow", "red", "stars", "lantern", "lantern", "box"),
    "streak_event_regular": ("orange", "yellow", "stripes", "lighthouse", "bow", "round"),
    "streak_event_final": ("red", "gold", "rays", "lighthouse", "lighthouse", "round"),
    "micro_challenge_gift": ("teal", "yellow", "checks", "bolt", "bow", "box"),
    "mini_tournament_stage_1_gift": ("bronze", "cream", "stripes", "boat", "bow", "round"),
    "mini_tournament_stage_2_gift": ("silver", "blue", "stripes", "boat", "bow", "round"),
    "mini_tournament_stage_3_gift": ("gold", "blue", "stripes", "boat", "boat", "round"),
}


def gradient(name, colours, sideways=False):
    to = 'x2="1" y2="0"' if sideways else 'x2="0" y2="1"'
    stops = "".join(f'<stop offset="{i / (len(colours) - 1):.2f}" stop-color="{c}"/>' for i, c in enumerate(colours))
    return f'<linearGradient id="{name}" x1="0" y1="0" {to}>{stops}</linearGradient>'


def picture(width, height, defs, content):
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}">\n'
            f"  <defs>{defs}</defs>\n" + "".join(f"  {line}\n" for line in content if line) + "</svg>\n")


def emblem(name, x, y, size, dark):
    return (f'<g transform="translate({x} {y}) scale({size})" stroke-width="4.5" stroke-linejoin="round" '
            f'stroke-linecap="round">{EMBLEMS[name].replace("{dark}", dark)}</g>')


# For each shape: the outline of the front, the opening behind it, and the edge on which the lid rests.
FRONTS = {
    "box": "M9 30 H151 L145 99 Q144 107 136 107 H24 Q16 107 15 99 Z",
    "round": "M10 30 Q80 46 150 30 L145 94 Q144 99 138 101 Q80 115 22 101 Q16 99 15 94 Z",
    "chest": "M8 30 H152 V98 Q152 107 143 107 H17 Q8 107 8 98 Z",
}
OPENINGS = {
    "box": "M24 10 H136 L150 34 H10 Z",
    "round": "M10 30 C10 2 150 2 150 30 C150 50 10 50 10 30 Z",
    "chest": "M22 10 H138 L151 34 H9 Z",
}


def draw_body(colour, ribbon, pattern, seal, shape):
    light, base, dark = COLOURS[colour]
    kind = shape if shape in FRONTS else "box"
    front = FRONTS[kind]
    defs = gradient("face", (light, base)) + f'<clipPath id="front"><path d="{front}"/></clipPath>'
    defs += gradient("in", (dark, "#1a0a18"))
    outline = f'stroke="{dark}" stroke-width="5" stroke-linejoin="round"'
    content = [f'<path d="{OPENINGS[kind]}" fill="url(#in)" {outline}/>', f'<path d="{front}" fill="url(#face)"/>',
               '<g clip-path="url(#front)">']
    if PATTERNS[pattern]:
        content.append(f'<g fill="#fff" opacity="0.22">{PATTERNS[pattern]}</g>')
    content.append(f'<path d="M0 28 H160 V46 Q80 {58 if kind == "round" else 46} 0 46 Z" fill="{dark}" opacity="0.28"/>')
    content.append(f'<path d="M0 112 V97 Q80 {111 if kind == "round" else 97} 160 97 V112 Z" fill="{dark}" opacity="0.35"/>')
    if colour in ("wood", "card"):
        content.append(f'<path d="M0 64 H160 M0 86 H160" stroke="{dark}" stroke-width="3.5" opacity="0.35"/>')
    if ribbon:
        shine, band, edge = COLOURS[ribbon]
        defs += gradient("ribbon", (shine, band))
        at = [(66, 28)] if kind != "chest" else [(22, 18), (120, 18)]
        content += [f'<rect x="{x}" y="20" width="{width}" height="100" fill="url(#ribbon)" stroke="{edge}" stroke-width="4"/>'
                    for x, width in at]
        content += [f'<path d="M{x + 7} 24 V104" stroke="#fff" stroke-width="4" opacity="0.5"/>' for x, _ in at]
    content.append("</g>")
    content.append(f'<path d="{front}" fill="none" {outline}/>')
    content.append('<path d="M23 54 L26 84" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.7"/>'
                   if kind != "chest" else "")
    if shape == "pig":
        content.append('<g stroke="#7d1349" stroke-width="4.5"><ellipse cx="80" cy="76" rx="27" ry="19" fill="#ffc4dd"/>'
                       '<path d="M71 71 V80 M89 71 V80" stroke-width="8" stroke-linecap="round"/></g>'
                       '<g fill="#4a0a2a"><circle cx="38" cy="62" r="8"/><circle cx="122" cy="62" r="8"/></g>'
                       '<g fill="#fff"><circle cx="41" cy="59" r="3"/><circle cx="125" cy="59" r="3"/></g>')
    if shape == "dog":
        content.append('<path d="M80 46 C88 56 90 60 94 66 C116 68 116 103 80 104 C44 103 44 68 66 66 C70 60 72 56 80 46 Z" '
                       'fill="#fff8ea"/><path d="M71 92 C71 104 89 104 89 92 Z" fill="#ff6f7d"/>'
                       '<path d="M58 86 C66 96 78 94 80 84 C82 94 94 96 102 86" fill="none" stroke="#5a2c0c" stroke-width="4.5" '
                       'stroke-linecap="round"/><path d="M66 74 C66 66 94 66 94 74 C94 82 86 86 80 86 C74 86 66 82 66 74 Z" '
                       'fill="#2b1204"/><g fill="#2b1204"><circle cx="40" cy="62" r="8"/><circle cx="120" cy="62" r="8"/></g>'
                       '<g fill="#fff"><circle cx="43" cy="59" r="3"/><circle cx="123" cy="59" r="3"/></g>')
    if seal:
        rim = COLOURS[ribbon][2]
        content.append(f'<circle cx="80" cy="72" r="29" fill="{rim}"/><circle cx="80" cy="71" r="25" fill="url(#ribbon)"/>'
                       f'<circle cx="80" cy="72" r="21" fill="#fff" opacity="0.45"/>')
        content.append(emblem(seal, 80, 72, 0.92, dark))
    return picture(160, 112, defs, content)


def draw_lid(colour, ribbon, pattern, top, shape):
    light, base, dark = COLOURS[colour]
    defs = gradient("top", (light, light)) + gradient("rim", (light, base))
    outline = f'stroke="{dark}" stroke-width="5" stroke-linejoin="round"'
    content = []
    if shape == "pig":
        content.append(f'<path d="M24 60 C10 40 14 18 24 16 C40 16 54 34 58 54 Z M136 60 C150 40 146 18 136 16 C120 16 106 34 102 54 Z" '
                       f'fill="url(#rim)" {outline}/>')
    if shape == "chest":
        defs += gradient("dome", (light, base)) + '<clipPath id="lid"><path d="M5 68 C5 34 28 24 50 24 H110 C132 24 155 34 155 68 Z"/></clipPath>'
        content.append('<path d="M5 68 C5 34 28 24 50 24 H110 C132 24 155 34 155 68 Z" fill="url(#dome)"/>')
        shine, band, edge = COLOURS[ribbon]
        defs += gradient("ribbon", (shine, band))
        if colour == "wood":
            content.append(f'<path d="M14 48 H146" stroke="{dark}" stroke-width="3.5" opacity="0.35"/>')
        content.append('<g clip-path="url(#lid)">' + "".join(
            f'<path d="M{x} 74 C{x} 50 {x + lean} 34 {x + 2 * lean} 20 H{x + 2 * lean + 18} C{x + lean + 18} 34 {x + 18} 50 {x + 18} 74 Z" '
            f'fill="url(#ribbon)" stroke="{edge}" stroke-width="4"/>' for x, lean in ((22, 5), (120, -5))) + "</g>")
        content.append(f'<path d="M5 68 C5 34 28 24 50 24 H110 C132 24 155 34 155 68 Z" fill="none" {outline}/>')
        content.append('<path d="M54 34 H100" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity="0.6"/>')
        content.append(f'<rect x="4" y="66" width="152" height="26" rx="7" fill="url(#ribbon)" stroke="{edge}" stroke-width="5"/>')
        content.append('<path d="M14 74 H146" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.55"/>')
        content.append("".join(f'<circle cx="{x}" cy="80" r="4" fill="{edge}"/>' for x in (31, 129)))
        content.append(f'<path d="M64 70 H96 V84 C96 94 88 98 80 98 C72 98 64 94 64 84 Z" fill="#ffe27a" stroke="#8a4a08" stroke-width="4.5" stroke-linejoin="round"/>'
                       '<path d="M80 80 V87" stroke="#8a4a08" stroke-width="7" stroke-linecap="round"/>')
        if top == "jewel":
            content.append('<path d="M60 24 L68 9 H92 L100 24 L80 42 Z" fill="#7fe9ff" stroke="#123f7c" stroke-width="4.5" stroke-linejoin="round"/>'
                           '<path d="M62 24 H98 M73 24 L80 38 L87 24 L80 11 Z" fill="none" stroke="#2a8de0" stroke-width="2.5"/>'
                           if colour != "gold" else
                           '<path d="M60 24 L68 9 H92 L100 24 L80 42 Z" fill="#ff7a86" stroke="#74131b" stroke-width="4.5" stroke-linejoin="round"/>'
                           '<path d="M62 24 H98 M73 24 L80 38 L87 24 L80 11 Z" fill="none" stroke="#c21f33" stroke-width="2.5"/>')
        return picture(160, 100, defs, content)

    if shape == "round":
        surface = "M6 62 C6 34 154 34 154 62 C154 84 6 84 6 62 Z"
        rim = "M5 60 Q5 80 80 80 Q155 80 155 60 V78 Q152 98 80 98 Q8 98 5 78 Z"
        band = "M64 79 V97 M96 79 V97"
    else:
        surface = "M26 43 Q28 40 32 40 H128 Q132 40 134 43 L152 66 H8 Z"
        rim = "M13 61 H147 Q156 61 156 70 V84 Q156 93 147 93 H13 Q4 93 4 84 V70 Q4 61 13 61 Z"
    content.append(f'<path d="{surface}" fill="{light}" {outline}/><path d="{surface}" fill="#fff" opacity="0.3"/>')
    if ribbon:
        shine, band, edge = COLOURS[ribbon]
        defs += gradient("ribbon", (shine, band))
        over = "M69 41 H91 L96 63 H64 Z" if shape == "box" else "M69 42 H91 L96 79 H64 Z"
        content.append(f'<path d="{over}" fill="{shine}" stroke="{edge}" stroke-width="4"/>')
    content.append(f'<path d="{rim}" fill="url(#rim)" {outline}/>')
    if ribbon:
        strap = "M64 62 H96 V92 H64 Z" if shape == "box" else "M64 79 Q80 81 96 79 V97 Q80 99 64 97 Z"
        content.append(f'<path d="{strap}" fill="url(#ribbon)" stroke="{edge}" stroke-width="4" stroke-linejoin="round"/>')
    shine_at = "M16 70 H54 M106 70 H118" if shape != "round" else "M14 74 Q28 83 54 86"
    content.append(f'<path d="{shine_at}" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.75"/>')
    if shape == "dog":
        ear = 'fill="#9a5424" stroke="#5a2c0c" stroke-width="5" stroke-linejoin="round"'
        content.append(f'<path d="M40 30 C14 20 1 40 3 66 C5 86 22 96 29 80 C34 66 34 52 46 44 Z M120 30 C146 20 159 40 157 66 '
                       f'C155 86 138 96 131 80 C126 66 126 52 114 44 Z" {ear}/>')
    if top == "bow" or top in ("star", "crown", "heart", "lantern", "question", "lighthouse", "boat"):
        content.append(f'<g fill="url(#ribbon)" stroke="{edge}" stroke-width="5" stroke-linejoin="round">'
                       '<path d="M80 42 C62 4 18 2 20 26 C22 48 58 50 80 44 Z M80 42 C98 4 142 2 140 26 C138 48 102 50 80 44 Z"/></g>')
        content.append(f'<path d="M68 38 C56 20 36 16 36 27 C37 37 54 40 68 38 Z M92 38 C104 20 124 16 124 27 C123 37 106 40 92 38 Z" '
                       f'fill="{edge}" opacity="0.55"/>'
                       '<path d="M30 18 Q36 11 48 14 M112 14 Q122 11 128 16" fill="none" stroke="#fff" stroke-width="4.5" stroke-linecap="round" opacity="0.8"/>')
        if top == "bow":
            content.append(f'<rect x="67" y="28" width="26" height="25" rx="10" fill="url(#ribbon)" stroke="{edge}" stroke-width="5"/>'
                           '<path d="M74 37 Q77 34 82 34" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.8"/>')
        else:
            content.append(emblem(top, 80, 31, 1.15, dark))
    return picture(160, 100, defs, content)


def draw_glow(colour):
    light, base, _ = COLOURS[colour]
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240" viewBox="0 0 240 240" data-scale="0.5">\n'
            f'  <defs><radialGradient id="glow"><stop offset="0" stop-color="#fffbe0"/><stop offset="0.3" stop-color="{light}" '
            f'stop-opacity="0.8"/><stop offset="0.65" stop-color="{base}" stop-opacity="0.25"/><stop offset="1" '
            f'stop-color="{base}" stop-opacity="0"/></radialGradient></defs>\n'
            f'  <circle cx="120" cy="120" r="120" fill="url(#glow)"/>\n</svg>\n')


def draw_closed(*parts):
    """Returns one picture of the whole closed box, for lists. Ids that occur in several parts are made unique."""
    halves = []
    for half, (picture, y) in enumerate(parts):
        inner = picture[picture.index(">") + 1:picture.rindex("</svg>")]
        inner = re.sub(r'id="(\w+)"', rf'id="\g<1>{half}"', inner)
        inner = re.sub(r"url\(#(\w+)\)", rf"url(#\g<1>{half})", inner)
        halves.append(f'<g transform="translate(0 {y})">{inner}</g>')
    return ('<svg xmlns="http://www.w3.org/2000/svg" width="88" height="92" viewBox="0 0 160 168">\n  '
            + "\n  ".join(halves) + "\n</svg>\n")


def main():
    FOLDER.mkdir(exist_ok=True)
    for name, (colour, ribbon, pattern, seal, top, shape) in LOOKS.items():
        (FOLDER / f"{name}_body.svg").write_text(draw_body(colour, ribbon, pattern, seal, shape))
        (FOLDER / f"{name}_lid.svg").write_text(draw_lid(colour, ribbon, pattern, top, shape))
        (FOLDER / f"{name}_glow.svg").write_text(draw_glow(colour))
        if name.startswith("tournament"):
            closed = draw_closed((draw_body(colour, ribbon, pattern, seal, shape), 54), (draw_lid(colour, ribbon, pattern, top, shape), 0))
            (FOLDER.parent / f"tournaments/chest_{name[-1]}.svg").write_text(closed)


if __name__ == "__main__":
    main()
