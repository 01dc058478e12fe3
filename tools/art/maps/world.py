#!/usr/bin/env python3
"""Draws the signs of the world map into assets/art/world."""
from pen import Picture
from shared import lantern


def draw_coming_soon():
    picture = Picture(600, 520)
    add = picture.add
    wood = picture.down("#f6bd74", "#c8783a", "#a4572a")
    add(f'<ellipse cx="300" cy="440" rx="280" ry="56" fill="#0b1430" opacity="0.4" filter="{picture.blur(12)}"/>',
        # an island that is not there yet
        f'<g opacity="0.9"><path d="M70 430 C90 330 150 350 176 270 C196 220 232 236 246 190 H262 L272 150 L282 190 H300 C330 220 340 206 362 250 '
        f'C400 300 470 300 530 430 Z" fill="{picture.down("#a9a3d6", "#6f74b4", "#4a5f9c")}" stroke="#8f93cc" stroke-width="5" stroke-dasharray="16 12" stroke-linejoin="round"/></g>',
        '<g fill="#dfe6ff"><path d="M30 424 C14 400 44 376 70 388 C82 356 132 356 144 388 C176 376 198 404 180 426 Z" opacity="0.85"/>'
        '<path d="M396 432 C384 404 414 386 438 396 C452 362 508 366 516 398 C548 388 574 410 560 434 Z" opacity="0.85"/>'
        '<path d="M176 300 C166 280 186 264 204 272 C214 248 250 252 254 276 C276 270 290 290 280 304 Z" opacity="0.4"/>'
        '<path d="M330 250 C322 232 340 220 354 226 C362 208 392 212 394 230 C412 226 422 240 414 252 Z" opacity="0.35"/></g>',
        # posts and board
        f'<g stroke="#4a220a" stroke-width="6" stroke-linejoin="round"><path d="M124 256 H156 V480 H124 Z M444 256 H476 V480 H444 Z" fill="{picture.across("#d98f4e", "#8a4a24")}"/></g>',
        '<rect x="60" y="268" width="480" height="164" rx="34" fill="#4a220a"/>',
        f'<rect x="67" y="271" width="466" height="150" rx="29" fill="{wood}"/>',
        '<path d="M84 322 H516 M84 374 H516" stroke="#8a4a24" stroke-width="5" opacity="0.55"/>',
        '<rect x="92" y="292" width="416" height="108" rx="22" fill="#5e2c12"/>',
        f'<rect x="97" y="297" width="406" height="98" rx="18" fill="{picture.down("#fffaf0", "#ffe3b4")}"/>',
        '<path d="M92 281 H470" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity="0.55"/>',
        '<path d="M80 346 h0 M520 346 h0" stroke="#ffe27a" stroke-width="13" stroke-linecap="round"/>',
        lantern(picture, 62, 250, 1.25), lantern(picture, 538, 250, 1.25),
        '<g fill="#5fb048" stroke="#1f5a2a" stroke-width="5" stroke-linejoin="round"><path d="M104 484 C96 462 116 456 122 466 C128 448 152 450 154 466 C168 458 182 470 174 484 Z"/>'
        '<path d="M424 484 C416 462 436 456 442 466 C448 448 472 450 474 466 C488 458 502 470 494 484 Z"/></g>')
    picture.write("world/coming_soon")


if __name__ == "__main__":
    draw_coming_soon()
