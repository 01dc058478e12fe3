#!/usr/bin/env python3
"""Draws the map of Nagasaki in spring, from the bay over green hills to the pagoda."""
import nagasaki_landmarks
import pieces
from city import City, write

LOOK = {
    "houses": [(78, 2), (90, 2), (70, 2), (96, 1), (84, 1), (74, 2)],
    "walls": ["#fff1d8", "#f3e2c8", "#e8cfae", "#f6d8c0", "#d9c0a8", "#fff6e6"],
    "roofs": ["#4f6388", "#5a6f96", "#46587c", "#6a5a80"],
    "style": "eastern",
    "trees": ["pine", "round", "bush", "bush"],
    "leaves": ["#5fa04a", "#76b04c", "#4c9058"],
    "road": "#efe0cc",
    "rail": "#ef5a40",
    "dusk": "#6a2a5c",
}
MEADOW, MOSS, WALL = "#a3cc62", "#8cc07a", "#d3c6c0"
FLOWERS = ["#ff8fb8", "#ffffff", "#8f7af0", "#ffd04a"]
BROOK = ["#3f9fc0", "#6fc4d8", "#4aa4c4"]


def furnish(city):
    city.add_water(-350, 460, ["#ffc49a", ("#f09a9a", 1, 0.1), ("#b07aa8", 1, 0.3), ("#4f78b0", 1, 0.6), "#2a4f88"])
    for i, y in enumerate(range(372, 6000, 313)):
        colour = MOSS if i % 2 else MEADOW
        city.add_terrace(y, colour, WALL, 10 if i == 0 else 22, i * 1.3, 40 if i == 0 else 30, dusk=0.14)
        city.add_marks(y + 20, y + 300, colour, 46)
    for block in (0, 2, 5):
        city.add_canal(40 + 940 * block + 545, 80, BROOK, WALL, 12, block * 1.9)
    city.pave_from_water()
    city.add_bridges()
    city.add_sky(6110, ["#6a2f6c", "#c9486a", "#ff8a5a", "#ffd07a"], far=("#a8507a", "#d0706a"))

    chance, p = city.chance, city.picture
    for y, width in city.canals:
        for x in (-380, -150, 60, 270, 450):
            x += chance.uniform(-30, 30)
            if not any(abs(x - a) < 115 and abs(y - b) < 100 for a, b in city.road[::5]):
                city.put(x, y - 8, pieces.paper_lantern(p) if chance.random() < 0.6 else pieces.rowboat(p, "#d9583a"), 0.8, (80, 20, 80))
        city.blocked.append((-500, y - width / 2 - 4, 500, y + width / 2 - 8))
    city.light_lamps()
    blossom = ["#ffa8c8", "#ff94bc", "#ffc0d8"]
    city.scatter(420, 5950, 34, lambda: pieces.lantern_string(p, chance.choice((96, 120))), 64, 62, (0.95, 1.05), (-400, 400))
    city.scatter(420, 6020, 70, lambda: pieces.cherry(p, chance.choice(blossom)), 34, 62, (1.0, 1.3))
    for low in range(400, 5700, 1400):
        city.scatter(low, low + 600, 3, lambda: pieces.stall(p, chance.choice(["#e2462f", "#3f6fb8"]), ("#ffb02e", "#ff8fb8", "#8fc83f")), 34, 46, (1.1, 1.25), (-330, 330))
        city.scatter(low, low + 600, 2, lambda: pieces.parasol(p, chance.choice(["#e2462f", "#b04a9a"])), 26, 46, (1.1, 1.3), (-330, 330))
    city.build_houses(400, 6000, share=0.8)
    city.scatter(420, 5970, 50, lambda: pieces.flowers(chance, FLOWERS), 26, 14)
    city.plant(400, 6060, 1200)
    for x, y, size, flip in ((-250, -150, 1.3, False), (90, -235, 1.15, True), (-340, 170, 0.85, True)):
        city.enliven(x, y, "junk", pieces.junk, size, "MapBoat", flip)
    city.float_lanterns((-100, -40), (70, -90), (290, -130), (-420, 30), (-40, 130), (-150, 300), (420, 120), (-120, -290), (300, -260), (-60, 230))
    city.release_lanterns(6170, 1.2)
    city.drop_petals()


def build():
    city = City("Nagasaki", 6800, LOOK, seed=45)
    city.lay_winding_road(side=-1)
    city.add_landmarks((130, 70), (-130, 1010), (130, 1960), (-130, 2890), (130, 3840))
    city.add_landmarks((0, 5972), width=430, height=400)
    furnish(city)
    write(city, furnish)


if __name__ == "__main__":
    nagasaki_landmarks.draw()
    build()
