#!/usr/bin/env python3
"""Draws the tile sets that players can collect. Each set has a folder art/tiles_NAME and a file tilesets/NAME.json.

The folder has the faces, the body of a tile, and the shadows, so that the whole board can be drawn with one texture.
"""
import importlib
import json
import sys

from cast import save
from compose import ART, embed, write
from measure import get_bounds
from shapes import G, colours_used, define

SETS = ["sea", "garden", "bakery", "winter"]


def place(content, width, height, largest=1.34):
    """Puts a face in the middle of the tile, and makes it as large as possible."""
    left, top, right, bottom = get_bounds(define(colours_used(content)), content)
    size = min(largest, width / (right - left), height / (bottom - top))
    return G(f"translate(54 70) scale({size:.3f}) translate({-(left + right) / 2:g} {-(top + bottom) / 2:g})", content)


def medallion(fill, dark):
    return f'  <ellipse cx="54" cy="70" rx="52" ry="67" fill="{fill}" stroke="{dark}" stroke-width="5"/>\n'


def card(fill, dark):
    return f'  <rect x="2" y="4" width="104" height="132" rx="14" fill="{fill}" stroke="{dark}" stroke-width="4"/>\n'


def draw_body(name, colours):
    """Draws the body of a tile with the colours of the set, from the light of its face to its outline."""
    body = (ART / "tiles/face_tile.svg").read_text()
    for old, new in zip(("#fffdf6", "#fff5de", "#fbe8c3", "#e8a04a", "#c9762d", "#5e2c0d"), colours):
        body = body.replace(old, new)
    for old in ("#a9571a",):
        body = body.replace(old, colours[4])
    (ART / f"tiles_{name}/face_tile.svg").write_text(body.replace("#e2c491", colours[2]).replace("#cfae78", colours[2]))


def draw(name):
    module = importlib.import_module(f"faces_{name}")
    folder = f"tiles_{name}"
    assert (len(module.FACES), len(module.FLOWERS), len(module.SEASONS)) == (34, 4, 4), name
    faces = [place(face, 104, 128) for face in module.FACES]
    faces += [medallion(*module.LOOK["flower"]) + place(face, 76, 104, 1.1) for face in module.FLOWERS]
    faces += [card(*module.LOOK["season"]) + place(face, 92, 116, 1.15) for face in module.SEASONS]
    for number, face in enumerate(faces, 1):
        save(f"{folder}/face_{number:02}.svg", 108, 140, face, 1.5)
    for shared in ("face_43", "face_44", "shadow_1", "shadow_2", "shadow_3"):
        (ART / folder / f"{shared}.svg").write_text((ART / f"tiles/{shared}.svg").read_text())
    draw_body(name, module.LOOK["body"])
    write(f"tile_sets/{name}.svg", 137, 176, embed(f"{folder}/face_tile.svg", 0, 0), embed(f"{folder}/face_{module.LOOK.get('icon', 1):02}.svg", 9, 9))
    description = {"extends": "basic2", "pictures": folder}
    (ART.parent / f"tilesets/{name}.json").write_text(json.dumps(description, indent=2) + "\n")


def main():
    (ART / "tile_sets").mkdir(exist_ok=True)
    write("tile_sets/basic2.svg", 137, 176, embed("tiles/face_tile.svg", 0, 0), embed("tiles/face_01.svg", 9, 9))
    for name in sys.argv[1:] or SETS:
        draw(name)


if __name__ == "__main__":
    main()
