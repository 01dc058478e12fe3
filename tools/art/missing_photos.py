#!/usr/bin/env python3
"""Draws placeholders for people who have no photo."""
from cast import save
from compose import embed
from shapes import C, G, P


def person(colour):
    return P("M30 160 C30 104 56 96 80 96 C104 96 130 104 130 160 Z", colour, w=5) + C(80, 62, 32, colour, w=5)


def main():
    save("avatars/photo.svg", 160, 160, '  <g clip-path="url(#disc)">\n  <rect width="160" height="160" fill="#b9d4e0"/>\n' + person("white") + "  </g>\n", defs='<clipPath id="disc"><circle cx="80" cy="80" r="77"/></clipPath>')
    save("avatars/mask.svg", 160, 160, '  <circle cx="80" cy="80" r="77" fill="#fff"/>\n')
    save("avatars/unclaimed.svg", 160, 160, '  <circle cx="80" cy="80" r="77" fill="#ffd98a"/>\n' + G("translate(22 22) scale(1.12)", embed("menu/inbox.svg", 0, 0)))


if __name__ == "__main__":
    main()
