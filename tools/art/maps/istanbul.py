#!/usr/bin/env python3
"""Draws the map of Istanbul, from the strait over the Golden Horn to the mosque on the hill."""
import istanbul_landmarks
import pieces
from city import City, write

LOOK = {
    "houses": [(70, 2), (82, 2), (66, 3), (76, 3), (92, 2), (80, 2)],
    "walls": ["#f0a868", "#d97a5a", "#7fb8b0", "#ffe0b0", "#c98a9a", "#e8c070", "#b86a5a"],
    "roofs": ["#a8463c", "#94405a", "#b8583f"],
    "style": "wooden",
    "trees": ["cypress", "cypress", "round", "bush", "bush", "pine"],
    "leaves": ["#6f9a50", "#5a8a5a", "#86a84c"],
    "road": "#f8e0c4",
    "rail": "#f6dcc4",
    "dusk": "#4a2480",
}
ROSE, GARDEN, WALL = "#eab0a0", "#a8b860", "#f4d2bc"
HORN = ["#5a5ab0", "#6f86d0", "#4a62b0"]
TULIPS = ["#ff4f5e", "#ffc52e", "#ff8a3c", "#c24ad0", "#ffffff"]


def furnish(city):
    city.add_water(-350, 460, ["#ffb08c", ("#e08aa8", 1, 0.1), ("#9a78c8", 1, 0.3), ("#4a62b8", 1, 0.6), "#25408a"])
    for i, y in enumerate(range(372, 6000, 470)):
        colour = GARDEN if i % 3 == 2 else ROSE
        city.add_terrace(y, colour, WALL, 10 if i == 0 else 17, i * 2.3, 40 if i == 0 else 32, dusk=0.12)
        city.add_marks(y + 20, y + 460, colour, 60)
    for block in (1, 3, 4):
        city.add_canal(40 + 940 * block + 545, 98, HORN, WALL, 9, block * 1.9)
    city.pave_from_water()
    city.add_bridges()
    city.add_sky(6110, ["#35207a", "#8a3f9c", "#e8688a", "#ffb070"], far=("#7a4a98", "#a85a8a"))

    chance, p = city.chance, city.picture
    for y, width in city.canals:
        for x in (-380, -150, 60, 270, 450):
            x += chance.uniform(-30, 30)
            if chance.random() < 0.7 and not any(abs(x - a) < 135 and abs(y - b) < 100 for a, b in city.road[::5]):
                city.put(x, y - 20, pieces.ferry(p) if chance.random() < 0.5 else pieces.rowboat(p, chance.choice(["#ffb52e", "#e8483f"])), 0.74, (80, 20, 80), chance.random() < 0.5)
        city.blocked.append((-500, y - width / 2 - 4, 500, y + width / 2 - 8))
    city.light_lamps()
    city.scatter(420, 5900, 26, lambda: pieces.domed(p, chance.choice(["#f6dcc0", "#f0c0a0", "#ffe8cc"]), chance.choice(["#8fa6c8", "#6f9ad0", "#5fa8a0"]), chance.random() < 0.6), 46, 120, (0.9, 1.1), (-430, 430))
    for low in range(400, 5700, 1400):
        city.scatter(low, low + 430, 1, lambda: pieces.fountain(p), 46, 60, (1.0, 1.1), (-300, 300))
        city.scatter(low, low + 600, 4, lambda: pieces.parasol(p, chance.choice(["#d9304a", "#7a45c0", "#f5a020"])), 26, 46, (1.1, 1.3), (-330, 330))
        city.scatter(low, low + 600, 3, lambda: pieces.stall(p, chance.choice(["#d9304a", "#2a7fb0", "#7a45c0"]), ("#ffb02e", "#ff5a3c", "#8fc83f")), 34, 46, (1.1, 1.25), (-330, 330))
    city.build_houses(400, 6000)
    city.scatter(420, 5970, 80, lambda: pieces.flowers(chance, TULIPS), 26, 14)
    city.plant(400, 6060, 1300)
    for x, y, size, flip in ((-250, -150, 1.3, False), (100, -225, 1.1, True)):
        city.enliven(x, y, "ferry", pieces.ferry, size, "MapCruise" if flip else "MapBoat", flip)
    for x, y, size, flip in ((-330, 250, 0.8, False), (330, 90, 1.0, True)):
        city.enliven(x, y, "sailboat", lambda p: pieces.sailboat(p, "#b0305a", "#fff0e0", "#ffb090"), size, "MapBoat", flip)
    city.float_lanterns((-190, -50), (50, -100), (300, -150), (-420, 30), (60, 150), (-200, 320), (420, 260), (-120, -290), (70, 300))
    city.release_lanterns(6170)


def build():
    city = City("Istanbul", 6800, LOOK, seed=33)
    city.lay_winding_road()
    city.add_landmarks((-130, 70), (130, 1010), (-128, 1960), (130, 2890), (-128, 3840))
    city.add_landmarks((0, 5972), width=430, height=400)
    furnish(city)
    write(city, furnish)


if __name__ == "__main__":
    istanbul_landmarks.draw()
    build()
