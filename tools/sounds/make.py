#!/usr/bin/python3
"""Generates the sounds in content/sounds: tools/sounds/make.py [NAME...]. Without a name, generates all of them.

Needs the packages python3-numpy and vorbis-tools. Prints the length, the peak, the loudness and the frequency ranges of each
sound.
"""
import os
import sys
import zlib

import numpy as np

import effects
import music
import weapons
from synth import RATE, average_loudness, loudness, save, set_loudness, trim

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/sounds")


def print_properties(name, sound):
    mono = sound if sound.ndim == 1 else sound.mean(axis=1)
    power = np.abs(np.fft.rfft(mono)) ** 2
    f = np.fft.rfftfreq(len(mono), 1 / RATE)
    percentage = lambda low, high: 100 * power[(f >= low) & (f < high)].sum() / power.sum()
    print(
        f"{name:14} {len(mono) / RATE:6.2f} s  peak {20 * np.log10(np.abs(sound).max()):6.1f} dB"
        f"  loudness {loudness(sound):6.1f} dB  below 200 Hz {percentage(0, 200):3.0f} %"
        f"  to 2 kHz {percentage(200, 2000):3.0f} %  to 6 kHz {percentage(2000, 6000):3.0f} %"
        f"  above {percentage(6000, 22050):3.0f} %"
    )


def main(wanted_names):
    os.makedirs(OUT, exist_ok=True)
    for name, (recipe, count, level) in {**effects.SOUNDS, **weapons.SOUNDS}.items():
        if wanted_names and name not in wanted_names:
            continue
        for i in range(count):
            file = name if count == 1 else f"{name}{i + 1}"
            # Seed the random numbers with the file's name, so that a sound is always the same.
            rng = np.random.default_rng(zlib.crc32(file.encode()))
            sound = recipe(rng, i)
            if name not in effects.LOOPS | weapons.LOOPS:
                sound = trim(sound)
            sound = set_loudness(sound, level)
            print_properties(file, sound)
            save(os.path.join(OUT, file + ".ogg"), sound)
    for name, track in music.TRACKS.items():
        if not wanted_names or name in wanted_names:
            sound = set_loudness(track(), music.LEVEL, average_loudness)
            print_properties(name, sound)
            save(os.path.join(OUT, name + ".ogg"), sound, 4)


main(set(sys.argv[1:]))
