#!/usr/bin/env python3
"""Draws the skins of micro events, art/MicroEvents/NAME, and the pictures that explain them, art/MicroEventsInfo/NAME."""
from math import cos, pi, sin

from cast import save
from offers import HOURS, PANELS, coins, framed, put, ring, rock, scene, sparks, waves
from shapes import C, E, G, L, P, Shine, star


def big_star(x, y, size, turn=0):
    return put("map/star.svg", x, y, size, turn)


def firefly(x, y, size, turn=0, glow=True):
    """A dark beetle with a glowing tail. It has no stripes, because a tile set has a bee. It must be recognizable at a very small
    size."""
    light = '<circle cx="0" cy="24" r="60" fill="url(#fly)"/>\n' if glow else ""
    return G(f"translate({x} {y}) scale({size / 100:g}) rotate({turn})", light,
             E(-25, -8, 25, 12, "white", w=4.5).replace("/>", ' transform="rotate(30 -25 -8)"/>'), E(25, -8, 25, 12, "white", w=4.5).replace("/>", ' transform="rotate(-30 25 -8)"/>'),
             P("M-18 6 C-27 24 -18 46 0 46 C18 46 27 24 18 6 Z", "#f1ff5c", "#5c8a12", 5), E(0, 28, 12, 10, "#ffffe6"),
             P("M-16 -8 C-20 2 -21 7 -20 11 Q0 20 20 11 C21 7 20 2 16 -8 Z", "navy", w=5), L("M0 -6 V14", "#0c1038", 4),
             C(0, -19, 15.5, "red", w=5), C(-6, -20, 5, "#fff"), C(6, -20, 5, "#fff"), C(-5, -19, 2.6, "#1d0a10"), C(7, -19, 2.6, "#1d0a10"),
             L("M-7 -32 Q-10 -42 -18 -44 M7 -32 Q10 -42 18 -44", "#0c1038", 4.5), Shine("M-12 -2 Q-13 2 -13 6", 4))


FLY = '<radialGradient id="fly"><stop offset="0" stop-color="#fffbd0" stop-opacity="0.95"/><stop offset="0.45" stop-color="#e6ff7a" stop-opacity="0.5"/><stop offset="1" stop-color="#c8ff5a" stop-opacity="0"/></radialGradient>'


def reeds(y, *places):
    return "".join(L(f"M{x} {y} q{lean} -60 {lean * 2} -{height}", "#15591a", 9) + L(f"M{x} {y} q{lean} -60 {lean * 2} -{height}", "#3fb236", 5) for x, lean, height in places)


def clock(x, y, size):
    marks = "".join(L(f"M{38 * cos(a):.1f} {38 * sin(a):.1f} L{44 * cos(a):.1f} {44 * sin(a):.1f}", "#8a4a08", 5) for a in [pi / 6 * i for i in range(12)])
    return G(f"translate({x} {y}) scale({size / 120:g})", C(0, 0, 58, "yellow", w=6), C(0, 0, 47, "cream", w=4), marks, L("M0 0 V-30 M0 0 L20 12", "#e03a34", 8), C(0, 0, 6, "red", w=3), Shine("M-44 -24 A50 50 0 0 1 -24 -44", 6))


def compass(x, y, size):
    marks = "".join(C(35 * cos(pi / 2 * i), 35 * sin(pi / 2 * i), 4.5, "#fff") for i in range(4))
    needle = P("M0 -40 L13 0 H-13 Z", "red", w=4) + P("M0 40 L13 0 H-13 Z", "white", w=4) + C(0, 0, 6, "gold", w=3)
    return G(f"translate({x} {y}) scale({size / 120:g})", C(0, 0, 57, "gold", w=6), C(0, 0, 45, "blue", w=4), marks, G("rotate(34)", needle), Shine("M-43 -24 A50 50 0 0 1 -24 -43", 6))


# The characters and objects in the picture of each skin, which is 690 x 320. A ribbon hides everything below 262.
CASTS = {
    "stars": lambda: "".join(big_star(x, y, s, t) for x, y, s, t in ((96, 96, 74, -14), (586, 84, 84, 12), (240, 52, 44, 8), (478, 48, 48, -10))) + waves(216, 690, "#2c2276", "#b98af0") + big_star(400, 128, 150, 8) + put("cast/dog_wow.svg", 262, 172, 190) + sparks((330, 44, 1.4), (520, 150, 1.3), (150, 160, 1.2), (636, 160, 1)),
    "journey": lambda: put("lisbon/sailboat.svg", 120, 150, 190) + waves(214, 690, "#1a8fb0", "#9af4f4") + put("map/figure.svg", 300, 156, 190) + put("shop/pack_trunk.svg", 450, 192, 170) + put("cast/dog_happy.svg", 584, 186, 150) + sparks((390, 60, 1.5), (226, 56, 1), (520, 66, 1.2)),
    "fireflies": lambda: waves(218, 690, "#221b66", "#7ad0a8") + reeds(262, (60, -8, 120), (92, 6, 150), (122, 12, 104), (590, -10, 140), (624, 4, 164), (654, 12, 110)) + put("cast/dog_happy.svg", 345, 178, 180) + "".join(firefly(*f) for f in ((176, 110, 104, -14), (510, 92, 120, 16), (420, 50, 58, 8), (262, 46, 64, -8), (610, 60, 50, 12), (84, 54, 52, -12))),
    # this picture has no ribbon
    "happyHours": lambda: put("lisbon/sailboat.svg", 78, 178, 110) + waves(226, 690, "#4a3390", "#f0a0b8") + clock(345, 160, 236) + put("goods/hint.svg", 158, 178, 172, -8) + put("goods/shuffle.svg", 532, 178, 172, 8) + sparks((236, 60, 1.5), (458, 54, 1.6), (628, 80, 1.2)),
}
GOALS = {   # the picture after the player has reached the goal
    "stars": lambda: big_star(345, 110, 190) + big_star(196, 130, 110, -14) + big_star(494, 130, 110, 14) + waves(226, 690, "#2c2276", "#b98af0") + put("cast/dog_joy.svg", 345, 196, 150) + sparks((120, 60, 1.8), (570, 60, 1.8), (345, 20, 1.2)),
    "journey": lambda: put("lisbon/sailboat.svg", 130, 146, 200) + put("lisbon/sailboat.svg", 580, 150, 170) + waves(218, 690, "#1a8fb0", "#9af4f4") + put("cast/dog_joy.svg", 345, 162, 210) + sparks((240, 60, 1.8), (450, 60, 1.8), (345, 30, 1.2)),
}
ICONS = {
    "stars": lambda: big_star(50, 50, 98),
    "journey": lambda: compass(50, 50, 98),
    "fireflies": lambda: firefly(50, 52, 98),
    "happyHours": lambda: clock(50, 50, 96),
}
SKINS = {"stars": ("night", "violet"), "journey": ("morning", "teal"), "fireflies": ("night", "teal"), "happyHours": ("evening", "gold")}

# Pictures that explain a micro event: what the player must do, an arrow, and the reward.
ARROW = "M0 -12 H26 V-26 L54 0 L26 26 V12 H0 Z"


def arrow(x, y):
    return G(f"translate({x} {y})", P(ARROW, "gold", w=5))


PAGES = {
    "StarCollector": ("night", "violet", lambda: put("map/level.svg", 130, 130, 130) + arrow(222, 130) + big_star(370, 130, 140) + arrow(462, 130) + put("ui/gift.svg", 590, 128, 120)),
    "UrbanQuest": ("morning", "teal", lambda: put("map/level.svg", 130, 130, 130) + arrow(222, 130) + put("goods/gold_pile_3.svg", 370, 134, 160) + arrow(470, 130) + put("ui/gift.svg", 596, 128, 120)),
    "MagneticMemories": ("noon", "blue", lambda: put("map/level.svg", 130, 130, 130) + arrow(222, 130) + put("souvenirs/lisbon/azulejo.svg", 370, 130, 140) + arrow(462, 130) + put("ui/gift.svg", 590, 128, 120)),
    "fireflies": ("night", "teal", lambda: put("tiles/face_tile.svg", 130, 130, 170) + firefly(126, 126, 96) + arrow(222, 130) + "".join(firefly(*f) for f in ((340, 100, 76, -10), (402, 146, 84, 12))) + arrow(462, 130) + put("ui/gift.svg", 590, 128, 120)),
}


def picture(path, hour, colours, content, height=320):
    defs, back = scene(hour, 690, height, 214 if height > 300 else 190)
    defs, content = framed(defs + FLY, back + content, 690, height, PANELS[colours])
    save(path, 690, height, content, defs=defs)


def main():
    for name, (hour, colours) in SKINS.items():
        home = f"MicroEvents/{name}"
        picture(f"{home}/EventPopup.svg", hour, colours, CASTS[name]())
        if name in GOALS:
            picture(f"{home}/GoalComplete.svg", hour, colours, GOALS[name]())
        save(f"{home}/IconFront.svg", 100, 100, ICONS[name](), defs=FLY)
    save("MicroEvents/fireflies/ProgressBarWatermark.svg", 100, 100, firefly(50, 52, 92), defs=FLY)
    # the game shows this picture at a third of its size
    save("MicroEvents/fireflies/TileWatermark.svg", 170, 170, firefly(85, 84, 168, glow=False), 1)
    for path in ("MicroEvents/fireflies/LoseWatermark", "level/lost_mark"):   # the second one flies to the button on the map
        save(f"{path}.svg", 88, 88, C(44, 44, 37, "navy", w=6) + firefly(44, 46, 66), defs=FLY)
    for name, (hour, colours, draw) in PAGES.items():
        picture(f"MicroEventsInfo/{name}/EventInfo.svg", hour, colours, draw(), 270)


if __name__ == "__main__":
    main()
