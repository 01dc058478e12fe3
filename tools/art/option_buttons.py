#!/usr/bin/env python3
"""Draws the round option buttons. Switches have two pictures, art/ui/option_NAME_on.svg and option_NAME_off.svg. Other buttons
only have option_NAME.svg."""
from pathlib import Path

SYMBOLS = {
    "music": '<path d="M43 74 V38 L75 31 V67" fill="none" {line}/><circle cx="35" cy="75" r="8" {dot}/><circle cx="67" cy="68" r="8" {dot}/>',
    "sound": '<path d="M28 47 H39 L53 35 V75 L39 63 H28 Z" {dot}/><path d="M65 44 A16 16 0 0 1 65 66 M74 35 A29 29 0 0 1 74 75" fill="none" {line}/>',
    "view": '<path d="M25 55 Q55 23 85 55 Q55 87 25 55 Z" fill="none" {line}/><circle cx="55" cy="55" r="9" {dot}/>',
    "zoom": '<circle cx="49" cy="49" r="19" fill="none" {line}/><path d="M63 63 L77 77 M49 41 V57 M41 49 H57" fill="none" {line}/>',
}
BUTTONS = {
    "info": '<path d="M31 40 H79 M31 55 H79 M31 70 H79" fill="none" {line}/>',
    "help": '<path d="M42 43 C42 26 69 26 68 43 C67 54 55 52 55 63" fill="none" {line}/><circle cx="55" cy="78" r="5.5" {dot}/>',
}
LOOKS = {
    "on": dict(rim="#123f7c", lip="#1c62ae", top="#6fd3ff", bottom="#2a8de0", symbol="#ffffff", shade="#17559c", extra=""),
    "off": dict(rim="#6b5a4a", lip="#8b7965", top="#d9ccb8", bottom="#b8a78f", symbol="#f4ead8", shade="#8b7965",
                extra='<path d="M29 81 L81 29" stroke="#8b7965" stroke-width="16" stroke-linecap="round"/>'
                      '<path d="M29 81 L81 29" stroke="#e8574a" stroke-width="8" stroke-linecap="round"/>'),
}

PICTURE = """<svg xmlns="http://www.w3.org/2000/svg" width="110" height="116" viewBox="0 0 110 116">
  <defs>
    <linearGradient id="face" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="{top}"/>
      <stop offset="1" stop-color="{bottom}"/>
    </linearGradient>
  </defs>
  <circle cx="55" cy="58" r="54" fill="{rim}"/>
  <circle cx="55" cy="59" r="49" fill="{lip}"/>
  <circle cx="55" cy="55" r="49" fill="url(#face)"/>
  <ellipse cx="55" cy="27" rx="30" ry="14" fill="#fff" opacity="0.32"/>
  <g transform="translate(0 3)">{under}</g>
  {over}{extra}
</svg>
"""


def draw(symbol, colour):
    line = f'stroke="{colour}" stroke-width="8" stroke-linecap="round" stroke-linejoin="round"'
    return symbol.format(line=line, dot=f'fill="{colour}"')


def main():
    folder = Path(__file__).parents[2] / "assets/art/ui"
    for name, symbol in SYMBOLS.items():
        for state in ("on", "off"):
            look = LOOKS[state]
            under, over = draw(symbol, look["shade"]), draw(symbol, look["symbol"])
            (folder / f"option_{name}_{state}.svg").write_text(PICTURE.format(under=under, over=over, **look))
    for name, symbol in BUTTONS.items():
        look = LOOKS["on"]
        under, over = draw(symbol, look["shade"]), draw(symbol, look["symbol"])
        (folder / f"option_{name}.svg").write_text(PICTURE.format(under=under, over=over, **look))


if __name__ == "__main__":
    main()
