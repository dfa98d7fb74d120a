#!/usr/bin/env python3
"""Learns from where writers put commas after which words the voice may pause, by the parts
of speech around them:

    learn_breaks.py WORDS_PROGRAM data/zh_CN/breaks.txt TEXT_FILE...

WORDS_PROGRAM is build/tools/quality/mandarin-words. The texts are prose, plain or HTML;
breaks.txt was made from libreoffice-help-zh-cn and manpages-zh of Debian 12.
"""
import collections
import gzip
import html
import math
import pathlib
import random
import re
import subprocess
import sys

PLACES = ['second before', 'before', 'word', 'next', 'second next', 'third next']
COMMAS = '，；：'
ROUNDS = 6
RARE = 200  # what is seen less often has no weight

# Commas stand where a writer needs them, pauses where a speaker may breathe: these are more.
READINESS = 1.0


def sentences(path):
    data = path.read_bytes()
    text = (gzip.decompress(data) if path.suffix == '.gz' else data).decode('utf-8', 'ignore')
    text = html.unescape(re.sub(r'<[^>]*>', '\n' if path.suffix == '.html' else '', text))
    for sentence in re.split(r'[。！？\n]', text):
        hanzi = len(re.findall('[\u4e00-\u9fff]', sentence))
        if hanzi >= 8 and hanzi > 0.8 * len(sentence.strip()):
            yield sentence.strip()


def tags_of(program, texts):
    """The parts of speech of each text; a comma has "," instead."""
    output = subprocess.run([program], input='\n'.join(texts) + '\n', text=True, capture_output=True, check=True).stdout
    for line in output.splitlines():
        words = [word.rsplit('/', 2) for word in line.split('\t') if word]
        yield [',' if text[0] in COMMAS else tag for text, tag, _ in words]


def examples(sentences_tags):
    """What stands around the end of each word, and whether a comma does. It would see all
    other commas, too, which the module takes for one of its "etc" words."""
    for tags in sentences_tags:
        for i, tag in enumerate(tags[:-1]):
            if tag != ',':
                comma = tags[i + 1] == ','
                around = ['', '', *tags][i:i + 3] + (tags[i + 1 + comma:] + ['', '', ''])[:3]
                yield [(place, 'etc' if t == ',' else t) for place, t in enumerate(around) if t], comma


def learn(data):
    weights, always = collections.defaultdict(float), 0.0
    for turn in range(ROUNDS):
        random.Random(turn).shuffle(data)
        rate = 0.05 / (1 + turn)
        for features, comma in data:
            score = always + sum(weights[f] for f in features)
            step = rate * (comma - 1 / (1 + math.exp(-score)))
            always += step
            for f in features:
                weights[f] += step
    return weights, always


def main(program, output, *paths):
    texts = sorted({s for path in paths for s in sentences(pathlib.Path(path))})
    data = list(examples(tags_of(program, texts)))
    seen = collections.Counter(f for features, _ in data for f in features)
    data = [([f for f in features if seen[f] >= RARE], comma) for features, comma in data]
    weights, always = learn(data)
    print(f'{len(texts)} sentences, {len(data)} places, {100 * sum(c for _, c in data) / len(data):.1f} % with a comma', file=sys.stderr)

    # Writers put commas before the subject of a clause, too, and before quotations. Most such words
    # without a comma are objects, or parts of names.
    for tag in 'r', 'etc':
        weights[PLACES.index('next'), tag] = 0

    with open(output, 'w', encoding='utf-8') as out:
        out.write('# Where the voice pauses without a comma: what the parts of speech around the end of a\n'
                  '# word say for it. It pauses where the sum is above 0. Made by\n'
                  '# src/mandarin/tables/learn_breaks.py from where writers put commas.\n\n'
                  f'[always]\npause = {always + READINESS:.2f}\n')
        for place, name in enumerate(PLACES):
            out.write(f'\n[{name}]\n')
            for (at, tag), weight in sorted(weights.items()):
                if at == place:
                    out.write(f'{tag} = {weight:.2f}\n')


if __name__ == '__main__':
    if len(sys.argv) < 4:
        sys.exit(__doc__)
    main(*sys.argv[1:])
