#!/usr/bin/env python3
"""Draws the map of Venice, from the lagoon over the canals to the basilica."""
import pieces
import venice_landmarks
from city import City, write
from venice_landmarks import gondola, poles

LOOK = {
    "houses": [(66, 3), (78, 3), (62, 3), (74, 4), (92, 3), (80, 2), (70, 2)],
    "walls": ["#ee9a7a", "#f5c27a", "#f0a890", "#e87f68", "#ffe3b8", "#f7b56a", "#f2b8a8"],
    "roofs": ["#d9643f", "#c9583c", "#e2774c"],
    "style": "gothic",
    "trees": ["round", "cypress", "bush", "bush", "bush"],
    "leaves": ["#5fa65a", "#78b05a", "#4f9866"],
    "road": "#f6e4cc",
    "rail": "#fff0d8",
    "dusk": "#3a3a84",
}
STONE, GARDEN, WALL = "#f0cda2", "#a8cf78", "#f5dcc0"
CANAL = ["#2f9aa0", "#4cc4ba", "#35a3a8"]
FLOWERS = ["#ff6f7d", "#ff9fd0", "#ffffff", "#c98aff"]


def furnish(city):
    city.add_water(-350, 460, ["#ffd0a0", ("#f2b0a0", 1, 0.1), ("#8fc4c0", 1, 0.3), ("#2fa3a8", 1, 0.6), "#167888"])
    city.add_terrace(372, STONE, WALL, 8, 0, 40, dusk=0.04)
    for i, y in enumerate(range(372, 6000, 470)):
        city.add_marks(y + 20, y + 460, STONE, 40)
        if i in (3, 7, 10):
            city.add_terrace(y, GARDEN, WALL, 12, i, 26)
            city.add_terrace(y + 470, STONE, WALL, 12, i + 1, 26, dusk=0.04)
    for block in range(6):
        for offset in ((545, 770) if block % 2 == 0 else (545,)):
            city.add_canal(40 + 940 * block + offset, 92, CANAL, WALL, 9, block * 1.3 + offset)
    city.pave_from_water()
    city.add_bridges()
    city.add_sky(6110, ["#4a5aa8", "#9a7ab8", "#ffab90", "#ffe0a0"], far=("#a89ac8", "#d9a8a8"))

    chance, p = city.chance, city.picture
    for y, width in city.canals:   # boats, where no bridge crosses the canal
        for x in (-400, -225, -50, 125, 300, 460):
            x += chance.uniform(-22, 22)
            if not any(abs(x - a) < 125 and abs(y - b) < 100 for a, b in city.road[::5]):
                if chance.random() < 0.5:
                    city.put(x, y + 20, poles(p), 0.8, (30, 10, 80))
                elif not any(abs(x - a) < 190 and abs(y - b) < 100 for a, b in city.road[::5]) and abs(x) < 340 and y not in [b + 22 for _, b, *_ in city.lively]:
                    city.enliven(x, y - 22, "gondola", gondola, 0.86, "MapCruise")
                else:
                    city.put(x, y - 22, gondola(p), 0.86, (80, 20, 60), chance.random() < 0.5)
        city.blocked.append((-500, y - width / 2 - 4, 500, y + width / 2 - 8))
    city.light_lamps()
    for low in range(400, 5700, 1400):
        city.scatter(low, low + 430, 1, lambda: pieces.fountain(p), 46, 60, (1.0, 1.1), (-300, 300))
        city.scatter(low, low + 600, 5, lambda: pieces.parasol(p, chance.choice(["#e0404a", "#2a8de0", "#2fa37a"])), 26, 46, (1.1, 1.3), (-330, 330))
        city.scatter(low, low + 600, 2, lambda: pieces.stall(p, chance.choice(["#e0404a", "#7a5ad0"]), ("#ffd04a", "#7a5ad0", "#e0404a")), 34, 46, (1.1, 1.25), (-330, 330))
    city.build_houses(400, 6000)
    city.scatter(420, 5970, 60, lambda: pieces.flowers(chance, FLOWERS), 26, 14)
    city.plant(400, 6060, 1100)
    for x, y, size, flip in ((-250, -130, 1.35, False), (110, -215, 1.5, True), (-330, 150, 1.1, True)):
        city.enliven(x, y, "gondola", gondola, size, "MapBoat", flip)
    for x, y in ((-60, 40), (250, -60), (-110, 250), (330, 280)):
        city.put(x, y, poles(p), 1.15, (40, 10, 100))
    city.float_lanterns((-180, -40), (60, -110), (330, -190), (-420, 30), (-40, 170), (-330, 310), (420, 120), (-160, -290))
    city.release_lanterns(6170)


def build():
    city = City("Venice", 6800, LOOK, seed=21)
    city.lay_winding_road(side=-1)
    city.add_landmarks((130, 70), (-130, 1010), (130, 1960), (-130, 2890), (130, 3840))
    city.add_landmarks((0, 5972), width=420, height=400)
    furnish(city)
    write(city, furnish)


if __name__ == "__main__":
    venice_landmarks.draw()
    build()
