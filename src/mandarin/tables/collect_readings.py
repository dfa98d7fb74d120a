#!/usr/bin/env python3
"""Finds out how the words of the Mandarin lexicon are read with few tables: by character,
by character and part of speech, and word by word where that isn't enough.

    src/mandarin/tables/collect_readings.py build/packages data/zh_CN
"""
import collections
import pathlib
import sys

import sources
import syllables

# How many rows each table may have.
POLYPHONES = 1130  # characters
KEYS = {'n': 882, 'v': 753, 'a': 355, 'i': 319, 'l': 296, 'd': 247, 'b': 159, '_': 135, 'j': 124, 't': 89, 'r': 81, 'z': 80, 'q': 80,
        'm': 66, 's': 63, 'c': 59, 'f': 32, 'p': 30, 'u': 19, 'o': 9}
SINGLE = {'GB 2312': 2707, 'others': 85}  # characters with one reading
DEFAULTS = 6531
RARE = '齉堃崐垚'  # in names; not in GB 2312
WORDS = {2: 1062, 3: 255, 4: 304, 'longer': 45}


def is_gb2312(character):
    code = sources.gbk_code(character)
    return 0xB0 <= code >> 8 <= 0xF7 and code & 0xFF > 0xA0


def parse_corrections(lines):
    """{(word, part of speech or ''): syllables}"""
    result = {}
    for line in lines:
        left, right = (side.split() for side in line.split('='))
        for tag in left[1:] or ['']:
            result[left[0], tag] = right
    return result


class Tables:
    """What the engine will read by, in its order."""

    def __init__(self):
        self.words, self.by_tag, self.default = {}, {}, {}

    def of_character(self, character, tag):
        return self.by_tag.get((character, tag)) or self.default.get(character, '')

    def of_word(self, word, tag):
        return self.words.get(word) or [self.of_character(c, tag) for c in word]


def main(packages, folder):
    by_hand = sources.sections(pathlib.Path(folder, 'corrections.txt'))
    corrections = parse_corrections(by_hand['readings'])
    tags = {word: title for title, lines in sources.sections(pathlib.Path(folder, 'lexicon.txt')).items()
            for line in lines for word in line.split()}
    counts = {word: count for word, count, _ in sources.counted_words(packages)}

    readings = {word: [syllables.nearest(s) for s in reading] for word, reading in sources.word_readings(packages)}
    readings |= {word: reading for (word, tag), reading in corrections.items() if not tag}
    for word in ' '.join(by_hand['light ends']).split():
        readings[word][-1] = syllables.nearest(readings[word][-1][:-1] + '5')

    # How often each character of the lexicon's words is read in which way.
    uses = collections.defaultdict(lambda: collections.defaultdict(collections.Counter))
    for word, tag in tags.items():
        for c, syllable in zip(word, readings.get(word, ())):
            if syllable and (len(word) > 1 or tag not in [t for w, t in corrections if w == word]):
                uses[c][tag][syllable] += counts.get(word, 1)
    elsewhere = collections.defaultdict(collections.Counter)
    for word, reading in readings.items():
        for c, syllable in zip(word, reading):
            if syllable and len(word) > 1:
                elsewhere[c][syllable] += counts.get(word, 1)

    tables = Tables()
    by_unihan = {c: sources.numbered(reading.split()[0]) for c, reading in sources.unihan('kMandarin')}
    for c in {*by_unihan, *elsewhere}:
        if not sources.gbk_code(c):
            continue
        total = sum(uses[c].values(), collections.Counter()) or elsewhere[c]
        usual = total.most_common(1)[0][0] if total else syllables.nearest(by_unihan.get(c, '') or '')
        usual = corrections.get((c, ''), [usual])[0]
        if usual:
            tables.default[c] = usual

    # What a part of speech gains over the usual reading decides who gets a row.
    keys = {(c, tag): reading[0] for (c, tag), reading in corrections.items() if tag}
    gains = collections.Counter()
    for c, by_tag in uses.items():
        for tag, total in by_tag.items():
            if tag in KEYS and (c, tag) not in keys and len(elsewhere[c]) > 1 and is_gb2312(c):
                best, count = total.most_common(1)[0]
                gains[c, tag, best] = (count - total[tables.default[c]], count)
    room = collections.Counter(KEYS) - collections.Counter(tag for _, tag in keys)
    characters = {c for c, _ in keys}
    for (c, tag, best), _ in gains.most_common():
        if room[tag] > 0 and (c in characters or len(characters) < POLYPHONES):
            room[tag] -= 1
            characters.add(c)
            keys[c, tag] = best
    tables.by_tag = keys

    wrong = [(counts.get(word, 1), word) for word, tag in tags.items()
             if len(word) > 1 and len(word) < 10 and (reading := readings.get(word)) and all(reading) and tables.of_word(word, tag) != reading]
    room = dict(WORDS)
    asked = {word for word, tag in corrections if not tag}
    for _, word in sorted(wrong, key=lambda row: (row[1] not in asked, -row[0], row[1])):
        length = len(word) if len(word) in WORDS else 'longer'
        if room[length] > 0:
            room[length] -= 1
            tables.words[word] = readings[word]
    missed = sum(a != b for word, tag in tags.items() if word in readings
                 for a, b in zip(tables.of_word(word, tag), readings[word]))
    print(len(wrong), 'words are read otherwise than their characters;', len(tables.words), 'rows;', missed, 'syllables stay wrong',
          file=sys.stderr)

    write(pathlib.Path(folder, 'readings.txt'), tables, {c: sum(elsewhere[c].values()) for c in tables.default})


def write(path, tables, uses):
    polyphones = {c for c, _ in tables.by_tag}
    others = sorted((c for c in tables.default if c not in polyphones), key=lambda c: (-uses[c], c))
    single = [c for c in others if is_gb2312(c)][:SINGLE['GB 2312']] + [c for c in others if not is_gb2312(c)][:SINGLE['others']]
    default = [c for c in sorted(tables.default, key=lambda c: (-uses[c], c)) if is_gb2312(c)][:DEFAULTS] + list(RARE)

    def rows(characters):
        groups = collections.defaultdict(str)
        for c in characters:
            groups[tables.default[c]] += c
        return [f'{syllable} = {group}' for syllable, group in sorted(groups.items())]

    lines = ['# Made by src/mandarin/tables/collect_readings.py from @pinyin-pro/data 1.3.1 (see licences.txt) and Unicode 15.',
             '', '# Words that sound otherwise than their characters.', '[words]']
    lines += [f'{word} = {" ".join(reading)}' for word, reading in tables.words.items()]
    lines += ['', '# Characters whose reading depends on the part of speech of their word.', '[parts of speech]']
    for c in sorted(polyphones, key=lambda c: (-uses.get(c, 0), c)):
        groups = collections.defaultdict(list)
        for (other, tag), reading in tables.by_tag.items():
            if other == c:
                groups[reading].append(tag)
        lines.append(f'{c} = ' + ', '.join(f'{reading} {" ".join(sorted(group))}' for reading, group in groups.items()))
    lines += ['', '# Characters with one reading.', '[characters]', *rows(single)]
    lines += ['', '# How characters are read when nothing above tells.', '[otherwise]', *rows(default)]
    path.write_text('\n'.join(lines) + '\n', encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
