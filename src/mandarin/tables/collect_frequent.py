#!/usr/bin/env python3
"""Chooses the frequent words that the Mandarin lexicon has no room for, and whose parts would stand alone:

    src/mandarin/tables/collect_frequent.py build/packages data/zh_CN
"""
import collections
import pathlib
import sys
import textwrap

import collect_readings
import lists
import sources
import syllables

USES = 20
LONGEST = 5  # characters
# What joins words, or stands around them, is none.
FUNCTION_WORDS = '的了在是和与及或被把将就都也又还只很'


def main(packages, folder):
    known = lists.Lists(folder)
    uses = known.uses | {word: power for word, (_, power) in known.further.items() if word not in known.frequent}
    never = set(' '.join(known.corrections['no words']).split())
    names = sources.sections(pathlib.Path(folder, 'names.txt'))
    surnames, given, foreign = (set(''.join(names[part])) for part in ('surnames', 'given', 'foreign'))
    readings = {word: [syllables.nearest(s) for s in reading] for word, reading in sources.word_readings(packages)}

    def may_be_word(word, count, tag):
        if word in uses or word in never or count < USES or not 2 <= len(word) <= LONGEST or tag == 'm':
            return False
        is_name = len(word) > 2 and set(word) <= foreign or len(word) == 3 and word[0] in surnames and set(word[1:]) <= given
        return not is_name and (len(word) == 4 or not set(word) & set(FUNCTION_WORDS))

    chosen = collections.defaultdict(lambda: collections.defaultdict(list))
    otherwise = []
    for word, count, tag in sources.counted_words(packages):
        if not may_be_word(word, count, tag):
            continue
        parts = collect_readings.cut(word, uses)
        reading = syllables.beside_others(word, [syllable for part in parts for syllable in known.of(part, known.tags.get(part, ''))])
        if all(len(part) > 1 for part in parts) or reading != readings.get(word):
            continue  # a word of others would lose a better reading
        chosen[tag][count.bit_length() - 1].append(word)
        if reading != known.by_characters(word, tag):
            otherwise.append(f'{word} = {" ".join(reading)}')
    with open(pathlib.Path(folder, 'frequent.txt'), 'w', encoding='utf-8') as out:
        out.write('# Made by src/mandarin/tables/collect_frequent.py from jieba 0.42.1 (see licences.txt): frequent words that\n'
                  '# lexicon.txt has no room for, in the same form.\n')
        for tag, by_power in sorted(chosen.items()):
            out.write(f'\n[{tag}]\n')
            for power, words in sorted(by_power.items(), reverse=True):
                out.write(textwrap.fill(' '.join([str(power), *sorted(words)]), 60, break_long_words=False, break_on_hyphens=False) + '\n')
        out.write('\n# Those that sound otherwise than their characters.\n[readings]\n' + '\n'.join(sorted(otherwise)) + '\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
