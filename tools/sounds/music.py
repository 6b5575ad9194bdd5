"""A small sequencer and the game's music. Most tracks have an end, and the game plays them one after another. The tracks of
single arenas loop: notes that are too long for the end continue at the beginning."""
import numpy as np

from effects import crack, horn, thump
from synth import RATE, band_pass, curve, fade, moving_noise, noise, saturate, times, tone, voice

STEPS = 16  # sixteenth notes in a bar; all positions and lengths of notes are measured in these steps


def frequency(name):
    """Returns the frequency of a note, for example 440 for "A4". Other examples: "Bb2", "F#3"."""
    half = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}[name[0]]
    half += name.count("#") - name.count("b")
    return 440 * 2 ** ((half - 9) / 12 + int(name[-1]) - 4)


class Track:
    """Collects the notes of a piece of music in stereo."""

    def __init__(self, tempo, bars, swing=0.0, seed=1, ending=0.0):
        """`tempo` is in beats per minute. `ending` is the time for the last notes to fade out, in seconds; 0 makes the track
        loop. `swing` delays some notes: see `add`."""
        self.step_seconds = 60 / tempo / 4
        self.bars, self.swing = bars, swing
        self.channels = np.zeros((int(round((bars * STEPS * self.step_seconds + ending) * RATE)), 2))
        self.ending = ending
        self.rng = np.random.default_rng(seed)

    def add(self, sound, at, level=1.0, pan=0.0):
        """Adds a sound at step `at`. `pan` is its position from -1 (left) to 1 (right). Every second eighth note is delayed by
        `swing` steps, and the sixteenth notes between the eighth notes by half as much."""
        at += self.swing if int(at) % 4 == 2 else self.swing / 2 if int(at) % 4 in (1, 3) else 0
        start = int(at * self.step_seconds * RATE)
        places = np.arange(start, start + len(sound)) % len(self.channels)
        np.add.at(self.channels, (places, 0), sound * level * min(1, 1 - pan))
        np.add.at(self.channels, (places, 1), sound * level * min(1, 1 + pan))

    def drums(self, bars, pattern, sounds, level=1.0, pan=0.0):
        """Adds drums to the given bars. `pattern` has one character for each step: "x" is a beat, "o" a quiet beat, and
        "." a pause. Each beat plays one of `sounds` at random."""
        for bar in bars:
            for i, mark in enumerate(pattern):
                if mark != ".":
                    hit = sounds[self.rng.integers(len(sounds))]
                    soft = 0.45 if mark == "o" else 1
                    self.add(hit, bar * STEPS + i, level * soft * self.rng.uniform(0.9, 1.05), pan)

    def play(self, bars, phrase, instrument, level=1.0, pan=0.0):
        """Adds a melody and repeats it in the given bars. `phrase` contains the start of each note in steps, its name, and its
        length in steps. It may be longer than a bar."""
        generated = {}  # sounds that were already generated, by note and length
        length = max(1, -(-int(max(at + n for at, _, n in phrase)) // STEPS))
        for bar in list(bars)[::length]:
            for at, note, n in phrase:
                if (note, n) not in generated:
                    generated[note, n] = instrument(frequency(note), n * self.step_seconds)
                self.add(generated[note, n], bar * STEPS + at, level, pan)

    def render(self):
        """Returns the finished track. Removes frequencies that are too low to be heard, in a way that keeps loops without a
        gap."""
        f = np.fft.rfftfreq(len(self.channels), 1 / RATE)[:, None]
        channels = np.fft.irfft(
            np.fft.rfft(self.channels, axis=0) / np.sqrt(1 + (38 / (f + 1e-9)) ** 8), len(self.channels), axis=0
        )
        if self.ending:
            last = int(self.ending / 2 * RATE)
            channels[-last:] *= np.linspace(1, 0, last)[:, None]
        return channels

    def end(self, notes, instrument, level, drums=()):
        """Adds a final chord after the last bar."""
        for i, note in enumerate(notes):
            self.add(instrument(frequency(note), self.ending), self.bars * STEPS, level, 0.3 * i - 0.3)
        for sound in drums:
            self.add(sound, self.bars * STEPS, 0.6)


# --- Instruments


def kick(rng):
    return saturate(
        thump(190, 47, 0.028, 0.32)
        + np.pad(crack(rng, 0.012, 1500, 6000), (0, int(0.32 * RATE) - int(0.012 * RATE))) * 0.5,
        1.6,
    )


def clap(rng):
    sound = np.zeros(int(0.26 * RATE))
    for at, level in ((0, 0.7), (0.011, 0.8), (0.021, 0.6), (0.03, 1.0)):  # several hands
        one = noise(rng, 0.2, 800, 3800) * fade(0.2, 0.0008, 0.03 if at < 0.03 else 0.2)
        start = int(at * RATE)
        sound[start : start + len(one)] += one * level
    return sound


def hat(rng, seconds=0.05):
    return noise(rng, seconds, 6500, 13000, 3) * fade(seconds, 0.0008, seconds)


def snap(rng):
    return noise(rng, 0.09, 1500, 3000, 4) * fade(0.09, 0.001, 0.07)


def tom(rng, high):
    return thump(260 * high, 105 * high, 0.04, 0.28)


def cowbell():
    wave = tone(np.full(int(0.18 * RATE), 562.0)) + 0.8 * tone(np.full(int(0.18 * RATE), 845.0))
    return saturate(wave * fade(0.18, 0.001, 0.2), 2.5) * fade(0.18, 0.001, 0.25)


def wobble(rate, low=260, high=1700):
    """Returns an instrument: a synthetic bass whose sound changes between dull and bright, `rate` times per second."""

    def bass(f, seconds):
        t = times(seconds)
        pitch = f * (1 + 0.06 * np.exp(-t / 0.02))
        mouth = low * (high / low) ** (0.5 - 0.5 * np.cos(2 * np.pi * rate * t + 0.9))
        phase = 2 * np.pi * np.cumsum(pitch) / RATE
        wave = np.zeros(len(t))
        for k in range(1, int(4500 / f)):
            x = k * f / mouth
            wave += np.sin(k * phase) / k**0.65 / np.sqrt((1 - x**2) ** 2 + (x / 2.2) ** 2)
        # Small speakers can't play deep tones, so most of the sound must consist of higher harmonics.
        wave = band_pass(saturate(wave, 1.8), 90, 6000, 1) + 0.22 * np.sin(phase)
        return wave * np.clip(t / 0.004, 0, 1) * np.clip((seconds - t) / 0.015, 0, 1)

    return bass


def double_bass(f, seconds):
    """A plucked double bass."""
    length = min(seconds * 1.1, 0.7)
    t = times(length)
    wave = sum(np.sin(2 * np.pi * k * f * t) * np.exp(-t * (3 + 2.5 * k)) / k**0.8 for k in range(1, 14))
    return saturate(wave * np.clip(t / 0.003, 0, 1), 1.3) * np.clip((length - t) / 0.03, 0, 1)


def marimba(f, seconds):
    t = times(0.45)
    return (
        np.sin(2 * np.pi * f * t) * np.exp(-t / 0.11) + 0.3 * np.sin(2 * np.pi * 3.93 * f * t) * np.exp(-t / 0.03)
    ) * np.clip(t / 0.001, 0, 1)


def tuba(f, seconds):
    return horn(f, seconds * 0.8, seconds) * 0.6


def accordion(f, seconds):
    """An accordion: two tones with slightly different frequencies."""
    t = times(seconds)
    reeds = sum(
        np.sin(2 * np.pi * k * f * off * t) / k**1.1 for off in (0.9965, 1.0035) for k in range(1, int(5000 / f))
    )
    return reeds / 2 * np.clip(t / 0.02, 0, 1) * np.clip((seconds - t) / 0.04, 0, 1)


def guitar(f, seconds):
    """An electric guitar with tremolo and an echo."""
    length = min(seconds * 1.3 + 0.15, 1.5)
    t = times(length)
    bend = np.cumsum(f * (1 - 0.03 * np.exp(-t / 0.02))) / RATE
    string = sum(
        np.sin(np.pi * k * 0.14) * np.sin(2 * np.pi * k * bend) * np.exp(-t * (1.6 + 0.8 * k)) / k**0.5
        for k in range(1, min(int(5000 / f), 26))
    )
    string *= (1 - 0.3 * np.sin(2 * np.pi * 7 * t) ** 2) * np.clip(t / 0.001, 0, 1) * np.clip((length - t) / 0.04, 0, 1)
    echo = np.zeros(int(0.12 * RATE) + len(string))
    echo[: len(string)] += string
    echo[-len(string) :] += 0.3 * string
    return saturate(echo, 1.2)


def singer(rng, vowels, size=1.35):
    """Returns an instrument: a nasal singing voice."""

    def sing(f, seconds):
        slide = (
            f
            * (1 - 0.16 * np.exp(-times(seconds) / 0.035))
            * (1 + 0.02 * np.sin(2 * np.pi * 5.8 * times(seconds)) * np.clip(times(seconds) / 0.25, 0, 1))
        )
        sound = voice(rng, seconds, slide, vowels, size, rough=0.08, breath=0.005)
        sound *= np.clip(times(seconds) / 0.012, 0, 1) * np.clip((seconds - times(seconds)) / 0.04, 0, 1)
        return saturate(sound, 1.2)

    return sing


def whistle(rng):
    def blow(f, seconds):
        t = times(seconds)
        pitch = f * (1 - 0.07 * np.exp(-t / 0.03)) * (1 + 0.012 * np.sin(2 * np.pi * 5.5 * t) * np.clip(t / 0.2, 0, 1))
        sound = tone(pitch) + 0.06 * tone(2 * pitch) + 0.18 * moving_noise(rng, seconds, pitch, 0.06)
        return sound * np.clip(t / 0.03, 0, 1) * np.clip((seconds - t) / 0.05, 0, 1)

    return blow


# --- Tracks


def fight():
    """Synthetic bass, claps and a choir."""
    track = Track(128, 24, seed=7, ending=1.4)
    rng = track.rng
    full = [b for b in range(24) if not 16 <= b < 20]
    track.drums(full, "x..o..x...x.o...", [kick(rng)], 0.6)
    track.drums(range(16, 20), "x.......x.......", [kick(rng)], 0.6)
    track.drums(range(24), "....x.......x...", [clap(rng) for _ in range(4)], 1.1, 0.05)
    track.drums([3, 7, 11, 15, 23], "..............xx", [clap(rng) for _ in range(2)], 0.7, -0.2)
    track.drums(full, "x.o.x.o.x.o.x.oo", [hat(rng) for _ in range(4)], 0.8, 0.25)
    track.drums(full, "..x...x...x...x.", [hat(rng, 0.13)], 0.6, -0.2)
    track.drums(range(8, 24), "x..x..x...x.x...", [cowbell()], 0.3, -0.35)
    for i, high in enumerate((1.5, 1.5, 1.25, 1.25, 1.0, 1.0, 0.8, 0.8)):
        track.add(tom(rng, high), 19 * STEPS + 8 + i, 0.42, 0.3 - 0.08 * i)

    beat = 128 / 60
    riff = [(0, "E1", 3), (3, "E2", 1), (6, "G1", 2), (8, "A1", 3), (11, "Bb1", 1), (12, "B1", 2), (14, "D2", 2)]
    turn = [(0, "E1", 4), (4, "E2", 2), (6, "D2", 2), (8, "B1", 2), (10, "Bb1", 2), (12, "A1", 2), (14, "G1", 2)]
    for first in (0, 4, 8, 12, 20):
        track.play([first, first + 2], riff, wobble(beat * 2), 0.55)
        track.play([first + 1], riff, wobble(beat * 3), 0.55)
        track.play([first + 3], turn, wobble(beat * 4, 250, 2200), 0.52)
    for bar, rate in ((16, 1), (17, 2), (18, 3), (19, 4)):  # no singing; the bass changes faster and faster
        track.play([bar], [(0, ("E1", "G1", "A1", "B1")[bar - 16], 15)], wobble(beat * rate, 150, 2600), 0.55)

    wah = singer(rng, [(0, "u"), (0.35, "a"), (1, "a")])
    yeah = singer(rng, [(0, "i"), (0.3, "e"), (1, "a")], 1.25)
    call = [
        (0, "E4", 2),
        (3, "E4", 1),
        (4, "G4", 2),
        (7, "A4", 1),
        (8, "Bb4", 3),
        (12, "A4", 2),
        (14, "G4", 2),
        (16, "E4", 6),
    ]
    reply = [(24, "B4", 2), (27, "D5", 1), (28, "E5", 4)]
    for first in (8, 10, 12, 14, 20, 22):
        track.play([first, first + 1], call, wah, 0.34, -0.25)
        track.play([first, first + 1], reply, yeah, 0.3, 0.3)
    pling = [(0, "E5", 1), (3, "G5", 1), (6, "A5", 1), (8, "B5", 1), (10, "A5", 1), (12, "G5", 1), (14, "D5", 1)]
    track.play(range(4, 8), pling, marimba, 0.22, 0.3)
    track.play(range(16, 20), pling, marimba, 0.26, 0.3)
    track.end(["E1"], wobble(beat), 0.55, [kick(rng), clap(rng)])
    track.end(["E4", "B4", "E5"], yeah, 0.3)
    return track.render()


def menu():
    """Quiet music, also for the level editor: snapping fingers, a plucked bass and whistling."""
    track = Track(112, 20, swing=0.62, seed=3, ending=1.4)
    rng = track.rng
    track.drums(range(20), "....x.......x...", [snap(rng) for _ in range(4)], 1.4, 0.2)
    track.drums(range(4, 20), "x.....o.x.......", [kick(rng)], 0.42)
    track.drums(range(4, 20), "x...x.x.x...x.x.", [hat(rng) for _ in range(4)], 0.8, -0.25)
    track.drums(range(12, 20), "....x.......x...", [clap(rng) for _ in range(3)], 0.45, -0.1)

    walk = [(0, "C2", 4), (4, "Eb2", 4), (8, "G2", 4), (12, "A2", 2), (14, "Bb2", 2),
            (16, "C3", 4), (20, "Bb2", 4), (24, "G2", 4), (28, "Gb2", 2), (30, "F2", 2)]  # fmt: skip
    away = [(0, "F2", 4), (4, "Ab2", 4), (8, "C3", 4), (12, "D3", 4),
            (16, "G2", 4), (20, "F2", 4), (24, "Eb2", 4), (28, "D2", 2), (30, "B1", 2)]  # fmt: skip
    for first in (0, 4, 8, 12, 16):
        track.play([first, first + 1], walk, double_bass, 0.62)
        track.play([first + 2, first + 3], away, double_bass, 0.62)

    for bar in range(4, 20):
        chord = ("C4", "Eb4", "G4") if bar % 4 < 2 else ("C4", "F4", "Ab4") if bar % 4 == 2 else ("B3", "F4", "G4")
        for i, note in enumerate(chord):
            track.play([bar], [(2, note, 1), (10, note, 1), (14, note, 1)], marimba, 0.25, -0.3 + 0.2 * i)

    tune = [(0, "G5", 3), (4, "Eb5", 2), (6, "C5", 2), (10, "D5", 2), (12, "Eb5", 4),
            (18, "Gb5", 2), (20, "F5", 2), (22, "Eb5", 2), (24, "C5", 6),
            (32, "Ab5", 3), (36, "F5", 2), (38, "D5", 2), (42, "Eb5", 2), (44, "F5", 4),
            (50, "G5", 2), (52, "G5", 1), (54, "G5", 2), (56, "B5", 2), (60, "G5", 3)]  # fmt: skip
    track.play(range(4, 8), tune, whistle(rng), 0.2, 0.15)
    track.play(range(16, 20), tune, whistle(rng), 0.17, 0.15)
    answer = [(0, "C4", 2), (2, "C4", 1), (4, "Eb4", 3), (8, "Gb4", 2), (10, "F4", 2), (12, "Eb4", 3),
              (18, "C4", 2), (20, "Bb3", 2), (24, "C4", 5)]  # fmt: skip
    track.play(range(8, 12), answer, singer(rng, [(0, "u"), (0.3, "a"), (1, "o")], 1.3), 0.32, -0.2)
    track.play(range(12, 16), [(0, "C3", 3), (6, "C3", 2), (8, "G2", 3), (14, "G2", 2)], tuba, 0.3, 0.2)
    track.play(range(12, 16), answer, singer(rng, [(0, "i"), (0.3, "e"), (1, "a")], 1.45), 0.28, 0.25)
    track.end(["C2"], double_bass, 0.62, [snap(rng)])
    track.end(["C4", "Eb4", "A4"], marimba, 0.3)
    return track.render()


def transposed(instrument, semitones):
    """Returns the same instrument, but higher by a number of semitones."""
    return lambda f, seconds: instrument(f * 2 ** (semitones / 12), seconds)


def polka():
    """A polka with tuba and accordion. The last part is a tone higher."""
    track = Track(130, 24, seed=21, ending=1.4)
    rng = track.rng
    track.drums(range(24), "x.......x.......", [kick(rng)], 0.5)
    track.drums(range(24), "....x.......x...", [clap(rng) for _ in range(3)], 0.6, 0.1)
    track.drums(range(24), "....x.o.....x.oo", [hat(rng) for _ in range(4)], 0.8, -0.25)
    track.drums([7, 15, 23], "........x.x.xxxx", [snap(rng) for _ in range(3)], 1.2, 0.2)
    steps = {"C": ("C2", "G1"), "G": ("G1", "D2"), "F": ("F1", "C2")}
    chords = {"C": ("E4", "G4", "C5"), "G": ("F4", "G4", "B4"), "F": ("F4", "A4", "C5")}
    halves = "CCCCGGGGGGGGCGCC" "FFFFCCCCGGGGCGCC" "CCCCGGGGGGGGCGCC"
    for half, name in enumerate(halves):
        up, bar, at = 2 if half >= 32 else 0, half // 2, half % 2 * 8
        bass = steps[name][1 if at and halves[half - 1] == name else 0]
        track.play([bar], [(at, bass, 4)], transposed(tuba, up + 12), 0.42, 0.05)
        for i, note in enumerate(chords[name]):
            track.play([bar], [(at + 4, note, 2)], transposed(accordion, up), 0.16, -0.4 + 0.1 * i)
    tune = [(0, "G4", 2), (2, "C5", 2), (4, "E5", 2), (6, "G5", 2), (8, "E5", 4), (12, "C5", 4),
            (16, "E5", 2), (18, "D5", 2), (20, "E5", 2), (22, "F5", 2), (24, "E5", 6),
            (32, "G4", 2), (34, "B4", 2), (36, "D5", 2), (38, "F5", 2), (40, "D5", 4), (44, "B4", 4),
            (48, "D5", 2), (50, "C#5", 2), (52, "D5", 2), (54, "E5", 2), (56, "D5", 6),
            (64, "G4", 2), (66, "B4", 2), (68, "D5", 2), (70, "F5", 2), (72, "A5", 4), (76, "G5", 4),
            (80, "F5", 2), (82, "E5", 2), (84, "D5", 2), (86, "B4", 2), (88, "G4", 6),
            (96, "C5", 2), (98, "E5", 2), (100, "G5", 2), (102, "E5", 2), (104, "F5", 2), (106, "D5", 2), (108, "B4", 4),
            (112, "C5", 6), (120, "C5", 4)]  # fmt: skip
    answer = [(0, "A5", 4), (4, "F5", 4), (8, "C5", 4), (12, "F5", 4),
              (16, "A5", 2), (18, "G5", 2), (20, "F5", 2), (22, "E5", 2), (24, "F5", 6),
              (32, "G5", 4), (36, "E5", 4), (40, "C5", 4), (44, "E5", 4),
              (48, "G5", 2), (50, "F5", 2), (52, "E5", 2), (54, "D5", 2), (56, "E5", 6),
              (64, "F5", 4), (68, "D5", 4), (72, "B4", 4), (76, "D5", 4),
              (80, "G5", 2), (82, "A5", 2), (84, "B5", 2), (86, "A5", 2), (88, "G5", 2), (90, "F5", 2), (92, "D5", 4),
              (96, "C5", 2), (98, "E5", 2), (100, "G5", 2), (102, "C6", 2), (104, "B5", 2), (106, "G5", 2), (108, "D5", 4),
              (112, "C5", 6), (120, "C5", 4)]  # fmt: skip
    guests = singer(rng, [(0, "o"), (0.4, "a"), (1, "a")], 1.2)
    track.play(range(8), tune, accordion, 0.3, 0.2)
    track.play(range(8, 16), answer, transposed(guests, -12), 0.34, -0.15)
    track.play(range(8, 16), answer, marimba, 0.2, 0.35)
    track.play(range(16, 24), tune, transposed(accordion, 2), 0.28, 0.2)
    track.play(range(16, 24), tune, transposed(guests, -10), 0.3, -0.2)
    hey = singer(rng, [(0, "e"), (1, "i")], 1.3)
    track.play([3, 5, 11, 13, 19, 21], [(14, "G4", 2)], hey, 0.4, 0.3)
    track.end(["D3", "A3"], tuba, 0.4, [kick(rng), clap(rng)])
    track.end(["F#4", "A4", "D5"], accordion, 0.25)
    return track.render()


def surf():
    """Fast surf music with guitars."""
    track = Track(160, 28, seed=31, ending=1.6)
    rng = track.rng
    track.drums(range(2, 28), "x.....x.x.....x.", [kick(rng)], 0.42)
    track.drums(range(2, 28), "....x..x....x...", [clap(rng) for _ in range(4)], 0.75, 0.1)
    track.drums(range(28), "x.x.x.x.x.x.x.x.", [hat(rng) for _ in range(4)], 0.8, -0.25)
    for bar in (3, 11, 19, 27):
        for i, high in enumerate((1.5, 1.5, 1.25, 1.25, 1.0, 1.0, 0.8, 0.8)):
            track.add(tom(rng, high), bar * STEPS + 8 + i, 0.4, 0.35 - 0.09 * i)
    walks = {"E": ("E2", "E2", "G2", "E2", "A2", "E2", "Bb2", "B2"), "A": ("A2", "A2", "C3", "A2", "D3", "A2", "Eb3", "E3"),
             "C": ("C2", "C2", "E2", "C2", "G2", "C2", "A2", "G2"), "B": ("B1", "B1", "D#2", "B1", "F#2", "B1", "A2", "F#2")}  # fmt: skip
    for bar, name in enumerate("EEEE" "EEAECBEE" "AAEEAABB" "EEAECBEE"):
        track.play([bar], [(2 * i, note, 2) for i, note in enumerate(walks[name])], double_bass, 0.42)
    riff = [(0, "E3", 2), (2, "E3", 1), (3, "E3", 1), (4, "G3", 2), (6, "E3", 2), (8, "A3", 2), (10, "G3", 2), (12, "F#3", 4)]
    track.play(range(4), riff, guitar, 0.5, -0.2)
    tune = [(0, "E4", 4), (4, "G4", 2), (6, "F#4", 2), (8, "E4", 4), (12, "B3", 4),
            (16, "E4", 2), (18, "F#4", 2), (20, "G4", 4), (24, "A4", 2), (26, "G4", 2), (28, "F#4", 4),
            (32, "A4", 4), (36, "C5", 2), (38, "B4", 2), (40, "A4", 4), (44, "E4", 4),
            (48, "G4", 2), (50, "F#4", 2), (52, "E4", 10),
            (64, "C5", 4), (68, "B4", 2), (70, "A4", 2), (72, "G4", 4), (76, "E4", 4),
            (80, "D#4", 2), (82, "F#4", 2), (84, "B4", 4), (88, "A4", 2), (90, "G4", 2), (92, "F#4", 4),
            (96, "E4", 2), (98, "G4", 2), (100, "B4", 2), (102, "E5", 2), (104, "D#5", 2), (106, "E5", 2), (108, "B4", 4),
            (112, "E4", 12)]  # fmt: skip
    track.play(range(4, 12), tune, guitar, 0.6, 0.15)
    track.play(range(20, 28), tune, guitar, 0.55, 0.15)
    track.play(range(20, 28), tune, transposed(whistle(rng), 12), 0.12, -0.3)
    chase = [(0, "A4", 3), (3, "C5", 3), (6, "E5", 6), (16, "E5", 3), (19, "D5", 3), (22, "C5", 6),
             (32, "B4", 3), (35, "G4", 3), (38, "E4", 6), (48, "G4", 3), (51, "F#4", 3), (54, "E4", 6),
             (64, "A4", 3), (67, "C5", 3), (70, "E5", 6), (80, "F#5", 3), (83, "E5", 3), (86, "C5", 6),
             (96, "D#5", 4), (100, "F#5", 4), (104, "B4", 6), (112, "B4", 2), (114, "B4", 2), (116, "B4", 8)]  # fmt: skip
    track.play(range(12, 20), chase, transposed(singer(rng, [(0, "u"), (0.3, "a"), (1, "a")], 1.25), -12), 0.32, -0.2)
    track.play(range(12, 18), riff, guitar, 0.3, 0.35)
    track.end(["E2"], double_bass, 0.6, [kick(rng), clap(rng)])
    track.end(["E3", "B3", "F#4"], guitar, 0.5)
    return track.render()


def night():
    """Spooky music with tuba, marimba and whistling."""
    track = Track(104, 16, swing=0.5, seed=11)
    rng = track.rng
    track.drums(range(16), "x.......x..o....", [kick(rng)], 0.42)
    track.drums(range(4, 16), "....x.......x...", [snap(rng) for _ in range(4)], 1.3, 0.25)
    track.drums(range(8, 16), "..x...x...x...x.", [hat(rng, 0.13)], 0.5, -0.3)
    bones = [(0, "A4", 1), (2, "C5", 1), (3, "E5", 1), (6, "D#5", 1),
             (8, "E5", 1), (10, "C5", 1), (11, "B4", 1), (14, "G#4", 1)]  # fmt: skip
    track.play(range(16), bones, marimba, 0.26, -0.3)
    low = [(0, "A2", 3), (6, "A2", 2), (8, "E2", 3), (14, "G#2", 2),
           (16, "A2", 3), (22, "C3", 2), (24, "B2", 3), (30, "E2", 2)]  # fmt: skip
    away = [(0, "F2", 3), (6, "F2", 2), (8, "C3", 3), (14, "B2", 2),
            (16, "E2", 3), (22, "E2", 2), (24, "G#2", 3), (30, "B2", 2)]  # fmt: skip
    for first in (0, 4, 8, 12):
        track.play([first, first + 1], low, tuba, 0.4, 0.1)
        track.play([first + 2, first + 3], away, tuba, 0.4, 0.1)
    wail = [(0, "E5", 6), (8, "D#5", 3), (12, "E5", 4), (18, "C5", 4), (24, "A4", 7),
            (32, "F5", 6), (40, "E5", 3), (44, "D#5", 4), (50, "B4", 4), (56, "E5", 7)]  # fmt: skip
    track.play(range(4, 8), wail, whistle(rng), 0.17, 0.25)
    track.play(range(12, 16), wail, whistle(rng), 0.17, 0.25)
    ghosts = [(0, "A3", 6), (8, "C4", 6), (16, "E4", 5), (22, "D#4", 8)]
    track.play(range(8, 12), ghosts, singer(rng, [(0, "u"), (0.5, "o"), (1, "u")], 1.2), 0.3, -0.2)
    track.play(range(12, 16), ghosts, singer(rng, [(0, "u"), (0.5, "o"), (1, "u")], 1.35), 0.24, 0.35)
    return track.render()


def rails():
    """Country music for the arena with the train."""
    track = Track(148, 24, seed=5)
    rng = track.rng
    track.drums(range(24), "x.......x.......", [kick(rng)], 0.5)
    track.drums(range(24), "....x.......x...", [clap(rng) for _ in range(3)], 0.55, 0.1)
    track.drums(range(24), "x.xox.xox.xox.xo", [hat(rng) for _ in range(4)], 0.75, -0.25)
    track.drums(range(8, 24), "..x...x...x...x.", [cowbell()], 0.22, 0.35)
    steps = {"G": ("G2", "D2"), "C": ("C3", "G2"), "D": ("D3", "A2")}
    chords = {"G": ("G4", "B4", "D5"), "C": ("G4", "C5", "E5"), "D": ("F#4", "A4", "D5")}
    for bar, name in enumerate("GGDGGGCGGCGDGGCGGCGDGCGD"):
        root, fifth = steps[name]
        track.play([bar], [(0, root, 3), (8, fifth, 3)], double_bass, 0.7)
        for i, note in enumerate(chords[name]):
            track.play([bar], [(4, note, 1), (12, note, 1)], marimba, 0.28, -0.35 + 0.2 * i)
    tune = [(0, "D5", 3), (4, "G5", 3), (8, "B5", 2), (10, "A5", 2), (12, "G5", 4),
            (16, "E5", 3), (20, "G5", 3), (24, "D5", 7),
            (32, "E5", 3), (36, "G5", 3), (40, "C6", 2), (42, "B5", 2), (44, "A5", 4),
            (48, "G5", 3), (52, "E5", 3), (56, "G5", 7)]  # fmt: skip
    track.play(range(4, 8), tune, whistle(rng), 0.18, 0.2)
    track.play(range(12, 16), tune, whistle(rng), 0.18, 0.2)
    yee = [(0, "D4", 2), (2, "D4", 1), (4, "G4", 4), (12, "B4", 2), (14, "G4", 2), (16, "E4", 3), (24, "D4", 5)]
    track.play(range(8, 12), yee, singer(rng, [(0, "i"), (0.3, "a"), (1, "a")], 1.25), 0.3, -0.25)
    track.play(range(16, 24), yee, singer(rng, [(0, "i"), (0.3, "a"), (1, "o")], 1.4), 0.28, 0.25)
    track.play([16, 18, 20, 22], [(0, "G2", 3), (8, "D2", 3)], tuba, 0.3, -0.1)
    return track.render()


LEVEL = -28.5  # loudness of all tracks, in decibels; much quieter than the sounds of a fight
TRACKS = {
    "music_fight": fight,
    "music_menu": menu,
    "music_polka": polka,
    "music_surf": surf,
    "music_night": night,
    "music_rails": rails,
}
