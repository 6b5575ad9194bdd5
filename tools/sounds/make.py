#!/usr/bin/python3
"""Makes the sounds in content/sounds from their recipes: tools/sounds/make.py [name...], all without a name.

Needs python3-numpy and vorbis-tools. Prints what the ear would say: peak, loudness, length, where the sound lies.
"""
import os
import sys
import zlib

import numpy as np

import effects
import music
import weapons
from synth import RATE, average, finish, loudness, save, trim

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/sounds")


def report(name, sound):
    mono = sound if sound.ndim == 1 else sound.mean(axis=1)
    power = np.abs(np.fft.rfft(mono)) ** 2
    f = np.fft.rfftfreq(len(mono), 1 / RATE)
    part = lambda low, high: 100 * power[(f >= low) & (f < high)].sum() / power.sum()
    print(
        f"{name:14} {len(mono) / RATE:6.2f} s  peak {20 * np.log10(np.abs(sound).max()):6.1f} dB"
        f"  loudness {loudness(sound):6.1f} dB  below 200 Hz {part(0, 200):3.0f} %"
        f"  to 2 kHz {part(200, 2000):3.0f} %  to 6 kHz {part(2000, 6000):3.0f} %  above {part(6000, 22050):3.0f} %"
    )


def main(wanted):
    os.makedirs(OUT, exist_ok=True)
    for name, (recipe, count, level) in {**effects.SOUNDS, **weapons.SOUNDS}.items():
        if wanted and name not in wanted:
            continue
        for i in range(count):
            file = name if count == 1 else f"{name}{i + 1}"
            rng = np.random.default_rng(zlib.crc32(file.encode()))
            sound = recipe(rng, i)
            if name not in effects.LOOPS | weapons.LOOPS:
                sound = trim(sound)
            sound = finish(sound, level)
            report(file, sound)
            save(os.path.join(OUT, file + ".ogg"), sound)
    for name, track in music.TRACKS.items():
        if not wanted or name in wanted:
            sound = finish(track(), music.LEVEL, average)
            report(name, sound)
            save(os.path.join(OUT, name + ".ogg"), sound, 4)


main(set(sys.argv[1:]))
