#!/usr/bin/env python3
"""Makes a dictionary.txt of the words in data/zh_CN and a words.txt of the CMU dictionary:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: zh_CN/breaks.txt zh_CN/corrections.txt zh_CN/lexicon.txt zh_CN/readings.txt zh_CN_classes/readings.txt zh_CN_classes/corrections.txt
"""
import math
import pathlib
import sys

import english
import lists
import mandarin
import sources

RARE = 10  # words that are used less often, and are not in data/zh_CN, are read by their characters
USUAL = 14  # the same for words that sound as their characters do
NO_WORDS = ('nr', 'nrt', 'nrfg', 'm', 'x', 'eng')  # names and numbers, which are none here
TAGS = {'_': 'ns', 'l': 'i', 's': 'n', 'e': 'o', 'z': 'a'}  # others have the same name in tags.txt


def entry(word, tags, syllables):
    """A line of dictionary.txt; empty if a syllable is none."""
    # 儿 only ends the syllable before it.
    names = [mandarin.phonemes('r5' if c == '儿' and syllable == 'er5' else syllable) for c, syllable in zip(word, syllables)]
    return f'{word}{tags} = "{" ".join(names)} "\n' if all(names) else ''


def main(packages, output):
    readings = mandarin.Readings(packages)
    corrections = sources.sections(pathlib.Path(__file__).with_name('corrections.txt'))
    readings.words |= {word: pinyin.split() for word, pinyin in (line.split(' = ') for line in corrections['readings'])}
    counted = mandarin.counted(packages)
    counts = {word: count for word, (_, count) in counted.items()}
    total = sum(counts.values())

    with open(output / 'dictionary.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/zh_CN_classes/generate.py from data/zh_CN. A blank ends each pronunciation, as the\n'
                  '# engine leaves out its last byte.\n[words]\n')

        for line in corrections['words']:
            left, pinyin = line.split(' = ')
            word, tags = left.split(maxsplit=1)
            out.write(entry(word, ' ' + tags, pinyin.split()))
        words = mandarin.KNOWN.tags
        for word in ' '.join(corrections['light ends']).split():
            *first, last = readings.of(word, words.get(word, ''))
            readings.words[word] = [*first, last[:-1] + '5']
        wanted = {word: int(title.split()[2]) for title, chosen in lists.wanted_sections(mandarin.KNOWN.corrections)
                  if len(title.split()) > 2 for word in chosen}
        for word, tag in words.items():
            score = max(math.log10(max(counts.get(word, 1), 1) / total), (wanted.get(word, 0) - lists.ALL_USES) * math.log10(2))
            syllables = readings.of(word, tag) if len(word) > 1 else [readings.alone(word, tag)]
            out.write(entry(word, f' {TAGS.get(tag, tag)} {score:.2f}', syllables))
        scored = {word: (tag, math.log10(count / total)) for word, (tag, count) in counted.items() if count >= RARE}
        for word, score in mandarin.adverbs(scored):
            out.write(entry(word, f' d {score:.2f}', [*readings.of(word[:-1], scored[word[:-1]][0]), 'de5']))
        further = mandarin.KNOWN.further
        for word, count, tag in sources.jieba_words(packages):
            if count >= RARE and 1 < len(word) <= 10 and (tag not in NO_WORDS or word in further) and word not in words:
                tag = counted[word][0]
                syllables = readings.of(word, tag)
                if count >= USUAL or syllables != list(map(readings.characters.get, word)):
                    out.write(entry(word, f' {TAGS.get(tag, tag)} {math.log10(count / total):.2f}', syllables))
        for word, (tag, uses) in further.items():
            if counts.get(word, 0) < RARE:
                out.write(entry(word, f' {TAGS.get(tag, tag)} {(uses - lists.ALL_USES) * math.log10(2):.2f}', readings.of(word, tag)))
        for character in readings.characters:
            if character not in words:
                out.write(entry(character, '', [readings.alone(character, '')]))
    mandarin.write_breaks(output / 'trees.txt', {'nx': 'latin'})
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        english.write(out, 'words 1 any case', packages)


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*map(pathlib.Path, sys.argv[1:]))
