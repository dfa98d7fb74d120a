"""What Festival's lexicon knows of English parts of speech, as rules for a trees.txt.

A line there is ("close" ((jj -8.1) (vb -7.4) ) () ): logarithms of the share that the word has of
all adjectives and of all verbs. A second file counts which part of speech follows which.
"""
import collections
import math
import re
import struct

ENTRY = re.compile(r'\("([A-Za-z][a-z]+)" \((.*?)\) \(\) \)')
SHARE = re.compile(r'\((\w+) (-[\d.]+)\)')
CHOSEN = 'nn nns nnp nnps vb vbd vbg vbn vbp vbz jj jjr jjs rb rbr cd'.split()  # trees.txt knows the others by heart
# Parts of speech of tags.txt, and which of Festival's they precede words like.
BEFORE = {tag: tag for tag in CHOSEN + 'rbs prp dt in to cc md wp wdt wrb pos rp'.split()} | {'prps': 'pos', 'aux': 'vbz', '0': 'punc'}
SURE = 4.5  # points of a word that is always the same
WEAK = 0.5  # so few points aren't worth the time that they cost


def read_counts(path):
    """Of each part of speech behind each other one. Numbers below 0 repeat the one before them."""
    _, names, _, data = path.read_bytes().split(b'\n', 3)
    names = names.decode().split()
    counts = []
    for (number,) in struct.iter_unpack('>d', data):
        counts += [number] if number >= 0 else [counts[-1]] * int(-number - 1)
    behind = collections.defaultdict(collections.Counter)
    for i, count in enumerate(counts):  # by the one but one before, the one before, and itself
        behind[names[i // len(names) % len(names)]][names[i % len(names)]] += count
    return behind


def rules(folder):
    behind = read_counts(folder / 'wsj.wp39.tri.ngrambin')
    all_counts = sum(behind.values(), collections.Counter())
    share = {tag: count / all_counts.total() for tag, count in all_counts.items()}

    words = collections.defaultdict(list)  # by part of speech and points
    known = set()
    for line in (folder / 'wsj.wp39.poslexR').read_text(encoding='latin-1').splitlines():
        entry = ENTRY.match(line)
        if not entry:
            continue
        known.add(entry[1])
        found = {tag: math.exp(float(value)) * share[tag] for tag, value in SHARE.findall(entry[2]) if tag in share}
        if set(found) == {'vbz'}:  # "convicts" may name several, too
            found['nns'] = found['vbz'] / 8
        for tag, value in found.items():
            points = round(2 * (SURE + math.log(value / sum(found.values())))) / 2
            if tag in CHOSEN and points > 0:
                words[tag, points].append(entry[1])

    for (tag, points), texts in words.items():
        yield f'key PoS, model 1, word {"|".join(texts)}, class {tag} = {points}'
    yield f'key PoS, model 1, word {"|".join(sorted(known))} = 0'  # their endings tell nothing more
    for before, like in BEFORE.items():
        for tag in CHOSEN:
            points = math.log((behind[like][tag] + 0.5) / behind[like].total() / share[tag])
            if abs(points) > WEAK:
                yield f'key PoS, model 2, before-pos {before}, class {tag} = {max(-4, points):.1f}'
