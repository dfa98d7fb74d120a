#!/usr/bin/env python3
"""Learns by which sounds a voice may know that one third tone follows another:

    learn_third_tones.py WORDS_PROGRAM build/packages data/zh_CN

WORDS_PROGRAM is build/tools/quality/mandarin-words.
"""
import collections
import pathlib
import subprocess
import sys

import lists
import sources

RARE = 1 / 20000         # of all third tones before another: such sounds have no line
SURE = 0.6               # of the words that begin with these sounds have a third tone there

# Small words and what often follows them.
PAIRS = ('我想 我有 我可 也有 也可 也想 你有 你可 你想 很好 很少 很喜 很有 很小 很美 很晚 很早 很远 很久 很满 很冷 有两 有五 有几 '
         '几点 两点 五点 九点 好久 好美 买点 给我 想买 想走 想请 请把 请等 几本 两本 五本 两把 两碗 几朵').split()


def readings(program, words):
    output = subprocess.run([program], input='\n'.join(words) + '\n', text=True, capture_output=True, check=True).stdout
    for line in output.splitlines():
        yield [syllable for word in line.split('\t') for syllable in word.rsplit('/', 2)[-1].split()]


def main(program, packages, folder):
    words = list(lists.Lists(folder).tags)
    counts = {word: count for word, count, _ in sources.counted_words(packages)}

    inside, first = collections.defaultdict(collections.Counter), collections.defaultdict(collections.Counter)
    for word, syllables in zip(words, readings(program, words)):
        count = counts.get(word, 1)
        first[syllables[0][:-1]][syllables[0][-1] == '3'] += count
        for syllable, after in zip(syllables, syllables[1:]):
            if syllable[-1] == '3':
                inside[syllable[:-1], after[:-1]][after[-1] == '3'] += count

    total = sum(seen[True] for seen in inside.values())
    follows = collections.defaultdict(list)
    for (syllable, after), seen in sorted(inside.items(), key=lambda row: -row[1][True]):
        if seen[True] > max(seen[False], total * RARE):
            follows[syllable].append(after)
    pairs = [f'{syllable[:-1]} = {after[:-1]}' for syllable, after in readings(program, PAIRS)]
    all_first = sum(seen[True] for seen in first.values())
    between = [syllable for syllable, seen in sorted(first.items(), key=lambda row: -row[1][True])
               if seen[True] > max(SURE * sum(seen.values()), all_first / 1000)]

    lines = ['# Before another third tone, a third tone rises like a second one. Labels don\'t tell the tone behind, but',
             '# mostly its sounds do: what follows "kee" as "ii" is 可以. Made by src/mandarin/tables/learn_third_tones.py.',
             '', '# A syllable, and what follows it in the same word.', '[in words]',
             *(f'{syllable} = {" ".join(after)}' for syllable, after in follows.items()),
             '', '# What words begin with, behind any third tone or behind one syllable.', '[between words]', *between, *pairs]
    pathlib.Path(folder, 'third_tones.txt').write_text('\n'.join(lines) + '\n', encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) != 4:
        sys.exit(__doc__)
    main(*sys.argv[1:])
