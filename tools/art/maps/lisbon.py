#!/usr/bin/env python3
"""Draws the map of Lisbon, from the river through the old town to the castle."""
import lisbon_landmarks
import pieces
from city import City, wind, write

LOOK = {
    "houses": [(66, 2), (78, 2), (62, 3), (74, 3), (92, 2), (80, 3), (64, 4)],
    "walls": ["#ffe2ad", "#ffbfa4", "#ffd668", "#8fd0ee", "#fff3dc", "#ff9f86", "#cfe6a8", "#ffe2ad"],
    "roofs": ["#ef6a3c", "#e0583a", "#f2834a"],
    "style": "plain",
    "trees": ["round", "pine", "cypress", "fruit", "bush", "bush", "round", "fruit"],
    "leaves": ["#7fb23c", "#68a043", "#95ba42"],
    "road": "#f8e2bc",
    "dusk": "#5a3484",
}
GRASS, PLAZA, WALL = "#bcc552", "#f5c48a", "#f8dcac"
FLOWERS = ["#ff6f7d", "#ffd04a", "#ff9fd0", "#ffffff", "#b083f7"]




def furnish(city, top):
    """Adds the river, the quay, and the town up to the height `top`."""
    city.add_water(-350, 460, ["#ffc08a", ("#e79a94", 1, 0.1), ("#8f8fc0", 1, 0.28), ("#3f8fbd", 1, 0.55), "#1b5f95"])
    for i, y in enumerate(range(372, top, 470)):
        colour = PLAZA if i % 3 == 0 else GRASS
        city.add_terrace(y, colour, WALL, 10 if i == 0 else 16, i * 1.7, 40 if i == 0 else 32)
        if colour == PLAZA:
            city.add_waves(y, y + 470, PLAZA, 16, i * 1.7)
        else:
            city.add_marks(y + 20, y + 460, colour, 70)
    city.pave_from_water()
    city.add_sky(top + 90, ["#5a4a9c", "#b0699c", "#ff9f7a", "#ffd78a"])

    chance, p = city.chance, city.picture
    city.light_lamps()
    for low in range(400, top - 300, 1400):   # squares
        city.scatter(low, low + 430, 1, lambda: pieces.fountain(p), 46, 60, (1.1, 1.2), (-300, 300))
        city.scatter(low, low + 430, 5, lambda: pieces.parasol(p, chance.choice(["#e8483f", "#2a8de0", "#f5a020"])), 26, 46, (1.1, 1.3), (-330, 330))
        city.scatter(low, low + 430, 2, lambda: pieces.stall(p, chance.choice(["#e8483f", "#2fa36a", "#2a8de0"])), 34, 46, (1.1, 1.25), (-330, 330))
    city.build_houses(400, top - 20)
    city.scatter(420, top - 50, top // 100, lambda: pieces.flowers(chance, FLOWERS), 26, 14)
    city.plant(400, top + 40, top // 4)
    for x, y, size, flip in ((-330, -150, 1.15, False), (-30, -215, 1.25, False), (-270, 240, 0.7, True)):
        city.enliven(x, y, "sailboat", lambda p: pieces.sailboat(p, "#d8483f", "#fff4e0", "#ffab8a"), size, "MapBoat", flip)
    city.float_lanterns((-200, -60), (120, -120), (240, -230), (-420, 60), (60, 120), (-330, 320), (420, 260), (-160, -300))
    for x, y, colour in ((62, 250, "#2f9ac8"), (290, 300, "#ffb52e")):
        city.enliven(x, y, "rowboat_blue" if x < 100 else "rowboat_yellow", lambda p, colour=colour: pieces.rowboat(p, colour), 1.15)
    city.release_lanterns(top + 150)


def build():
    city = City("Lisbon", 6800, LOOK, seed=7)
    city.lay_winding_road()
    city.add_landmarks((-130, 70), (130, 1010), (-128, 1960), (130, 2890), (-128, 3840))
    city.add_landmarks((0, 5972), width=420, height=400)
    furnish(city, 6020)
    city.put(330, 40, pieces.lighthouse(city.picture), 1.25, (90, 30, 230))
    write(city, lambda land: furnish(land, 6020))


def build_short():
    """Draws a shorter map of the same town, with 20 levels."""
    city = City("Lisbon_Short", 2600, LOOK, seed=11)
    city.lay_road(wind(40, 2, 880)[:-3] + [(-36, 1738), (8, 1800), (0, 1870), (0, 1960), (0, 2140)], [(0, 1860)], 20)
    city.add_landmarks((-130, 70), (130, 950))
    furnish(city, 1990)
    city.put(330, 40, pieces.lighthouse(city.picture), 1.25, (90, 30, 230))
    write(city, lambda land: furnish(land, 1990), 2)


if __name__ == "__main__":
    lisbon_landmarks.draw()
    build()
    build_short()
