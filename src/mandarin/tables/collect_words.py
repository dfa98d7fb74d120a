#!/usr/bin/env python3
"""Chooses the words of the Mandarin lexicon: the most used ones of each part of speech and
length, and those that data/zh_CN/corrections.txt asks for.

    tools/fetch-packages src/mandarin/tables/packages.txt build/packages
    src/mandarin/tables/collect_words.py build/packages data/zh_CN
"""
import collections
import pathlib
import sys
import textwrap

import lists
import sources

# How many words of 1, 2, ... characters there are of each part of speech.
SIZES = {
    'n': (965, 9747, 4204, 907, 193, 47, 21, 7, 2, 0, 3, 1),
    'v': (912, 6424, 181, 6),
    'a': (180, 1172, 11, 1),
    'i': (0, 0, 4, 937, 2, 0, 1),
    'l': (0, 6, 79, 721, 6, 3),
    'd': (95, 576, 40, 2),
    'j': (76, 326, 193, 56, 3),
    '_': (24, 252, 99, 48, 13, 3),
    't': (10, 290, 85, 14, 20),
    'b': (8, 323, 73, 2),
    'm': (28, 173, 148, 51, 2),
    'r': (29, 263, 10),
    's': (0, 196, 9),
    'q': (125, 58, 5, 3, 1, 1),
    'z': (0, 119, 38, 26),
    'f': (20, 115, 11),
    'c': (13, 80, 13, 12),
    'p': (31, 33),
    'u': (11, 9),
    'o': (0, 8),
    'e': (5, 2),
}
# Some of them repeat their characters in this way.
REPEATED = {
    'AA': {'d': 54, 'n': 45, 'z': 36, 'v': 20, 'q': 18, 'o': 7, 'm': 2, '_': 2, 'u': 1, 'e': 1, 'r': 1, 'b': 1},
    'AABB': {'z': 26, 'i': 12, 'l': 8, 'n': 6, 'm': 2, 'v': 1},
    'ABB': {'m': 40, 'z': 17, 'n': 5, 'd': 3},
    'AAB': {'z': 20, 'n': 6, 'd': 1, 'm': 1},
    'ABA': {'n': 8, 'd': 7, 'l': 4, 'm': 3, '_': 1, 'v': 1},
    'ABAB': {'n': 1},
}
# Common and other characters of GB 2312: how many occur, and how many of them are words.
LEVELS = {'common': (3387, 2411), 'other': (523, 119)}


def form_of(word):
    letters = {}
    form = ''.join(letters.setdefault(c, 'ABCD'[len(letters)]) for c in word) if len(word) <= 4 else ''
    return form if form in REPEATED else ''


def level_of(character):
    """Of one character; a longer word has none."""
    code = sources.gbk_code(character)
    if not (0xB0 <= code >> 8 <= 0xF7 and code & 0xFF > 0xA0):
        return ''
    return 'common' if code < 0xD800 else 'other'


def quotas():
    result = collections.Counter()
    for tag, sizes in SIZES.items():
        for length, size in enumerate(sizes, 1):
            result[tag, length, ''] = size
    for form, tags in REPEATED.items():
        for tag, size in tags.items():
            result[tag, len(form), form] = size
            result[tag, len(form), ''] -= size
    return result


def allowed_characters(counted, wanted):
    """Those of the wanted words, then the most used ones of both levels."""
    allowed = {c for word in wanted for c in word}
    uses = collections.Counter()
    for word, count, _ in counted:
        if 1 < len(word) < 5:
            uses.update(dict.fromkeys(word, count))
    for level, (size, _) in LEVELS.items():
        size -= sum(level_of(c) == level for c in allowed)
        more = [c for c, _ in uses.most_common() if level_of(c) == level and c not in allowed]
        allowed.update(more[:size])
    return allowed


def main(packages, folder):
    corrections = sources.sections(pathlib.Path(folder, 'corrections.txt'))
    never = {word for line in corrections['no words'] for word in line.split()}
    wanted = lists.wanted_words(corrections)

    counted = [(word, count, wanted.get(word, tag)) for word, count, tag in sources.counted_words(packages) if word not in never]
    allowed = allowed_characters(counted, wanted)
    counts = collections.Counter({word: count for word, count, _ in counted})

    left = quotas()
    single = {level: size for level, (_, size) in LEVELS.items()} | {'': 2}
    chosen = {}

    def take(word, tag):
        cell = tag, len(word), form_of(word)
        level = level_of(word)
        if word in chosen or left[cell] <= 0 or (len(word) == 1 and single[level] <= 0):
            return word in chosen
        left[cell] -= 1
        if len(word) == 1:
            single[level] -= 1
        chosen[word] = tag
        return True

    for word, tag in wanted.items():
        if not take(word, tag):
            print(f'no room for {word} {tag}', file=sys.stderr)
    counted.sort(key=lambda row: -row[1])
    # First a word for each character that is to occur.
    missing = {c for c in allowed if level_of(c)} - {c for word in chosen for c in word}
    for word, _, tag in counted:
        if missing & set(word) and set(word) <= allowed and 1 < len(word) < 5 and take(word, tag):
            missing -= set(word)
    for rows in ([row for row in counted if level_of(row[0]) == 'other'], counted):
        for word, _, tag in rows:
            if set(word) <= allowed:
                take(word, tag)

    for cell, size in left.items():
        if size:
            print(f'{size} words too few: {cell}', file=sys.stderr)
    used = {c for word in chosen for c in word}
    print(len(chosen), 'words;', {level: sum(level_of(c) == level for c in used) for level in LEVELS},
          {level: sum(level_of(w) == level for w in chosen) for level in LEVELS}, file=sys.stderr)

    uses = {word: count for word, count, _ in sources.jieba_words(packages)}
    with open(pathlib.Path(folder, 'lexicon.txt'), 'w', encoding='utf-8') as out:
        out.write('# Made by src/mandarin/tables/collect_words.py from jieba 0.42.1 (see licences.txt): the words that\n'
                  '# sentences are cut into, by part of speech. Before them stands how often they are used: 12 means 2^12 times.\n')
        for tag in SIZES:
            out.write(f'\n[{tag}]\n')
            groups = collections.defaultdict(list)
            for word in sorted(w for w, t in chosen.items() if t == tag):
                groups[uses.get(word, 1).bit_length() - 1].append(word)
            for power, words in sorted(groups.items(), reverse=True):
                out.write(textwrap.fill(' '.join([str(power), *words]), 60, break_long_words=False, break_on_hyphens=False) + '\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
