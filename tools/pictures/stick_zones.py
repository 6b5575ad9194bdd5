#!/usr/bin/python3
"""Paints the zones of the touch stick into content/touch: red where it ducks, green where it runs."""
import math
import os
import struct
import zlib

SIZE = 64
OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/touch")


def save(name, paint):
    rows = b""
    for row in range(SIZE):  # the picture's first row is the upper one
        rows += b"\0"
        for column in range(SIZE):
            x, y = (2 * column + 1) / SIZE - 1, 1 - (2 * row + 1) / SIZE
            rows += bytes(paint(x, y))
    chunk = lambda kind, data: (
        struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    )
    with open(os.path.join(OUT, name), "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n")
        file.write(chunk(b"IHDR", struct.pack(">IIBBBBB", SIZE, SIZE, 8, 6, 0, 0, 0)))
        file.write(chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def zone(channel, lies_in):
    color = [0, 0, 0, 255]
    color[channel] = 255
    return lambda x, y: color if math.hypot(x, y) <= 1.05 and lies_in(x, y) else [0, 0, 0, 0]


# Steeper than 35 degrees is up or down; between the zones a stick may do both, so that one can duck while running.
save("zone_upright.png", zone(0, lambda x, y: abs(y) > abs(x) * math.tan(math.radians(35))))
save("zone_sideways.png", zone(1, lambda x, y: abs(x) > abs(y) * math.tan(math.radians(25))))
