#!/usr/bin/env python3
"""Draws the seasonal decorations of the title screen and the menu: theme_NAME/ThemeSLOT.

The title screen uses the pictures from art/title. Each season changes their colours and adds decorations.
"""
import re

from cast import save
from compose import ART, embed
from shapes import C, E, G, L, P, R, colours_used, define, star

GARDEN, SEA, WINTER, TILES = "tiles_garden/face_{:02}.svg", "tiles_sea/face_{:02}.svg", "tiles_winter/face_{:02}.svg", "tiles/face_{:02}.svg"


def put(pattern, number, x, y, size=1.0, turn=0):
    """The face of a tile, with the centre (x, y)."""
    return embed(pattern.format(number), x - 54 * size, y - 70 * size, size, turn=turn)


def blossom(x, y, size, colour="pink"):
    petals = "".join(G(f"rotate({a})", P("M0 0 C-16 -10 -13 -30 0 -28 C13 -30 16 -10 0 0 Z", colour, w=3.5)) for a in range(0, 360, 72))
    return G(f"translate({x} {y}) scale({size})", petals, C(0, 0, 7, "yellow", w=3))


def twig(points, colour="#5a2a0c", width=9):
    return L(points, colour, width + 5) + L(points, "#a8663a", width - 3)


def leaf(x, y, size, turn, colour):
    return G(f"translate({x} {y}) rotate({turn}) scale({size})", P("M0 0 C8 -18 34 -20 46 0 C34 20 8 18 0 0 Z", colour, w=3.5))


def fir(x, y, size, turn):
    """A fir twig."""
    needles = "".join(f"M{i * 11} 0 L{i * 11 + 14} {-18 + i} M{i * 11} 0 L{i * 11 + 14} {18 - i} " for i in range(9))
    return G(f"translate({x} {y}) rotate({turn}) scale({size})", L("M0 0 H104 " + needles, "#15591a", 11), L("M0 0 H104 " + needles, "#4fae3c", 5.5))


def pot(x, y, size, *flowers):
    return G(f"translate({x} {y}) scale({size})", *(leaf(0, -54, 0.9, turn, "green") for turn in (-150, -110, -70, -30)), P("M-34 -48 H34 L26 0 H-26 Z", "orange", w=5), R(-40, -58, 80, 18, 5, "orange", w=5),
             *(blossom(dx, dy, 0.9, colour) for dx, dy, colour in flowers))


def scatter(shapes, count, top, bottom):
    """Falling leaves, snowflakes or petals. They are always at the same places."""
    return "".join(shapes(37 + (i * 397) % 1040, top + (i * 211) % (bottom - top), 0.5 + (i * 7) % 10 / 12, (i * 47) % 360) for i in range(count))


def snowflakes(x, y, size, turn):
    return f'  <circle cx="{x}" cy="{y}" r="{3 + 5 * size:.1f}" fill="#fff" opacity="{0.5 + size * 0.35:.2f}"/>\n'


def falling(colour):
    return lambda x, y, size, turn: leaf(x, y, size * 0.75, turn, colour if (x + y) % 2 else {"pink": "white", "orange": "yellow"}.get(colour, colour))


def drift(y, colour="#f4f9ff", shade="#b9cfe6"):
    bumps = "".join(f"a{r} {h} 0 0 1 {2 * r} 0 " for r, h in ((70, 26), (50, 18), (90, 30), (60, 20), (80, 28), (55, 18), (75, 26), (95, 30)))
    return f'  <path d="M-10 {y + 14} {bumps}V{y + 34} H-10 Z" fill="{colour}" stroke="{shade}" stroke-width="5" stroke-linejoin="round"/>\n'


# Hats for the dog. The top of his head is at (478, 1052).
WOOLLY_HAT = G("translate(478 1052) rotate(-5) scale(1.25)", C(0, -44, 14, "white"), P("M-42 6 C-46 -30 -24 -42 0 -42 C24 -42 46 -30 42 6 Z", "red"), L("M-18 -34 Q-24 -16 -22 2 M0 -40 V2 M18 -34 Q24 -16 22 2", "#74131b", 3.5), R(-48, 0, 96, 21, 10, "white"))
STRAW_HAT = G("translate(478 1062) rotate(-6) scale(1.15)", E(0, 4, 72, 15, "gold"), P("M-38 2 V-20 C-38 -40 38 -40 38 -20 V2 C38 12 -38 12 -38 2 Z", "gold"), P("M-38 -8 Q0 6 38 -8 V2 C38 12 -38 12 -38 2 Z", "red", w=3.5))
WREATH = G("translate(478 1056)", L("M-58 10 Q0 -22 58 10", "#15591a", 13), L("M-58 10 Q0 -22 58 10", "#5cc83c", 6), *(blossom(x, y, 0.62, c) for x, y, c in ((-54, 8, "pink"), (-28, -4, "yellow"), (0, -8, "pink"), (28, -4, "white"), (54, 8, "pink"))))
SUNGLASSES = G("translate(478 1096) scale(1.02)", L("M-58 -8 L-46 -4 M58 -8 L46 -4", "#0c1038", 6), P("M-50 -12 H50 C52 12 44 22 28 22 C12 22 6 10 0 0 C-6 10 -12 22 -28 22 C-44 22 -52 12 -50 -12 Z", "navy"), L("M-38 -2 L-28 -8 M14 -2 L24 -8", "#8fd8ff", 4.5))

QUAY = 1254
BAR = 240   # width after which the decorations on the bottom bar are repeated


def frond(turn):
    return G(f"rotate({turn})", P("M0 0 C16 -20 52 -26 92 -4 L74 -2 L78 10 L60 4 L60 16 L44 6 L40 17 L28 7 L22 13 Z", "green", w=3.5), L("M8 0 Q40 -12 76 -6", "#15591a", 3))


def heap(fill, shade, *things):
    """A low heap, for example of snow or leaves, with a few objects on it."""
    bumps = "".join(f"a{r} {h} 0 0 1 {2 * r} 0 " for r, h in ((34, 13), (22, 8), (40, 15), (24, 9)))
    return [f'  <path d="M0 24 {bumps}V60 H0 Z" fill="{fill}"/>\n', L(f"M0 24 {bumps}", shade, 4), *things]


# Each season has new colours for the title, and its own decorations. `cluster` is for corners. It is 220 x 150, and starts
# at the lower left. `twig` is drawn behind buttons, and points to the upper right. `ground` is on top of the menu's bottom
# bar.
THEMES = {
    "spring": dict(
        colours={"#1a2358": "#2a4f9c", "#4f3f88": "#6a7fd0", "#c25f80": "#f2a0b8", "#ffb668": "#ffe0b0", "#e8906f": "#f0b0a0", "#8f5f94": "#7f9fc8", "#345c94": "#3a86b8", "#173a68": "#1c5a88", "#7a4a74": "#5f8a5a"},
        title=G("translate(-150 0)", twig("M1280 10 C1180 0 1150 20 1100 34 M1110 30 C980 60 900 90 790 60 M960 74 C930 120 900 150 850 168 M1110 190 C1060 180 1020 200 980 240")
        + "".join(blossom(x, y, s, c) for x, y, s, c in ((1066, 44, 1.5, "pink"), (990, 70, 1.3, "white"), (922, 74, 1.5, "pink"), (850, 66, 1.2, "pink"), (786, 58, 1.0, "white"), (930, 122, 1.1, "pink"), (852, 168, 1.3, "pink"), (1050, 186, 1.3, "pink"), (984, 240, 1.1, "white"), (1020, 130, 0.9, "pink"))))
        + scatter(falling("pink"), 26, 120, 1150) + pot(296, 1290, 1.1, (-34, -78, "pink"), (34, -80, "yellow"), (0, -98, "white")) + pot(376, 1284, 0.72, (-26, -80, "yellow"), (24, -86, "pink")) + put(GARDEN, 12, 700, 1010, 0.55, 14) + WREATH,
        cluster=[leaf(20, 116, 1.6, -70, "green"), leaf(60, 128, 1.5, -50, "green"), leaf(100, 132, 1.3, -24, "green"), blossom(40, 92, 1.4), blossom(92, 112, 1.15, "white"), blossom(134, 128, 0.85, "yellow"), blossom(20, 132, 0.9, "white")],
        twig=lambda turn: leaf(0, 0, 1.7, turn, "green") + G(f"rotate({turn})", blossom(82, 0, 0.5, "white" if turn == -42 else "pink")),
        ground=heap("#7ccf45", "#2f7d2a", *(blossom(x, y, 0.34, c) for x, y, c in ((36, 22, "white"), (98, 24, "pink"), (150, 20, "yellow"), (216, 24, "white"))))),
    "summer": dict(
        colours={"#1a2358": "#1470c4", "#4f3f88": "#36a0e0", "#c25f80": "#a0e0f0", "#ffb668": "#fff0b0", "#e8906f": "#c8f0e0", "#8f5f94": "#48c0d0", "#345c94": "#1c92b8", "#173a68": "#0f6a98", "#7a4a74": "#3f9a7a", "#ffdf9a": "#fff6c0"},
        title=G("translate(880 0)", L("M40 1266 Q-10 1000 30 700", "#5a2a0c", 44), L("M40 1266 Q-10 1000 30 700", "#c98a50", 32), L("M22 1180 h34 M12 1090 h34 M6 1000 h34 M8 910 h32 M14 820 h30", "#8a5230", 6),
                *(G(f"translate(32 700) rotate({a})", P("M0 0 C60 -70 190 -70 250 20 C200 -6 180 0 160 20 C140 0 110 0 90 16 C70 0 30 0 0 0 Z", "green", w=6)) for a in (-150, -95, -35, 20, 165)), C(20, 716, 17, "brown"), C(50, 722, 17, "brown"))
        + put(SEA, 13, 374, 1232, 0.6) + put(SEA, 16, 296, 1206, 0.95) + put(SEA, 15, 772, 1204, 0.62, 12) + SUNGLASSES,
        cluster=[put(SEA, 29, 52, 92, 0.95, -8), put(SEA, 30, 128, 108, 0.72, 10), put(TILES, 16, 178, 120, 0.5, 8), put(SEA, 13, 18, 124, 0.4)],
        twig=frond, ground=heap("#ffe2a0", "#c98b46", G("translate(68 20) rotate(14)", P(star(10, 0.45), "red", w=3)), G("translate(176 20) rotate(-20)", P(star(8, 0.45), "orange", w=3)))),
    "harvest": dict(
        colours={"#1a2358": "#3a1c4c", "#4f3f88": "#8a3f5c", "#c25f80": "#e8784a", "#ffb668": "#ffd070", "#e8906f": "#f0a050", "#8f5f94": "#a0604c", "#345c94": "#5a4a6c", "#173a68": "#33284c", "#7a4a74": "#7a4a2c"},
        title=G("translate(150 0)", twig("M-170 20 C-90 60 -60 20 0 40 M-170 230 C-90 200 -60 240 0 222 M-10 40 C110 60 210 100 320 70 M150 78 C180 130 230 160 280 170 M-10 220 C40 210 80 230 120 270")
        + "".join(put(GARDEN, n, x, y, s, t) for n, x, y, s, t in ((31, 60, 66, 0.8, 150), (29, 150, 100, 0.8, 190), (31, 240, 90, 0.75, 200), (30, 320, 84, 0.7, 160), (29, 210, 160, 0.65, 170), (31, 286, 182, 0.7, 190), (30, 40, 232, 0.7, 160), (31, 120, 280, 0.72, 200))))
        + scatter(falling("orange"), 22, 200, 1180) + put(GARDEN, 4, 300, 1214, 1.2) + put(GARDEN, 4, 384, 1240, 0.66, 6) + put(GARDEN, 32, 786, 1232, 0.62, 12) + STRAW_HAT,
        cluster=[put(GARDEN, 31, 40, 80, 0.8, -24), put(GARDEN, 4, 64, 110, 0.74), put(GARDEN, 29, 124, 112, 0.6, 60), put(GARDEN, 32, 158, 122, 0.44, 10), put(GARDEN, 31, 196, 130, 0.36, 40)],
        twig=lambda turn: leaf(0, 0, 1.9, turn, "yellow" if turn == -42 else "orange") + G(f"rotate({turn})", L("M10 0 H74", "#7d2c08", 3)),
        ground=[leaf(x, y, 0.75, turn, c) for x, y, turn, c in ((-6, 26, -14, "orange"), (54, 24, 200, "yellow"), (44, 28, -24, "red"), (74, 26, 4, "orange"), (136, 22, 168, "yellow"), (120, 30, -16, "orange"), (150, 28, -30, "red"), (176, 24, 10, "yellow"), (238, 28, 190, "red"))]),
    "winter": dict(
        colours={"#1a2358": "#0c1440", "#4f3f88": "#22367c", "#c25f80": "#5a78b8", "#ffb668": "#c0b8d8", "#e8906f": "#a0a8d0", "#8f5f94": "#5a78b0", "#345c94": "#2c5488", "#173a68": "#14305c", "#7a4a74": "#c6d4ec", "#a8434a": "#f2f7ff", "#963c48": "#e2ecfa", "#8a5a94": "#9fb4dc", "#5c3a64": "#b4c4e4", "#ffdf9a": "#e8e0ff"},
        title=scatter(snowflakes, 90, 10, 1240) + put(WINTER, 28, 302, 1168, 1.4) + drift(QUAY - 10) + put(WINTER, 21, 782, 1222, 0.72) + put(WINTER, 21, 836, 1236, 0.5, 6) + put(WINTER, 22, 384, 1230, 0.55) + WOOLLY_HAT,
        cluster=[fir(14, 122, 0.95, -62), fir(24, 124, 1.05, -34), fir(20, 134, 1.25, -9), put(WINTER, 30, 56, 88, 0.5, -8), C(92, 116, 12, "red"), C(113, 124, 12, "red"), C(97, 135, 12, "red"), put(WINTER, 34, 168, 106, 0.46, 20)],
        twig=lambda turn: fir(0, 0, 0.85, turn), ground=heap("#f4f9ff", "#b9cfe6")),
}


def title(theme):
    picture = (ART / "title/harbor.svg").read_text()
    for old, new in theme["colours"].items():
        picture = picture.replace(old, new)
    additions = theme["title"]
    return picture.replace("  </defs>", define(colours_used(additions)) + "\n  </defs>", 1).replace("</svg>", additions + "</svg>")


def logo(name, theme):
    """The logo with snow on its letters, or with decorations in its corners."""
    content = embed("title/logo.svg", 0, 0)
    if name == "winter":
        letters = re.findall(r'<path id="(lantern|harbor)" d="([^"]+)"', (ART / "title/logo.svg").read_text())
        shape = " ".join(d for _, d in letters)
        content += (f'  <mask id="tops"><rect width="700" height="376" fill="#000"/><path d="{shape}" fill="#fff" stroke="#fff" stroke-width="12" stroke-linejoin="round"/>'
                    f'<path d="{shape}" transform="translate(0 17)" fill="#000" stroke="#000" stroke-width="12" stroke-linejoin="round"/></mask>\n'
                    f'  <g mask="url(#tops)"><rect width="700" height="376" fill="#f6fbff"/></g>\n')
    corner = "".join(theme["cluster"])
    return content + G("translate(0 280) scale(0.62)", corner) + G("translate(700 276) scale(-0.62 0.62)", corner)


def mirror(width, *shapes):
    return G(f"translate({width} 0) scale(-1 1)", *shapes)


def dress_city_pass(folder, corner, twigs):
    """Draws decorations for the city pass: at the ends of the banner and the panel, behind the progress bar, and on rewards."""
    corner = G("translate(10 -8)", corner)   # moved inwards, so that it isn't cut off
    pairs = {"Banner": (130, 84, G("scale(0.56)", corner)), "TopPanel": (148, 96, G("scale(0.64)", corner)), "LoadingBarPanel": (82, 82, G("translate(14 66) scale(0.6)", twigs))}
    for place, (width, height, content) in pairs.items():
        save(f"{folder}/ThemeCityPass{place}Left.svg", width, height, content)
        save(f"{folder}/ThemeCityPass{place}Right.svg", width, height, mirror(width, content))

    small = G("scale(0.44)", corner)
    rich = G("translate(38 54) scale(0.42)", G("rotate(-52)", twigs), twigs) + small
    rewards = {"1": small, "2": mirror(102, small), "Fix1": rich, "Fix2": mirror(102, rich)}
    for place, content in rewards.items():
        save(f"{folder}/ThemeCityPassRewardButtonOverlay{place}.svg", 102, 66, content)
    large = G("scale(0.52)", corner)
    save(f"{folder}/ThemeCityPassRewardButtonOverlay3.svg", 240, 78, large + mirror(240, large))


def main():
    for name, theme in THEMES.items():
        folder = f"theme_{name}"
        (ART / folder).mkdir(exist_ok=True)
        (ART / folder / "ThemeTitleScreenBackground.svg").write_text(title(theme))
        save(f"{folder}/ThemeTitleScreenLogo.svg", 700, 376, logo(name, theme))
        corner = "".join(theme["cluster"])
        mirrored = mirror(220, corner)
        for side, content in (("Left", corner), ("Right", mirrored)):
            save(f"{folder}/ThemeBottomBar{side}.svg", 220, 150, content)
            save(f"{folder}/ThemeTopBar{side}.svg", 220, 190, content)   # the top bar needs room below the decoration
        save(f"{folder}/ThemeRectangleButtonOverlay.svg", 200, 116, G("translate(2 40) scale(0.5)", corner))
        save(f"{folder}/ThemeSquareButtonOverlay.svg", 120, 120, G("translate(0 52) scale(0.45)", corner))
        twigs = "".join(theme["twig"](turn) for turn in (-74, -42, -10))
        save(f"{folder}/ThemeRectangleButtonUnderlay.svg", 116, 116, G("translate(20 92) scale(0.85)", twigs))
        save(f"{folder}/ThemeSquareButtonUnderlay.svg", 86, 86, G("translate(16 68) scale(0.64)", twigs))
        dress_city_pass(folder, corner, twigs)
        save(f"{folder}/ThemeMenuContainerUnderlay.svg", BAR, 40, "".join(G(f"translate({x} 0)", *theme["ground"]) for x in (-BAR, 0, BAR)))


if __name__ == "__main__":
    main()
