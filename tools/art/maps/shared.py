#!/usr/bin/env python3
"""Draws pictures for the maps of all cities into assets/art/map: level buttons, stars, goals, gates, tickets, the dog, and the
figure that walks from level to level."""
from math import cos, pi, sin

from pen import ART, Picture, dark

STAR = "M36 7 L44.5 25 L64.5 27.5 L50 41.5 L53.5 61.5 L36 52 L18.5 61.5 L22 41.5 L7.5 27.5 L27.5 25 Z"


def read(name):
    """Returns the content of another picture. Its ids are changed, so that they stay unique."""
    text = (ART / f"{name}.svg").read_text()
    prefix = name.split("/")[-1]
    text = text[text.index(">") + 1:text.rindex("</svg>")]
    return text.replace('id="', f'id="{prefix}_').replace("url(#", f"url(#{prefix}_").strip()


# Level buttons ------------------------------------------------------------------------------------------------------

BUTTONS = {   # colours: rim (light, dark), face (light, base, deep), outline
    "level": (("#fffaf0", "#f2b95c"), ("#5fe3ee", "#1b9cc4", "#0e6a97"), "#0a3a55"),
    "level_hard": (("#ffe79a", "#e8862a"), ("#c59bff", "#7d3fe0", "#45179c"), "#2a0f63"),
    "level_locked": (("#f4edf6", "#b7a3c6"), ("#c9bbd8", "#a593bd", "#8673a3"), "#55447a"),
}


def draw_spikes(outline):
    """Spikes around the button of a hard level. So players who can't tell the colours apart recognize it, too."""
    spikes = ""
    for angle in [pi * (1 + i / 9) for i in range(10)]:
        x, y, side = 62 + 46 * cos(angle), 61 + 46 * sin(angle), (-9 * sin(angle), 9 * cos(angle))
        spikes += f'<path d="M{x + side[0]:.1f} {y + side[1]:.1f} L{62 + 57 * cos(angle):.1f} {61 + 57 * sin(angle):.1f} ' \
                  f'L{x - side[0]:.1f} {y - side[1]:.1f} Z"/>'
    return f'<g fill="#ffd04a" stroke="{outline}" stroke-width="6" stroke-linejoin="round">{spikes}</g>' \
           f'<g fill="#ffd04a">{spikes}</g>'


def draw_button(name, rim, face, outline):
    picture = Picture(124, 132, pivot=(0.5, 0.53))
    add = picture.add
    add(f'<ellipse cx="62" cy="76" rx="54" ry="50" fill="#1c0c2c" opacity="0.42" filter="{picture.blur(5)}"/>',
        draw_spikes(outline) if name == "level_hard" else "",
        f'<circle cx="62" cy="67" r="54" fill="{outline}"/>',
        f'<circle cx="62" cy="66" r="50" fill="{dark(rim[1], 0.3)}"/>',
        f'<circle cx="62" cy="60" r="50" fill="{picture.down(*rim)}"/>',
        f'<circle cx="62" cy="61" r="41.5" fill="{outline}"/>',
        f'<circle cx="62" cy="62" r="38.5" fill="{picture.round(*face, at="0.42 0.22 0.85")}"/>')
    if name != "level_locked":
        add('<path d="M30 52 C34 34 46 28 62 28 C78 28 90 34 94 52 C84 44 40 44 30 52 Z" fill="#fff" opacity="0.42"/>',
            '<path d="M20 44 C26 26 40 17 56 15" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.9"/>',
            '<path d="M36 86 C48 97 76 97 88 86" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.22"/>')
    else:
        add('<path d="M22 42 C28 27 40 19 54 17" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.55"/>')
    picture.write(f"map/{name}")


def draw_ring():
    picture = Picture(184, 184, scale=1.5)
    picture.add(f'<circle cx="92" cy="92" r="90" fill="{picture.gradient("radialGradient", [("#fff2a0", 0), ("#fff2a0", 0, 0.6), ("#ffe06a", 0.85, 0.72), ("#ffb52e", 0)])}"/>',
                '<circle cx="92" cy="92" r="65" fill="none" stroke="#a85c08" stroke-width="13"/>',
                f'<circle cx="92" cy="92" r="65" fill="none" stroke="{picture.down("#fffbd0", "#ffc933")}" stroke-width="7.5"/>')
    picture.write("map/ring")
    picture = Picture(220, 220, scale=1)   # a ring that turns slowly below the next level
    rays = "".join(f'<path d="M110 110 L{110 + 104 * cos(a - 0.13):.1f} {110 + 104 * sin(a - 0.13):.1f} L{110 + 104 * cos(a + 0.13):.1f} '
                   f'{110 + 104 * sin(a + 0.13):.1f} Z"/>' for a in [i * pi / 6 for i in range(12)])
    shine = picture.gradient('radialGradient gradientUnits="userSpaceOnUse" cx="110" cy="110" r="104"', [("#fff6c0", 0.9), ("#ffe58a", 0)])
    picture.add(f'<circle cx="110" cy="110" r="108" fill="{picture.glow("#ffe58a", 0.9)}"/>',
                f'<g fill="{shine}">{rays}</g>')
    picture.write("map/next")


def draw_stars():
    for name, colours, line in (("star", ("#fff58a", "#ffa51a"), "#7d3f06"), ("star_blue", ("#a8ecff", "#2f8ff0"), "#0f3570")):
        picture = Picture(44, 44, scale=4)
        face = picture.down(*colours)
        picture.add(f'<g transform="translate(.5 .5) scale(.597)"><path d="{STAR}" fill="{line}" stroke="{line}" stroke-width="12" stroke-linejoin="round"/>'
                    f'<path d="{STAR}" fill="{face}" stroke="{face}" stroke-width="3" stroke-linejoin="round"/>'
                    '<path d="M18 30 L30 28.5 L36 15" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" '
                    'stroke-linejoin="round" opacity="0.9"/></g>')
        picture.write(f"map/{name}")
    picture = Picture(120, 56)   # empty places for three stars. They are 36 apart, and the middle one is 8 higher.
    picture.add('<g fill="#2b1c4a" stroke="#2b1c4a" stroke-width="9" stroke-linejoin="round" opacity="0.62">' + "".join(
        f'<path d="{STAR}" transform="translate({x} {y}) scale(.5)"/>' for x, y in ((6, 18), (42, 8), (78, 18))) + "</g>")
    picture.write("map/stars_off")
    picture = Picture(104, 40)
    picture.add('<rect x="2" y="4" width="100" height="35" rx="17" fill="#0a1c48"/>',
                f'<rect x="5.5" y="6" width="93" height="28" rx="14" fill="{picture.down("#1d3f96", "#2c62cc")}"/>',
                '<g fill="#0f2a6b" opacity="0.8">' + "".join(
                    f'<path d="{STAR}" transform="translate({x} 7) scale(.37)"/>' for x in (11, 38.5, 66)) + "</g>")
    picture.write("map/blue_bar")


GOALS = ["tiles", "teddy", "teddy_gold", "teddy_trunk", "teddy_time", "teddy_gold_trunk", "teddy_gold_time",
         "teddy_gold_trunk_time", "gold", "gold_trunk", "gold_time", "gold_trunk_time", "trunk", "trunk_time", "time"]


def draw_goals():
    for name in GOALS:
        goals = name.split("_")
        width = 46 + 31 * (len(goals) - 1)
        picture = Picture(width, 44)
        picture.add(f'<rect x="1.5" y="3" width="{width - 3}" height="40" rx="20" fill="#6b3512"/>',
                    f'<rect x="4.5" y="4" width="{width - 9}" height="34" rx="17" fill="{picture.down("#fffaf0", "#ffe0ab")}"/>')
        for i, goal in enumerate(goals):
            picture.add(f'<g transform="translate({8 + i * 31} 6) scale(0.441)">{read("hud/goal_" + goal)}</g>')
        picture.write(f"map/goal_{name}")


def draw_globe():
    """A small copy of the snow globe that appears when the level starts."""
    picture = Picture(56, 60)
    picture.add('<clipPath id="glass"><circle cx="28" cy="25" r="21"/></clipPath>',
                '<circle cx="28" cy="25" r="23" fill="#0a4257"/>',
                f'<g clip-path="url(#glass)"><rect width="56" height="50" fill="{picture.round("#9be4f5", "#3f9fd0", "#1f5f9c")}"/>',
                '<g stroke="#0a4257" stroke-width="2" stroke-linejoin="round"><path d="M23 40 L25 20 H32 L34 40 Z" fill="#fff8ee"/>'
                '<path d="M24.4 26 H32.6 L33.2 32 H23.8 Z" fill="#e0503f"/><path d="M25 14 H32 V20 H25 Z" fill="#ffe36b"/>'
                '<path d="M23 14 L28.5 7 L34 14 Z" fill="#e0503f"/></g>',
                '<path d="M0 38 Q14 31 28 36 T56 35 V50 H0 Z" fill="#fff"/>',
                '<g fill="#fff"><circle cx="15" cy="20" r="2"/><circle cx="18" cy="29" r="1.6"/><circle cx="40" cy="17" r="2"/>'
                '<circle cx="42" cy="27" r="1.8"/></g></g>',
                '<path d="M11 20 A18 18 0 0 1 19 10" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.85"/>',
                f'<path d="M13 44 Q28 50 43 44 L49 57 H7 Z" fill="{picture.down("#ffe36b", "#e08a14")}" stroke="#8a4a08" stroke-width="3" stroke-linejoin="round"/>')
    picture.write("map/globe")


def draw_lock():
    picture = Picture(64, 72, scale=3)
    picture.add('<path d="M17 34 V23 A15 15 0 0 1 47 23 V34" fill="none" stroke="#5a3306" stroke-width="15"/>',
                f'<path d="M17 34 V23 A15 15 0 0 1 47 23 V34" fill="none" stroke="{picture.across("#f4f6ff", "#a4b0cc")}" stroke-width="7.5"/>',
                '<rect x="4" y="29" width="56" height="42" rx="12" fill="#5a3306"/>',
                f'<rect x="8" y="32" width="48" height="34" rx="8.5" fill="{picture.down("#ffe66e", "#f5991a")}"/>',
                '<path d="M14 38 H42" stroke="#fff" stroke-width="4.5" stroke-linecap="round" opacity="0.8"/>',
                '<path d="M32 44 A5.5 5.5 0 0 1 35 54 L36 60 H28 L29 54 A5.5 5.5 0 0 1 32 44 Z" fill="#5a3306"/>')
    picture.write("map/lock")


def draw_petal():
    picture = Picture(20, 16)
    picture.add(f'<path d="M1 9 C3 1 13 -1 19 5 L15 8 L19 11 C12 17 3 16 1 9 Z" fill="{picture.down("#fff0f6", "#ff9cc4")}"/>')
    picture.write("map/petal")


# Gates and tickets --------------------------------------------------------------------------------------------------

TICKETS = [   # colours (light, base, dark), and the emblem
    ("#8df0d0", "#12a58c", "#064e48", '<path d="M0 -13 V14 M-12 3 C-11 11 -6 14 0 14 C6 14 11 11 12 3 M-6 -6 H6" fill="none" stroke-width="{w}" stroke-linecap="round" stroke-linejoin="round"/><circle cy="-14" r="3.4" fill="none" stroke-width="{w}"/>'),
    ("#ffc98a", "#f0662c", "#7a230c", '<path d="M0 -19 V-14 M0 14 V19" stroke-width="{w}" stroke-linecap="round"/><ellipse rx="13" ry="11" fill="none" stroke-width="{w}"/><path d="M-5 -14 H5 M-5 14 H5 M0 -11 V11" stroke-width="{w}" stroke-linecap="round"/>'),
    ("#d3b0ff", "#7a45de", "#2c0d66", '<path d="M-15 11 L-17 -9 L-8 -1 L0 -14 L8 -1 L17 -9 L15 11 Z" fill="none" stroke-width="{w}" stroke-linejoin="round"/>'),
]
EDGE = "M10 4 H118 Q124 4 124 10 V26 A10 10 0 0 0 124 46 V62 Q124 68 118 68 H10 Q4 68 4 62 V46 A10 10 0 0 0 4 26 V10 Q4 4 10 4 Z"


def draw_tickets():
    for i, (pale, base, deep, emblem) in enumerate(TICKETS, 1):
        picture = Picture(128, 76, scale=3)
        picture.add(f'<path d="{EDGE}" transform="translate(0 4)" fill="{deep}" stroke="{deep}" stroke-width="7" stroke-linejoin="round"/>',
                    f'<path d="{EDGE}" fill="{picture.down(pale, base)}" stroke="{deep}" stroke-width="6" stroke-linejoin="round"/>',
                    f'<path d="{EDGE}" fill="{picture.down(pale, base)}"/>',
                    '<rect x="20" y="13" width="64" height="46" rx="7" fill="#fff6e0"/>',
                    f'<g transform="translate(52 36)" stroke="{deep}">' + emblem.format(w=5) + "</g>",
                    f'<path d="M95 11 V61" stroke="{deep}" stroke-width="4" stroke-dasharray="1 8.4" stroke-linecap="round"/>',
                    f'<path d="{STAR}" transform="translate(97.5 27) scale(.25)" fill="#fff6e0"/>',
                    '<path d="M12 10 H84" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.75"/>')
        picture.write(f"map/ticket_{i}")
        picture = Picture(128, 76, scale=2)   # the empty place for the ticket
        picture.add(f'<path d="{EDGE}" fill="#2b1608" fill-opacity="0.55" stroke="{pale}" stroke-width="4" stroke-dasharray="10 7" stroke-linejoin="round"/>',
                    f'<g transform="translate(64 36)" stroke="{pale}">' + emblem.format(w=5) + "</g>")
        picture.write(f"map/ticket_{i}_slot")


def lantern(picture, x, y, size=1.0):
    return (f'<g transform="translate({x} {y}) scale({size})"><circle r="44" fill="{picture.glow("#ffc45a", 0.75)}"/>'
            '<path d="M0 -18 V-30" stroke="#4a220a" stroke-width="4"/>'
            f'<ellipse rx="16" ry="14" fill="{picture.round("#fff6b8", "#ffb02e", "#f0622a", at="0.45 0.4 0.7")}" stroke="#7a2410" stroke-width="4"/>'
            '<path d="M-6 -13 C-11 -5 -11 5 -6 13 M6 -13 C11 -5 11 5 6 13" fill="none" stroke="#c9441e" stroke-width="2.5"/>'
            '<path d="M-8 -15 H8 M-8 15 H8" stroke="#7a2410" stroke-width="7" stroke-linecap="round"/>'
            '<path d="M-8 -15 H8 M-8 15 H8" stroke="#ffd04a" stroke-width="3" stroke-linecap="round"/></g>')


def draw_gate(name, is_open):
    picture = Picture(300, 290, scale=1.6, pivot=(0.5, 0.12))
    add = picture.add
    wood, stone = picture.down("#c98048", "#8a4a24"), picture.across("#fff0d8", "#e6c4a0", "#b78a78")
    add(f'<ellipse cx="154" cy="262" rx="136" ry="20" fill="#1c0c2c" opacity="0.45" filter="{picture.blur(6)}"/>')
    if is_open:   # light in the open gate
        add(f'<path d="M72 258 V130 Q72 66 150 66 Q228 66 228 130 V258 Z" fill="{picture.down("#ffd98a", "#fff0bc", "#f2c58a")}"/>',
            f'<path d="M84 258 L122 150 H178 L216 258 Z" fill="{picture.down("#fff4d0", "#ecc796")}"/>',
            f'<circle cx="150" cy="150" r="76" fill="{picture.glow("#fffbe0", 0.95)}"/>',
            '<g stroke="#4a220a" stroke-width="5" stroke-linejoin="round">'
            f'<path d="M70 258 V122 Q72 100 80 92 L98 108 V270 Z" fill="{picture.across("#a8622f", "#7a3f1c")}"/>'
            f'<path d="M230 258 V122 Q228 100 220 92 L202 108 V270 Z" fill="{picture.across("#8f5226", "#6b3416")}"/></g>',
            '<path d="M72 150 L98 152 M72 214 L98 224 M228 150 L202 152 M228 214 L202 224" stroke="#ffc637" stroke-width="6"/>')
    else:
        add(f'<path d="M72 260 V130 Q72 66 150 66 Q228 66 228 130 V260 Z" fill="{wood}" stroke="#4a220a" stroke-width="5"/>',
            '<path d="M98 88 V258 M124 72 V258 M176 72 V258 M202 88 V258" stroke="#6b3416" stroke-width="4"/>',
            '<path d="M150 68 V260" stroke="#4a220a" stroke-width="6"/>',
            '<path d="M74 148 H226 M74 226 H226" stroke="#4a220a" stroke-width="16"/>',
            f'<path d="M76 148 H224 M76 226 H224" stroke="{picture.across("#ffe27a", "#f0a01e", "#ffe27a", "#d98a14")}" stroke-width="9"/>',
            '<path d="M88 148 h0 M112 148 h0 M188 148 h0 M212 148 h0 M88 226 h0 M112 226 h0 M188 226 h0 M212 226 h0" stroke="#7a4208" stroke-width="6" stroke-linecap="round"/>')
    # pillars and arch
    add(f'<path d="M28 262 V126 Q28 22 150 22 Q272 22 272 126 V262 H226 V132 Q226 72 150 72 Q74 72 74 132 V262 Z" fill="{stone}" stroke="#5a3424" stroke-width="5" stroke-linejoin="round"/>',
        '<path d="M30 160 H72 M30 204 H72 M228 160 H270 M228 204 H270 M32 112 L76 122 M56 66 L92 92 M268 112 L224 122 M244 66 L208 92" stroke="#a97c64" stroke-width="4"/>',
        '<path d="M36 250 V130 Q38 34 146 30" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity="0.75"/>',
        '<g fill="#e9c8a4" stroke="#5a3424" stroke-width="5" stroke-linejoin="round"><rect x="18" y="244" width="66" height="26" rx="7"/><rect x="216" y="244" width="66" height="26" rx="7"/></g>',
        '<path d="M26 251 H74 M224 251 H272" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.7"/>')
    # the board for the ticket
    add(f'<rect x="72" y="6" width="156" height="92" rx="18" fill="#4a220a"/>',
        f'<rect x="77" y="9" width="146" height="82" rx="14" fill="{picture.down("#f0b063", "#b8662c")}"/>',
        '<rect x="86" y="17" width="128" height="66" rx="9" fill="#6b3416"/>',
        '<path d="M90 13 H206" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity="0.6"/>',
        lantern(picture, 38, 126, 1.1), lantern(picture, 262, 126, 1.1))
    picture.write(f"map/{name}")


# Beside the map -------------------------------------------------------------------------------------------------------

def draw_controls():
    picture = Picture(112, 118)   # a side button, with a ring that shows how much time has passed
    picture.add(f'<circle cx="56" cy="62" r="48" fill="#1c0c2c" opacity="0.45" filter="{picture.blur(4)}"/>',
                f'<circle cx="56" cy="57" r="52" fill="#6b3512"/><circle cx="56" cy="54" r="49" fill="{picture.down("#ffcb80", "#c9762d")}"/>',
                f'<circle cx="56" cy="54" r="37" fill="{picture.round("#fffaf0", "#ffdca0")}" stroke="#6b3512" stroke-width="3"/>')
    picture.write("map/side")
    picture = Picture(112, 118)
    picture.add('<circle cx="56" cy="54" r="43" fill="none" stroke="#15591a" stroke-width="11"/>',
                f'<circle cx="56" cy="54" r="43" fill="none" stroke="{picture.down("#b8f06a", "#3fb236")}" stroke-width="7"/>')
    picture.write("map/side_fill")
    # The ring of a small task shows progress instead of time, so it looks like a progress bar. It is open at the bottom, behind
    # the remaining time.
    arc = 'd="M26.6 85.3 A43 43 0 1 1 85.4 85.3" fill="none"'
    picture = Picture(112, 118)
    picture.add(f'<path {arc} stroke="#5a2f14" stroke-width="11" stroke-linecap="round"/>',
                f'<path {arc} stroke="#7c4a26" stroke-width="7" stroke-linecap="round"/>')
    picture.write("map/side_progress_back")
    picture = Picture(112, 118)
    picture.add(f'<path {arc} stroke="{picture.down("#ffe873", "#ff9d1c")}" stroke-width="7"/>')
    picture.write("map/side_progress")
    picture = Picture(92, 98, scale=2.5)   # the button for taking a selfie at a landmark
    picture.add(f'<circle cx="46" cy="52" r="38" fill="#1c0c2c" opacity="0.4" filter="{picture.blur(3)}"/><circle cx="46" cy="48" r="43" fill="#123f7c"/>',
                f'<circle cx="46" cy="45" r="40" fill="{picture.down("#6fd3ff", "#2a8de0")}"/>',
                '<path d="M18 30 Q30 14 50 15" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.8"/>',
                '<g stroke="#123f7c" stroke-width="4" stroke-linejoin="round"><path d="M34 32 L38 24 H54 L58 32 Z" fill="#fff1d6"/>'
                f'<rect x="20" y="31" width="52" height="36" rx="8" fill="{picture.down("#ffffff", "#ffe3b4")}"/>'
                f'<circle cx="46" cy="49" r="12" fill="{picture.round("#9be9ff", "#2a6fc0", "#123f7c")}"/></g><circle cx="64" cy="39" r="3.4" fill="#ff6a52"/>'
                '<path d="M40 46 Q42 41 47 41" fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round"/>')
    picture.write("map/selfie")


# Figures ------------------------------------------------------------------------------------------------------------

def draw_figure():
    """The captain with a lantern. The pivot is at his feet."""
    picture = Picture(144, 150, scale=2.5, pivot=(0.403, 0.07), shown=0.8)
    add = picture.add
    add(f'<ellipse cx="58" cy="139" rx="34" ry="9" fill="#1c0c2c" opacity="0.5" filter="{picture.blur(2.5)}"/>',
        f'<circle cx="104" cy="94" r="36" fill="{picture.glow("#ffc45a", 0.8)}"/>',
        '<g stroke="#2f3e52" stroke-width="5" stroke-linejoin="round" stroke-linecap="round">',
        '<path d="M46 120 V138 H36 M70 120 V138 H80" fill="none" stroke="#7a3a08" stroke-width="9"/>',
        '<path d="M46 120 V137 H37 M70 120 V137 H79" fill="none" stroke="#ffa02e" stroke-width="4.5"/>',
        f'<path d="M22 92 Q2 104 6 122 Q24 120 34 110 Z" fill="#8fa3b6"/>',
        f'<path d="M18 92 C16 52 30 34 58 34 C86 34 100 52 98 92 C96 116 80 126 58 126 C36 126 20 116 18 92 Z" fill="{picture.round("#ffffff", "#f2f6fa", "#b9cad8", at="0.4 0.35 0.75")}"/>',
        f'<path d="M26 88 Q58 104 90 88 L92 100 Q58 116 24 100 Z" fill="{picture.down("#ff8a6b", "#e03a34")}" stroke="#74131b" stroke-width="4.5"/>',
        f'<path d="M94 84 Q108 74 106 66 Q92 66 82 84 Z" fill="#cfdbe6"/>',
        f'<path d="M46 71 Q58 64 70 71 Q66 86 58 89 Q50 86 46 71 Z" fill="{picture.down("#ffd25a", "#f2871c")}" stroke="#7a3a08" stroke-width="4"/></g>',
        '<ellipse cx="32" cy="77" rx="7" ry="4.5" fill="#ff9d8a" opacity="0.7"/><ellipse cx="84" cy="77" rx="7" ry="4.5" fill="#ff9d8a" opacity="0.7"/>',
        '<ellipse cx="42" cy="63" rx="6.5" ry="8" fill="#1f2836"/><ellipse cx="74" cy="63" rx="6.5" ry="8" fill="#1f2836"/>',
        '<circle cx="44.5" cy="60" r="2.8" fill="#fff"/><circle cx="76.5" cy="60" r="2.8" fill="#fff"/>',
        '<g transform="translate(5.2 -1) scale(.91)"><g stroke="#0a3a4e" stroke-width="5" stroke-linejoin="round">'
        f'<path d="M22 38 Q14 10 58 6 Q102 10 94 38 Q58 24 22 38 Z" fill="{picture.down("#ffffff", "#ffe6bc")}"/>'
        f'<path d="M22 38 Q58 24 94 38 L92 49 Q58 36 24 49 Z" fill="{picture.down("#45cfe0", "#15809f")}"/>'
        '<path d="M28 49 Q58 36 88 49 Q74 57 58 55 Q42 57 28 49 Z" fill="#0a3a4e"/>'
        '<circle cx="58" cy="21" r="7" fill="#ffc637" stroke="#8a4a08" stroke-width="4"/></g>',
        '<path d="M32 20 Q40 13 50 12" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round"/></g>',
        f'<g transform="translate(104 96)"><path d="M0 -30 V-18" stroke="#4a220a" stroke-width="4"/>'
        f'<ellipse rx="15" ry="14" fill="{picture.round("#fffbd0", "#ffb02e", "#ef5a26", at="0.45 0.4 0.7")}" stroke="#7a1a10" stroke-width="4"/>'
        '<path d="M-5 -13 C-10 -5 -10 5 -5 13 M5 -13 C10 -5 10 5 5 13" fill="none" stroke="#c9441e" stroke-width="2.2"/>'
        '<path d="M-7 -15 H7 M-7 15 H7" stroke="#7a1a10" stroke-width="7" stroke-linecap="round"/>'
        '<path d="M-7 -15 H7 M-7 15 H7" stroke="#ffd04a" stroke-width="3" stroke-linecap="round"/></g>')
    picture.write("map/figure")


def draw_dog():
    """A small picture of the dog from the title screen. The pivot is where he sits."""
    picture = Picture(130, 150, scale=2.5, pivot=(0.5, 0.06), shown=0.84)
    fur = picture.round("#ffd9a0", "#e39a48", at="0.4 0.3 0.9")
    body = [
        f'<ellipse cx="66" cy="140" rx="46" ry="9" fill="#1c0c2c" opacity="0.5" filter="{picture.blur(2.5)}"/>',
        '<g transform="translate(64 141) scale(0.56)" stroke="#5a2c0c" stroke-width="8" stroke-linejoin="round">',
        '<path d="M62 -24 C100 -30 112 -64 98 -86 C92 -70 76 -60 56 -58 Z" fill="#e39a48"/>',
        f'<path d="M-62 0 C-84 -60 -50 -130 0 -130 C50 -130 84 -60 62 0 Z" fill="{fur}"/>',
        '<path d="M-26 -2 C-40 -60 -24 -104 0 -104 C24 -104 40 -60 26 -2 Z" fill="#fff8ea" stroke="none"/>',
        '<path d="M-66 0 C-70 -24 -36 -26 -32 0 Z M66 0 C70 -24 36 -26 32 0 Z M-30 0 V-58 M30 0 V-58 M-30 0 C-30 -16 -4 -16 -4 0 Z M30 0 C30 -16 4 -16 4 0 Z" fill="#fff8ea"/>',
        f'<path d="M-50 -122 C-20 -100 20 -100 50 -122 L44 -94 C16 -76 -16 -76 -44 -94 Z" fill="{picture.down("#6fd3ff", "#2a8de0")}" stroke="#123f7c"/>',
        '<path d="M18 -94 L46 -48 L6 -58 Z" fill="#2a8de0" stroke="#123f7c"/>',
        '<g transform="translate(-81 -264) scale(1.5)" stroke-width="5.5">',
        f'<path d="M54 26 C80 26 92 42 92 66 C92 98 78 118 54 118 C30 118 16 98 16 66 C16 42 28 26 54 26 Z" fill="{fur}"/>',
        '<path d="M54 30 C60 44 62 56 66 70 C82 74 82 112 54 114 C26 112 26 74 42 70 C46 56 48 44 54 30 Z" fill="#fff8ea" stroke="none"/>',
        '<path d="M28 30 C10 24 2 44 4 68 C5 86 16 90 22 78 C28 66 26 50 36 36 Z M80 30 C98 24 106 44 104 68 C103 86 92 90 86 78 C80 66 82 50 72 36 Z" fill="#9a5424"/>',
        '<g fill="#2b1204" stroke="none"><circle cx="38" cy="64" r="8.5"/><circle cx="70" cy="64" r="8.5"/>'
        '<path d="M43 78 C43 72 65 72 65 78 C65 84 58 88 54 88 C50 88 43 84 43 78 Z"/></g>',
        '<path d="M41 61 h0 M73 61 h0" stroke="#fff" stroke-width="6" stroke-linecap="round"/>',
        '<path d="M46 92 C46 112 62 112 62 92 Z" fill="#ff6f7d"/>',
        '<path d="M36 90 C44 97 52 95 54 86 C56 95 64 97 72 90" fill="none" stroke-linecap="round"/>', "</g></g>"]
    picture.add(*body)
    picture.write("map/dog")
    picture = Picture(84, 80)
    head = body[body.index('<g transform="translate(-81 -264) scale(1.5)" stroke-width="5.5">') + 1:-1]
    picture.add('<g transform="translate(3 -11) scale(.72)" stroke="#5a2c0c" stroke-width="5.5" stroke-linejoin="round">',
                *[part.replace(fur, picture.round("#ffd9a0", "#e39a48", at="0.4 0.3 0.9")) for part in head], "</g>")
    picture.write("map/dog_head")
    picture = Picture(150, 84)   # a speech bubble, whose tail points to the dog on the lower left
    bubble = "M36 6 H126 Q144 6 144 24 V48 Q144 66 126 66 H54 L20 78 Q30 64 26 60 Q18 56 18 48 V24 Q18 6 36 6 Z"
    picture.add(f'<path d="{bubble}" fill="{picture.down("#ffffff", "#ffecc8")}" stroke="#a8602a" stroke-width="5" stroke-linejoin="round"/>',
                '<path d="M34 15 H118" stroke="#fff" stroke-width="5" stroke-linecap="round"/>')
    picture.write("map/bubble")


if __name__ == "__main__":
    for name, looks in BUTTONS.items():
        draw_button(name, *looks)
    draw_ring()
    draw_stars()
    draw_goals()
    draw_globe()
    draw_lock()
    draw_petal()
    draw_tickets()
    draw_gate("gate", False)
    draw_gate("gate_open", True)
    draw_controls()
    draw_figure()
    draw_dog()
