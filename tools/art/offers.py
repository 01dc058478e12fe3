#!/usr/bin/env python3
"""Draws the skins of offers, for example art/StandardOffers/NAME. SKINS has the time of day and the colours of each skin, and
CASTS has its characters and objects."""
from math import cos, pi, sin

from cast import save
from compose import embed, get_size
from shapes import C, G, L, P, R, Shine, star
from shop_pictures import burst, card

SPARK = "M0 -12 Q2 -2 12 0 Q2 2 0 12 Q-2 2 -12 0 Q-2 -2 0 -12 Z"

# colours for each time of day: the sky (from the top), the sea (near, far), and the light in the sky
HOURS = {
    "morning": (("#3fb4ea", "#a8ecf6", "#fff2c0"), ("#0f7f9f", "#5fdbe0"), "#fffbe0"),
    "noon": (("#1f86e0", "#7fd6ff", "#e6fbff"), ("#0d5fa6", "#49c4ea"), "#ffffff"),
    "evening": (("#46247f", "#b3509a", "#ffb26a"), ("#4a3390", "#b86a9c"), "#ffe7a0"),
    "night": (("#1a1450", "#47349c", "#b066b0"), ("#221b66", "#5b48a8"), "#fff0b8"),
    "storm": (("#2b1440", "#a8304f", "#ffa35a"), ("#641e4c", "#c9545c"), "#ffe0a0"),
    "gold": (("#5a22b0", "#b45ae0", "#ffe27a"), ("#6a30b8", "#d89ae6"), "#fff6c4"),
}

# colours of panels: the rim, its dark line, and the paper; see shop_pictures.card()
PANELS = {
    "blue": ("#8fe0ff", "#2a8de0", "#123f7c", "#f2fcff", "#c4e9fb"),
    "violet": ("#cfaaff", "#6a35cc", "#2a0f63", "#faf3ff", "#dfc8fb"),
    "teal": ("#9af0ec", "#159aa8", "#0a4257", "#f1fffc", "#bfeee6"),
    "red": ("#ffb08a", "#e0453a", "#74131b", "#fff6ee", "#ffd9c0"),
    "gold": ("#fff3a0", "#f2941c", "#8a4a08", "#fffbe6", "#ffe596"),
    "wood": ("#e5a35c", "#a85b24", "#5a2a0c", "#fff4dc", "#f5d5a0"),
    "bronze": ("#ffc79a", "#c0682f", "#5e2410", "#fff5ea", "#f7d6b8"),
    "silver": ("#ffffff", "#9fb2c8", "#3a4c63", "#fbfdff", "#d9e4ef"),
}
FRAMES = ("wood", "bronze", "silver", "gold")   # for the steps of a ladder. More expensive steps have better frames.


def put(path, x, y, size, turn=0):
    """Embeds a picture with the centre (x, y). `size` is the length of its longer side."""
    width, height = get_size(path)
    scale = size / max(width, height)
    return embed(path, x - width * scale / 2, y - height * scale / 2, scale, turn=turn)


def sparks(*places):
    return "".join(f'  <path d="{SPARK}" transform="translate({x} {y}) scale({s})" fill="#fff" opacity="0.9"/>\n' for x, y, s in places)


def waves(y, width, colour, line, step=56):
    count = int(width / step) + 2
    path = f"M{-step / 2:g} {y} " + f"q{step / 2:g} -18 {step} 0 " * count
    return f'  <path d="{path} V2000 H-60 Z" fill="{colour}"/>\n  <path d="{path}" fill="none" stroke="{line}" stroke-width="5" opacity="0.75"/>\n'


def hills(y, width, colour):
    return f'  <path d="M0 {y} C{width * .1:g} {y - 52} {width * .2:g} {y - 64} {width * .32:g} {y - 22} C{width * .44:g} {y - 50} {width * .56:g} {y - 12} {width * .66:g} {y - 30} C{width * .8:g} {y - 84} {width * .92:g} {y - 60} {width} {y - 26} V{y + 30} H0 Z" fill="{colour}" opacity="0.55"/>\n'


def scene(hour, width, height, horizon, light=(0.5, 0.55), rays=True):
    """Returns the definitions and the content of a landscape with sky, hills and sea."""
    (top, middle, low), (near, far), glow = HOURS[hour]
    x, y = light[0] * width, light[1] * horizon
    defs = (f'<linearGradient id="sky" x1="0" y1="0" x2="0" y2="{horizon}" gradientUnits="userSpaceOnUse"><stop offset="0" stop-color="{top}"/><stop offset="0.6" stop-color="{middle}"/><stop offset="1" stop-color="{low}"/></linearGradient>'
            f'<linearGradient id="sea" x1="0" y1="{horizon}" x2="0" y2="{height}" gradientUnits="userSpaceOnUse"><stop offset="0" stop-color="{far}"/><stop offset="1" stop-color="{near}"/></linearGradient>'
            f'<radialGradient id="light"><stop offset="0" stop-color="{glow}" stop-opacity="0.95"/><stop offset="0.35" stop-color="{glow}" stop-opacity="0.5"/><stop offset="1" stop-color="{glow}" stop-opacity="0"/></radialGradient>')
    reach = width
    first = pi / 16 - 0.08   # no beam is horizontal, because two of them would form a line across the sky
    beams = " ".join(f"M{x:g} {y:g} L{x + reach * cos(a):.0f} {y + reach * sin(a):.0f} L{x + reach * cos(a + 0.16):.0f} {y + reach * sin(a + 0.16):.0f} Z" for a in [first + 2 * pi * i / 16 for i in range(16)])
    content = f'  <rect width="{width}" height="{height}" fill="url(#sky)"/>\n'
    if rays:
        content += f'  <path d="{beams}" fill="{glow}" opacity="0.2"/>\n'
    content += f'  <circle cx="{x:g}" cy="{y:g}" r="{width * 0.34:g}" fill="url(#light)"/>\n' + hills(horizon, width, middle)
    content += f'  <rect y="{horizon}" width="{width}" height="{height - horizon}" fill="url(#sea)"/>\n'
    content += "".join(f'  <rect x="{width * sx:g}" y="{horizon + sy}" width="{w}" height="5" rx="2.5" fill="{glow}" opacity="0.5"/>\n' for sx, sy, w in ((.42, 14, 110), (.3, 30, 60), (.55, 34, 84), (.12, 22, 50), (.78, 20, 66)) if horizon + sy < height - 8)
    return defs, content


def framed(defs, content, width, height, colours, radius=44):
    """Adds a frame with round corners around the picture."""
    light, base, dark = colours[:3]
    defs += (f'<clipPath id="window"><rect x="12" y="10" width="{width - 24}" height="{height - 26}" rx="{radius}"/></clipPath>'
             f'<linearGradient id="edge" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
             '<filter id="soft" x="-10%" y="-10%" width="120%" height="125%"><feGaussianBlur stdDeviation="5"/></filter>')
    rim = f'  <rect x="{{0}}" y="{{1}}" width="{width - 24}" height="{height - 26}" rx="{radius}" fill="none" {{2}}/>\n'
    return defs, (f'  <rect x="10" y="14" width="{width - 20}" height="{height - 20}" rx="{radius + 4}" fill="#2a1405" opacity="0.45" filter="url(#soft)"/>\n'
                  f'  <g clip-path="url(#window)">\n{content}  </g>\n' + rim.format(12, 10, f'stroke="{dark}" stroke-width="18"') + rim.format(12, 10, 'stroke="url(#edge)" stroke-width="11"')
                  + f'  <rect x="19" y="17" width="{width - 38}" height="{height - 40}" rx="{radius - 7}" fill="none" stroke="#fff" stroke-width="2.5" opacity="0.45"/>\n')


def ring(x, y, size):
    """A lifebelt."""
    parts = "".join(f'  <path d="M0 0 L{120 * cos(a):.1f} {120 * sin(a):.1f} L{120 * cos(a + 0.78):.1f} {120 * sin(a + 0.78):.1f} Z" fill="#f0453a"/>\n' for a in (0.4 + pi / 2 * i for i in range(4)))
    return G(f"translate({x} {y}) scale({size})", '  <mask id="ring"><circle r="70" fill="#fff"/><circle r="32" fill="#000"/></mask>\n', '  <g mask="url(#ring)"><circle r="72" fill="#fff4e0"/>', parts, '</g>\n',
             C(0, 0, 70, "none", "#74131b", 7), C(0, 0, 32, "none", "#74131b", 7), Shine("M-52 -18 A56 56 0 0 1 -18 -52", 8))


def lighthouse(x, y, height, lit=True):
    """A lighthouse whose foot is at (x, y)."""
    scale = height / 400
    glow = '  <circle cx="0" cy="-330" r="150" fill="url(#light)"/>\n' if lit else ""
    bands = "".join(P(f"M{-w1} {y1} L{w1} {y1} L{w2} {y2} L{-w2} {y2} Z", colour, "#4a1d2c", 5) for w1, y1, w2, y2, colour in ((36, -276, 42, -210, "white"), (42, -210, 48, -140, "red"), (48, -140, 54, -70, "white"), (54, -70, 62, 0, "red")))
    beam = f'  <path d="M0 -330 L-420 -420 V-300 Z M0 -330 L420 -400 V-270 Z" fill="#fff6c8" opacity="0.35"/>\n' if lit else ""
    return G(f"translate({x} {y}) scale({scale:g})", beam, glow, bands, P("M-14 0 V-38 A14 14 0 0 1 14 -38 V0 Z", "wood", w=4), R(-8, -186, 16, 26, 7, "yellow", w=4), R(-48, -290, 96, 16, 6, "gold", w=5),
             R(-28, -350, 56, 60, 6, "yellow" if lit else "navy", w=5), P("M-38 -350 C-30 -388 -10 -398 0 -400 C10 -398 30 -388 38 -350 Z", "red", w=5), C(0, -404, 8, "gold", w=4))


def rock(x, y, size):
    return G(f"translate({x} {y}) scale({size})", P("M-120 30 C-116 -20 -70 -40 -40 -24 C-10 -52 50 -50 70 -18 C110 -18 124 6 126 30 Z", "stone", w=6), Shine("M-84 -4 Q-70 -20 -52 -18", 6))


def coins(*places):
    return "".join(G(f"translate({x} {y})", C(0, 0, 21, "gold", w=4.5), P(star(9.5), "#fff4b8")) for x, y in places)


# The characters and objects of each skin. The picture is 690 x 320, but a ribbon with texts hides everything below 262.
CASTS = {
    "starter": lambda: put("lisbon/sailboat.svg", 92, 172, 150) + waves(214, 690, "#1a8fb0", "#9af4f4") + put("cast/dog_wink.svg", 206, 158, 206) + put("shop/pack_trunk.svg", 392, 170, 290) + put("popups/captain.svg", 574, 180, 170) + sparks((302, 66, 1.4), (486, 58, 1.7), (62, 60, 1), (640, 84, 1.1)),
    "lanterns": lambda: "".join(put("fx/sky_lantern.svg", x, y, s) for x, y, s in ((90, 70, 92), (186, 118, 66), (286, 52, 74), (424, 62, 96), (530, 112, 70), (618, 58, 88))) + waves(216, 690, "#2c2276", "#b98af0") + put("goods/gold_pile_6.svg", 345, 176, 240) + put("fx/lantern.svg", 190, 190, 120) + put("fx/lantern.svg", 500, 190, 120) + sparks((345, 70, 1.5), (240, 100, 1), (470, 140, 1)),
    "sails": lambda: put("lisbon/sailboat.svg", 108, 150, 190) + put("lisbon/sailboat.svg", 596, 146, 170) + waves(212, 690, "#1676c4", "#bdf0ff") + put("shop/pack_boat.svg", 346, 150, 310) + sparks((206, 60, 1.3), (484, 56, 1.5), (345, 28, 1)),
    "harbor": lambda: lighthouse(600, 236, 230) + put("lisbon/sailboat.svg", 110, 152, 170) + waves(216, 690, "#4a3390", "#f0a0b8") + rock(600, 232, 0.7) + put("map/figure.svg", 226, 162, 176) + put("shop/pack_trunk.svg", 410, 184, 230) + sparks((330, 60, 1.4), (500, 90, 1)),
    "rescue": lambda: put("lisbon/rowboat_yellow.svg", 110, 176, 130) + waves(196, 690, "#4a1a4a", "#ffb08a") + ring(345, 150, 1.2) + put("cast/dog_wow.svg", 345, 120, 130) + put("goods/shuffle.svg", 186, 150, 110, -10) + put("goods/shuffle.svg", 506, 150, 110, 10),
    "cityPass": lambda: put("goods/battle_pass_ticket.svg", 345, 140, 230) + coins((180, 190), (214, 204), (478, 204), (512, 190)) + sparks((190, 80, 1.6), (500, 70, 1.8), (345, 30, 1.2)),
    "lighthouse": lambda: lighthouse(345, 240, 236) + waves(222, 690, "#221b66", "#a48af0") + rock(345, 240, 0.8) + put("cast/dog_happy.svg", 204, 186, 150) + put("goods/gold_pile_4.svg", 500, 196, 150),
}

def rope_ladder():
    rope = "M27 2 V98 M73 2 V98"
    rungs = "".join(R(13, y, 74, 15, 7, "wood", w=4.5) for y in (12, 43, 74))
    return L(rope, "#7a4a1c", 13) + L(rope, "#ffe9bd", 6) + rungs + put("goods/gold.svg", 66, 64, 58)


# Icons for the buttons beside the map, 100 x 100. They differ from those of events, which may be shown next to them.
ICONS = {
    "starter": lambda: put("shop/pack_trunk.svg", 50, 54, 104),
    "lanterns": lambda: put("goods/gold_pile_4.svg", 50, 50, 104),
    "sails": lambda: put("shop/pack_net.svg", 50, 50, 104),
    "lighthouse": rope_ladder,
    "harbor": rope_ladder,
    "rescue": lambda: ring(50, 50, 0.62),
    "cityPass": lambda: put("goods/battle_pass_ticket.svg", 50, 50, 96),
}

#          folder             hour       panel
SKINS = {
    "starter": ("StandardOffers", "morning", "blue"),
    "lanterns": ("StandardOffers", "night", "violet"),
    "sails": ("StandardOffers", "noon", "teal"),
    "lighthouse": ("LadderOffers", "night", "violet"),
    "harbor": ("PageLadderOffers", "evening", "gold"),
    "rescue": ("ImmediateOffers", "storm", "red"),
    "cityPass": ("ImmediateOffers", "gold", "violet"),
}


def panel(path, colours):
    defs, content = card(*PANELS[colours])
    save(path, 160, 160, content, defs=defs, border="56 56 56 56")


def stage(path, name, hour, colours, width=690, height=320):
    defs, content = scene(hour, width, height, 214)
    defs, content = framed(defs, content + CASTS[name](), width, height, PANELS[colours])
    save(path, width, height, content, defs=defs)


def warning(path, hour, colours):
    """The last warning before the offer ends: the dog watches it sail away."""
    defs, content = scene(hour, 480, 300, 190, (0.72, 0.5))
    content += put("shop/pack_boat.svg", 350, 150, 170) + waves(206, 480, HOURS[hour][1][0], "#ffffff") + put("cast/dog_sad.svg", 140, 176, 210)
    defs, content = framed(defs, content, 480, 300, PANELS[colours])
    save(path, 480, 300, content, defs=defs)


def key(full):
    colour = "gold" if full else "stone"
    shape = P("M24 22 H58 V34 H52 V28 H46 V36 H40 V28 H24 Z", colour, w=4) + C(18, 25, 14, colour, w=4) + C(18, 25, 5, "#8a4a08" if full else "#434c5e")
    return G("translate(32 32) rotate(-32) translate(-33 -25)", shape, Shine("M9 21 Q11 16 16 15", 3) if full else "")


def mask(path):
    """The mask of a list. It fades out the list at the upper and lower edges."""
    fade = ('<linearGradient id="fade" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff" stop-opacity="0"/><stop offset="0.035" stop-color="#fff"/>'
            '<stop offset="0.93" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient>')
    save(path, 64, 1024, '  <rect width="64" height="1024" fill="url(#fade)"/>\n', 1, fade)


def shore(path, near):
    save(path, 1100, 240, waves(120, 1100, near, "#a48af0") + put("lisbon/rowboat_blue.svg", 700, 92, 130) + rock(420, 150, 0.8) + waves(176, 1100, near, "#8a70e0", 74), 1)


def ladder(folder, name, hour, colours):
    """The pictures for a list of offers that looks like a tower at night."""
    defs, content = scene(hour, 1100, 1700, 1430, (0.5, 0.3), False)
    stars = "".join(f'  <circle cx="{(i * 271) % 1100}" cy="{(i * 167) % 1180}" r="{1.6 + i % 3}" fill="#fff" opacity="{0.35 + 0.15 * (i % 4)}"/>\n' for i in range(90))
    content += stars + "".join(put("fx/sky_lantern.svg", x, y, s) for x, y, s in ((90, 300, 90), (1010, 240, 100), (60, 760, 70), (1040, 700, 80), (130, 1100, 60), (980, 1060, 66)))
    save(f"{folder}/LadderOfferBackground.svg", 1100, 1700, content, 1, defs)
    mask(f"{folder}/LadderOfferScrollViewMask.svg")
    near = HOURS[hour][1][0]
    shore(f"{folder}/LadderOfferForeground.svg", near)
    defs, content = scene(hour, 690, 420, 330, (0.5, 0.4))
    content += lighthouse(345, 350, 330) + waves(338, 690, near, "#a48af0") + rock(345, 356, 0.9) + put("cast/dog_joy.svg", 170, 296, 200) + put("popups/captain.svg", 530, 300, 150) + sparks((100, 80, 1.6), (590, 70, 1.9), (210, 130, 1.1), (480, 140, 1.2))
    defs, content = framed(defs, content, 690, 420, PANELS[colours])
    save(f"{folder}/LadderOfferCelebration.svg", 690, 420, content, defs=defs)
    save(f"{folder}/LadderOfferKeyFull.svg", 64, 64, key(True))


def button(path, light, base, dark):
    defs = f'<linearGradient id="face" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>'
    rect = '  <rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}" {}/>\n'
    save(path, 130, 96, rect.format(2, 4, 126, 90, 44, dark, "") + rect.format(6, 7, 118, 80, 40, base, 'opacity="0.7"') + rect.format(6, 7, 118, 73, 36, "url(#face)", "") + rect.format(24, 13, 82, 16, 8, "#fff", 'opacity="0.35"'), defs=defs, border="50 0 50 0")


ARROW = P("M6 20 H28 V6 L54 30 L28 54 V40 H6 Z", "gold", w=5)


def lock_parts():
    top = L("M20 44 V28 A20 20 0 0 1 60 28 V44", "#3a4c63", 20) + L("M20 44 V28 A20 20 0 0 1 60 28 V44", "#dbe6f2", 11)
    bottom = R(6, 6, 68, 54, 13, "yellow", w=5) + C(40, 28, 7, "#7a3f16") + L("M40 30 V44", "#7a3f16", 7) + Shine("M16 18 Q18 14 26 14", 4)
    return top, bottom


def page(folder, name, hour, colours):
    stage(f"{folder}/header.svg", name, hour, colours)
    button(f"{folder}/active_button.svg", "#a4e34f", "#3fb236", "#15591a")
    button(f"{folder}/inactive_button.svg", "#d5dde6", "#8b9bb0", "#3a4c63")
    top, bottom = lock_parts()
    save(f"{folder}/lockTop.svg", 80, 50, top)
    save(f"{folder}/lockBottom.svg", 80, 66, bottom)
    save(f"{folder}/arrow_part_1.svg", 60, 60, ARROW)
    save(f"{folder}/arrow_part_2.svg", 40, 30, P("M4 6 H36 V24 H4 L12 15 Z", "gold", w=4))
    for number, frame in enumerate(FRAMES, 1):
        panel(f"{folder}/panel_{number}.svg", frame)


def rescue(folder, name, hour, colours):
    defs, content = scene(hour, 660, 300, 190, (0.5, 0.5))
    defs, content = framed(defs, content + waves(214, 660, HOURS[hour][1][0], HOURS[hour][2]), 660, 300, PANELS[colours])
    save(f"{folder}/OfferPanel.svg", 660, 300, content, defs=defs)
    panel(f"{folder}/OfferItemBG.svg", colours)
    defs, content = burst("#ffe97a", "#ffb21f", "#8a4a08")
    save(f"{folder}/OfferItemBadge.svg", 130, 130, content, defs=defs)
    light, base, dark = PANELS[colours][:3]
    save(f"{folder}/OfferPanelTimer.svg", 120, 44, R(3, 3, 114, 38, 19, dark) + f'  <rect x="6" y="6" width="108" height="32" rx="16" fill="{base}"/>\n', border="24 0 24 0")
    save(f"{folder}/OfferPanelPlus.svg", 44, 44, L("M22 9 V35 M9 22 H35", dark, 17) + L("M22 9 V35 M9 22 H35", "#fff8e8", 9))


def steps():
    """Pictures for the steps of all ladders: panels, stamps, curtains and keys."""
    for number, frame in enumerate(FRAMES):
        light, base, dark = PANELS[frame][:3]
        panel(f"ladder/panel_{number}.svg", frame)
        medal = (f'<linearGradient id="metal" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient>',
                 f'  <path d="M4 16 H26 V56 H4 L14 36 Z M206 16 H184 V56 H206 L196 36 Z" fill="{base}" stroke="{dark}" stroke-width="4" stroke-linejoin="round"/>\n  <rect x="16" y="4" width="178" height="45" rx="14" fill="url(#metal)" stroke="{dark}" stroke-width="4"/>\n  <rect x="26" y="9" width="158" height="10" rx="5" fill="#fff" opacity="0.4"/>\n')
        save(f"ladder/frame_{number}.svg", 210, 60, medal[1], defs=medal[0])
        cloth = (f'<linearGradient id="cloth" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="{base}"/><stop offset="0.5" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></linearGradient><clipPath id="cut"><rect x="4" y="4" width="632" height="262" rx="34"/></clipPath>')
        folds = "".join(f'<rect x="{x}" width="53.4" height="270" fill="url(#cloth)"/>' for x in range(0, 640, 53))
        fringe = "".join(f'<circle cx="{x}" cy="262" r="18" fill="{light}" stroke="{dark}" stroke-width="4"/>' for x in range(16, 640, 36))
        save(f"ladder/curtain_{number}.svg", 640, 270, f'  <g clip-path="url(#cut)">{folds}<rect width="640" height="44" fill="{dark}" opacity="0.35"/>{fringe}</g>\n  <rect x="4" y="4" width="632" height="262" rx="34" fill="none" stroke="{dark}" stroke-width="7"/>\n', 1.5, cloth)
    save("ladder/done.svg", 180, 180, G("rotate(-10 90 90)", C(90, 90, 74, "green", w=7), C(90, 90, 60, "none", "#eaffd0", 4), L("M56 92 L82 118 L126 66", "#15591a", 30), L("M56 92 L82 118 L126 66", "#fff", 18)))
    save("ladder/secret.svg", 130, 130, C(65, 65, 56, "navy", w=6) + L("M46 52 C46 28 84 28 84 52 C84 68 65 66 65 84", "#fff", 14) + C(65, 102, 8, "#fff"))
    save("ladder/key.svg", 64, 64, key(True))
    save("ladder/key_empty.svg", 64, 64, key(False))
    mask("ladder/mask.svg")
    shore("ladder/shore.svg", HOURS["night"][1][0])
    save("ladder/arrow_right.svg", 60, 60, ARROW)
    save("ladder/arrow.svg", 90, 100, P("M28 6 H62 V48 H84 L45 94 L6 48 H28 Z", "gold", w=6) + Shine("M36 16 V50", 5))
    save("ladder/rope.svg", 30, 60, R(5, -20, 20, 100, 6, "cream", w=4) + L("M7 6 L23 18 M7 26 L23 38 M7 46 L23 58", "#c98b46", 4))
    top, bottom = lock_parts()
    save("ladder/lock_top.svg", 80, 50, top)
    save("ladder/lock_bottom.svg", 80, 66, bottom)


def main():
    for name, (folder, hour, colours) in SKINS.items():
        home = f"{folder}/{name}"
        if folder == "StandardOffers":
            stage(f"{home}/OfferPopup.svg", name, hour, colours)
            panel(f"{home}/OfferPanel.svg", colours)
            warning(f"{home}/OfferWarning.svg", hour, colours)
        else:
            {"LadderOffers": ladder, "PageLadderOffers": page, "ImmediateOffers": rescue}[folder](home, name, hour, colours)
        save(f"{home}/OfferMenuIcon.svg", 100, 100, ICONS[name]())
    steps()


if __name__ == "__main__":
    main()
