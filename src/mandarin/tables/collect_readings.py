#!/usr/bin/env python3
"""Finds out how the words of the Mandarin lexicon are read with few tables: by character,
by character and part of speech, and word by word where that isn't enough.

    src/mandarin/tables/collect_readings.py build/packages data/zh_CN
"""
import collections
import pathlib
import sys

import lists
import sources
import syllables

# How many rows each table may have.
POLYPHONES = 1130  # characters
KEYS = {'n': 882, 'v': 753, 'a': 355, 'i': 319, 'l': 296, 'd': 247, 'b': 159, '_': 135, 'j': 124, 't': 89, 'r': 81, 'z': 80, 'q': 80,
        'm': 66, 's': 63, 'c': 59, 'f': 32, 'p': 30, 'u': 19, 'o': 9}
SINGLE = {'GB 2312': 2707, 'others': 85}  # characters with one reading
DEFAULTS = 6531
RARE = '齉堃崐垚'  # in names; not in GB 2312
UNKNOWN = -2  # uses of a character that is no word, as a power of 2
SELDOM = 4  # phrases used less often than this were never counted and have no row


def is_gb2312(character):
    code = sources.gbk_code(character)
    return 0xB0 <= code >> 8 <= 0xF7 and code & 0xFF > 0xA0


class Tables:
    """What the engine will read by, in its order."""

    def __init__(self):
        self.words, self.by_tag, self.default = {}, {}, {}

    def of_character(self, character, tag):
        return self.by_tag.get((character, tag)) or self.default.get(character, '')


def cut(phrase, uses):
    """Into the words that are used most, as the engine does it."""
    best = [(0, [])]
    for end in range(1, len(phrase) + 1):
        best.append(max((best[start][0] + uses.get(phrase[start:end], UNKNOWN) - lists.ALL_USES, [*best[start][1], phrase[start:end]])
                        for start in range(end) if phrase[start:end] in uses or end - start == 1))
    return best[-1][1]


def main(packages, folder):
    by_hand = lists.Lists(folder)
    corrections = lists.corrected_readings(by_hand.corrections)
    tags = by_hand.tags
    counts = {word: count for word, count, _ in sources.counted_words(packages)}
    readings = {word: [syllables.nearest(s) for s in reading] for word, reading in sources.word_readings(packages)}

    by_unihan = {c: sources.numbered(reading.split()[0]) for c, reading in sources.unihan('kMandarin')}

    def is_full(c, syllable):
        """Light syllables say nothing about others, except for characters that are always light."""
        return syllable and (syllable[-1] != '5' or by_unihan.get(c, '5')[-1] == '5')

    # How often each character of the lexicon's words is read in which way.
    uses = collections.defaultdict(lambda: collections.defaultdict(collections.Counter))
    for word, tag in tags.items():
        for c, syllable in zip(word, readings.get(word, ())):
            if is_full(c, syllable) and (len(word) > 1 or tag not in [t for w, t in corrections if w == word]):
                uses[c][tag][syllable] += counts.get(word, 1)
    elsewhere = collections.defaultdict(collections.Counter)
    for word, reading in readings.items():
        for c, syllable in zip(word, reading):
            if is_full(c, syllable) and len(word) > 1:
                elsewhere[c][syllable] += counts.get(word, 1)

    tables = Tables()
    for c in {*by_unihan, *elsewhere}:
        if not sources.gbk_code(c):
            continue
        total = sum(uses[c].values(), collections.Counter()) or elsewhere[c]
        usual = total.most_common(1)[0][0] if total else syllables.nearest(by_unihan.get(c, '') or '')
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

    # Corrected characters count from the build on: words are listed that sound otherwise with or without them.
    tables.by_tag = {key: reading for key, reading in keys.items() if key not in corrections}
    corrected = Tables()
    corrected.by_tag, corrected.default = keys, tables.default | {c: reading[0] for (c, tag), reading in corrections.items() if not tag}
    for word, reading in readings.items():
        if len(word) == 1 or not all(reading) or (word not in tags and counts.get(word, 0) < SELDOM):
            continue
        parts = [(c, tags.get(part, '')) for part in cut(word, by_hand.uses) for c in part]
        if any(known.of_character(c, tag) != syllable and (word in tags or c not in '一不')
               for known in (tables, corrected) for (c, tag), syllable in zip(parts, reading)):
            tables.words[word] = reading
    print(len(tables.words), 'words are read otherwise than their characters', file=sys.stderr)
    further = {word: f'{tag} {count.bit_length() - 1}' for word, count, tag in sources.counted_words(packages) if word in tables.words and word not in tags}

    write(pathlib.Path(folder, 'readings.txt'), tables, further, characters, {c: sum(elsewhere[c].values()) for c in tables.default})


def write(path, tables, further, polyphones, uses):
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
    lines += [f'{word} = {" ".join(reading)}' for word, reading in tables.words.items() if word not in further]
    lines += ['', '# Others that lexicon.txt lacks, with their part of speech and uses.', '[further words]']
    lines += [f'{word} {further[word]} = {" ".join(reading)}' for word, reading in tables.words.items() if word in further]
    lines += ['', '# Characters whose reading depends on the part of speech of their word.', '[parts of speech]']
    for c in sorted(polyphones, key=lambda c: (-uses.get(c, 0), c)):
        groups = collections.defaultdict(list)
        for (other, tag), reading in tables.by_tag.items():
            if other == c:
                groups[reading].append(tag)
        if groups:
            lines.append(f'{c} = ' + ', '.join(f'{reading} {" ".join(sorted(group))}' for reading, group in groups.items()))
    lines += ['', '# Characters with one reading.', '[characters]', *rows(single)]
    lines += ['', '# How characters are read when nothing above tells.', '[otherwise]', *rows(default)]
    path.write_text('\n'.join(lines) + '\n', encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
