#!/usr/bin/env python3
"""Gives hts_engine as much to do as our engine has:

    equal_voice.py VOICE.htsvoice EQUAL.htsvoice

The free voice has spectra of 45 coefficients for 32 kHz, the one that we make of it 25 for
16 kHz. The trees and everything else stay as they are.
"""
import array
import math
import re
import sys

SOURCE, TARGET = 45, 25


def warp(w, alpha):
    return w + 2 * math.atan2(alpha * math.sin(w), 1 - alpha * math.cos(w))


def spectrum_map(points=512):
    """What each coefficient of the source adds to one of ours, as tools/voicebuild does it."""
    places = [(k + 0.5) * math.pi / points for k in range(points)]
    sources = [warp(warp(t, -0.42) / 2, 0.45) for t in places]
    return [[sum(math.cos(i * t) * math.cos(j * s) for t, s in zip(places, sources)) * (1 if i == 0 else 2) / points
             for j in range(SOURCE)] for i in range(TARGET)]


def convert(block, rows, squares):
    """Rows of means, then as many of variances, for each pdf behind the counts."""
    counts, values = block[:4 * rows[0]], array.array('f', block[4 * rows[0]:])
    out = array.array('f')
    for at in range(0, len(values), SOURCE):
        row = values[at:at + SOURCE]
        is_mean = at // SOURCE % (2 * rows[1]) < rows[1]
        out.extend(sum(a * b for a, b in zip(line, row)) for line in (MAP if is_mean else squares))
    return counts + out.tobytes()


MAP = spectrum_map()


def main(source, target):
    data = open(source, 'rb').read()
    mark = data.index(b'[DATA]\n') + len(b'[DATA]\n')
    header, body = data[:mark].decode('latin-1'), data[mark:]
    squares = [[value * value for value in line] for line in MAP]
    parts = {}

    def move(match):
        """Puts a part of the file behind those before it."""
        name, ranges = match[1], []
        for first, last in re.findall(r'(\d+)-(\d+)', match[2]):
            block = body[int(first):int(last) + 1]
            if name == 'STREAM_PDF[MCP]':
                block = convert(block, (5, 3), squares)
            elif name == 'GV_PDF[MCP]':
                block = convert(block, (1, 1), squares)
            begin = sum(map(len, parts.values()))
            parts[len(parts)] = block
            ranges.append(f'{begin}-{begin + len(block) - 1}')
        return f'{name}:{",".join(ranges)}'

    head, position = header.split('[POSITION]\n')
    head = head.replace('SAMPLING_FREQUENCY:32000', 'SAMPLING_FREQUENCY:16000').replace('FRAME_PERIOD:160', 'FRAME_PERIOD:80')
    head = head.replace(f'VECTOR_LENGTH[MCP]:{SOURCE}', f'VECTOR_LENGTH[MCP]:{TARGET}').replace('ALPHA=0.45', 'ALPHA=0.42')
    position = re.sub(r'^([^:\n]+):([\d,-]+)$', move, position, flags=re.M)
    with open(target, 'wb') as out:
        out.write(f'{head}[POSITION]\n{position}'.encode('latin-1') + b''.join(parts.values()))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
