"""Objects for towns. Each one stands at (0, 0). Light comes from the upper left, so the front is lit, the right side is in the
shade, and the shadow falls to the right."""
from pen import dark, light, mix

SHADE = "#2a1440"


def house(picture, chance, width, floors, wall, roof, style="plain", lit="#ffd98a"):
    """A house with a front and a right side. `style` is "plain", "gothic", "wooden" or "eastern"."""
    deep = 15 if width < 70 else 19
    floor = 25 if style != "eastern" else 23
    height = floors * floor + 9
    left, right = -width / 2, width / 2 - deep
    line = dark(wall, 0.62)
    window = dark(mix(wall, "#3b4a8a", 0.5), 0.35)
    parts = [f'<path d="M{left} 0 H{right} L{right + deep} -8 L{right + deep + 34} 4 L{right + 30} 13 L{left + 14} 9 Z" fill="{SHADE}" opacity="0.26"/>',
             f'<g stroke="{line}" stroke-width="2.4" stroke-linejoin="round">'
             f'<path d="M{right} 0 L{right + deep} -8 V{-height - 4} L{right} {-height} Z" fill="{picture.down(dark(wall, 0.26), dark(wall, 0.42))}"/>'
             f'<path d="M{left} 0 H{right} V{-height} H{left} Z" fill="{picture.down(light(wall, 0.35), wall, mix(wall, "#a06a80", 0.22))}"/></g>']
    columns = max(2, round((width - deep) / 21))
    step = (right - left) / columns
    glass, panes, frames = "", "", ""
    for row in range(floors):
        y = -height + 13 + row * floor
        for column in range(columns):
            x = left + step * (column + 0.5)
            if row == floors - 1 and column == (columns - 1) // 2:
                parts.append(f'<path d="M{x - 5.5:.1f} 0 V{y + 2} Q{x:.1f} {y - 5} {x + 5.5:.1f} {y + 2} V0 Z" fill="{dark(roof, 0.45)}" stroke="{line}" stroke-width="1.6"/>')
                continue
            shape = f"M{x - 4.6:.1f} {y + 13:.1f} v-13 h9.2 v13 Z"
            if style == "gothic":
                shape = f"M{x - 4.2:.1f} {y + 13:.1f} v-10 q0 -5 4.2 -8 q4.2 3 4.2 8 v10 Z"
            frames += shape + " "
            if chance.random() < 0.62:
                glass += shape + " "
            else:
                panes += shape + " "
    parts.append(f'<path d="{frames}" fill="none" stroke="{dark(wall, 0.42)}" stroke-width="2.6"/><path d="{panes}" fill="{window}"/>'
                 f'<path d="{glass}" fill="{lit}"/>')
    x = right + deep * 0.5
    parts.append('<path d="' + " ".join(f"M{x - 2.6:.1f} {-height + 11 + row * floor:.1f} l5 -2 v12 l-5 2 Z" for row in range(floors))
                 + f'" fill="{mix(lit, wall, 0.35)}"/>')
    if style == "wooden":   # a wooden bay, as in houses on the Bosporus
        x, y = left + step * 0.5, -height + 9
        parts.append(f'<path d="M{x - 11:.1f} {y + floor:.1f} V{y} H{x + 13:.1f} V{y + floor:.1f} L{x + 9:.1f} {y + floor + 6:.1f} H{x - 7:.1f} Z" fill="{dark(wall, 0.3)}" stroke="{line}" stroke-width="2"/>'
                     f'<path d="M{x - 7:.1f} {y + 5} h6 v13 h-6 Z M{x + 3:.1f} {y + 5} h6 v13 h-6 Z" fill="{lit}"/>')
    elif chance.random() < 0.45 and floors > 1:   # a balcony
        x, y = left + step * (columns - 0.5), -height + 13 + 14
        parts.append(f'<path d="M{x - 9:.1f} {y} h18 M{x - 8:.1f} {y} v6 M{x - 3:.1f} {y} v6 M{x + 3:.1f} {y} v6 M{x + 8:.1f} {y} v6 M{x - 9:.1f} {y + 6} h18" stroke="{line}" stroke-width="1.8"/>')
    parts.append(f'<path d="M{left + 1} {-height + 1} H{right} V{-height + 8} H{left + 1} Z" fill="{SHADE}" opacity="0.22"/>')
    parts.append(roof_of(picture, left, right, deep, height, roof, style))
    if style in ("plain", "gothic") and chance.random() < 0.6:
        x = left + (right - left) * chance.choice((0.25, 0.7))
        parts.insert(0, f'<path d="M{x:.1f} {-height - 10} v-22 h10 v22 Z" fill="{light(wall, 0.2)}" stroke="{line}" stroke-width="2.2"/>'
                        f'<path d="M{x - 2:.1f} {-height - 32} h14" stroke="{dark(roof, 0.4)}" stroke-width="4"/>')
    return "".join(parts)


def roof_of(picture, left, right, deep, height, roof, style):
    line, y = dark(roof, 0.55), -height
    if style == "eastern":   # upturned corners
        lit = f"M{left - 11} {y - 1} Q{left + 4} {y - 4} {left + 14} {y - 21} H{right - 5} Q{right} {y - 8} {right + 8} {y + 2} Q{(left + right) / 2} {y + 6} {left - 11} {y - 1} Z"
        shady = f"M{right + 8} {y + 2} Q{right} {y - 8} {right - 5} {y - 21} Q{right + deep * 0.6} {y - 15} {right + deep + 9} {y - 10} Z"
        ridge = f"M{left + 12} {y - 22} H{right - 4}"
    else:
        rise = 22 if style != "wooden" else 17
        lit = f"M{left - 5} {y + 3} L{left + 9} {y - rise} H{right - 4} L{right + 4} {y + 3} Z"
        shady = f"M{right + 4} {y + 3} L{right - 4} {y - rise} L{right + deep + 5} {y - 5} Z"
        ridge = f"M{left + 9} {y - rise} H{right - 5}"
    width = right - left
    rows = " ".join(f"M{left + width * i / 7 + (7 if i else 4):.1f} {y - 16} L{left - 4 + (width + 6) * i / 7:.1f} {y + 1}" for i in range(1, 7))
    return (f'<g stroke="{line}" stroke-width="2.4" stroke-linejoin="round"><path d="{shady}" fill="{dark(roof, 0.3)}"/>'
            f'<path d="{lit}" fill="{picture.down(light(roof, 0.35), roof, dark(roof, 0.12))}"/></g>'
            f'<path d="{rows}" stroke="{dark(roof, 0.3)}" stroke-width="1.5" opacity="0.7"/>'
            f'<path d="{ridge}" stroke="{light(roof, 0.55)}" stroke-width="2.6" stroke-linecap="round"/>')


def shadow(width):
    return f'<ellipse cx="{width * 0.28:.0f}" cy="2" rx="{width * 0.72:.0f}" ry="{width * 0.2:.0f}" fill="{SHADE}" opacity="0.26"/>'


def crown(picture, balls, leaf):
    """The crown of a tree. Each ball of leaves has x, y and a radius."""
    rim = "".join(f'<circle cx="{x}" cy="{y}" r="{r + 2.2}"/>' for x, y, r in balls)
    base = "".join(f'<circle cx="{x}" cy="{y}" r="{r}"/>' for x, y, r in balls)
    top = "".join(f'<circle cx="{x - r * 0.2:.1f}" cy="{y - r * 0.24:.1f}" r="{r * 0.72:.1f}"/>' for x, y, r in balls)
    spot = "".join(f'<circle cx="{x - r * 0.36:.1f}" cy="{y - r * 0.45:.1f}" r="{r * 0.3:.1f}"/>' for x, y, r in balls)
    return (f'<g fill="{dark(leaf, 0.6)}">{rim}</g><g fill="{dark(leaf, 0.22)}">{base}</g><g fill="{leaf}">{top}</g>'
            f'<g fill="{light(leaf, 0.42)}" opacity="0.8">{spot}</g>')


def tree(picture, kind, leaf):
    trunk = '<path d="M-3.5 0 L-2.5 {0} H2.5 L3.5 0 Z" fill="#8a5a3c" stroke="#3f2030" stroke-width="2"/>'
    if kind == "round":
        return shadow(26) + trunk.format(-20) + crown(picture, [(-9, -27, 11), (9, -26, 11), (0, -38, 13)], leaf)
    if kind == "pine":   # an umbrella pine
        return shadow(34) + ('<path d="M-3 0 Q2 -18 -1 -38 H4 Q7 -18 4 0 Z" fill="#9a6444" stroke="#3f2030" stroke-width="2"/>') + \
            crown(picture, [(-20, -40, 10), (20, -40, 10), (-8, -47, 12), (9, -47, 12), (0, -40, 10)], leaf)
    if kind == "cypress":
        return shadow(16) + trunk.format(-8) + \
            f'<path d="M0 -66 C12 -46 14 -16 7 -5 H-7 C-14 -16 -12 -46 0 -66 Z" fill="{dark(leaf, 0.3)}" stroke="{dark(leaf, 0.65)}" stroke-width="2.4"/>' \
            f'<path d="M-1 -60 C5 -44 5 -18 -1 -8 H-6 C-11 -18 -10 -42 -1 -60 Z" fill="{leaf}"/>' \
            f'<path d="M-3 -48 C-7 -36 -8 -26 -7 -18" stroke="{light(leaf, 0.5)}" stroke-width="2.6" stroke-linecap="round" fill="none"/>'
    if kind == "palm":
        leaves = "".join(f'<path d="M0 -46 Q{x * 0.55:.0f} {-46 + y - 12} {x} {-46 + y} Q{x * 0.45:.0f} {-46 + y - 2} 0 -43 Z"/>'
                         for x, y in ((-26, 10), (26, 10), (-24, -6), (24, -6), (-11, 20), (12, 20), (-10, -18), (11, -17)))
        return shadow(24) + '<path d="M-3 0 Q3 -24 -2 -46 H3 Q8 -24 4 0 Z" fill="#b07a50" stroke="#3f2030" stroke-width="2"/>' \
            f'<g fill="{leaf}" stroke="{dark(leaf, 0.6)}" stroke-width="2" stroke-linejoin="round">{leaves}</g>'
    if kind == "fruit":
        fruits = "".join(f'<circle cx="{x}" cy="{y}" r="3"/>' for x, y in ((-12, -26), (-3, -34), (8, -40), (10, -24), (1, -22)))
        return shadow(26) + trunk.format(-18) + crown(picture, [(-8, -26, 11), (9, -25, 11), (0, -36, 12)], leaf) + \
            f'<g fill="#ff9a2e" stroke="#a84a10" stroke-width="1">{fruits}</g>'
    return shadow(22) + crown(picture, [(-9, -7, 9), (9, -7, 9), (0, -12, 10)], leaf)   # a bush


def lamp(picture):
    return (f'<circle cy="-46" r="34" fill="{picture.glow("#ffcf6a", 0.7)}"/>' + shadow(10) +
            '<path d="M0 0 V-40" stroke="#3a2140" stroke-width="4.5" stroke-linecap="round"/><path d="M-5 0 H5" stroke="#3a2140" stroke-width="5" stroke-linecap="round"/>'
            '<path d="M-6 -40 L-8 -53 H8 L6 -40 Z" fill="#fff0b0" stroke="#3a2140" stroke-width="2.4" stroke-linejoin="round"/>'
            '<path d="M-9 -54 L0 -62 L9 -54 Z" fill="#3a2140"/>')


def sailboat(picture, hull, sail, second):
    return ('<ellipse cx="4" cy="8" rx="56" ry="8" fill="#0b1430" opacity="0.3"/>'
            f'<g stroke="{dark(hull, 0.6)}" stroke-width="3" stroke-linejoin="round"><path d="M0 -10 V-96" stroke-width="4.5"/>'
            f'<path d="M5 -92 C32 -72 40 -40 38 -18 H5 Z" fill="{picture.across(light(sail, 0.5), sail, dark(sail, 0.15))}"/>'
            f'<path d="M-5 -78 C-18 -56 -28 -36 -32 -18 H-5 Z" fill="{picture.across(light(second, 0.3), second)}"/>'
            f'<path d="M-48 -12 H50 C46 4 36 12 24 12 H-24 C-38 12 -46 2 -48 -12 Z" fill="{picture.down(light(hull, 0.25), hull, dark(hull, 0.3))}"/></g>'
            f'<path d="M-43 -6 H45" stroke="{light(hull, 0.7)}" stroke-width="3" stroke-linecap="round"/>'
            '<path d="M-40 19 H34 M-24 26 H44" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.35"/>')


def rowboat(picture, hull):
    return ('<ellipse cx="3" cy="6" rx="32" ry="6" fill="#0b1430" opacity="0.3"/>'
            f'<path d="M-30 -8 H30 C26 4 18 8 12 8 H-12 C-22 8 -28 2 -30 -8 Z" fill="{picture.down(light(hull, 0.3), hull)}" stroke="{dark(hull, 0.6)}" stroke-width="2.6" stroke-linejoin="round"/>'
            f'<path d="M-24 -8 H24 L20 -3 H-20 Z" fill="{dark(hull, 0.5)}"/><circle cx="20" cy="-20" r="24" fill="{picture.glow("#ffc45a", 0.7)}"/>'
            '<path d="M20 -8 V-18" stroke="#4a220a" stroke-width="2.4"/><circle cx="20" cy="-21" r="5" fill="#ffe9a0" stroke="#a84a10" stroke-width="1.8"/>'
            '<path d="M-22 13 H16" stroke="#fff" stroke-width="2.5" stroke-linecap="round" opacity="0.35"/>')


def paper_lantern(picture):
    """A paper lantern that floats on the water. It looks like those behind the tiles of a level."""
    return (f'<circle r="46" fill="{picture.glow("#ffb84d", 0.7)}"/><path d="M-11 6 H11 L8 -14 H-8 Z" fill="{picture.down("#fff2b8", "#ffc04e")}" stroke="#b3501e" stroke-width="1.8"/>'
            '<path d="M-13 5 H13 L10 10 H-10 Z" fill="#8a3f2c"/><path d="M-9 17 H9 M-6 24 H6" stroke="#ffc36b" stroke-width="3" stroke-linecap="round" opacity="0.55"/>')


# People, animals and boats --------------------------------------------------------------------------------------------

def parasol(picture, colour):
    second = "#fff6e2"
    slices = "".join(f'<path d="M0 -44 L{a} -25 Q{(a + b) / 2} -21 {b} -25 Z" fill="{colour if i % 2 == 0 else second}"/>'
                     for i, (a, b) in enumerate(((-25, -15), (-15, -5), (-5, 5), (5, 15), (15, 25))))
    return (shadow(26) + f'<path d="M-12 -9 H12 M-9 -9 V0 M9 -9 V0" stroke="#8a4a24" stroke-width="3.4" stroke-linecap="round"/><path d="M0 0 V-40" stroke="#5a3424" stroke-width="3"/>'
            f'<g stroke="{dark(colour, 0.55)}" stroke-width="2" stroke-linejoin="round">{slices}</g>'
            f'<path d="M-14 -31 L-3 -41" stroke="#fff" stroke-width="2.4" stroke-linecap="round" opacity="0.7"/>')


def stall(picture, colour, goods=("#ff9a2e", "#e03a34", "#8fc83f")):
    awning = "".join(f'<path d="M{-27 + i * 9} -42 L{-32 + i * 10.7:.1f} -27 Q{-26.7 + i * 10.7:.1f} -21 {-21.3 + i * 10.7:.1f} -27 L{-18 + i * 9} -42 Z" fill="{colour if i % 2 == 0 else "#fff6e2"}"/>' for i in range(6))
    fruit = "".join(f'<circle cx="{-20 + i * 6.6:.1f}" cy="{-17 - i % 2 * 2}" r="4" fill="{goods[i // 3 % len(goods)]}" stroke="#5a2c14" stroke-width="1.2"/>' for i in range(7))
    return (shadow(38) + '<path d="M-25 0 V-32 M25 0 V-32" stroke="#6b3a1c" stroke-width="4"/>' + fruit +
            f'<path d="M-28 -15 H28 V0 H-28 Z" fill="{picture.down("#d99a5c", "#a0622f")}" stroke="#5a2c14" stroke-width="2.4"/><path d="M-28 -8 H28" stroke="#7a4420" stroke-width="1.8"/>'
            f'<g stroke="{dark(colour, 0.55)}" stroke-width="2" stroke-linejoin="round">{awning}</g>')


def fountain(picture, stone="#f0dcc0"):
    return (shadow(56) + f'<ellipse cx="0" cy="-4" rx="42" ry="15" fill="{dark(stone, 0.3)}" stroke="{dark(stone, 0.6)}" stroke-width="2.6"/>'
            f'<ellipse cx="0" cy="-10" rx="42" ry="15" fill="{picture.across(light(stone, 0.6), stone, dark(stone, 0.15))}" stroke="{dark(stone, 0.6)}" stroke-width="2.6"/>'
            '<ellipse cx="0" cy="-10" rx="33" ry="10.5" fill="#3fb4cf"/><path d="M-22 -11 q8 -4 16 0 M4 -7 q8 -4 16 0" stroke="#fff" stroke-width="2" fill="none" opacity="0.7"/>' +
            f'<path d="M-5 -10 L-3 -38 H3 L5 -10 Z" fill="{stone}" stroke="{dark(stone, 0.6)}" stroke-width="2.4"/><ellipse cx="0" cy="-38" rx="17" ry="6" fill="{light(stone, 0.5)}" stroke="{dark(stone, 0.6)}" stroke-width="2.4"/>'
            '<path d="M0 -40 V-56 M0 -56 Q-12 -58 -15 -38 M0 -56 Q12 -58 15 -38 M-15 -34 Q-20 -24 -20 -13 M15 -34 Q20 -24 20 -13" stroke="#c9f2ff" stroke-width="3" fill="none" stroke-linecap="round"/>')


def flowers(chance, colours, width=46):
    heads = ""
    for i in range(11):
        x, y, colour = chance.uniform(-width / 2, width / 2), chance.uniform(-11, 3), chance.choice(colours)
        heads += f'<circle cx="{x:.0f}" cy="{y:.0f}" r="4" fill="{colour}"/><circle cx="{x:.0f}" cy="{y:.0f}" r="1.5" fill="#fff4b0"/>'
    return f'<ellipse cx="0" cy="-3" rx="{width * 0.62:.0f}" ry="12" fill="#4f7a34" opacity="0.75"/>' + heads


def gull(size=1.0):
    return f'<path d="M{-18 * size:.0f} {-6 * size:.0f} Q{-8 * size:.0f} {-13 * size:.0f} 0 0 Q{8 * size:.0f} {-13 * size:.0f} {18 * size:.0f} {-6 * size:.0f}" fill="none" stroke="#fff" stroke-width="{4 * size:.1f}" stroke-linecap="round" stroke-linejoin="round"/>'


def lighthouse(picture):
    return ('<ellipse cx="10" cy="8" rx="86" ry="20" fill="#0b1430" opacity="0.3"/>'
            f'<path d="M-74 8 C-72 -16 -44 -30 -18 -32 H26 C52 -30 70 -12 74 8 C40 22 -40 22 -74 8 Z" fill="{picture.down("#a99a9c", "#6f6078")}" stroke="#3a2a48" stroke-width="3"/>'
            '<path d="M-60 0 q10 -10 22 -12 M30 -4 q14 0 24 8" stroke="#d9cccb" stroke-width="4" fill="none" stroke-linecap="round" opacity="0.7"/>'
            '<g stroke="#5c1a2c" stroke-width="3.2" stroke-linejoin="round">'
            f'<path d="M-18 -128 H18 L27 -26 H-27 Z" fill="{picture.across("#ffffff", "#fff0e0", "#cfa8b4")}"/>'
            f'<path d="M-20 -106 H20 L22.4 -82 H-22.4 Z M-24 -58 H24 L26 -36 H-26 Z" fill="{picture.across("#ff7a66", "#e03a40", "#98203a")}"/>' +
            '<path d="M-12 -152 H12 V-130 H-12 Z" fill="#fff0a8"/><path d="M-18 -151 L0 -172 L18 -151 Z" fill="#e0404a"/><path d="M-24 -128 H24" stroke-width="7" stroke-linecap="round"/></g>'
            f'<circle cy="-141" r="70" fill="{picture.glow("#ffe08a", 0.85)}"/><circle cy="-141" r="8" fill="#fffbe0"/>')


def sky_lantern(picture):
    return (f'<circle r="44" fill="{picture.glow("#ffb84d", 0.6)}"/><path d="M-13 12 Q-20 -18 0 -22 Q20 -18 13 12 Z" fill="{picture.down("#f2702e", "#ffb84a", "#fff0a8")}"/>'
            '<path d="M-13 12 H13" stroke="#a8481e" stroke-width="3" stroke-linecap="round"/>')


def domed(picture, wall, dome="#8fa6c8", slender=True):
    """A small house with a dome, and perhaps a minaret."""
    line, text = dark(wall, 0.6), shadow(70)
    if slender:
        text += f'<path d="M34 0 V-104 H44 V0 Z" fill="{picture.across(light(wall, 0.6), dark(wall, 0.25))}" stroke="{line}" stroke-width="2.4"/>' \
                f'<path d="M30 -78 H48 V-71 H30 Z" fill="{light(wall, 0.5)}" stroke="{line}" stroke-width="2.2"/>' \
                f'<path d="M32 -104 L39 -128 L46 -104 Z" fill="{dome}" stroke="{dark(dome, 0.55)}" stroke-width="2.2" stroke-linejoin="round"/><circle cx="39" cy="-131" r="3" fill="#ffd04a" stroke="#7a4208" stroke-width="1.4"/>'
    text += f'<g stroke="{line}" stroke-width="2.4" stroke-linejoin="round"><path d="M24 0 L38 -7 V-43 L24 -38 Z" fill="{dark(wall, 0.35)}"/><path d="M-32 0 H24 V-38 H-32 Z" fill="{picture.down(light(wall, 0.4), wall)}"/></g>' \
            '<path d="M-25 -10 v-13 q4.5 -8 9 0 v13 Z M8 -10 v-13 q4.5 -8 9 0 v13 Z" fill="#ffe08e"/>' + \
            f'<path d="M-10 0 V-18 Q-4 -30 2 -18 V0 Z" fill="#6b2f4a"/><path d="M-36 -38 H26 L41 -44" stroke="{light(wall, 0.65)}" stroke-width="5" fill="none"/>' \
            f'<path d="M-27 -40 C-27 -66 -12 -74 -2 -78 C10 -74 25 -66 25 -40 Z" fill="{picture.round(light(dome, 0.6), dome, dark(dome, 0.35), at="0.32 0.3 0.8")}" stroke="{dark(dome, 0.6)}" stroke-width="2.4"/>' \
            f'<path d="M-16 -54 Q-13 -66 -5 -70" stroke="#fff" stroke-width="3" stroke-linecap="round" fill="none" opacity="0.6"/><path d="M-2 -78 v-7" stroke="#7a4208" stroke-width="3"/><circle cx="-2" cy="-87" r="3.4" fill="#ffd04a" stroke="#7a4208" stroke-width="1.5"/>'
    return text


def ferry(picture):
    return ('<ellipse cx="4" cy="9" rx="74" ry="8" fill="#0b1430" opacity="0.3"/><g stroke="#2a1c3c" stroke-width="2.6" stroke-linejoin="round">'
            f'<path d="M10 -44 H24 V-68 H10 Z" fill="{picture.across("#ffd04a", "#d98a14")}"/><path d="M10 -62 H24" stroke-width="5"/>'
            f'<path d="M-34 -30 H36 V-46 H-34 Z" fill="{picture.down("#fffaf0", "#f0d8c0")}"/><path d="M-52 -12 H52 V-31 H-52 Z" fill="{picture.down("#fffaf0", "#ecd0b8")}"/>'
            f'<path d="M-68 -14 H70 C64 4 54 11 40 11 H-40 C-56 11 -66 2 -68 -14 Z" fill="{picture.down("#3a4a9a", "#1f2760")}"/></g>'
            '<path d="M-44 -18 v-7 h9 v7 Z M-30 -18 v-7 h9 v7 Z M-16 -18 v-7 h9 v7 Z M-2 -18 v-7 h9 v7 Z M12 -18 v-7 h9 v7 Z M26 -18 v-7 h9 v7 Z M-26 -35 v-6 h8 v6 Z M-10 -35 v-6 h8 v6 Z" fill="#ffd46a"/>'
            '<path d="M-62 -7 H64" stroke="#ff8a6b" stroke-width="4"/><path d="M17 -72 q8 -12 22 -8 q10 -12 24 -4" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity="0.5"/>'
            '<path d="M-56 18 H40 M-36 25 H60" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.35"/>')


def cherry(picture, blossom="#ffa8c8"):
    """A blooming cherry tree, with petals on the ground."""
    balls = [(-20, -38, 13), (20, -36, 13), (-7, -52, 15), (12, -52, 13), (0, -36, 13)]
    petals = "".join(f'<circle cx="{x}" cy="{y}" r="2.3"/>' for x, y in ((-26, 4), (-12, 8), (5, 5), (20, 9), (33, 2), (-36, -2)))
    return shadow(40) + '<path d="M-5 0 Q1 -14 -5 -26 L-14 -36 H-7 L1 -28 L12 -38 H17 L6 -22 Q4 -10 6 0 Z" fill="#7a4a44" stroke="#3f2030" stroke-width="2"/>' + \
        crown(picture, balls, blossom) + f'<g fill="{light(blossom, 0.3)}">{petals}</g>'


def lantern_string(picture, width=120, colours=("#ff5a3c", "#ffb02e")):
    """A string of lanterns between two poles."""
    count, text = max(3, round(width / 26)), f'<path d="M{-width / 2} 0 V-62 M{width / 2} 0 V-62" stroke="#5a2c24" stroke-width="4.5" stroke-linecap="round"/><path d="M{-width / 2} -60 Q0 -34 {width / 2} -60" stroke="#5a2c24" stroke-width="2" fill="none"/>'
    for i in range(count):
        share = (i + 0.5) / count
        x, y = width * (share - 0.5), -60 + 26 * (1 - (2 * share - 1) ** 2) * 0.5 + 9
        colour = colours[i % len(colours)]
        text += f'<circle cx="{x:.1f}" cy="{y:.1f}" r="20" fill="{picture.glow("#ffb84d", 0.5)}"/><ellipse cx="{x:.1f}" cy="{y:.1f}" rx="7" ry="8" fill="{picture.round("#fff0a0", colour, at="0.45 0.4 0.7")}" stroke="#7a1a10" stroke-width="1.8"/>'
    return text


def junk(picture, sail="#ff7a4a"):
    """A junk with battened sails."""
    battens = "M-44 -30 H-16 M-42 -44 H-15 M-39 -58 H-14 M-6 -36 H32 M-5 -52 H32 M-3 -68 H30 M-1 -84 H27"
    return ('<ellipse cx="4" cy="9" rx="66" ry="8" fill="#0b1430" opacity="0.3"/><g stroke="#4a1a1c" stroke-width="2.8" stroke-linejoin="round"><path d="M-26 -10 V-80 M8 -10 V-108" stroke-width="4.5"/>'
            f'<path d="M-48 -20 Q-46 -56 -28 -74 Q-14 -70 -14 -20 Z M-10 -22 Q-10 -74 10 -102 Q34 -92 34 -22 Z" fill="{picture.across(light(sail, 0.45), sail, dark(sail, 0.2))}"/>'
            f'<path d="M-64 -26 L-54 -12 H44 L64 -32 C62 -4 48 11 30 11 H-28 C-50 10 -62 -4 -64 -26 Z" fill="{picture.down("#a8543a", "#5c2430")}"/></g>'
            f'<path d="{battens}" stroke="#8a2f1c" stroke-width="2.2" opacity="0.8"/><path d="M-54 -6 H50" stroke="#ffc45a" stroke-width="3.4" stroke-linecap="round"/>'
            f'<circle cx="56" cy="-42" r="24" fill="{picture.glow("#ffc45a", 0.75)}"/><circle cx="56" cy="-42" r="5.5" fill="#ffe9a0" stroke="#a8321c" stroke-width="2"/>'
            '<path d="M-48 18 H36 M-28 25 H50" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity="0.35"/>')
