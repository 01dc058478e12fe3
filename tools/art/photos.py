#!/usr/bin/env python3
"""Draws photos for invented people, as a login service would send them: assets/backend/photos/NAME.png, 160 x 160."""
import subprocess

from avatars import BEARD, CURLS, FRINGE, HAIR_SIDES, cap, dress, person
from cast import ART, FUR, colours_used, define
from shapes import C, E, G, L, P, R

PHOTOS = ART.parent / "backend/photos"


SKY = R(0, 0, 160, 160, 0, "#a9e2f7") + R(0, 100, 160, 60, 0, "#3cb0cc") + C(128, 34, 17, "#fff2b0")
ROOM = R(0, 0, 160, 160, 0, "#f2cfa2") + R(18, 14, 44, 52, 3, "sky", w=4) + L("M40 14 V66 M18 40 H62", "#1c5a86", 3)
GARDEN = R(0, 0, 160, 160, 0, "#cdeec0") + "".join(C(x, y, r, "#6cc05a") for x, y, r in ((12, 52, 30), (148, 44, 34), (80, 6, 26), (150, 110, 26), (6, 118, 24)))
EVENING = R(0, 0, 160, 160, 0, "#5b4a9c") + R(0, 92, 160, 68, 0, "#34347c") + "".join(C(x, y, 6, "#ffd36b") for x, y in ((16, 30), (44, 18), (122, 22), (146, 40)))
WALL = R(0, 0, 160, 160, 0, "#f09a7c") + L("M0 34 H160 M0 74 H160 M0 114 H160", "#d97a5e", 3)

GLASSES = "".join(C(x, 101, 18, "none", "#232f6b", 5) for x in (98, 142)) + L("M116 99 Q120 96 124 99", "#232f6b", 5)
BOB = "M58 100 C48 36 92 24 120 24 C148 24 192 36 182 100 L184 146 H56 Z"

PEOPLE = {
    "lena": (SKY, person("skin", P(BOB, "yellow", w=5), P(FRINGE, "yellow", w=5), dress("blue"), "joy", "open")),
    "marco": (ROOM, person("tan", "", P(FRINGE, "chestnut", w=5) + GLASSES, dress("green"), "open", "smile")),
    "aisha": (GARDEN, person("umber", CURLS, P(FRINGE, "hair", w=5) + C(68, 128, 6, "gold", w=3.5) + C(172, 128, 6, "gold", w=3.5), dress("yellow"), "open", "grin")),
    "tom": (EVENING, person("skin", "", P(FRINGE, "red", w=5) + cap("teal"), dress("orange"), "wink", "smile")),
    "yuki": (WALL, person("skin", P(HAIR_SIDES, "hair", w=5), P(FRINGE, "hair", w=5), dress("white", L("M66 198 H174 M60 220 H180", "#2a76d8", 9)), "small", "smile")),
    "sofia": (EVENING, person("tan", P(BOB, "chestnut", w=5) + C(120, 20, 20, "chestnut", w=5), P(FRINGE, "chestnut", w=5), dress("pink"), "open", "open")),
    "bruno": (SKY, person("skin", "", P(BEARD, "wood", w=5) + L("M106 132 Q120 142 134 132", "#8a2b22", 4.5) + cap("navy"), dress("red"), "open", "smile")),
    "nora": (GARDEN, person("umber", P(HAIR_SIDES, "hair", w=5), P(FRINGE, "hair", w=5) + GLASSES, dress("violet"), "joy", "grin")),
}


def main():
    PHOTOS.mkdir(parents=True, exist_ok=True)
    for name, (place, who) in PEOPLE.items():
        content = place + who
        svg = f'<svg xmlns="http://www.w3.org/2000/svg" width="160" height="160" viewBox="0 0 160 160"><defs>{FUR}{define(colours_used(content))}</defs>{content}</svg>'
        subprocess.run(["rsvg-convert", "-o", PHOTOS / f"{name}.png"], input=svg.encode(), check=True)


if __name__ == "__main__":
    main()
