#!/usr/bin/env python3
"""Draws the world map in assets/art/world. Each city is a postcard, with a stamp for each of its landmarks."""
from random import Random

import pieces
from pen import ART, Picture, dark, light, mix
from shared import STAR, lantern, read
from venice_landmarks import gondola

WINDOW = (520, 300)

# Each city has the colours of the sky (from the top), the water (from the shore) and the ground. `landmarks` has the number,
# x, foot and size of each landmark. `houses` has the colours of walls and roofs, and a style.
CITIES = {
    "lisbon": dict(sky=["#5a4a9c", "#c0709c", "#ff9f7a", "#ffd78a"], water=["#f0a89a", "#6f8fc0", "#2a78ab"], ground="#b5c554",
                   landmarks=[(6, 205, 204, 0.44), (4, 408, 214, 0.46), (1, 96, 244, 0.42), (3, 318, 238, 0.26)],
                   walls=["#ffe2ad", "#ffbfa4", "#ffd668", "#8fd0ee"], roofs=["#ef6a3c", "#e0583a"], style="plain",
                   flag=[("#1f9a55", 0, 0.4), ("#e5383b", 0.4, 1)], sign='<circle cx="37" cy="31" r="9" fill="#ffd23f" stroke="#7a4a08" stroke-width="2.5"/>'),
    "venice": dict(sky=["#4a5aa8", "#9a7ab8", "#ffab90", "#ffe0a0"], water=["#9adcc8", "#2fa3a8", "#167888"], ground="#f0cda2", shore=236,
                   landmarks=[(6, 226, 214, 0.5), (3, 402, 220, 0.56), (1, 84, 240, 0.44), (2, 470, 258, 0.42)],
                   walls=["#ee9a7a", "#f5c27a", "#f0a890", "#ffe3b8"], roofs=["#d9643f", "#c9583c"], style="gothic", boat=gondola,
                   flag=[("#1f9a55", 0, 0.34), ("#ffffff", 0.34, 0.67), ("#e5383b", 0.67, 1)], sign=""),
    "istanbul": dict(sky=["#35207a", "#8a3f9c", "#e8688a", "#ffb070"], water=["#c890c8", "#4a62b8", "#25408a"], ground="#eab0a0",
                     landmarks=[(6, 226, 212, 0.47), (2, 412, 222, 0.5), (1, 80, 250, 0.42), (5, 330, 236, 0.3)],
                     walls=["#f0a868", "#d97a5a", "#7fb8b0", "#ffe0b0"], roofs=["#a8463c", "#94405a"], style="wooden", boat=pieces.ferry,
                     flag=[("#e0263a", 0, 1)], sign='<path d="M44 20 A12.5 12.5 0 1 0 44 42 A10 10 0 1 1 44 20 Z" fill="#fff"/>'
                                                    f'<path d="{STAR}" transform="translate(45 22) scale(.25)" fill="#fff"/>'),
    "nagasaki": dict(sky=["#6a2f6c", "#c9486a", "#ff8a5a", "#ffd07a"], water=["#f0a0a0", "#5f78b0", "#2a4f88"], ground="#a3cc62",
                     landmarks=[(6, 226, 216, 0.56), (5, 420, 232, 0.4), (4, 78, 232, 0.42), (3, 322, 246, 0.3)],
                     walls=["#fff1d8", "#f3e2c8", "#e8cfae"], roofs=["#4f6388", "#5a6f96"], style="eastern", boat=pieces.junk,
                     flag=[("#ffffff", 0, 1)], sign='<circle cx="47" cy="31" r="13" fill="#e0263a"/>'),
}


def draw_city(name, look):
    """Draws the picture on a city's postcard, and a version for a city that is still locked."""
    width, height = WINDOW
    for asleep in (False, True):
        p, chance = Picture(width, height, scale=1 if asleep else 1.5), Random(3)
        clip = p.define(f'<clipPath id=~{{id}}~><rect width="{width}" height="{height}" rx="20"/></clipPath>')
        if asleep:
            mist = p.define('<filter id=~{id}~ x="0" y="0" width="1" height="1"><feColorMatrix values="0.34 0.2 0.1 0 0.3  0.17 0.32 0.1 0 0.25  0.17 0.2 0.32 0 0.38  0 0 0 1 0"/></filter>')
        p.add(f'<g clip-path="url(#{clip})"' + (f' filter="url(#{mist})">' if asleep else ">"),
              f'<rect width="{width}" height="240" fill="{p.down(*look["sky"])}"/>',
              f'<ellipse cx="330" cy="190" rx="300" ry="170" fill="{p.glow("#ffe6a0", 0.9)}"/><circle cx="352" cy="98" r="30" fill="#fff3c4"/>',
              '<g fill="#fff1dc" opacity="0.55"><path d="M-90 8 Q-84 -12 -56 -10 Q-40 -34 -6 -24 Q22 -40 44 -16 Q78 -18 88 8 Z" transform="translate(70 60) scale(.7)"/>'
              '<path d="M-90 8 Q-84 -12 -56 -10 Q-40 -34 -6 -24 Q22 -40 44 -16 Q78 -18 88 8 Z" transform="translate(470 40) scale(.6)"/></g>',
              f'<path d="M0 190 Q70 150 150 168 Q260 120 360 160 Q440 140 520 178 V260 H0 Z" fill="{mix(look["ground"], look["sky"][1], 0.5)}"/>',
              f'<path d="M0 222 Q110 176 210 182 Q330 170 520 214 V270 H0 Z" fill="{p.down(light(look["ground"], 0.2), dark(look["ground"], 0.1))}"/>')
        things = []
        for number, x, foot, size in look["landmarks"]:
            text = (ART / f"{name}/landmark_{number}.svg").read_text()
            box = text.split('viewBox="0 0 ')[1].split('"')[0].split()
            things.append((foot, f'<g transform="translate({x - float(box[0]) / 2 * size:.1f} {foot - (float(box[1]) - 40) * size:.1f}) scale({size})">{read(f"{name}/landmark_{number}")}</g>'))
        taken = [(x - 150 * size, x + 150 * size, foot) for _, x, foot, size in look["landmarks"]]
        for foot in (206, 226, 246):
            x = chance.uniform(0, 20)
            while x < width + 10:
                if foot < look.get("shore", 250) and not any(a < x < b and abs(foot - c) < 34 for a, b, c in taken):
                    things.append((foot, f'<g transform="translate({x:.0f} {foot}) scale(.5)">' + pieces.house(
                        p, chance, chance.choice((66, 78, 90)), chance.choice((2, 2, 3)), chance.choice(look["walls"]), chance.choice(look["roofs"]), look["style"]) + "</g>"))
                x += chance.uniform(40, 56)
        shore = look.get("shore", 250)
        water = f'<path d="M0 {shore} Q130 {shore - 8} 260 {shore} T520 {shore} V300 H0 Z" fill="{p.down(*look["water"])}"/>' \
                f'<path d="M0 {shore} Q130 {shore - 8} 260 {shore} T520 {shore}" stroke="#fff4dc" stroke-width="5" fill="none"/>' \
                '<path d="M30 274 h40 M120 286 h60 M210 270 h30 M300 284 h70 M410 272 h46 M440 290 h40" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.4"/>'
        things.append((shore + 4, water))
        p.add(*[text for _, text in sorted(things, key=lambda thing: thing[0])])
        boat = look["boat"](p) if "boat" in look else pieces.sailboat(p, "#d8483f", "#fff4e0", "#ffab8a")
        p.add(f'<g transform="translate(236 284) scale(.62)">{boat}</g>',
              f'<g transform="translate(440 282) scale(.6)">{pieces.paper_lantern(p)}</g><g transform="translate(60 288) scale(.5)">{pieces.paper_lantern(p)}</g>', "</g>")
        p.write(f"world/{name}" + ("_locked" if asleep else ""))


def draw_end():
    """Draws the end of the world map, after the last city: ships that meet below a sky full of lanterns."""
    width, height = WINDOW
    p, chance = Picture(width, height, scale=1.5), Random(9)
    clip = p.define(f'<clipPath id=~{{id}}~><rect width="{width}" height="{height}" rx="20"/></clipPath>')
    p.add(f'<g clip-path="url(#{clip})"><rect width="{width}" height="{height}" fill="{p.down("#12164a", "#3a2f7c", "#8a4a94", "#e0807a")}"/>',
          '<circle cx="400" cy="70" r="34" fill="#fff3d0"/><circle cx="388" cy="62" r="30" fill="#2a2668" opacity="0.9"/>',
          '<path d="' + "".join(f"M{chance.uniform(10, 510):.0f} {chance.uniform(8, 120):.0f} h0 " for _ in range(40)) + '" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.8"/>')
    for _ in range(17):
        p.add(f'<g transform="translate({chance.uniform(20, 500):.0f} {chance.uniform(20, 170):.0f}) scale({chance.uniform(0.35, 0.95):.2f})">{pieces.sky_lantern(p)}</g>')
    p.add(f'<path d="M0 206 Q130 198 260 206 T520 206 V300 H0 Z" fill="{p.down("#c06a9a", "#4a4a9c", "#1a2f6c")}"/>',
          '<path d="M20 226 h60 M150 240 h50 M240 222 h40 M320 250 h70 M430 232 h60 M60 268 h50 M210 280 h70 M400 284 h60" stroke="#ffd79a" stroke-width="3.5" stroke-linecap="round" opacity="0.5"/>',
          f'<g transform="translate(438 226) scale(.92)">{pieces.lighthouse(p)}</g>')
    for x, y, size, ship in ((84, 232, 0.8, pieces.sailboat(p, "#d8483f", "#fff4e0", "#ffab8a")), (208, 228, 0.72, pieces.junk(p)),
                             (316, 250, 0.66, pieces.ferry(p)), (150, 276, 0.85, gondola(p))):
        p.add(f'<g transform="translate({x} {y}) scale({size})">{ship}</g>')
    p.add("".join(f'<g transform="translate({x} {y}) scale(.6)">{pieces.paper_lantern(p)}</g>' for x, y in ((36, 280), (262, 286), (380, 280), (480, 290))), "</g>")
    p.write("world/end")


def draw_festival():
    """Draws the background for the ranking of players who have finished all cities: the harbour at night. It has few details
    behind the list."""
    p, chance = Picture(1100, 1700, scale=1), Random(4)
    p.add(f'<rect width="1100" height="1250" fill="{p.down("#0d1140", "#2a2a74", "#6a4494", "#d0708a", "#ffb07a")}"/>',
          f'<ellipse cx="550" cy="1190" rx="700" ry="330" fill="{p.glow("#ffc890", 0.8)}"/>',
          '<path d="' + "".join(f"M{chance.uniform(10, 1090):.0f} {chance.uniform(8, 640):.0f} h0 " for _ in range(120)) + '" stroke="#fff" stroke-width="3.5" stroke-linecap="round" opacity="0.7"/>')
    moon = p.define('<clipPath id=~{id}~><path clip-rule="evenodd" d="M0 0 H1100 V900 H0 Z M790 205 a62 62 0 1 0 .1 0 Z"/></clipPath>')
    p.add(f'<circle cx="830" cy="280" r="170" fill="{p.glow("#fff0c8", 0.5)}"/><circle cx="828" cy="282" r="70" fill="#fff3d0" clip-path="url(#{moon})"/>')
    lanterns = sorted((chance.uniform(0.4, 1.7), chance.uniform(40, 1060), chance.uniform(150, 1020)) for _ in range(46))
    for size, x, y in lanterns:
        if 260 < x < 840 and size > 0.9:
            size = 0.8
        p.add(f'<g transform="translate({x:.0f} {y:.0f}) scale({size:.2f})" opacity="{min(1, 0.35 + size * 0.5):.2f}">{pieces.sky_lantern(p)}</g>')
    p.add(f'<path d="M0 1210 Q160 1150 330 1186 Q560 1130 760 1180 Q930 1140 1100 1196 V1260 H0 Z" fill="#5a3a7a"/>',
          f'<rect y="1232" width="1100" height="468" fill="{p.down("#e08a8a", "#7a5a9c", "#2f4a8c", "#16295c")}"/>')
    for colour, count, width, opacity in (("#fff", 46, 4, 0.2), ("#ffd79a", 60, 6, 0.45)):
        path = "".join(f"M{chance.uniform(380, 680) if colour != '#fff' else chance.uniform(0, 1060):.0f} {1244 + 440 * chance.random() ** 1.3:.0f} h{chance.uniform(24, 90):.0f} " for _ in range(count))
        p.add(f'<path d="{path}" stroke="{colour}" stroke-width="{width}" stroke-linecap="round" opacity="{opacity}"/>')
    p.add(f'<g transform="translate(850 1290) scale(1.7)">{pieces.lighthouse(p)}</g>')
    for x, y, size, ship in ((250, 1290, 1.3, pieces.sailboat(p, "#d8483f", "#fff4e0", "#ffab8a")), (500, 1308, 1.0, pieces.junk(p)),
                             (668, 1336, 1.15, pieces.ferry(p)), (380, 1476, 1.6, gondola(p))):
        p.add(f'<g transform="translate({x} {y}) scale({size})">{ship}</g>')
    for x, y in ((110, 1350), (560, 1420), (760, 1440), (930, 1400), (240, 1480), (460, 1520), (680, 1560), (880, 1590), (140, 1610), (360, 1650)):
        p.add(f'<g transform="translate({x} {y}) scale(1.3)">{pieces.paper_lantern(p)}</g>')
    p.write("festival/background")


def draw_loading():
    """Draws the picture that is shown until a city's postcard has been downloaded: a harbour in the mist."""
    width, height = WINDOW
    p = Picture(width, height, scale=1)
    clip = p.define(f'<clipPath id=~{{id}}~><rect width="{width}" height="{height}" rx="20"/></clipPath>')
    cloud = "M-90 8 Q-84 -12 -56 -10 Q-40 -34 -6 -24 Q22 -40 44 -16 Q78 -18 88 8 Z"
    p.add(f'<g clip-path="url(#{clip})"><rect width="{width}" height="{height}" fill="{p.down("#8a7cc0", "#b8a4d8", "#d6c4e4")}"/>',
          f'<path d="M0 250 V196 h40 V170 h26 V150 l16 -26 16 26 v30 h50 v-40 q26 -46 52 0 v40 h30 V110 l16 -40 16 40 v84 h44 v-30 l24 -20 24 20 v20 h40 v-70 h30 v70 h36 V250 Z" fill="#a494cc" opacity="0.7"/>',
          f'<rect y="244" width="{width}" height="60" fill="#9a94cc"/>', "".join(f'<path d="{cloud}" transform="translate({x} {y}) scale({size})" fill="#efe6f8" opacity="{opacity}"/>'
          for x, y, size, opacity in ((90, 232, 1.3, 0.9), (300, 252, 1.6, 0.9), (470, 226, 1.2, 0.9), (180, 130, 0.8, 0.45), (420, 92, 0.9, 0.45), (60, 60, 0.7, 0.4))), "</g>")
    p.write("world/loading")


def stamp_edge(width, height, teeth=9):
    """The perforated edge of a stamp."""
    across, down = width / teeth, height / round(height / width * teeth)
    rows = round(height / width * teeth)
    path = "M0 0 " + f"q{across / 2:.2f} {across * 0.62:.2f} {across:.2f} 0 " * teeth + f"q{-down * 0.62:.2f} {down / 2:.2f} 0 {down:.2f} " * rows
    return path + f"q{-across / 2:.2f} {-across * 0.62:.2f} {-across:.2f} 0 " * teeth + f"q{down * 0.62:.2f} {-down / 2:.2f} 0 {-down:.2f} " * rows + "Z"


SKIES = [("#ffd9a0", "#ff9f7a"), ("#a8ecff", "#4aa8e0"), ("#ffe58a", "#f5a83a"), ("#d8c4ff", "#9a78e0"), ("#ffc4d4", "#f07a9a"), ("#c8f0a8", "#5fb868")]


def draw_stamps(name):
    for number in range(1, 7):
        content = read(f"{name}/landmark_{number}")
        text = (ART / f"{name}/landmark_{number}.svg").read_text()
        box = [float(value) for value in text.split('viewBox="0 0 ')[1].split('"')[0].split()]
        size = min(60 / box[0], 74 / (box[1] - 20)) * 0.98
        place = f'translate({40 - box[0] / 2 * size:.2f} {80 - (box[1] - 24) * size:.2f}) scale({size:.3f})'
        p = Picture(80, 96)
        inside = p.define('<clipPath id=~{id}~><rect x="11" y="11" width="58" height="71" rx="4"/></clipPath>')
        p.add(f'<path d="{stamp_edge(72, 86)}" transform="translate(5.5 8)" fill="#3a1a30" opacity="0.4"/>',
              f'<path d="{stamp_edge(72, 86)}" transform="translate(4 4)" fill="{p.down("#fffdf6", "#ffedcf")}" stroke="#8a5a3a" stroke-width="2"/>',
              f'<rect x="11" y="11" width="58" height="71" rx="4" fill="{p.down(*SKIES[(number - 1) % 6])}"/><g clip-path="url(#{inside})"><g transform="{place}">{content}</g></g>',
              '<rect x="11" y="11" width="58" height="71" rx="4" fill="none" stroke="#8a5a3a" stroke-width="1.8"/>')
        p.write(f"world/stamp_{name}_{number}")
        p = Picture(80, 96, scale=1)   # the empty place for the stamp
        flat = p.define('<filter id=~{id}~><feColorMatrix values="0 0 0 0 0.72  0 0 0 0 0.53  0 0 0 0 0.38  0 0 0 0.85 0"/></filter>')
        p.add('<rect x="7" y="7" width="66" height="80" rx="7" fill="#f3d6a6" stroke="#c08a56" stroke-width="3" stroke-dasharray="8 6"/>',
              f'<g filter="url(#{flat})"><g transform="{place}">{content}</g></g>')
        p.write(f"world/stamp_{name}_{number}_off")


def draw_card():
    """Draws the postcard with its shadow, the board for the name, and progress bars. Each has a version for locked cities."""
    for name, paper, edge, wood in (("", ("#fffaf0", "#ffe9c6"), "#b8743c", ("#ffcb80", "#e0934a", "#b8662f")),
                                    ("_locked", ("#e6def2", "#c6b8dc"), "#75628f", ("#c9bbd8", "#a593bd", "#8673a3"))):
        p = Picture(580, 560, scale=1.25)
        p.add(f'<rect x="16" y="26" width="548" height="522" rx="38" fill="#0b1430" opacity="0.45" filter="{p.blur(8)}"/>',
              f'<rect x="10" y="8" width="560" height="530" rx="38" fill="{dark(edge, 0.5)}"/>',
              f'<rect x="14" y="11" width="552" height="518" rx="34" fill="{edge}"/>',
              f'<rect x="14" y="11" width="552" height="510" rx="34" fill="{p.down(*paper)}"/>',
              '<path d="M48 19 H500" stroke="#fff" stroke-width="6" stroke-linecap="round"/>',
              f'<rect x="26" y="46" width="528" height="308" rx="25" fill="{dark(edge, 0.25)}"/>')
        p.write(f"world/card{name}")
        p = Picture(580, 404, scale=1.25)   # a smaller postcard without stamps
        p.add(f'<rect x="16" y="26" width="548" height="366" rx="38" fill="#0b1430" opacity="0.45" filter="{p.blur(8)}"/>',
              f'<rect x="10" y="8" width="560" height="374" rx="38" fill="{dark(edge, 0.5)}"/>', f'<rect x="14" y="11" width="552" height="362" rx="34" fill="{edge}"/>',
              f'<rect x="14" y="11" width="552" height="354" rx="34" fill="{p.down(*paper)}"/>', '<path d="M48 19 H500" stroke="#fff" stroke-width="6" stroke-linecap="round"/>',
              f'<rect x="26" y="46" width="528" height="308" rx="25" fill="{dark(edge, 0.25)}"/>')
        p.write(f"world/card_small{name}")
        p = Picture(440, 108, scale=1.5)
        p.add('<path d="M36 62 H404 Q428 62 428 82 Q428 100 404 100 H36 Q12 100 12 82 Q12 62 36 62 Z" fill="#0b1430" opacity="0.3"/>',
              f'<rect x="6" y="6" width="428" height="92" rx="34" fill="{dark(wood[2], 0.6)}"/>',
              f'<rect x="11" y="9" width="418" height="79" rx="30" fill="{p.down(*wood)}"/>',
              f'<path d="M22 36 H418 M22 62 H418" stroke="{dark(wood[2], 0.3)}" stroke-width="3" opacity="0.4"/>',
              '<path d="M40 18 H392" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity="0.65"/>',
              f'<path d="M30 48 h0 M410 48 h0" stroke="{dark(wood[2], 0.5)}" stroke-width="15" stroke-linecap="round"/><path d="M30 47 h0 M410 47 h0" stroke="#ffe27a" stroke-width="9" stroke-linecap="round"/>')
        p.write(f"world/board{name}")
    for name, face, line in (("gold", ("#ffe97a", "#ffab1f"), "#8a4a08"), ("blue", ("#9ae4ff", "#2a8de0"), "#123f7c")):
        p = Picture(236, 44)
        p.add(f'<rect x="16" y="5" width="216" height="34" rx="17" fill="{line}"/><rect x="20" y="8" width="208" height="26" rx="13" fill="{mix(line, "#fff1d6", 0.5)}"/>')
        p.write(f"world/bar_{name}")
        p = Picture(208, 26, pivot=(0, 0.5))
        p.add(f'<rect width="208" height="26" rx="13" fill="{p.down(*face)}"/><path d="M14 7 H194" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.6"/>')
        p.write(f"world/bar_{name}_fill")
    p = Picture(520, 8)
    p.add('<path d="M6 4 H514" stroke="#d9aa72" stroke-width="4" stroke-linecap="round" stroke-dasharray="2 12"/>')
    p.write("world/separator")
    p = Picture(80, 96)
    p.add('<rect x="7" y="7" width="66" height="80" rx="7" fill="#b4a4cc" stroke="#8a78a8" stroke-width="3" stroke-dasharray="8 6"/>',
          f'<path d="{STAR}" transform="translate(15 22) scale(.7)" fill="#9a88b6"/>')
    p.write("world/stamp_locked")


def write_sign(city):
    name = city.lower()
    text = ["<!-- Written by tools/art/maps. -->", f'<object name="{city}Sign" extends="CitySign">',
            f'    <object name="Picture" sprite="world/{name}"/>', f'    <object name="Flag" sprite="world/flag_{name}"/>', '    <object name="Stamps">']
    text += [f'        <object name="{i}"><object name="Off" sprite="world/stamp_{name}_{i}_off"/><object name="On" sprite="world/stamp_{name}_{i}"/></object>' for i in range(1, 7)]
    (ART.parent / f"templates/maps/{city}Sign.xml").write_text("\n".join(text + ["    </object>", "</object>"]) + "\n")


def draw_flag(name, look):
    """Draws a flag that waves on a small pole."""
    p = Picture(96, 92, scale=3)
    wave = "M14 12 Q30 3 46 12 T80 12 V50 Q64 59 48 50 T14 50 Z"
    clip = p.define(f'<clipPath id=~{{id}}~><path d="{wave}"/></clipPath>')
    fields = "".join(f'<rect x="{14 + 66 * a:.1f}" y="0" width="{66 * (b - a):.1f}" height="62" fill="{colour}"/>' if not rows else
                     f'<rect x="14" y="{6 + 50 * a:.1f}" width="66" height="{50 * (b - a):.1f}" fill="{colour}"/>' for colour, a, b, *rows in look["flag"])
    p.add('<path d="M14 8 V86" stroke="#4a220a" stroke-width="9" stroke-linecap="round"/><path d="M14 8 V86" stroke="#ffcb80" stroke-width="4" stroke-linecap="round"/>',
          f'<path d="{wave}" fill="#4a220a" stroke="#4a220a" stroke-width="7" stroke-linejoin="round"/>',
          f'<g clip-path="url(#{clip})">{fields}{look["sign"]}<path d="M14 0 H30 V62 H14 Z M48 0 H64 V62 H48 Z" fill="#fff" opacity="0.18"/></g>',
          '<circle cx="14" cy="8" r="6.5" fill="#ffd04a" stroke="#4a220a" stroke-width="3"/>')
    p.write(f"world/flag_{name}")


def add_waves(p, chance):
    for colour, count, width, opacity in (("#7fd0ea", 46, 4, 0.35), ("#ffe0a0", 22, 4.5, 0.32), ("#154a80", 44, 6, 0.35)):
        path = "".join(f"M{chance.uniform(0, 960):.0f} {chance.uniform(14, 736):.0f} q{a:.0f} -6 {2 * a:.0f} 0 t{2 * a:.0f} 0 " for a in [chance.uniform(5, 18) for _ in range(count)])
        p.add(f'<path d="{path}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round" opacity="{opacity}"/>')


def draw_sea():
    """Draws the sea, which is repeated upwards. It has no vertical gradient, so the seams are invisible."""
    p, chance = Picture(1000, 750, scale=1), Random(5)
    p.add('<rect width="1000" height="750" fill="#2a6fa6"/>',
          f'<rect width="1000" height="750" fill="{p.across(("#14356a", 0.75), ("#2a6fa6", 0, 0.3), ("#2a6fa6", 0, 0.7), ("#14356a", 0.75))}"/>')
    add_waves(p, chance)
    p.add('<path d="M500 -10 C620 120 640 250 500 375 S380 620 500 760" fill="none" stroke="#fff4d8" stroke-width="9" stroke-linecap="round" stroke-dasharray="2 26" opacity="0.75"/>')
    for x, y, size in ((90, 120, 1.0), (930, 330, 0.9), (60, 560, 0.8), (900, 660, 1.1)):
        p.add(f'<g transform="translate({x} {y}) scale({size})">{pieces.paper_lantern(p)}</g>')
    # an island and a whale at the seam, so that they are visible between two postcards
    p.add('<g transform="translate(296 735) scale(.72)"><ellipse cx="4" cy="8" rx="66" ry="13" fill="#0b2a55" opacity="0.4"/><ellipse cy="5" rx="60" ry="13" fill="#bfeaf2" opacity="0.7"/>'
          f'<path d="M-50 6 C-44 -10 -20 -16 0 -16 C24 -16 44 -8 50 6 C30 14 -30 14 -50 6 Z" fill="{p.down("#ffe2a6", "#e8b878")}" stroke="#8a5a3a" stroke-width="2.6"/>'
          f'<path d="M-30 -8 C-22 -20 16 -22 30 -8 C14 -3 -16 -3 -30 -8 Z" fill="#8fc24e" stroke="#3f6a2c" stroke-width="2.4"/>'
          f'<g transform="translate(-6 -12) scale(1.15)">{pieces.tree(p, "palm", "#6fb04a")}</g><g transform="translate(17 -9) scale(.8)">{pieces.tree(p, "bush", "#7fb84a")}</g></g>',
          '<g transform="translate(706 728)" stroke="#123f6c" stroke-width="3" stroke-linejoin="round">'
          f'<path d="M-42 8 C-38 -26 -4 -46 30 -26 L46 -30 L40 -16 C36 -8 28 -4 20 -6 C4 -18 -18 -10 -24 8 Z" fill="{p.down("#7fb8e8", "#3f78b8")}"/>'
          '<path d="M-8 -36 L2 -54 L12 -34 Z" fill="#5f9ad0"/><path d="M-26 8 C-18 -12 4 -18 20 -6 C10 -8 -4 -2 -8 8 Z" fill="#e6f4ff" stroke="none"/></g><circle cx="726" cy="706" r="2.6" fill="#0c2444"/>'
          '<path d="M656 738 q10 -9 20 0 q10 -9 20 0 q10 -9 20 0" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity="0.75"/>',
          '<g transform="translate(600 40)">' + pieces.gull(0.9) + '</g><g transform="translate(560 62)">' + pieces.gull(0.6) + "</g>")
    p.write("world/sea")


def draw_open_sea():
    """Draws the water that wide screens show beside the sea. It has the colour of the sea's edges, so the seams are invisible."""
    p = Picture(1000, 750, scale=1)
    p.add(f'<rect width="1000" height="750" fill="{mix("#2a6fa6", "#14356a", 0.75)}"/>')
    add_waves(p, Random(7))
    p.write("world/open_sea")


def draw_coming_soon():
    p = Picture(600, 520, scale=1.5)
    wood = p.down("#ffcb80", "#e0934a", "#b8662f")
    p.add(f'<ellipse cx="300" cy="452" rx="270" ry="46" fill="#0b1430" opacity="0.4" filter="{p.blur(10)}"/>',
          f'<path d="M60 446 C60 400 120 380 170 376 H430 C480 380 540 400 540 446 C440 480 160 480 60 446 Z" fill="{p.down("#c6cf62", "#93ab48")}" stroke="#4a5a34" stroke-width="4"/>',
          '<path d="M62 450 C160 484 440 484 538 450 L528 466 C430 496 170 496 72 466 Z" fill="#d9a66e" stroke="#6b4426" stroke-width="4" stroke-linejoin="round"/>',
          # the silhouette of an unknown town
          f'<g fill="{p.down("#d6cdf2", "#a79ad0")}"><path d="M120 392 V250 h30 V216 l22 -30 22 30 v34 h34 v-60 q34 -60 68 0 v60 h26 v-110 l20 -46 20 46 v110 h36 v-34 l24 -26 24 26 v34 h34 V392 Z"/></g>',
          '<g fill="#f2ecff"><path d="M62 402 C44 374 76 348 104 362 C116 326 172 326 184 360 C220 346 246 378 226 402 Z" opacity="0.92"/>'
          '<path d="M372 404 C358 374 390 352 416 364 C432 326 492 330 502 366 C536 354 562 382 544 406 Z" opacity="0.92"/>'
          '<path d="M210 396 C200 370 226 354 248 366 C262 338 308 340 316 368 C342 360 360 380 350 398 Z" opacity="0.8"/></g>',
          f'<g stroke="#4a220a" stroke-width="6" stroke-linejoin="round"><path d="M126 236 H158 V440 H126 Z M442 236 H474 V440 H442 Z" fill="{p.across("#e0934a", "#8a4a24")}"/></g>',
          f'<path d="M142 236 Q150 200 96 196 M458 236 Q450 200 504 196" fill="none" stroke="#4a220a" stroke-width="8" stroke-linecap="round"/>',
          '<rect x="60" y="256" width="480" height="150" rx="38" fill="#4a220a"/>', f'<rect x="66" y="259" width="468" height="136" rx="33" fill="{wood}"/>',
          '<rect x="88" y="276" width="424" height="102" rx="24" fill="#8a4a24"/>', f'<rect x="92" y="280" width="416" height="94" rx="20" fill="{p.down("#fffaf0", "#ffe3b4")}"/>',
          '<path d="M98 268 H470" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity="0.6"/>', lantern(p, 96, 226, 1.3), lantern(p, 504, 226, 1.3))
    p.write("world/coming_soon")


if __name__ == "__main__":
    draw_card()
    draw_sea()
    draw_open_sea()
    draw_coming_soon()
    draw_end()
    draw_loading()
    draw_flag("end", dict(flag=[("#3a2f8a", 0, 1)], sign=f'<path d="{STAR}" transform="translate(26 9) scale(.6)" fill="#ffd23f" stroke="#7a4a08" stroke-width="4"/>'))
    draw_festival()
    for name, look in CITIES.items():
        draw_city(name, look)
        draw_stamps(name)
        draw_flag(name, look)
        write_sign(name.capitalize())
