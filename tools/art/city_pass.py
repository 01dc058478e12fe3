#!/usr/bin/env python3
"""Draws the skin of a city pass, art/city_pass_NAME, with a picture for each part that a skin can replace. Also draws the tickets
and the points."""
from math import cos, pi, sin

from cast import dog, save
from compose import embed
from shapes import C, COLOURS, E, G, L, P, R, Shine, star

GLOW = ('<radialGradient id="light"><stop offset="0" stop-color="#ffe08a" stop-opacity="0.95"/><stop offset="0.45" stop-color="#ffab3c" stop-opacity="0.45"/>'
        '<stop offset="1" stop-color="#ff8a2a" stop-opacity="0"/></radialGradient>')
PAPER = "".join(f'<radialGradient id="lit_{name}" cx="0.5" cy="0.6" r="0.7"><stop offset="0" stop-color="#fffbd0"/><stop offset="0.45" stop-color="{light}"/><stop offset="1" stop-color="{base}"/></radialGradient>'
                for name, (light, base, _) in {"red": ("#ff9a5a", "#e0342c", ""), "yellow": ("#ffe066", "#f2901c", ""), "teal": ("#a8f5e0", "#1f9aa8", ""), "violet": ("#f0b8ff", "#8c4ae0", "")}.items())
NIGHT = ('<linearGradient id="night" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#241a5c"/><stop offset="0.5" stop-color="#7a3f98"/><stop offset="0.82" stop-color="#ee7f6c"/><stop offset="1" stop-color="#ffc27a"/></linearGradient>'
         '<linearGradient id="water" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#b8577e"/><stop offset="0.3" stop-color="#43408c"/><stop offset="1" stop-color="#141446"/></linearGradient>')
DARK = {"red": "#74131b", "yellow": "#7d2c08", "teal": "#0a4257", "violet": "#2a0f63"}
DEFS = GLOW + PAPER + NIGHT

BODIES = {   # lanterns with the centre (0, 0). They are 80 wide.
    "red": "M-38 0 C-38 -26 -18 -34 0 -34 C18 -34 38 -26 38 0 C38 26 18 34 0 34 C-18 34 -38 26 -38 0 Z",
    "yellow": "M-27 -36 H27 C36 -14 36 14 27 36 H-27 C-36 14 -36 -14 -27 -36 Z",
    "teal": "M-18 -36 H18 L38 0 L18 36 H-18 L-38 0 Z",
    "violet": star(46, 0.62),
}
RIBS = {
    "red": "M-15 -31 C-26 -14 -26 14 -15 31 M15 -31 C26 -14 26 14 15 31 M0 -34 V34",
    "yellow": "M-33 -13 H33 M-33 13 H33",
    "teal": "M-18 -36 L-11 0 L-18 36 M18 -36 L11 0 L18 36 M-38 0 H38",
    "violet": "M0 0 L0 -44 M0 0 L42 -14 M0 0 L26 36 M0 0 L-26 36 M0 0 L-42 -14",
}


def lantern(kind, lit=True):
    """A paper lantern with the centre (0, 0), 80 wide and 110 high. If `lit` is False, it has its colours, but no light."""
    if lit is None:
        return lantern(kind) + f'  <path d="{BODIES[kind]}" fill="#3a1030" opacity="0.55"/>\n'
    fill = f"url(#lit_{kind})" if lit else "#6d6a9c"
    dark = DARK[kind] if lit else "#2c2a58"
    metal = "gold" if lit else "grey"
    body = f'  <path d="{BODIES[kind]}" fill="{fill}" stroke="{dark}" stroke-width="5" stroke-linejoin="round"/>\n'
    ribs = f'  <path d="{RIBS[kind]}" fill="none" stroke="{dark}" stroke-width="3" stroke-linecap="round" opacity="0.45"/>\n'
    edge = 43 if kind == "violet" else 36
    caps = R(-17, -edge - 8, 34, 11, 5, metal, w=4) + R(-17, edge - 4, 34, 11, 5, metal, w=4)
    tassel = L(f"M0 {edge + 8} V{edge + 20} M-6 {edge + 9} L-8 {edge + 19} M6 {edge + 9} L8 {edge + 19}", "#ffb84a" if lit else "#55528a", 4)
    shine = Shine("M-24 -12 Q-20 -23 -11 -26", 5) if lit else ""
    return tassel + body + ribs + caps + shine


def glow(x, y, r, opacity=1.0):
    return f'  <circle cx="{x}" cy="{y}" r="{r}" fill="url(#light)" opacity="{opacity}"/>\n'


def token(r=40):
    """The symbol for points of the city pass: a coin with a small lantern."""
    return C(0, 0, r, "gold", w=5) + C(0, 0, r * 0.76, "#b52a2e", "#74131b", 4) + G(f"translate(0 0) scale({r / 70:.3f})", lantern("yellow")) + Shine(f"M{-r * 0.74:.0f} {-r * 0.3:.0f} Q{-r * 0.6:.0f} {-r * 0.68:.0f} {-r * 0.2:.0f} {-r * 0.78:.0f}", 5)


def garland(width, sag, count, scale=0.5, y=0):
    """A hanging rope with lanterns, fastened at both ends."""
    at = lambda t: (width * t, y + sag * 4 * t * (1 - t))
    rope = "M" + " L".join(f"{x:.0f} {v:.0f}" for x, v in (at(i / 24) for i in range(25)))
    kinds = list(BODIES)
    hung = "".join(glow(at((i + 0.5) / count)[0], at((i + 0.5) / count)[1] + 46 * scale, 74 * scale, 0.7) + G(f"translate({at((i + 0.5) / count)[0]:.0f} {at((i + 0.5) / count)[1] + 46 * scale:.0f}) scale({scale})", lantern(kinds[i % 4])) for i in range(count))
    return L(rope, "#3a1a3c", 6) + hung


def houses(width, base, seed=3, height=90):
    """The town on the other side of the water, with lights in the windows."""
    out, x, i = "", -10, seed
    while x < width:
        w, h = 44 + (i * 37) % 40, height * (0.55 + ((i * 53) % 45) / 100)
        wall, roof = (("#5b3a86", "#3d2468"), ("#74468e", "#4a2c72"), ("#4c3a8c", "#33266a"))[i % 3]
        out += f'  <path d="M{x} {base} V{base - h:.0f} L{x + w / 2:.0f} {base - h - 22:.0f} L{x + w} {base - h:.0f} V{base} Z" fill="{wall}"/><path d="M{x - 4} {base - h + 2:.0f} L{x + w / 2:.0f} {base - h - 24:.0f} L{x + w + 4} {base - h + 2:.0f} Z" fill="{roof}"/>\n'
        for row in range(int(h // 26)):
            for column in range(2):
                if (i + row * 2 + column * 3) % 3:
                    out += f'  <rect x="{x + 9 + column * (w - 30):.0f}" y="{base - h + 10 + row * 24:.0f}" width="11" height="13" rx="4" fill="#ffd56b"/>\n'
        x, i = x + w - 2, i + 1
    return out


def around(width, part, name):
    """Draws `part` also on the left and right of the picture, so that it continues there when the picture is repeated."""
    return f'  <use href="#{name}" x="{-width}"/>\n  <g id="{name}">\n{part}  </g>\n  <use href="#{name}" x="{width}"/>\n'


def sky(width, height, lanterns, horizon, repeats=False):
    """A harbour in the evening, with lanterns in the air and on the water."""
    drift = "".join(glow(x, y, 54 * s, 0.85) + G(f"translate({x} {y}) scale({s * 0.5:.2f})", lantern(list(BODIES)[i % 4])) for i, (x, y, s) in enumerate(lanterns))
    stars = "".join(C((i * 173 + i * i * 29) % width, (i * 61 + i * i * 13) % int(horizon * 0.6), 1.5 + i % 3 * 0.8, "#fff") for i in range(26))
    lights = "".join(f'  <path d="M{(i * 97 + 30) % width} {horizon + 16 + (i * 29) % max(int(height - horizon - 24), 1)} h{24 + i % 4 * 12}" stroke="#ffcf7a" stroke-width="4" stroke-linecap="round" opacity="0.55"/>\n' for i in range(int(width / 34)))
    town = houses(width, horizon)
    if repeats: town, lights = around(width, town, "town"), around(width, lights, "lights")
    return (f'  <rect width="{width}" height="{horizon}" fill="url(#night)"/>\n{stars}' + town + f'  <rect y="{horizon - 1}" width="{width}" height="{height - horizon + 1}" fill="url(#water)"/>\n' + lights + drift)


def framed(width, height, content, radius=34):
    return f'  <clipPath id="frame"><rect width="{width}" height="{height}" rx="{radius}"/></clipPath>\n  <g clip-path="url(#frame)">\n{content}  </g>\n'


def ticket(colour, symbol=""):
    """A ticket, 160 x 100, with a notch at both ends."""
    shape = "M10 8 H150 Q156 8 156 14 V34 A17 17 0 0 0 156 66 V86 Q156 92 150 92 H10 Q4 92 4 86 V66 A17 17 0 0 0 4 34 V14 Q4 8 10 8 Z"
    return P(shape, colour, w=5) + L("M44 18 V82", "#ffffff", 4).replace("/>", ' stroke-dasharray="7 9" opacity="0.7"/>') + Shine("M16 24 Q17 19 24 18 H36", 5) + symbol


def card(light, rim, dark, width=230, height=206):
    return (f'  <rect x="8" y="14" width="{width - 16}" height="{height - 18}" rx="34" fill="#140a30" opacity="0.4"/>\n'
            + R(4, 3, width - 8, height - 12, 36, dark) + R(8, 7, width - 16, height - 22, 32, rim) + R(17, 16, width - 34, height - 40, 24, dark).replace("/>", ' opacity="0.45"/>')
            + R(17, 19, width - 34, height - 43, 24, light) + f'  <rect x="20" y="22" width="{width - 40}" height="{height - 49}" rx="22" fill="none" stroke="#fff" stroke-width="3" opacity="0.6"/>\n')


def bar(fill, dark, lip):
    return R(2, 2, 60, 44, 22, dark) + R(6, 6, 52, 36, 18, fill) + f'  <rect x="14" y="10" width="36" height="9" rx="4.5" fill="#fff" opacity="{lip}"/>\n'


def rope(core, twist, width=26):
    """A vertical rope. The middle part is stretched, so it only has a pattern at the edges."""
    return R(1, 0, width - 2, 60, 0, "#1c1040") + R(4, 0, width - 8, 60, 0, core) + R(7, 0, 4, 60, 0, twist)


def scarf_of_light(colour, width=250, height=70):
    """Leaves and small lights below a reward."""
    leaves = "".join(P("M0 0 Q14 -16 34 -6 Q20 10 0 0 Z", colour, w=3).replace("<path", f'<path transform="translate({width / 2 + s * (30 + i * 26):.0f} {40 + i * 3}) scale({s} 1) rotate({10 - i * 9})"') for s in (-1, 1) for i in range(3))
    lights = "".join(glow(width / 2 + s * (44 + i * 30), 34 + i * 5, 20) + C(width / 2 + s * (44 + i * 30), 34 + i * 5, 6, "yellow", w=3) for s in (-1, 1) for i in range(2))
    return leaves + lights


def pictures():
    kinds = list(BODIES)
    for i, kind in enumerate(kinds):
        yield f"StationActive{i + 1}", 130, 130, glow(65, 62, 64) + G("translate(65 60) scale(0.96)", lantern(kind))
        yield f"StationInactive{i + 1}", 130, 130, G("translate(65 60) scale(0.96)", lantern(kind, False))
    yield "CityPassCurrency", 96, 96, G("translate(48 48)", token(42))

    # The progress bar
    yield "TopMeterBack", 64, 48, bar("#191245", "#0c0828", 0.08), "24 20 24 20"
    yield "TopMeterFront", 64, 48, bar("url(#yellow)", "#8a4a08", 0.6), "24 20 24 20"
    yield "LoadingBarPanel", 120, 110, card("#3d2a80", "url(#violet)", "#1d0a47", 120, 110), "50 50 50 50"
    yield "ProgressBarDecoration", 110, 60, "".join(P("M0 0 Q14 -18 38 -8 Q24 12 0 0 Z", "green", w=3).replace("<path", f'<path transform="translate(55 34) scale({s} 1) rotate({a})"') for s in (-1, 1) for a in (-8, 18)) + C(55, 34, 9, "yellow", w=4)
    yield "ProgressBarDecorationBack", 110, 60, glow(55, 30, 30, 0.9)

    # The path between the rewards
    yield "Tracks", 26, 60, rope("#4a3f86", "#6d62ad"), "10 20 10 20"
    yield "WiderTrack", 26, 60, rope("#ffb32a", "#fff3a0"), "10 20 10 20"
    yield "StationStart", 120, 60, P("M8 30 Q60 -14 112 30 L104 42 Q60 10 16 42 Z", "gold", w=5) + C(60, 32, 17, "red", w=5) + Shine("M50 28 Q54 21 62 21")
    yield "MeterConnectionBack", 60, 20, R(0, 2, 60, 16, 8, "#1c1040") + R(0, 5, 60, 10, 5, "#4a3f86"), "12 8 12 8"
    yield "WiderMeterConnectionBack", 60, 20, R(0, 2, 60, 16, 8, "#1c1040") + R(0, 5, 60, 10, 5, "#ffb32a") + R(4, 6, 52, 3, 1.5, "#fff3a0"), "12 8 12 8"
    yield "BackgroundHighlight", 120, 120, '  <rect width="120" height="120" fill="#ffb45a" opacity="0.2"/><rect width="120" height="4" fill="#ffe08a" opacity="0.55"/><rect y="116" width="120" height="4" fill="#ffe08a" opacity="0.55"/>\n', "10 10 10 10"
    yield "BackgroundSeparation", 700, 10, '  <path d="M20 5 H680" stroke="#c9a8ff" stroke-width="5" stroke-linecap="round" stroke-dasharray="1 17" opacity="0.5"/>\n'

    # Rewards
    yield "RewardPanelRegular", 230, 206, card("#fff4dc", "url(#wood)", "#5a2a0c"), "60 60 60 60"
    yield "RewardPanelVIP", 230, 206, card("#fff0a8", "url(#gold)", "#8a4a08"), "60 60 60 60"
    yield "RewardPanelFinal", 230, 206, card("#f3e2ff", "url(#violet)", "#2a0f63"), "60 60 60 60"
    for name, colour in (("Free", "green"), ("Gold", "orange"), ("Final", "violet")):
        yield f"UnderButtonImg{name}", 250, 70, scarf_of_light(colour)
        yield f"UnderButtonImg{name}Back", 250, 70, E(125, 36, 118, 26, "url(#light)")
    yield "UnderButtonImgFinalBackV2", 250, 70, E(125, 36, 118, 30, "url(#light)")
    # This picture is never shown. If it exists, the decorations of both sides are swapped in every other stage.
    yield "UnderButtonImgSwitchable", 8, 8, C(4, 4, 4, "#fff")
    for part, old in (("Lid", "lid"), ("Bottom", "body")):
        size = (160, 100) if part == "Lid" else (160, 112)
        yield f"GiftBox{part}", *size, embed(f"gifts/battle_pass_brand_{old}.svg", 0, 0)
        yield f"GiftBox{part}Standard", *size, embed(f"gifts/battle_pass_standard_{old}.svg", 0, 0)

    # The ticket
    yield "TicketRegular", 160, 100, ticket("silver", G("translate(100 50) scale(0.62)", lantern("yellow", False)))
    yield "TicketVIP", 160, 100, ticket("gold", glow(100, 50, 40) + G("translate(100 50) scale(0.62)", lantern("red")))
    yield "ShuffleVIPTicket", 136, 136, C(68, 68, 62, "gold", w=5) + C(68, 68, 49, "navy", w=4) + embed("goods/shuffle.svg", 26, 26, 0.88) + Shine("M18 52 Q26 26 52 18", 5)

    # The title
    hung = [(120, 96, 0.9), (250, 46, 0.6), (610, 60, 0.7), (860, 100, 0.9), (980, 46, 0.55), (430, 30, 0.45)]
    yield "BackgroundTitle", 1100, 430, sky(1100, 430, hung, 340, True), "", 1
    yield "TopPanel", 120, 110, card("#2c1f66", "url(#wood)", "#3d1a08", 120, 110), "50 50 50 50"
    yield "TopPanelDecoration", 700, 110, garland(700, 26, 7, 0.46, 4)
    yield "TopPanelDecorationV2", 700, 110, garland(700, 40, 5, 0.5, 4)
    yield "TopPanelDecorationBack", 700, 110, "".join(glow(50 + i * 100, 52, 46, 0.6) for i in range(7))
    yield "TopBanner", 520, 120, P("M6 44 L70 40 V110 L6 114 L30 79 Z M514 44 L450 40 V110 L514 114 L490 79 Z", "wine", w=5) + R(46, 8, 428, 92, 30, "red", w=6) + f'  <rect x="60" y="16" width="400" height="26" rx="13" fill="#fff" opacity="0.22"/>\n', "100 50 100 50"
    yield "BannerTextImage", 420, 120, G("translate(210 50) scale(0.9)", lantern("red")) + G("translate(110 62) scale(0.64)", lantern("yellow")) + G("translate(310 62) scale(0.64)", lantern("teal"))

    # Popups
    air = [(70, 80, 1), (180, 44, 0.7), (330, 60, 0.6), (540, 70, 1), (450, 130, 0.7), (250, 130, 0.5)]
    quay = '  <path d="M0 352 H600 V420 H0 Z" fill="#7a4324"/><path d="M0 352 H600" stroke="#c98b46" stroke-width="10"/><path d="M0 384 H600 M120 352 V384 M330 352 V384 M520 352 V384 M220 384 V420 M430 384 V420" stroke="#4a2410" stroke-width="4"/>\n'
    holding = G("translate(300 366) scale(1.02)", dog("joy", True))
    yield "IntroPopupIllustration", 600, 420, framed(600, 420, sky(600, 420, air, 270) + quay + glow(414, 214, 110) + holding + G("translate(418 216) rotate(8) scale(1.1)", lantern("red"))), "", 1.5
    yield "ReminderPopupIllustration", 600, 420, framed(600, 420, sky(600, 420, air[:3], 270) + quay + glow(440, 250, 130) + G("translate(190 366) scale(0.98)", dog("wow")) + G("translate(440 250) rotate(-8) scale(1.75)", G("translate(-80 -50)", ticket("gold", G("translate(100 50) scale(0.62)", lantern("red")))))), "", 1.5
    rays = " ".join(f"M300 210 L{300 + 460 * cos(a):.0f} {210 + 460 * sin(a):.0f} L{300 + 460 * cos(a + 0.15):.0f} {210 + 460 * sin(a + 0.15):.0f} Z" for a in [pi / 16 - 0.075 + 2 * pi * i / 16 for i in range(16)])
    box = lambda kind: embed(f"gifts/battle_pass_{kind}_body.svg", 0, 86) + embed(f"gifts/battle_pass_{kind}_lid.svg", 0, 24)
    yield "BuyPopupIllustration", 600, 420, framed(600, 420, sky(600, 420, air[:2], 330) + f'  <path d="{rays}" fill="#fff3b0" opacity="0.22"/>\n' + glow(300, 200, 210) + G("translate(36 214) scale(0.9)", box("standard")) + G("translate(420 214) scale(0.9)", box("brand")) + G("translate(300 190) rotate(-7) scale(2)", G("translate(-80 -50)", ticket("gold", G("translate(100 50) scale(0.62)", lantern("red")))))), "", 1.5
    yield "PopupBannerIlluFront", 560, 120, garland(560, 30, 5, 0.52, 4)
    yield "PopupBannerIlluBack", 560, 120, "".join(glow(56 + i * 112, 56, 54, 0.7) for i in range(5))
    yield "ShopSkin", 660, 170, card("#241a5c", "yellow", "#8a4a08", 660, 170) + G("translate(17 17)", framed(626, 130, sky(626, 130, [(40, 40, 0.7), (590, 40, 0.7), (330, 26, 0.4)], 104), 24)), "", 1.5

    # The button on the map
    face = lambda lit: G("translate(60 53) scale(0.98)", lantern("red", lit))
    yield "EnterButton", 120, 120, face(True)
    yield "EnterButtonBack", 120, 120, face(None)
    yield "EnterButtonProgress", 120, 120, face(True)


def main():
    for name, width, height, content, *more in pictures():
        border, scale = (list(more) + ["", None])[:2] if more else ("", None)
        save(f"city_pass_lanterns/{name}.svg", width, height, content, scale, DEFS, border)
    small = ticket("gold", G("translate(100 50) scale(0.62)", lantern("red")))
    save("level/lost_pass.svg", 88, 88, G("translate(44 44)", token(40)), None, DEFS)
    save("goods/battle_pass_ticket.svg", 96, 96, G("translate(48 48) rotate(-18) scale(0.58) translate(-80 -50)", small), 3, DEFS)


if __name__ == "__main__":
    main()
