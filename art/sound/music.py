#!/usr/bin/env python3
"""The music of Brontavel: scores and the small player that renders them.

    art/sound/music.py                    renders every piece into assets/res/Sound/BGM/
    art/sound/music.py Title Land_3       renders these pieces only
    art/sound/music.py --check            tests the notes against the harmony

How to read a score
  Bars stand between "|", and the tokens of a bar share it equally: eight
  tokens in 4/4 are eighth notes, one token is a whole note. "-" holds the
  note before it, "." rests, "2/3" puts two notes into one token, "%" plays
  the last bar again.
  Tunes are scale degrees, so they can be sung in any key: 1 to 7, with ' an
  octave up, , an octave down, # and b a semitone up and down.
  Chords are Roman numerals on the same scale, capitals major, small letters
  minor: I, vi7, IVM7, V7sus4, viio, bVII, I/3 (degree 3 in the bass).
  Chord parts play "x" the whole chord, "p" its root and fifth, "a b c ..." its
  notes from the lowest up; basses play "1 3 5 6 7 8" above the root and ">"
  towards the next root.
  Capital "X" is an accent, "o" a soft stroke.
  A piece plays its sections in the order of `form`. Where a part has no text
  for section "A3", it plays its "A2", else its "A", else its "every"; without
  any of them it is silent.
"""
import math
import random
import re
import struct
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from dataclasses import dataclass
from pathlib import Path

SOUNDS = Path(__file__).resolve().parents[2] / "assets" / "res" / "Sound"
FONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"
RATE = 44100
FRAME = 1024            # samples in one AAC frame; every loop is a whole number of them
LOUDNESS = -16.0        # LUFS of every piece
TAIL = 9                # seconds of ringing that are folded into the start

MODES = {
    "major": (0, 2, 4, 5, 7, 9, 11), "minor": (0, 2, 3, 5, 7, 8, 10),
    "dorian": (0, 2, 3, 5, 7, 9, 10), "mixolydian": (0, 2, 4, 5, 7, 9, 10),
    "lydian": (0, 2, 4, 6, 7, 9, 11), "phrygian": (0, 1, 3, 5, 7, 8, 10), "hijaz": (0, 1, 4, 5, 7, 8, 10),
}
NOTES = {"C": 0, "Db": 1, "D": 2, "Eb": 3, "E": 4, "F": 5, "F#": 6, "G": 7, "Ab": 8, "A": 9, "Bb": 10, "B": 11}

# name: (bank, program) of the sound font
INSTRUMENTS = {
    "piano": (0, 0), "rhodes": (0, 4), "harpsichord": (0, 6), "clavinet": (0, 7), "celesta": (0, 8),
    "glockenspiel": (0, 9), "music box": (0, 10), "vibraphone": (0, 11), "marimba": (0, 12), "xylophone": (0, 13),
    "bells": (0, 14), "dulcimer": (0, 15), "organ": (0, 16), "church organ": (0, 19), "accordion": (8, 21),
    "nylon guitar": (0, 24), "ukulele": (8, 24), "steel guitar": (0, 25), "12-string": (8, 25), "mandolin": (16, 25),
    "jazz guitar": (0, 26), "clean guitar": (0, 27), "muted guitar": (0, 28), "funk guitar": (8, 28),
    "overdrive": (0, 29), "distortion": (0, 30), "hawaiian guitar": (8, 26),
    "upright bass": (0, 32), "bass": (0, 33), "picked bass": (0, 34), "fretless": (0, 35), "slap bass": (0, 36),
    "synth bass": (0, 38), "violin": (0, 40), "cello": (0, 42), "contrabass": (0, 43), "tremolo": (0, 44),
    "pizzicato": (0, 45), "harp": (0, 46), "timpani": (0, 47), "strings": (0, 48), "slow strings": (0, 49),
    "choir": (0, 52), "oohs": (0, 53), "trumpet": (0, 56), "trombone": (0, 57), "tuba": (0, 58),
    "muted trumpet": (0, 59), "horns": (0, 60), "brass": (0, 61), "alto sax": (0, 65), "oboe": (0, 68),
    "english horn": (0, 69), "bassoon": (0, 70), "clarinet": (0, 71), "piccolo": (0, 72), "flute": (0, 73),
    "recorder": (0, 74), "pan flute": (0, 75), "shakuhachi": (0, 77), "whistle": (0, 78), "ocarina": (0, 79),
    "square": (0, 80), "saw": (0, 81), "solo vox": (0, 85), "fantasia": (0, 88), "warm pad": (0, 89),
    "polysynth": (0, 90), "space voice": (0, 91), "glass": (0, 92), "halo pad": (0, 94), "sweep pad": (0, 95),
    "ice rain": (0, 96), "crystal": (0, 98), "atmosphere": (0, 99), "echo drops": (0, 102), "sitar": (0, 104),
    "banjo": (0, 105), "shamisen": (0, 106), "koto": (0, 107), "kalimba": (0, 108), "fiddle": (0, 110),
    "steel drums": (0, 114), "taiko": (0, 116), "toms": (0, 117), "concert drum": (8, 116),
}
SPEAKS = {              # seconds until an instrument speaks; it is played that much ahead
    "warm pad": .12, "slow strings": .1, "choir": .07, "violin": .07, "cello": .06, "tremolo": .05, "strings": .05,
    "fiddle": .05, "horns": .04, "contrabass": .04, "pizzicato": .04, "oboe": .03, "english horn": .03, "tuba": .03,
    "piccolo": .03, "church organ": .03, "whistle": .02, "flute": .02, "accordion": .02, "solo vox": .02,
}
TUNING = {"whistle": -13, "distortion": -15, "bassoon": 7, "choir": 18}     # cents that put the samples in tune
KITS = {"standard": 0, "room": 8, "power": 16, "electronic": 24, "808": 25, "jazz": 32, "brush": 40, "orchestra": 48}
DRUMS = {
    "kick": 36, "rim": 37, "snare": 38, "clap": 39, "hat": 42, "pedal": 44, "open": 46, "crash": 49, "ride": 51,
    "bell": 53, "tamb": 54, "splash": 55, "cowbell": 56, "tom1": 50, "tom2": 47, "tom3": 45, "tom4": 41,
    "bongo1": 60, "bongo2": 61, "slap": 62, "conga1": 63, "conga2": 64, "timbale1": 65, "timbale2": 66,
    "agogo1": 67, "agogo2": 68, "cabasa": 69, "shaker": 70, "guiro": 73, "claves": 75, "wood1": 76, "wood2": 77,
    "triangle": 81, "jingle": 83, "castanet": 85, "surdo": 87,
}


# ---- the notation ------------------------------------------------------------

@dataclass
class Event:
    start: float            # in beats from the start of the section, later of the piece
    length: float
    token: str


@dataclass
class Note(Event):
    pitch: int = 0
    weight: float = 1.0     # how hard it is struck; 1 is normal


def read_bars(text, beats):
    """Text between bar lines to events in beats, and the number of bars."""
    events, bars, last = [], text.split("|"), ""
    for number, bar in enumerate(bars):
        tokens = (last if bar.strip() == "%" else bar).split()
        last = " ".join(tokens)
        if not tokens or (beats * 4) % len(tokens) and len(tokens) % beats:
            raise ValueError(f"bar {number + 1} has {len(tokens)} tokens: {bar.strip()!r}")
        share = beats / len(tokens)
        for place, token in enumerate(tokens):
            group = [token] if re.match("[#b]*[IViv]", token) else token.split("/")
            for part, name in enumerate(group):
                start, length = number * beats + (place + part / len(group)) * share, share / len(group)
                if name != "-":
                    events.append(Event(start, length, name))
                elif events:
                    events[-1].length += length
    return [event for event in events if event.token != "."], len(bars)


@dataclass
class Chord:
    start: float
    length: float
    tones: list             # pitch classes, root first
    bass: int

    def ladder(self, low, count=10):
        """The notes of the chord from `low` upwards."""
        return [pitch for pitch in range(low, low + 60) if pitch % 12 in self.tones][:count]

    def power(self, low):
        root = low + (self.tones[0] - low) % 12
        return [root, root + (self.tones[2 if len(self.tones) > 2 else 1] - self.tones[0]) % 12, root + 12]


QUALITIES = {
    "": (), "7": (10,), "M7": (11,), "6": (9,), "9": (10, 14), "add9": (14,), "M9": (11, 14), "o": (), "o7": (9,),
    "h7": (10,), "sus4": (), "sus2": (), "7sus4": (10,), "9sus4": (10, 14), "5": (), "+": (),
}


def read_chord(event, key):
    accidental, numeral, quality, slash = re.fullmatch(
        r"([#b]?)([IViv]+)([^/]*)(?:/([#b]?\d))?", event.token).groups()
    degree = ("i", "ii", "iii", "iv", "v", "vi", "vii").index(numeral.lower()) + 1
    root = key.pitch(accidental + str(degree)) % 12
    third, fifth = (4 if numeral.isupper() else 3), 7
    if quality[:1] in ("o", "h"):
        third, fifth = 3, 6
    if quality == "+":
        fifth = 8
    third = 5 if "sus4" in quality else 2 if "sus2" in quality else third
    steps = [0, fifth] if quality == "5" else [0, third, fifth]
    tones = [(root + step) % 12 for step in steps + list(QUALITIES[quality])]
    return Chord(event.start, event.length, tones, key.pitch(slash) % 12 if slash else root)


@dataclass
class Key:
    tonic: int
    scale: tuple

    def pitch(self, token, octave=0):
        """A scale degree such as #4' as a MIDI pitch, counted from `octave`."""
        accidental, degree, marks = re.fullmatch(r"([#b]*)([1-7])([',]*)", token).groups()
        shift = accidental.count("#") - accidental.count("b")
        shift += 12 * (marks.count("'") - marks.count(","))
        return 12 * (octave + 1) + self.tonic + self.scale[int(degree) - 1] + shift


# ---- the parts of a piece ----------------------------------------------------

def variant(texts, name):
    """The text of a section: of A3 that of A3, A2, A or every section, whichever comes first."""
    letter, number = name[0], int(name[1:] or 1)
    names = [f"{letter}{n}" for n in range(number, 1, -1)] + [letter, "every"]
    return next((texts[n] for n in names if n in texts), None)


@dataclass
class Part:
    """One instrument. `level` is its loudness in dB against the others."""
    sound: str
    level: float
    text: dict
    pan: float = 0          # -1 left to 1 right
    room: float = .35       # how much of it goes to the reverb
    hold: float = .95       # how much of its written length a note sounds
    octave: int = 4
    roll: float = 0         # strokes per beat with which long notes are rolled

    def section(self, name):
        return variant(self.text, name)

    def notes(self, piece, name, chords):
        text = self.section(name)
        if not text:
            return []
        events, bars = read_bars(text, piece.beats)
        total = piece.length(name)
        if isinstance(self, Tune) and bars != total and text != self.text.get("every"):
            raise ValueError(f"{piece.name}, {self.sound}, section {name}: {bars} bars instead of {total}")
        repeats = range(math.ceil(total / bars))
        events = [Event(e.start + r * bars * piece.beats, e.length, e.token) for r in repeats for e in events]
        end = total * piece.beats
        return [note for e in events if e.start < end for note in self.play(e, piece.key, chords)]


class Tune(Part):
    def play(self, event, key, chords):
        return [Note(event.start, event.length, event.token, key.pitch(event.token, self.octave))]


def chord_at(chords, beat):
    return next((c for c in reversed(chords) if c.start <= beat + 1e-6), chords[0])


@dataclass
class Comp(Part):
    """Plays the chords: strums, pads and broken chords."""
    low: int = 52           # its lowest note
    size: int = 4           # notes of a whole chord
    strum: float = 0        # seconds from the first string to the last

    def play(self, event, key, chords):
        if event.token in "abcdefgh":
            ladder = chord_at(chords, event.start).ladder(self.low)
            return [Note(event.start, event.length, event.token, ladder["abcdefgh".index(event.token)])]
        weight = {"X": 1.2, "o": .7}.get(event.token, 1)
        found, beat, end = [], event.start, event.start + event.length
        while beat < end - 1e-6:                        # a chord that is held changes with the harmony
            chord = chord_at(chords, beat)
            stop = min(end, chord.start + chord.length)
            pitches = chord.power(self.low) if event.token == "p" else chord.ladder(self.low, self.size)
            found += [Note(beat, stop - beat, event.token, pitch, weight) for pitch in pitches]
            beat = stop
        return found


@dataclass
class Bass(Part):
    low: int = 28

    def play(self, event, key, chords):
        chord = chord_at(chords, event.start)
        root = self.low + (chord.bass - self.low) % 12
        if event.token == ">":
            after = event.start + event.length
            following = chord_at(chords, after) if after < chords[-1].start + chords[-1].length else chords[0]
            target = self.low + (following.bass - self.low) % 12
            pitch = target - 1 if target > root else target + 1
        elif event.token in ("1", "8"):
            pitch = root + (12 if event.token == "8" else 0)
        else:
            aim = {"2": 2, "3": 4, "4": 5, "5": 7, "6": 9, "7": 10}[event.token]
            pitch = min((p for p in chord.ladder(root + 2, 5)), key=lambda p: abs(p - root - aim))
        return [Note(event.start, event.length, event.token, pitch)]


class Drums(Part):
    """One line for each drum: its name, then its bars."""

    def notes(self, piece, name, chords):
        found = []
        for line in (self.section(name) or "").strip().splitlines():
            drum, text = line.split(maxsplit=1)
            events, bars = read_bars(text, piece.beats)
            for r in range(math.ceil(piece.length(name) / bars)):
                for e in events:
                    start = e.start + r * bars * piece.beats
                    if start < piece.length(name) * piece.beats:
                        weight = {"X": 1.25, "o": .6}.get(e.token, 1)
                        found.append(Note(start, .2, e.token, DRUMS[drum], weight))
        return found


@dataclass
class Second(Part):
    """A second voice below the tune of another part, in thirds and sixths that fit the chord."""
    of: str = ""
    above: bool = False

    def notes(self, piece, name, chords):
        leader = next(p for p in piece.parts if isinstance(p, Tune) and p.sound == self.of)
        if self.section(name) is None:
            return []
        found = []
        for note in leader.notes(piece, name, chords):
            chord, side = chord_at(chords, note.start), (1 if self.above else -1)
            near = [note.pitch + side * step for step in (3, 4, 5, 6, 7, 8, 9)]
            scale = [p for p in near if (p - piece.key.tonic) % 12 in piece.key.scale]
            tones = [p for p in near if p % 12 in chord.tones]
            strong = note.length >= 1 or note.start % 1 == 0
            pitch = (tones if strong or note.pitch % 12 in chord.tones else scale or tones)[0]
            found.append(Note(note.start, note.length, note.token, pitch + 12 * self.octave))
        return found


def tune(sound, level=0, octave=5, pan=0, room=.35, hold=.95, roll=0, **text):
    return Tune(sound, level, text, pan, room, hold, octave, roll)


def second(sound, level=-5, of="", octave=0, above=False, pan=.2, room=.35, hold=.95, **text):
    return Second(sound, level, text, pan, room, hold, octave, 0, of, above)


def comp(sound, level=-8, low=52, size=4, strum=0., pan=0, room=.35, hold=.95, **text):
    return Comp(sound, level, text, pan, room, hold, 0, 0, low, size, strum)


def bass(sound, level=-3, low=28, pan=0, room=.08, hold=.9, **text):
    return Bass(sound, level, text, pan, room, hold, 0, 0, low)


def drums(kit="standard", level=-4, pan=0, room=.15, **text):
    return Drums(kit, level, text, pan, room)


@dataclass
class Piece:
    name: str
    key: Key
    tempo: float
    form: list
    chords: dict
    parts: list
    beats: int = 4          # beats in a bar
    swing: float = .5       # where the second half of a beat falls
    loops: bool = True

    def length(self, name):
        return len(variant(self.chords, name).split("|"))

    def bars(self):
        return sum(self.length(name) for name in self.form)

    def harmony(self, name):
        return [read_chord(event, self.key) for event in read_bars(variant(self.chords, name), self.beats)[0]]

    def play(self, part):
        """All notes of a part, in beats from the start of the piece."""
        found, offset = [], 0
        for name in self.form:
            for note in part.notes(self, name, self.harmony(name)):
                note.start += offset
                found.append(note)
            offset += self.length(name) * self.beats
        return sorted(found, key=lambda note: (note.start, note.pitch))

    def samples(self):
        seconds = self.bars() * self.beats * 60 / self.tempo
        return round(seconds * RATE / FRAME) * FRAME

    def time(self, beat):
        """The sample at which a beat falls, swing included."""
        whole, rest = divmod(beat, 1)
        rest = rest * 2 * self.swing if rest < .5 else self.swing + (rest - .5) * 2 * (1 - self.swing)
        return (whole + rest) * self.samples() / (self.bars() * self.beats)


PIECES = {}


def piece(name, key, tempo, form, chords, *parts, beats=4, swing=.5):
    tonic, mode = key.split()
    PIECES[name] = Piece(name, Key(NOTES[tonic], MODES[mode]), tempo, form.split(), chords, parts, beats, swing)


# ---- rendering ---------------------------------------------------------------

def rolled(note, strokes):
    """A long note as a row of strokes, the way steel drums and mandolins hold one."""
    if not strokes or note.length < 1:
        return [note]
    count = round(note.length * strokes)
    return [Note(note.start + i / strokes, 1 / strokes, note.token, note.pitch, 1 if i == 0 else .62 + .12 * (i % 2))
            for i in range(count)]


def midi(piece, part):
    """A MIDI file of one part. One tick is one sample."""
    dice = random.Random(piece.name + part.sound)
    channel = 9 if isinstance(part, Drums) else 0
    bank, program = (0, KITS[part.sound]) if channel else INSTRUMENTS[part.sound]
    control = 0xB0 | channel
    events = [(0, 0, bytes((control, 0, bank))), (0, 1, bytes((0xC0 | channel, program)))]
    for number, value in ((7, 100), (10, round(64 + 63 * part.pan)), (91, round(127 * part.room)), (93, 0), (1, 0)):
        events.append((0, 2, bytes((control, number, value))))
    bend = 8192 + round(TUNING.get(part.sound, 0) * 40.96)
    events.append((0, 2, bytes((0xE0 | channel, bend & 127, bend >> 7))))
    notes = [stroke for note in piece.play(part) for stroke in rolled(note, part.roll)]
    strokes, sounding = [], {}                          # sounding: the last stroke on each pitch
    for note in notes:
        beat = note.start % piece.beats
        stress = 8 if beat == 0 else 3 if beat == int(beat) else -4
        force = round(min(127, max(20, 88 * note.weight + stress + dice.uniform(-5, 5))))
        late = (dice.uniform(0, .006) if note.start else 0) - SPEAKS.get(part.sound, 0)
        if isinstance(part, Comp) and part.strum:
            together = [n.pitch for n in notes if n.start == note.start]
            late += part.strum * together.index(note.pitch) / max(1, len(together) - 1)
        start = round(piece.time(note.start) + late * RATE)
        stop = max(start + 1500, round(piece.time(note.start + note.length * part.hold) + min(0, late / 2) * RATE))
        stroke = [start, stop, note.pitch, force]
        if note.pitch in sounding:                      # a string struck again ends its old tone
            sounding[note.pitch][1] = min(sounding[note.pitch][1], start - 1)
        sounding[note.pitch] = stroke
        strokes.append(stroke)
    for start, stop, pitch, force in strokes:
        if start < 0:                                   # ahead of the first bar is the end of the last
            around = piece.samples() if piece.loops else -start
            start, stop = start + around, stop + around
        events.append((start, 5, bytes((0x90 | channel, pitch, force))))
        events.append((stop, 4, bytes((0x80 | channel, pitch, 0))))
        if isinstance(part, (Tune, Second)) and stop - start > .5 * RATE:      # long notes begin to sing
            for step in range(8):
                events.append((round(start + (.22 + .05 * step) * RATE), 3, bytes((control, 1, 6 * step))))
            events.append((stop, 3, bytes((control, 1, 0))))
    events.append((piece.samples() + TAIL * RATE, 9, bytes((control, 7, 100))))
    track, now = bytearray(b"\x00\xff\x51\x03" + (500000).to_bytes(3, "big")), 0
    for when, _, data in sorted(events, key=lambda event: event[:2]):
        gap, now = when - now, when
        packed = [gap & 127]
        while gap := gap >> 7:
            packed.append(gap & 127 | 128)
        track += bytes(reversed(packed)) + data
    track += b"\x00\xff\x2f\x00"
    head = struct.pack(">4sIHHH", b"MThd", 6, 0, 1, RATE // 2)
    return head + struct.pack(">4sI", b"MTrk", len(track)) + track


def run(*command):
    done = subprocess.run([str(word) for word in command], capture_output=True, text=True)
    if done.returncode:
        sys.exit(f"{' '.join(map(str, command))}\n{done.stderr[-2000:]}")
    return done.stderr


def loudness(path):
    """Integrated loudness in LUFS and true peak in dBFS."""
    report = run("ffmpeg", "-nostats", "-i", path, "-af", "ebur128=peak=true", "-f", "null", "-").split("Summary:")[1]
    return tuple(float(re.search(mark + r":\s+(-?[\d.]+|-inf)", report)[1]) for mark in ("I", "Peak"))


def play_font(score, wav):
    """Renders a MIDI file with the sound font."""
    run("fluidsynth", "-ni", "-q", "-g", ".5", "-r", RATE, "-T", "wav", "-O", "float",
        "-o", "synth.reverb.room-size=.62", "-o", "synth.reverb.damp=.35", "-o", "synth.reverb.width=.9",
        "-o", "synth.reverb.level=.8", "-o", "synth.polyphony=512", "-F", wav, FONT, score)


def record(piece, room):
    """Renders the parts apart, sets their levels by measure and mixes them, the ringing at the end included."""
    inputs, gains = [], []
    for number, part in enumerate(piece.parts):
        score, stem = room / f"{number}.mid", room / f"{number}.wav"
        score.write_bytes(midi(piece, part))
        play_font(score, stem)
        inputs += ["-i", stem]
        gains.append(part.level - 22 - loudness(stem)[0])
    mix = "".join(f"[{i}]volume={gain:.2f}dB[s{i}];" for i, gain in enumerate(gains))
    mix += "".join(f"[s{i}]" for i in range(len(gains))) + f"amix={len(gains)}:normalize=0"
    run("ffmpeg", "-y", *inputs, "-filter_complex", mix, "-c:a", "pcm_f32le", room / "mix.wav")
    return room / "mix.wav"


def render(piece, folder):
    """Records a piece, closes the loop, brings it to its loudness and encodes it."""
    size = piece.samples()
    with tempfile.TemporaryDirectory() as room:
        room = Path(room)
        fold = f"asplit[x][y];[x]atrim=end_sample={size}[head];" \
               f"[y]atrim=start_sample={size},asetpts=PTS-STARTPTS[tail];" \
               "[head][tail]amix=2:duration=first:normalize=0"
        run("ffmpeg", "-y", "-i", record(piece, room), "-filter_complex", fold, "-c:a", "pcm_f32le",
            room / "fold.wav")

        # The loop goes three times through the compressor and the limiter; the middle one has no edge.
        glue = "highpass=f=32,treble=g=4:f=3800,acompressor=threshold=-20dB:ratio=1.8:attack=15:release=220:knee=6"
        gain = 0
        for _ in range(3):
            shape = f"{glue},volume={gain:.2f}dB,alimiter=limit=-4dB:level=0:attack=4:release=60"
            run("ffmpeg", "-y", "-stream_loop", 2, "-i", room / "fold.wav", "-af",
                f"{shape},atrim=start_sample={size}:end_sample={2 * size},asetpts=PTS-STARTPTS",
                "-c:a", "pcm_f32le", room / "loop.wav")
            gain += LOUDNESS - loudness(room / "loop.wav")[0]
        encode_loop(room / "loop.wav", size, folder / f"{piece.name}.m4a", room)
    return folder / f"{piece.name}.m4a"


def encode_loop(wav, size, target, room):
    """AAC without a seam: the frames of one round are cut out of a longer run. As every frame is mixed with the
    one before it, the last frame also stands in front of the first; players skip what it sounds there."""
    lead = 8
    run("ffmpeg", "-y", "-stream_loop", 2, "-i", wav, "-af",
        f"atrim=start_sample={size - lead * FRAME}:end_sample={2 * size + lead * FRAME}",
        "-c:a", "aac", "-b:a", "96k", "-f", "adts", room / "long.aac")
    data, frames, place = (room / "long.aac").read_bytes(), [], 0
    while place < len(data):
        length = (data[place + 3] & 3) << 11 | data[place + 4] << 3 | data[place + 5] >> 5
        frames.append(data[place:place + length])
        place += length
    around = frames[lead + 1:lead + 1 + size // FRAME]
    (room / "cut.aac").write_bytes(b"".join(around[-1:] + around))
    stamps = f"setts=ts=(N-1)*{FRAME}:duration={FRAME}:time_base=1/{RATE}"
    run("ffmpeg", "-y", "-i", room / "cut.aac", "-c", "copy", "-bsf:a", f"aac_adtstoasc,{stamps}",
        "-movflags", "+faststart", target)


# ---- title and menus ---------------------------------------------------------
# The motif, a cast and a catch: up from low sol over do and re to sol, back to mi.
#     5, - 1 2 5 - - 3
# Every land sings it in its own scale and metre; the villain and the bosses bend it.

piece("BGM_Title", "D major", 126, "A A2 B A3",
      dict(A="I | V/7 | vi | IV | I/3 | IV | ii7 | V",
           A2="I | V/7 | vi | IV | I/3 | IV | ii7 V7 | I",
           B="IV | V | iii7 | vi | IV | I/3 | ii7 | V7sus4 V7"),
      tune("flute", 0, octave=5, pan=-.1,
           A="""5, - 1 2 5 - - 3  | 2 - - 1 2 - 5, -   | 6, - 1 2 6 - - 5  | 4 - - 3 4 - - -
              | 5 - - 3 1' - - 7  | 6 - - 5 4 - 6 -    | 4 - - 3 2 - 4 -   | 5 - - - - - . .""",
           A2="""5, - 1 2 5 - - 3 | 2 - - 1 2 - 5, -   | 6, - 1 2 6 - - 5  | 4 - - 3 4 - - -
              | 5 - - 3 1' - - 7  | 6 - - 7 1' - 6 -   | 2' - 1' - 7 - 5 - | 1' - - - - - . .""",
           B="""6 - - - 1' - 6 -  | 7 - - 6 5 - - -    | 7 - - 5 7 - 2' -  | 1' - - 7 6 - - -
              | 6 - - - 1' - 2' - | 3' - - 2' 1' - 5 - | 6 - 5 4 - - 6 -   | 1' - - - 7 - - -"""),
      second("clarinet", -6, of="flute", pan=.3, A2="x", B="x"),
      tune("trumpet", -2, octave=4, pan=.15, room=.5,
           A3="""5, - 1 2 5 - - 3 | 2 - - 1 2 - 5, -   | 6, - 1 2 6 - - 5  | 4 - - 3 4 - - -
              | 5 - - 3 1' - - 7  | 6 - - 7 1' - 6 -   | 2' - 1' - 7 - 5 - | 1' - - - - - . ."""),
      tune("horns", -7, octave=4, pan=-.35, room=.5,
           A2=""". | . | . | . 5 6 5 | 3 - - - | 4 - - - | 4 - 2 - | 3 - - -""",
           B="4 - - - | 5 - - - | 5 - 3 - | 3 - 1 - | 4 - - - | 3 - 5 - | 4 - 2 - | 4 - 4 -"),
      comp("strings", -9, low=57, pan=.2, room=.5, hold=1, A="x", B="x"),
      comp("12-string", -8, low=50, size=5, strum=.022, pan=-.3, every="x - x o x o X o"),
      comp("accordion", -11, low=62, size=3, pan=.4, hold=.5, A=". x . x", B=". x . x x . x ."),
      comp("glockenspiel", -12, low=86, pan=.5, A2="c . . . . . . . | . | c . d . e . . . | .",
           A3="c e d e c e d e", B="c . e . d . e ."),
      bass("bass", -3, A="1 - - 5 1 - 5 -", A2="1 - - 5 1 - 5 >", B="1 - 1 - 1 - 5 >"),
      drums("standard", -5,
            A="""kick  x . . . x . . . | % | % | x . . . x . x .
                 rim   . . x . . . x . | % | % | . . x . . . x x
                 tamb  o . x . o . x .""",
            A2="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . . x x . . . | % | % | x . . x x . x .
                 snare . . x . . . x . | % | % | . . x . . . x x
                 hat   x o x o x o x o
                 tamb  . . x . . . x .""",
            B="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . . . . x . . | % | % | % | % | % | % | x . x . x . x .
                 snare . . . . x . . . | % | % | % | % | % | % | x . x . x x X X
                 ride  x . x . x . x ."""))

piece("BGM_MainMenu", "D major", 98, "A A2 B",
      dict(A="IM7 | V7/7 | vi7 | IVM7 | I/3 | IVM7 | ii7 | V7sus4 V7",
           A2="IM7 | V7/7 | vi7 | IVM7 | I/3 | IVM7 | ii7 V7 | I6",
           B="IVM7 | iii7 | ii7 | IM7 | IVM7 | iii7 vi7 | ii7 | V7sus4 V7"),
      tune("flute", 0, octave=5, pan=-.1, room=.45,
           A="""5, - 1 2 5 - - 3  | - 2 - 1 2 - 5, -   | - 6, 1 2 6 - - 5  | - 4 - 3 4 - - .
              | 5 - - 3 1' - - 7  | - 6 - 5 4 - 6 -    | - 4 - 3 2 - 4 -   | 5 - - - - . . .""",
           A2="""5, - 1 2 5 - - 3 | - 2 - 1 2 - 5, -   | - 6, 1 2 6 - - 5  | - 4 - 3 4 - - .
              | 5 - - 3 1' - - 7  | - 6 - 7 1' - 6 -   | 2' - 1' - 7 - 5 - | 1' - - - - . . ."""),
      tune("vibraphone", 0, octave=4, pan=.15, room=.45, hold=1.2,
           A2=". | . | . | . | . | . | . | . . . . . 5 6 1'",
           B="""3' - - 1' 6 - - 1' | 2' - - 7 5 - - -   | 1' - - 6 4 - - 6  | 7 - - 5 3 - - .
              | 6 - - 1' 3' - - 2' | 7 - 5 - 1' - 6 -  | 4 - 6 - 1' - 6 -  | 5 - - - - . . ."""),
      second("clarinet", -7, of="flute", pan=.35, A2="x"),
      comp("nylon guitar", -6, low=50, strum=.012, pan=-.3, hold=.8,
           every="x . x . . x . x | . x . x . x x ."),
      comp("slow strings", -13, low=60, size=3, room=.6, hold=1, A2="x", B="x"),
      comp("marimba", -12, low=62, pan=.45, A2="a . c b . c d .", B="d . c . b . c ."),
      bass("upright bass", -3, every="1 - - 5 5 - - 1"),
      drums("brush", -9,
            every="""kick   x . . x x . . x
                     rim    x . . x . . x . | . . x . x . . .
                     shaker x o x o x o x o"""))

piece("BGM_AutoFishing", "F major", 104, "A B A2",
      dict(A="I | vi | ii | V7 | I | IV | I V7 | I",
           B="IV | iv | I | VI7 | ii7 | V7 | I | V7"),
      tune("whistle", 0, octave=5, pan=-.1,
           A="""3 - 5 - 6 5 - 3    | 1 - - - . . 1 2    | 4 - 6 5 4 - 2 -   | 7, - - - . . 5, 6,
              | 1 - 3 - 5 - 6 -    | 1' - - 6 4 - - -   | 5 - 3 - 2 - 5, -  | 1 - - - . . . ."""),
      tune("clarinet", 0, octave=4, pan=.15,
           B="""6 - - 5 6 - 1' -   | b6 - - 5 b6 - 1' - | 5 - - 3 5 - 1' -  | #1' - - - 6 - - -
              | 2' - - 1' 6 - 4 -  | 7 - - 6 5 - 4 -    | 3 - - - 5 - 3 -   | 2 - - - . . . ."""),
      second("ocarina", -7, of="whistle", pan=.3, A2="x"),
      comp("ukulele", -5, low=60, strum=.02, pan=-.3, every="x . X o . x X o"),
      comp("accordion", -14, low=60, size=3, pan=.4, hold=1, A2="x", B="x"),
      bass("tuba", -5, low=29, hold=.6, every="1 . 5 . | 1 . 5 >"),
      drums("brush", -9,
            A="""kick  x . . . x . . .
                 shaker o . x o o . x o
                 wood1 . . . x . . . . | . . . . . . . . | . . . x . . . . | . . . . . x . x
                 snare . . x . . . x o""",
            B="""kick  x . . . x . . .
                 tamb  . . x . . . x .
                 snare . . x . . . x o"""),
      swing=.62)

piece("BGM_Shop", "Bb major", 146, "A A2 B A3",
      dict(A="I6 | #io7 | ii7 | V7 | iii7 VI7 | ii7 V7 | I6 | I6 V7",
           B="IV | iv | iii7 | VI7 | ii7 | II7 | V7sus4 | V7"),
      tune("clarinet", 0, octave=4, pan=-.15, hold=.85,
           A=""". 5, 1 2 5 - 3 1   | . 3 5 b7 - 5 3 #1  | . 4 6 1' - 6 4 2  | 7 - 5 - . . . .
              | 5 7 5 3 #1 3 6 -   | 4 6 4 2 7, 2 5 -   | 3 - 1 - 5 - - 3   | 1 . . . . . . ."""),
      tune("muted trumpet", 0, octave=4, pan=.15,
           B="""6 - 1' - 6 4 - -   | b6 - 1' - b6 4 - - | 5 - 7 - 5 3 - -   | #1' - 6 - 5 3 - -
              | 4 - 6 - 4 2 - -    | #4 - 6 - 1' - - 6  | 5 - - 5 1' - 5 -  | 7 - 5 4 2 - . ."""),
      second("alto sax", -6, of="clarinet", pan=.3, hold=.85, A2="x"),
      comp("vibraphone", -8, low=60, pan=.4, hold=.7,
           A=". | . | . | . . . x . . X . | . | . | . | . . . x . x . .", B="x - - - - - - -"),
      comp("piano", -8, low=53, pan=-.35, hold=.4, every=". x . . x . . . | . . . x . . x ."),
      bass("upright bass", -5, low=28, hold=.95, every="1 3 5 6 | 8 6 5 >"),
      drums("jazz", -7,
            every="""ride  x . x o x . x o
                     pedal . . x . . . x .
                     kick  o . . . o . . .
                     snare . . . . . . . . | . . . o . . . . | . . . . . . . . | . . . o . o . x"""),
      swing=.64)

piece("BGM_Aquarium", "Eb lydian", 96, "A A2 B A3",
      dict(A="IM7 | IM7 | II/1 | II/1 | vi7 | iii7 | II | II",
           A2="IM7 | IM7 | II/1 | II/1 | vi7 | iii7 | II | IM7",
           B="vi7 | II | iii7 | vii7 | vi7 | II | IM7 | II/1"),
      tune("vibraphone", 0, octave=5, pan=-.1, room=.7, hold=1.3,
           A="5, 1 2 | 5 - 3 | 4 - 6 | 2 - - | 3 - 1 | 7, - 2 | 6, 2 4 | 6 - -",
           A2="5, 1 2 | 5 - 7 | 6 - 4 | 2' - - | 1' - 5 | 7 - 5 | 6 - 4 | 5 - -"),
      tune("flute", 0, octave=4, pan=.1, room=.7,
           B="3' - 1' | 2' - 6 | 7 - 5 | 6 - 4 | 5 - 1' | 2' 1' 6 | 5 - - | 4 - -"),
      tune("celesta", -7, octave=6, pan=.4, room=.7,
           A3="5, 1 2 | 5 - 7 | 6 - 4 | 2' - - | 1' - 5 | 7 - 5 | 6 - 4 | 5 - -"),
      comp("harp", -5, low=51, pan=-.3, room=.6, hold=2, every="a c e g e c"),
      comp("halo pad", -10, low=58, room=.6, hold=1, every="x"),
      comp("crystal", -14, low=75, pan=.5, room=.8, A2=". . d . . b", B="d . b . c ."),
      comp("slow strings", -10, low=58, size=3, pan=.2, room=.6, hold=1, B="x", A3="x"),
      bass("fretless", -5, low=34, hold=1, every="1 - 5"),
      drums("brush", -16, room=.5,
            A2="""triangle x . . . . .
                  shaker   o . x . o .""",
            B="triangle x . . . . ."),
      beats=3)


# ---- stories -----------------------------------------------------------------

piece("BGM_Story_Home", "G major", 92, "A A2 B",
      dict(A="I | V/7 | vi7 | I/5 | IV | I/3 | ii7 | V7",
           A2="I | V/7 | vi7 | I/5 | IV | I/3 | ii7 V7 | I",
           B="vi | iii | IV | I | ii7 | iv | I/5 | V7"),
      tune("piano", 0, octave=5, pan=-.1, room=.4, hold=1.1,
           A="""3 - - 2 1 - 5, -   | 2 - - 1 7, - 5, -  | 1 - - 7, 6, - 1 - | 5 - - 3 1 - - -
              | 4 - - 5 6 - 4 -    | 5 - - 3 1 - 3 -    | 2 - 3 4 6 - 4 -   | 5 - - - 2 - . ."""),
      tune("english horn", 0, octave=4, pan=.15, room=.45,
           A2="""3 - - 2 1 - 5, -  | 2 - - 1 7, - 5, -  | 1 - - 7, 6, - 1 - | 5 - - 3 1 - - -
              | 4 - - 5 6 - 4 -    | 5 - - 3 1 - 3 -    | 4 - - 3 2 - 7, -  | 1 - - - - - . .""",
           B="""6 - 5 6 1' - 6 -   | 5 - 3 5 7 - 5 -    | 4 - 3 4 6 - 4 -   | 3 - - - 5 - - -
              | 4 - 3 4 6 - 1' -   | b6 - - 5 4 - - -   | 3 - 5 - 1' - 5 -  | 2 - - - - - . ."""),
      comp("nylon guitar", -6, low=50, pan=-.3, hold=2, every="a c e d c e d c"),
      comp("slow strings", -9, low=55, pan=.2, room=.5, hold=1, A2="x", B="x"),
      comp("music box", -11, low=79, pan=.45, room=.5, B="c . e . d . . .", A=". | . | . | . . c d e - - -"),
      bass("upright bass", -4, every="1 - 5 -"),
      drums("brush", -14,
            A2="""shaker o . x . o . x .
                  kick   x . . . . . . .""",
            B="""shaker o . x . o . x .
                 kick   x . . . x . . ."""))

piece("BGM_Story_Castle", "F major", 110, "A A2 B B2",
      dict(A="I | I | V/7 | V | I/3 | IV | ii7 - V7 | I",
           B="V | I | V/7 | vi | IV | I/3 | II7 | V",
           B2="V | I | V7/4 | I/3 | IV | I/5 | V7 | I"),
      tune("recorder", 0, octave=5, pan=-.15, room=.45, hold=.88,
           A="""5 - 3 4 5 -        | 1' - 5 - 3 -       | 2 - 5 6 7 -       | 2' - - - 5 -
              | 3' - 1' - 5 -      | 6 - 4 5 6 -        | 4 - 3 2 7, -      | 1 - - - . .""",
           B="""5 - 2' 1' 7 -      | 1' - 3' 2' 1' -    | 7 - 2' 1' 7 -     | 6 - - - 3 -
              | 4 - 6 5 4 -        | 3 - 5 4 3 -        | 2 - #4 - 6 -      | 5 - - - . .""",
           B2="""5 - 2' 1' 7 -     | 1' - 3' 2' 1' -    | 2' - 4' 3' 2' -   | 3' - 1' - 5 -
              | 6 - 1' - 6 -       | 5 - 1' - 3' -      | 2' - 1' 7 2' -    | 1' - - - . ."""),
      second("oboe", -6, of="recorder", pan=.25, room=.45, hold=.88, A2="x", B="x"),
      tune("trumpet", -4, octave=4, pan=.1, room=.6, hold=.8,
           A2="""5 - . 5 5 -       | 5 - . 5 5 -        | 2 - . 2 2 -       | 5 - - - 5 -
              | 5 - . 5 5 -        | 6 - . 6 6 -        | 4 - 3 2 2 -       | 3 - - - . .""",
           B2=". | . | . | . | 1' - . 1' 1' - | 1' - . 1' 1' - | 7 - 6 5 7 - | 1' - - - . ."),
      comp("harpsichord", -5, low=53, pan=-.3, hold=.9, every="a c d c d c"),
      comp("strings", -9, low=57, size=3, pan=.25, room=.5, hold=.95, A2="x - x", B="x"),
      comp("pizzicato", -9, low=60, size=3, pan=.35, A=". x x"),
      bass("cello", -4, low=36, hold=.8, every="1 5 8 | 1 3 5"),
      drums("orchestra", -13, room=.4,
            A2="""tamb  x . o . x .
                  snare x . . o x . | x . o/o/o x x .""",
            B2="""tamb  x . o . x .
                  snare x . . o x . | x . o/o/o x x ."""),
      beats=3)

piece("BGM_Story_Vovi", "G minor", 106, "A B A2",
      dict(A="i | V7 | VI | V7 | i | iv | iih7 V7 | i",
           B="iv | i | iih7 | V7 | iv | VI | bII | V7"),
      tune("bassoon", 0, octave=3, pan=-.15, hold=.6,
           A="""5, . 1 2 5 . 3 .   | 2 . #1 . 2 - - .   | 6, . 1 3 6 . 5 .  | 4 . 3 . 4 - - .
              | 5, . 1 2 5 . 3 .   | 4 . 6 . 1' - 6 4   | 2 . 4 . #7, . 2 . | 1 . . . 1 . . ."""),
      tune("clarinet", -1, octave=4, pan=.2, hold=.7,
           A=". | . . . . . . 2 #1 | . | . . . . . . 4 5 | . | . | . | . . 5 . 1 . . .",
           B=""". 4 6 4 1' - 6 -   | . 3 5 3 1' - 5 -   | . 2 4 6 1' - 6 -  | 5 - - #4 5 . . .
              | . 4 6 4 1' - 6 -   | . 3 1' 6 3' - 1' - | b2' - 6 - 4 - b2 - | 2 - - #4 5 . . ."""),
      tune("xylophone", -6, octave=5, pan=.35,
           A2="""5, . 1 2 5 . 3 .  | 2 . #1 . 2 . . .   | 6, . 1 3 6 . 5 .  | 4 . 3 . 4 . . .
              | 5, . 1 2 5 . 3 .   | 4 . 6 . 1' . 6 4   | 2 . 4 . #7, . 2 . | 1 . . . 1 . . ."""),
      comp("pizzicato", -6, low=55, size=3, pan=.2, hold=.5, every=". x . x"),
      comp("harpsichord", -11, low=67, pan=-.35, hold=.5, B=". . x . . . x x"),
      comp("tremolo", -13, low=55, size=3, room=.6, hold=1, B="x", A2="x"),
      bass("contrabass", -5, low=31, hold=.45, every="1 . 5 . | 1 . 5 >"),
      drums("brush", -10, room=.35,
            every="""kick  x . . . x . . .
                     rim   . . . . . . x . | . . . x . . x .
                     hat   . . x o . . x o"""),
      swing=.6)


# ---- fishing and bosses ------------------------------------------------------

piece("BGM_Play_1", "G major", 152, "A A2 B A3 C",
      dict(A="I | I | IV | V | vi | iii | IV | V",
           A2="I | I | IV | V | vi | iii | IV V | I",
           B="IV | V | iii | vi | IV | V | I | I7",
           C="IV | IV | I | I | IV | IV | V | V"),
      tune("trumpet", 0, octave=4, pan=-.1, hold=.85,
           A="""5, 1 2 5 - 3 - 1   | 3 - 2 1 3 - 5 -    | 6, 1 2 6 - 4 - 1  | 2 - 7, - 2 - 5 -
              | 6 - 5 3 - 1 - 3    | 5 - 3 7, - 3 - 5   | 4 - 6 - 1' - 6 -  | 2' - - 7 5 - . .""",
           A2="""5, 1 2 5 - 3 - 1  | 3 - 2 1 3 - 5 -    | 6, 1 2 6 - 4 - 1  | 2 - 7, - 2 - 5 -
              | 6 - 5 3 - 1 - 3    | 5 - 3 7, - 3 - 5   | 4 - 6 - 7 - 2' -  | 1' - - - - - . .""",
           B=""". 4 6 4 1' - 6 -   | . 5 7 5 2' - 7 -   | . 3 5 7 - 5 3 -   | 6 - - - - - . .
              | . 4 6 4 1' - 6 -   | . 5 7 5 2' - 7 -   | 3' - - 2' 1' - 5 - | b7 - - - - - . ."""),
      second("alto sax", -5, of="trumpet", pan=.25, hold=.85, A2="x", B="x"),
      tune("steel drums", 0, octave=5, pan=.1, room=.6, roll=6,
           A3="""5, 1 2 5 - 3 - 1  | 3 - 2 1 3 - 5 -    | 6, 1 2 6 - 4 - 1  | 2 - 7, - 2 - 5 -
              | 6 - 5 3 - 1 - 3    | 5 - 3 7, - 3 - 5   | 4 - 6 - 7 - 2' -  | 1' - - - - - . .""",
           C="""6 . 6 4 . 6 1' .   | 6 - 4 - . . . .    | 5 . 5 3 . 5 1' .  | 5 - 3 - . . . .
              | 6 . 6 4 . 6 1' .   | 2' - 1' 6 - 4 - 6  | 7 . 7 5 . 7 2' .  | 7 - 5 - 2 - 5, -"""),
      comp("clean guitar", -6, low=59, size=3, pan=-.35, hold=.45, every=". x . x . x . X"),
      comp("organ", -12, low=55, size=3, pan=.35, hold=.5, every=". x . x . x . x", B="x"),
      bass("picked bass", -2, every="1 - 3 - 5 - 6 - | 8 - 6 - 5 - 3 -", C="1 . 1 1 . 1 5 ."),
      drums("standard", -4,
            A="""kick  x . . . x . . . | % | % | x . . . x . x .
                 snare . . x . . . x . | % | % | . . x . . x x x
                 hat   o x o x o x o X""",
            B="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . . x x . . . | % | % | % | % | % | % | x . x . x . x .
                 snare . . x . . . x . | % | % | % | % | % | % | x . x . x x X X
                 open  . x . x . x . x""",
            C="""kick  x . . x . . x .
                 conga1 . . x . . x . x
                 conga2 x . . x . . x .
                 cowbell x . x . x . x .
                 snare . | . | . | . | . | . | . . . . x . x . | x . x . x/x x X X"""))

piece("BGM_Play_2", "A dorian", 118, "A A2 B A3",
      dict(A="i7 | i7 | IV7 | IV7 | i7 | i7 | VII | V7",
           A2="i7 | i7 | IV7 | IV7 | i7 | i7 | VII | i7",
           B="bVIM7 | VII | i7 | III | bVIM7 | VII | V7sus4 | V7"),
      tune("alto sax", 0, octave=4, pan=-.1,
           A="""5, - 1 2 - 5 - 3   | - 1 - . . 1 2 3    | 4 - 6 - 4 3 - 1   | - 6, - . . . . .
              | 5, - 1 2 - 5 - 7   | - 5 - . . 5 7 1'   | 2' - 7 - 4 - 2 -  | #7, 2 4 5 - - . .""",
           A2="""5, - 1 2 - 5 - 3  | - 1 - . . 1 2 3    | 4 - 6 - 4 3 - 1   | - 6, - . . . . .
              | 5, - 1 2 - 5 - 7   | - 5 - . . 5 7 1'   | 2' - 7 - 4 - 2 -  | 1 - - - . . . ."""),
      tune("flute", 0, octave=4, pan=.1,
           B="""1' - - 5 3 - - 5   | 7 - - 4 2 - - 4    | 5 - - 3 1 - 3 5   | 7 - - - 5 - - -
              | 1' - - 5 3 - - 5   | 2' - - 7 4 - - 7   | 1' - - - - - 7 1' | #7 - - - 5 - . ."""),
      second("clarinet", -6, of="alto sax", pan=.3, A2="x"),
      comp("clavinet", -6, low=57, size=3, pan=-.35, hold=.5,
           every="x . . x . . x . . x . o x . o . | . . x . . x . . x . . x . o x ."),
      comp("funk guitar", -9, low=64, size=3, pan=.4, hold=.4, A2=". . x . . . x o", B=". x . x . x . x"),
      comp("strings", -9, low=64, size=3, pan=.2, room=.5, hold=1, A3="x", B="x"),
      bass("slap bass", -2, low=28, hold=.8,
           A="1 - . 1 . . 8 . . 1 . 7 8 . 5 7 | 1 - . 1 . . 8 . . 5 . 7 8 . . >",
           B="1 . 8 . 1 . 8 . 1 . 8 . 1 . 8 >"),
      drums("standard", -4,
            A="""kick  x . x . x . x . | % | % | x . x . x . x x
                 snare . . x . . . x . | % | % | . . x . . x x x
                 hat   x o o x x o o x x o o x x o o x
                 open  . . . . . . . x""",
            A3="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . x . x . x . | % | % | x . x . x . x x
                 snare . . x . . . x . | % | % | . . x . . x x x
                 clap  . . x . . . x .
                 open  . x . x . x . x
                 hat   x . x . x . x .""",
            B="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . x . x . x .
                 snare . . x . . . x . | % | % | % | % | % | % | x . x . x x X X
                 open  . x . x . x . x
                 cowbell x . x x . x . x"""))

piece("BGM_Play_3", "F major", 204, "A B A2",
      dict(A="I6 | % | #io7 | % | ii7 | % | V7 | % | iii7 | % | VI7 | % | ii7 | V7 | I6 | %",
           B="IVM7 | % | iv | % | iii7 | % | VI7 | % | II7 | % | ii7 | % | V7sus4 | % | V7 | %"),
      tune("marimba", 0, octave=5, pan=-.1, hold=1.2,
           A="""5 - - 3 - 1 - 5,   | - - 1 - 2 - 5 -    | 3 - - 5 - 3 - #1  | - - - - . . . .
              | 6 - - 4 - 2 - 6,   | - - 2 - 3 - 4 -    | 7 - - 5 - 4 - 2   | - - - - . . . .
              | 7 - - 5 - 3 - 5    | - - 7 - 2' - 7 -   | #1' - - 6 - 5 - 3 | - - - - . . . .
              | 4 - 6 - 1' - 6 -   | 7 - 5 - 4 - 2 -    | 1 - - 3 - 5 - 6   | - - - - . . . ."""),
      tune("flute", 0, octave=4, pan=.1,
           B="""1' - - - - - 6 -   | 3' - - - 1' - - -  | 1' - - - - - b6 -  | 4' - - - 1' - - -
              | 7 - - - - - 5 -    | 2' - - - 7 - - -   | 6 - - - - - #1' -  | 3' - - - - - . .
              | 2' - - 1' - 6 - #4 | - - - - 6 - 1' -   | 2' - - 1' - 6 - 4  | - - - - 6 - 1' -
              | 5 - - - 1' - - -   | 2' - - - 1' - - -  | 7 - - 5 - 7 - 2'   | - - - - . . . ."""),
      second("vibraphone", -6, of="marimba", pan=.3, hold=1.2, A2="x"),
      comp("nylon guitar", -5, low=53, strum=.008, pan=-.35, hold=.6,
           every="x . x . . x . x | . x . x . x x ."),
      comp("accordion", -12, low=58, size=3, pan=.35, hold=1,
           A2="x . . . . . x . | . . . x . . . .", B="x | -"),
      bass("bass", -3, every="1 - - 5 5 - - 1", hold=.8),
      drums("room", -5,
            every="""surdo . . . . x . . . | . . . . X . . x
                     kick  x . . x x . . x
                     shaker X o o x X o o x
                     rim   x . x . x x . x | . x . x . x x .
                     agogo1 x . . x . . . . | x . . x . . . .
                     agogo2 . . . . x . x . | . . . . . x . x""",
            B="""surdo . . . . x . . . | . . . . X . . x
                 kick  x . . x x . . x
                 shaker X o o x X o o x
                 rim   x . x . x x . x | . x . x . x x .
                 snare . | . | . | . | . | . | . | . | . | . | . | . | . | . | x . x x . x x . | x . x x X X X X"""))

piece("BGM_Play_Boss", "D minor", 168, "A A2 B C A3",
      dict(A="i | i | VI | VII | i | i | bII | V7",
           B="iv | VII | III | VI | iih7 | V7 | i | V7",
           C="i | i | bII/1 | bII/1 | i | i | V7/1 | V7"),
      tune("trombone", 0, octave=4, pan=-.15, room=.5,
           A="""5, - - - 1 - - 2   | 5 - - - - - 3 -    | 3 - - - 1 - 6, -  | 7, - - - 2 - - -
              | 5, - - - 1 - - 2   | 5 - - - - - 3 -    | 4 - - - 6 - 4 -   | 5 - - - #7, - - -""",
           C="""1 - - - . . 5, -   | 1 - - - 3 - - -    | b2 - - - . . 6, - | b2 - - - 4 - - -
              | 1 - - - . . 5, -   | 3 - - - 5 - - -    | #7, - - - 2 - - - | 5 - - - - - . ."""),
      tune("trumpet", 0, octave=4, pan=.1, room=.5,
           B="""1' - 6 4 6 - 1' -  | 7 - 4 2 4 - 7 -    | 7 - 5 3 5 - 7 -   | 6 - 3 1 3 - 6 -
              | 6 - 4 2 4 - 6 -    | 5 - #7, 2 5 - #7 - | 1' - - - . 5 #4 5 | 5 - - - . . . ."""),
      second("horns", -3, of="trombone", above=True, pan=.3, room=.5, A2="x", C="x"),
      second("brass", -6, of="trumpet", pan=-.3, room=.5, hold=.8, B="x"),
      comp("muted guitar", -5, low=50, pan=.35, room=.2,
           A="a a c a a d a a c a a d a c d c", B="a b c b a b c b a b c b d c b a"),
      comp("piano", -7, low=62, pan=.2, hold=.6,
           A="a c a d a c d c", B="a . c a . c d c", C="a . . . . . a ."),
      comp("tremolo", -9, low=57, size=4, pan=-.3, room=.5, hold=1, every="x"),
      comp("distortion", -10, low=40, pan=-.35, hold=.7, A2="p . p p . p p .", B="p p . p p . p ."),
      comp("choir", -8, low=60, pan=0, room=.6, hold=1, C="x", A3="x"),
      bass("picked bass", -2, low=33, hold=.7, every="1 1 1 1 1 1 1 >", C="1 . . . . . 1 1"),
      tune("timpani", -6, octave=2, room=.4,
           C="""1 . . . . . 1 1 | 1 . . . 1 . . . | 1 . . . . . 1 1 | 1 . . . 1 . . .
              | 1 . . . . . 1 1 | 1 . . . 1 . . . | . | ."""),
      drums("power", -4,
            A="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . . x x . . x | % | % | x . . x x . x x
                 snare . . x . . . x . | % | % | . . x . . x x x
                 hat   x x x x x x x x""",
            B="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x x . x x x . x
                 snare . . x . . . x .
                 ride  x . x . x . x .""",
            C="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . . . . . x x
                 tom3  . . . x . . . . | . . x . . x . .
                 tom4  . . . . x . . x | x . . . x . . x
                 snare . | . | . | . | . | . | o o o o x x x x | x x x x X X X X"""))

piece("BGM_WorldBoss", "C minor", 100, "A B A2",
      dict(A="i | i | i bII | V | VI | iv | bII | V7",
           B="i | bII | i/3 | iv | VI | VII | bII | V7"),
      tune("trombone", 0, octave=3, pan=-.15, room=.55,
           A="""1 - - 5, 1 - - -   | 3 - - 2 1 - 5, -   | 1 - - 1 b2 - 4 -  | 5 - - #4 5 - - -
              | 6 - - 5 3 - 1 -    | 4 - - 3 1 - 6, -   | b2 - - 4 6 - 4 -  | 5 - - - #7, - - -"""),
      tune("tuba", -3, octave=2, pan=.1, room=.5,
           A="""1 - - 5, 1 - - -   | 3 - - 2 1 - 5, -   | 1 - - 1 b2 - 4 -  | 5 - - #4 5 - - -
              | 6 - - 5 3 - 1 -    | 4 - - 3 1 - 6, -   | b2 - - 4 6 - 4 -  | 5 - - - #7, - - -"""),
      tune("horns", 0, octave=4, pan=.15, room=.6,
           B="""5, - 1 2 5 - - 3   | 4 - - b2 4 - 6 -   | 5 - 1' - 5 - 3 -  | 4 - - 5 6 - - -
              | 6 - 1' - 3' - 1' - | 2' - - 7 4 - 7 -   | b2' - - - 6 - 4 - | 5 - - - #7 - - -"""),
      second("trumpet", -4, of="horns", above=True, pan=-.2, room=.6, B="x"),
      comp("choir", -5, low=60, room=.7, hold=1, B="x", A2="x"),
      comp("church organ", -9, low=48, size=5, room=.6, hold=1, B="x", A2="x"),
      comp("distortion", -9, low=36, pan=-.3, hold=.8, every="p - . p p - . ."),
      comp("piano", -8, low=60, pan=.3, hold=.7,
           A="a . a b a . c . a . a b d . c b", B="a b c b a b c b a b c b a b c d"),
      comp("tremolo", -9, low=60, pan=.3, room=.5, hold=1, every="x"),
      bass("contrabass", -3, low=28, hold=.9, every="1 - . 1 1 - . 1"),
      tune("taiko", -3, octave=2, room=.5, hold=1, every="1 . . 1 1 . 1 . | 1 . . 1 1 . 1/1 1"),
      drums("power", -6, room=.4,
            A="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  X . . . . . x . | X . . x . . x .
                 snare . . . . X . . . | % | % | . . . . X . x x
                 tom4  . . . x . . . x""",
            B="""crash X . . . . . . . | . | . | . | X . . . . . . . | . | . | .
                 kick  X . . x . . x . | X . x . . x x .
                 snare . . . . X . . . | % | % | . . . . X . x/x x
                 ride  x . x . x . x ."""))


# ---- the lands: one motif in eleven climates ---------------------------------

piece("BGM_Land_1", "G major", 100, "A A2 B",                   # home bay: a mild morning
      dict(A="I | IV | I/3 | IV | vi7 | iii | IV | V7sus4 V7",
           A2="I | IV | I/3 | IV | vi7 | iii | IV V7 | I",
           B="IV | I/3 | ii7 | V | IV | I/3 | ii7 | V"),
      tune("ocarina", 0, octave=5, pan=-.1, room=.45,
           A="""5, - 1 2 5 - - 3   | 4 - - 3 1 - - -    | 3 - 5 - 1' - 7 5  | 6 - - - - - 5 6
              | 1' - - 7 6 - 3 -   | 5 - - 3 7, - - -   | 6, - 1 - 4 - 3 -  | 2 - - - - - . .""",
           A2="""5, - 1 2 5 - - 3  | 4 - - 3 1 - - -    | 3 - 5 - 1' - 7 5  | 6 - - - - - 5 6
              | 1' - - 7 6 - 3 -   | 5 - - 3 7, - - -   | 4 - 3 - 2 - 7, -  | 1 - - - - - . ."""),
      tune("accordion", -1, octave=4, pan=.15,
           B="""6 - 1' 6 4 - 6 -   | 5 - 1' 5 3 - 5 -   | 4 - 6 4 2 - 4 -   | 5 - - - - - 5 6
              | 1' - - 6 4 - 6 -   | 5 - - 3 1 - 3 -    | 2 - 3 4 6 - 4 -   | 5 - - - . . . ."""),
      second("clarinet", -6, of="ocarina", pan=.3, A2="x"),
      comp("nylon guitar", -4, low=50, pan=-.3, hold=2, every="a c e d c e d c"),
      comp("slow strings", -11, low=59, size=3, room=.55, hold=1, A2="x", B="x"),
      bass("upright bass", -4, every="1 - - 5 1 - 5 -"),
      drums("brush", -11,
            every="""shaker o x x o o x x o
                     rim    . . x . . . x .
                     kick   x . . . x . . ."""))

piece("BGM_Land_2", "C major", 108, "A A2 B",                   # palm islands: calypso
      dict(A="I | I | IV | V7 | I | vi | ii7 V7 | I",
           B="IV | I | V7 | I | IV | I/3 | II7 | V7"),
      tune("steel drums", 0, octave=5, pan=-.1, room=.6, roll=5,
           A="""5, . 1 2 . 5 . 3   | . 5 . 3 1 - . .    | 6, . 1 2 . 6 . 4  | . 5 . 4 2 - . .
              | 5 . 5 6 . 5 . 3    | . 1' . 6 3 - . .   | 4 . 3 2 7, . 2 .  | 1 - - . . . . ."""),
      tune("marimba", 0, octave=5, pan=.15,
           B="""4 4 . 6 . 1' 6 .   | 3 3 . 5 . 1' 5 .   | 2 2 . 4 . 7 4 .   | 3 - - 1 . . . .
              | 4 4 . 6 . 1' 6 .   | 3 3 . 5 . 1' 5 .   | #4 #4 . 6 . 2' 1' . | 7 - - 5 . . . ."""),
      second("vibraphone", -5, of="steel drums", pan=.3, hold=1.2, A="x"),
      comp("ukulele", -5, low=60, strum=.012, pan=-.35, hold=.6, every=". x x . x x . X"),
      comp("muted trumpet", -10, low=62, size=3, pan=.3, hold=.6,
           A2=". | . | . | . . . . . . x x", B=". | . . . . . . x x"),
      bass("bass", -3, hold=.8, every="1 - - 5 - - 1 -"),
      drums("standard", -6,
            every="""kick   x . . x . . x .
                     bongo1 . . x . . x . x
                     bongo2 x . . . x . . .
                     shaker x o x o x o x o
                     cowbell x . . x . . x . | . . x . x . . ."""))

piece("BGM_Land_3", "E dorian", 76, "A B",                      # fog banks: slow and veiled
      dict(A="i7 | IV/1 | i7 | III | VII | IV | v7 | i7",
           B="bVIM7 | VII | i7 | i7 | bVIM7 | VII | IV | v7"),
      tune("english horn", 0, octave=4, pan=-.1, room=.7,
           A="""5, - 1 2 5 - - 3   | 6 - - 4 1 - - -    | 5, - 1 2 5 - 7 -  | 5 - - - 3 - - 2
              | 4 - - 2 7, - - -   | 6, - 1 - 4 - - -   | 5 - 4 - 2 - 7, -  | 1 - - - - - . .""",
           B="""5 - - 3 1' - - -   | 7 - - 4 2 - - -    | 3 - - 2 1 - 5, -  | 1 - - - - - . .
              | 5 - - 3 1' - 3' -  | 2' - - 7 4 - 2 -   | 1' - 6 - 4 - 6 -  | 5 - - - - - . ."""),
      tune("pan flute", -7, octave=5, pan=.4, room=.9,
           A=". | . . . . . 1 4 1 | . | . . . . . 5 7 5 | . | . . . . . 4 6 4 | . | . . . 5, 1 2 5 -",
           B=". | . | . | . . . 5, 1 2 5 - | . | . | . | . . . . . 5 7 5"),
      comp("rhodes", -5, low=52, pan=-.3, room=.6, hold=2, every="a b c d e d c b"),
      comp("warm pad", -9, low=55, room=.6, hold=1, every="x"),
      comp("echo drops", -14, low=76, pan=.3, room=.8, every=". . . c . . . . | . . . . . b . d"),
      bass("fretless", -4, low=28, hold=1, every="1 - - - - - 5 -"),
      drums("orchestra", -13, room=.7,
            every="""tom4     x . . . . . . . | x . . . . . x .
                     triangle . . . . x . . ."""))

piece("BGM_Land_4", "D mixolydian", 112, "A A2 B B2 A3 B3",     # windy cliffs: a jig
      dict(A="I | I | VII | VII | I | IV | VII | I",
           B="I | VII | I | V | IV | I | VII | I"),
      tune("recorder", 0, octave=5, pan=-.1, hold=.9,
           A="""5, 1 2 5 - 3 | 3 1 2 3 - 5 | 7, 2 4 7 - 4 | 4 2 3 4 - 2
              | 5, 1 2 5 - 3 | 6 5 6 1' - 6 | 7 5 4 2 3 4 | 1 - - 1 - ."""),
      tune("accordion", 0, octave=4, pan=.1, hold=.85,
           B="""1' - 5 3 5 1' | 7 - 4 2 4 7 | 1' - 5 3 5 1' | 2' 1' #7 5 - -
              | 6 4 6 1' - 6 | 5 3 5 1' - 5 | 4 2 4 7 5 4 | 3 - 2 1 - ."""),
      tune("fiddle", -3, octave=4, pan=.3, hold=.9,
           A2="""5, 1 2 5 - 3 | 3 1 2 3 - 5 | 7, 2 4 7 - 4 | 4 2 3 4 - 2
              | 5, 1 2 5 - 3 | 6 5 6 1' - 6 | 7 5 4 2 3 4 | 1 - - 1 - ."""),
      second("clarinet", -6, of="recorder", pan=.3, A3="x"),
      second("recorder", -4, of="accordion", above=True, pan=-.3, B2="x", B3="x"),
      comp("mandolin", -6, low=55, strum=.012, pan=-.35, hold=.7, every="x . x X . x"),
      comp("banjo", -9, low=62, pan=.35, hold=1, B="a c d b c d", A3="a c d b c d"),
      bass("upright bass", -3, every="1 - - 5 - -"),
      drums("standard", -8,
            every="""tom4 X . o x . o
                     tamb . . x . . x""",
            A3="""tom4 X . o x . o
                  kick x . . x . .
                  snare . . x . . x | . . x . x x
                  tamb x . x x . x"""),
      beats=2)

piece("BGM_Land_5", "A hijaz", 104, "A B A2",                   # spice harbour: warm dust and bells
      dict(A="I | I | II | I | iv | I | vii | I",
           B="iv | vii | II | I | iv | I | II | I"),
      tune("oboe", 0, octave=4, pan=-.1, room=.4,
           A="""5, - 1 2 5 - - 3   | 3 - - 2 1 - - -    | 2 - 4 - 6 - 5 4   | 5 - - - - - . .
              | 6 - 5 4 6 - 1' -   | 5 - 4 3 5 - - -    | 4 - 3 2 4 - 2 -   | 1 - - - - - . .""",
           B="""1' - 7 6 1' - - -  | 7 - 6 5 7 - - -    | 6 - 5 4 6 - - -   | 5 - 6 5 3 - - -
              | 4 - 6 - 1' - 2' 1' | 5 - 3 - 5 - 1' -   | 6 - 4 - 2 - 4 -   | 3 - - - 1 - . ."""),
      tune("sitar", -3, octave=4, pan=.3, hold=1.3,
           A=". | . . . . 1 2/3 2 1 | . | . . . . 5 4/3 2 3 | . | . . . . 5 4/3 2 3 | . | . . . . 1 2/3 1 5,"),
      tune("shakuhachi", -5, octave=5, pan=.25, room=.6,
           A2="""5, - 1 2 5 - - 3  | 3 - - 2 1 - - -    | 2 - 4 - 6 - 5 4   | 5 - - - - - . .
              | 6 - 5 4 6 - 1' -   | 5 - 4 3 5 - - -    | 4 - 3 2 4 - 2 -   | 1 - - - - - . ."""),
      comp("dulcimer", -6, low=57, pan=-.3, hold=1, every="a . c a d . c a | a . c a d c b c"),
      comp("slow strings", -11, low=52, size=3, room=.5, hold=1, B="x", A2="x"),
      bass("upright bass", -3, low=33, every="1 - . 1 . . 5 ."),
      drums("standard", -6, room=.25,
            every="""conga2 X . . . x . . .
                     slap   . . x . . . x . | . . x x . . x .
                     bongo1 . o . x . o . x/x
                     tamb   . . x . . . x x"""))

piece("BGM_Land_6", "E major", 92, "A B A2",                    # ice sea: glass and breath
      dict(A="Iadd9 | Iadd9 | vi7 | vi7 | IVadd9 | IVadd9 | Vsus4 | V",
           B="vi7 | iii | IVadd9 | I | ii7 | V | I | Vsus4 V"),
      tune("pan flute", 0, octave=5, pan=-.1, room=.7,
           A="""5, - 1 2 5 - - -   | 3 - - - - - 2 1    | 6, - 1 2 6 - - -  | 5 - - - 3 - - -
              | 4 - - - 6 - 1' -   | 1' - - - 6 - 5 -   | 1 - - - 2 - - -   | 7, - - - - - . .""",
           B="""1' - - 7 6 - - -   | 7 - - 6 5 - - -    | 6 - - 5 4 - - -   | 5 - - - 3 - - -
              | 4 - 5 6 1' - - -   | 7 - 6 7 2' - - -   | 3' - - 2' 1' - - - | 5 - - - - - . ."""),
      tune("celesta", -6, octave=6, pan=.35, room=.7,
           A2="""5, - 1 2 5 - - -  | 3 - - - - - 2 1    | 6, - 1 2 6 - - -  | 5 - - - 3 - - -
              | 4 - - - 6 - 1' -   | 1' - - - 6 - 5 -   | 1 - - - 2 - - -   | 7, - - - - - . ."""),
      comp("glockenspiel", -10, low=76, pan=.4, room=.6, every="a . c . b . d . | a . c . e . d ."),
      comp("harp", -6, low=52, pan=-.35, room=.5, hold=2, every="a c d e f e d c"),
      comp("oohs", -9, low=56, size=3, room=.7, hold=1, B="x", A2="x"),
      comp("ice rain", -14, low=64, size=3, room=.7, hold=1, every="x"),
      comp("slow strings", -8, low=52, pan=.2, room=.6, hold=1, every="x"),
      bass("cello", -6, low=28, hold=1, every="1"),
      drums("orchestra", -14, room=.6,
            every="""jingle   x . x . x . x .
                     triangle . . . . x . . ."""))

piece("BGM_Land_7", "D major", 92, "A B A2",                    # blossom river: five notes are enough
      dict(A="I | vi7 | I | V7sus4 | IVM7 | iii7 | ii7 | V7sus4",
           B="vi7 | vi7 | ii7 | V7sus4 | IVM7 | I/3 | ii7 | V7sus4",
           A2="I | vi7 | I | V7sus4 | IVM7 | iii7 | ii7 V7sus4 | I"),
      tune("shakuhachi", 0, octave=5, pan=-.1, room=.55,
           A="""5, - 1 2 5 - - 3   | 3 - 2 1 6, - - -   | 5, - 1 2 5 - 6 -  | 5 - - - 2 - - -
              | 6 - - 5 3 - 1 -    | 5 - - 3 2 - - -    | 6, - 1 - 2 - 3 -  | 5 - - - - - . .""",
           A2="""5, - 1 2 5 - - 3  | 3 - 2 1 6, - - -   | 5, - 1 2 5 - 6 -  | 5 - - - 2 - - -
              | 6 - - 5 3 - 1 -    | 5 - - 3 2 - - -    | 6, - 2 - 5 - 2 -  | 1 - - - - - . ."""),
      tune("koto", 0, octave=5, pan=.15, hold=1.6,
           B="""6 - 1' 6 5 - 3 -   | 6 - - - 1'/6 5 3 5 | 2' - - 1' 6 - 5 - | 5 - - - 1/2 5 6 5
              | 3 - 5 6 1' - 6 -   | 5 - 3 2 1 - 3 -    | 2 - 3 5 6 - - 5   | 2 - - - - - . .""",
           A=". | . . . . 6,/1 2 3 5 | . | . . . . 5/6 5 2 1 | . | . . . . 3/5 3 2 3 | . | . . . . 5/6 5 3 2"),
      comp("shamisen", -8, low=57, pan=-.35, hold=1, every="a . c . d . c . | a . c . e d c ."),
      comp("slow strings", -8, low=57, size=3, pan=.2, room=.55, hold=1, every="x"),
      bass("upright bass", -5, every="1 - - - 5 - - -"),
      drums("orchestra", -10, room=.5,
            every="""tom4  x . . . . . . . | x . . . . x . .
                     wood1 . . . . x . . . | . . x . x . . .
                     triangle . . . . . . . . | . . . . x . . ."""))

piece("BGM_Land_10", "C dorian", 132, "A A2 B A3",              # storm coast: wind in the rigging
      dict(A="i | VII | bVI | VII | i | III | bVI | V",
           B="bVI | VII | i | i | bVI | VII | IV | V"),
      tune("horns", 0, octave=4, pan=-.15, room=.5,
           A="""5, - 1 2 5 - - 3   | 4 - - 2 7, - - -   | b6, - 1 - 3 - 1 - | 2 - - 3 4 - - -
              | 5 - - 3 1' - - 5   | 7 - - 5 3 - 5 -    | b6 - - 5 3 - 1 -  | 2 - - - #7, - - -"""),
      tune("fiddle", 0, octave=4, pan=.1, room=.5,
           B="""1' - - b6 1' - 3' - | 2' - - 7 4 - 7 -  | 1' - - 5 3 - 5 -  | 1' - - - - - . .
              | 1' - - b6 3' - 1' - | 2' - - 4' 2' - 7 - | 1' - - - 6 - 1' - | 2' - - - #7 - - -"""),
      second("trumpet", -4, of="horns", above=True, pan=.25, room=.5, A3="x"),
      second("horns", -5, of="fiddle", pan=-.3, room=.5, B="x"),
      comp("dulcimer", -4, low=60, pan=.3, hold=1,
           A="a c b c a c b c a c b c a c d c", B="a b c d c b a b c d c b a b c b"),
      comp("harp", -9, low=60, pan=-.4, room=.5, hold=2, B="a b c d e f g h"),
      comp("slow strings", -9, low=48, size=4, pan=-.2, room=.5, hold=1, every="x"),
      bass("contrabass", -3, low=28, hold=.7, every="1 . 1 1 . 1 1 ."),
      drums("orchestra", -5, room=.35,
            A="""tom4  X . . x . . x . | X . . x . x x .
                 tom2  . . x . . x . x
                 snare . . . . x . . .""",
            A2="""crash X . . . . . . . | . | . | . | . | . | . | .
                  tom4  X . . x . . x . | X . . x . x x .
                  tom2  . . x . . x . x
                  snare . . o o X . o o | . . o o X o x x""",
            B="""crash X . . . . . . . | . | . | . | X . . . . . . . | . | . | .
                 tom4  X . . . x . . .
                 snare . . o o x . o o
                 tamb  . . x . . . x ."""))

piece("BGM_Land_13", "E phrygian", 112, "A B A2",               # fire mountain: drums under the deck
      dict(A="i | II | i | II | i | vii | II | i",
           B="VI | III | II | i | VI | vii | II | i"),
      tune("trombone", 0, octave=4, pan=-.1, room=.45,
           A="""5, - 1 2 5 - - 3   | 4 - - 3 2 - - -    | 1 - 3 - 5 - 3 -   | 6 - - 5 4 - 2 -
              | 5 - 5 6 5 - 3 -    | 7 - - 6 4 - 2 -    | 6, - 2 - 4 - 2 -  | 1 - - - . . . .""",
           B="""3 - - 5 1' - - -   | 7 - - 5 3 - - -    | 6 - - 4 2 - - -   | 5 - - 3 1 - - -
              | 3 - - 5 1' - 3' -  | 2' - - 7 4 - 7 -   | 6 - - 4 2 - 4 -   | 5 - - - . . . ."""),
      tune("pan flute", -3, octave=5, pan=.3, room=.6,
           A2="""5, - 1 2 5 - - 3  | 4 - - 3 2 - - -    | 1 - 3 - 5 - 3 -   | 6 - - 5 4 - 2 -
              | 5 - 5 6 5 - 3 -    | 7 - - 6 4 - 2 -    | 6, - 2 - 4 - 2 -  | 1 - - - . . . ."""),
      comp("marimba", -4, low=52, pan=-.3, hold=1,
           every="a . c a . d a . c a . d c . b . | a . c a . d a . c a . e d . c ."),
      comp("choir", -8, low=55, size=3, room=.6, hold=1, B="x", A2="x"),
      bass("synth bass", -3, low=28, hold=.8, every="1 . . 1 . . 1 ."),
      tune("taiko", -2, octave=2, room=.4, hold=1, every="1 . . 1 . . 1 . | 1 . . 1 . 1 1 ."),
      drums("standard", -6, room=.3,
            every="""conga2 x . x . . x . x
                     conga1 . x . . x . x .
                     tom4  X . . . . . . . | X . . . . . x x
                     shaker x o x o x o x o
                     claves x . . x . . x . | . . x . x . . ."""))

piece("BGM_Land_14", "D minor", 138, "A A2 B B2 A3",            # ghost fleet: a waltz for nobody
      dict(A="i | i | iv | i | VI | iih7 | V7 | V7",
           A2="i | i | iv | i | iih7 | V7 | i | i",
           B="VI | VII | III | i | iv | i | II7 | V7",
           B2="VI | VII | III | i | iv | i | V7 | i"),
      tune("music box", 0, octave=5, pan=-.1, room=.6, hold=1.5,
           A="5, - 1 - - 2 | 5 - 3 | 4 - 6 | 5 - - | 3 - 1 | 2 - 4 | #7, 2 4 | 5 - -",
           A2="5, - 1 - - 2 | 5 - 1' | 1' - 6 | 5 - 3 | 4 - 2 | #7, - 2 | 1 - - | - - ."),
      tune("solo vox", -1, octave=4, pan=.1, room=.7, hold=1,
           B="1' - - | 7 - 2' | 3' - 7 | 1' - 5 | 6 - 1' | 5 - 3 | #4 - 2 | 5 - -",
           B2="1' - - | 7 - 2' | 3' - 7 | 1' - 5 | 6 - 1' | 5 - 3 | 2 - #7, | 1 - -"),
      comp("pizzicato", -6, low=57, size=3, pan=.25, hold=.6, every=". x x"),
      comp("accordion", -11, low=57, size=3, pan=-.35, hold=.6, B=". x x", A2=". x x"),
      comp("tremolo", -12, low=62, size=3, pan=.3, room=.7, hold=1, B="x", A3="x"),
      comp("celesta", -12, low=86, pan=.4, room=.7, A3=". . b a c . | . . . . . .", B2=". . b a c . | . . . . . ."),
      bass("contrabass", -4, low=28, hold=.6, every="1 . . | 5 . .", B="1 . ."),
      drums("brush", -13, room=.5,
            every="""kick     x . .
                     rim      . x x
                     triangle . | . | . | x . ."""),
      beats=3)

piece("BGM_Land_15", "Eb major", 108, "A A2 B",                 # star sea: the far end, wide open
      dict(A="I | V/7 | vi7 | IVM7 | bVI | bVII | I | Vsus4 V",
           A2="I | V/7 | vi7 | IVM7 | bVI | bVII | I | I",
           B="IVM7 | V | iii7 | vi7 | IVM7 | V | I/3 | Vsus4 V"),
      tune("ocarina", 0, octave=5, pan=-.1, room=.55,
           A="""5, - 1 2 5 - - 3   | 2 - 5 - 7 - 5 -    | 1' - - 7 6 - 5 -  | 3 - - - 5 - 6 -
              | 1' - - - b3' - 1' - | 2' - - - 4' - 2' - | 3' - - 2' 1' - 5 - | 5 - - - - - . .""",
           A2="""5, - 1 2 5 - - 3  | 2 - 5 - 7 - 5 -    | 1' - - 7 6 - 5 -  | 3 - - - 5 - 6 -
              | 1' - - - b3' - 1' - | 2' - - - 4' - 2' - | 3' - - 2' 1' - - - | - - - - - - . ."""),
      tune("flute", 0, octave=5, pan=.1, room=.55,
           B="""1' - - 7 6 - 3 -   | 7 - - 6 5 - 2 -    | 5 - - 7 2' - 7 -  | 1' - - - - - 6 1'
              | 3' - - - 1' - 6 -  | 2' - - - 7 - 5 -   | 1' - - 2' 3' - 1' - | 1' - - - 7 - - -"""),
      second("horns", -6, of="ocarina", octave=-1, pan=.3, room=.5, A2="x"),
      comp("polysynth", -8, low=63, pan=.35, room=.4, hold=.7, every="a c d e d c d c a c d e d c d e"),
      comp("fantasia", -8, low=56, pan=-.2, room=.5, hold=1, every="x"),
      comp("strings", -8, low=58, pan=.2, room=.5, hold=1, A2="x", B="x"),
      comp("crystal", -13, low=80, pan=-.4, room=.8, every="d . b . c . a ."),
      bass("synth bass", -3, low=27, hold=.8, every="1 . 1 1 . 1 1 ."),
      drums("electronic", -6,
            A="""kick  x . . x x . . .
                 clap  . . x . . . x .
                 hat   x o x o x o x o""",
            A2="""crash X . . . . . . . | . | . | . | . | . | . | .
                  kick  x . . x x . . x
                  snare . . x . . . x . | % | % | . . x . . x x x
                  hat   x o x o x o x o
                  open  . . . . . . . x""",
            B="""crash X . . . . . . . | . | . | . | . | . | . | .
                 kick  x . x . x . x .
                 snare . . x . . . x . | % | % | % | % | % | % | x . x . x x X X
                 open  . x . x . x . x"""))


# ---- the test of the notes, and the command line -----------------------------

NAMES = "C Db D Eb E F F# G Ab A Bb B".split()


def clashes(piece):
    """Places where a tune leaves its chord on a strong beat or parts rub by a semitone."""
    chords, offset = [], 0
    for name in piece.form:
        for chord in piece.harmony(name):
            chord.start += offset
            chords.append(chord)
        offset += piece.length(name) * piece.beats
    pitched = [part for part in piece.parts if not isinstance(part, Drums) and part.sound != "taiko"]
    parts = [(part.sound, piece.play(part)) for part in pitched]
    place = lambda beat: f"bar {int(beat // piece.beats) + 1} beat {beat % piece.beats + 1:g}"
    for part, (sound, notes) in zip(pitched, parts):
        for note in notes if isinstance(part, (Tune, Second)) else ():
            chord = chord_at(chords, note.start)
            strong = note.start % piece.beats in {4: (0, 2), 3: (0,), 2: (0, 1)}[piece.beats] or note.length >= 1.5
            colour = (note.pitch - chord.tones[0]) % 12 in (2, 9) and (note.pitch - 1) % 12 not in chord.tones
            if strong and note.pitch % 12 not in chord.tones + [chord.bass] and not colour:
                yield f"{place(note.start)}: {sound} {note.token} ({NAMES[note.pitch % 12]}) over " \
                      f"{' '.join(NAMES[t] for t in chord.tones)}"
    sounding = sorted(((n, sound) for sound, notes in parts for n in notes), key=lambda pair: pair[0].start)
    for i, (one, first) in enumerate(sounding):
        for other, then in sounding[i + 1:]:
            if other.start >= one.start + one.length - .5:
                break
            overlap = min(one.start + one.length, other.start + other.length) - other.start
            pair = {one.pitch % 12, other.pitch % 12}
            if (one.pitch - other.pitch) % 12 in (1, 11) and abs(one.pitch - other.pitch) < 14 and overlap >= 1 \
                    and not pair <= set(chord_at(chords, other.start).tones):
                yield f"{place(other.start)}: {first} {one.token} ({NAMES[one.pitch % 12]}) against " \
                      f"{then} {other.token} ({NAMES[other.pitch % 12]})"


def main(words):
    check = "--check" in words
    chosen = [PIECES["BGM_" + word] for word in words if word != "--check"] or list(PIECES.values())
    if check:
        for piece in chosen:
            print(f"{piece.name}: {piece.bars()} bars, {piece.samples() / RATE:.1f} s")
            for clash in clashes(piece):
                print("   ", clash)
        return
    with ThreadPoolExecutor(4) as pool:
        for path in pool.map(lambda piece: render(piece, SOUNDS / "BGM"), chosen):
            print(path.name, "%.1f LUFS, peak %.1f dBFS" % loudness(path))


if __name__ == "__main__":
    main(sys.argv[1:])
