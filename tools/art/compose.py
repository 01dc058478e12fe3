"""Helps to build pictures from other pictures."""
import re
from itertools import count
from pathlib import Path

ART = Path(__file__).parents[2] / "assets/art"

numbers = count(1)


def get_size(path):
    return [float(n) for n in re.search(r'width="([\d.]+)" height="([\d.]+)"', (ART / path).read_text()).groups()]


def embed(path, x, y, scale=1.0, opacity=1, turn=0):
    """Returns the content of an SVG, to be used in another one. Its ids are changed, so that several pictures can be embedded.
    `turn` rotates the picture around its centre."""
    prefix = f"p{next(numbers)}"
    content = re.sub(r"^.*?<svg[^>]*>|</svg>\s*$", "", (ART / path).read_text(), flags=re.S)
    content = re.sub(r'(id="|url\(#|href="#)', rf"\g<1>{prefix}", content)
    width, height = get_size(path)
    rotation = f" rotate({turn:g} {width / 2:g} {height / 2:g})" if turn else ""
    return f'  <g transform="translate({x:g} {y:g}) scale({scale:g}){rotation}" opacity="{opacity}">{content}  </g>\n'


def write(path, width, height, *parts):
    (ART / path).write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}">\n'
        f'{"".join(parts)}</svg>\n')


def tile(face, x, y, opacity=1, turn=0, scale=1.0):
    face = embed(f"tiles/face_{face:02}.svg", 9, 9)
    return (f'  <g transform="translate({x:g} {y:g}) scale({scale:g}) rotate({turn:g} 68 88)" opacity="{opacity}">'
            f'{embed("tiles/face_tile.svg", 0, 0)}{face}</g>\n')
