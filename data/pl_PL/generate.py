#!/usr/bin/env python3
"""Tells which gender and cases Polish nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A translator's dictionary knows them. Short words count more, as they are the usual ones.
"""
import collections
import os
import pathlib
import re
import subprocess
import sys

import noun_forms

CASES = {'nom': 'nominative', 'gen': 'genitive', 'dat': 'dative', 'acc': 'accusative', 'ins': 'instrumental', 'loc': 'locative'}
GENDERS = {'mi': 'masculine', 'ma': 'animate', 'mp': 'men', 'f': 'feminine', 'nt': 'neuter', 'nm': 'neuter'}


def run(packages, tool, *arguments, text=None):
    library = next((packages / 'liblttoolbox3').resolve().glob('usr/lib/*/liblttoolbox*.so*'))
    return subprocess.run([next(packages.glob(f'lttoolbox*/usr/bin/{tool}')), *arguments], input=text, capture_output=True, check=True, encoding='utf-8',
                          env=os.environ | {'LD_LIBRARY_PATH': str(library.parent), 'LC_ALL': 'C.UTF-8'}).stdout


def words_of(automaton):
    """All that an automaton reads, of small letters."""
    for part in automaton.split('--\n'):
        arcs, ends = collections.defaultdict(list), set()
        for line in part.splitlines():
            begin, end, *letters = line.split('\t')
            if len(letters) < 2:
                ends.add(begin)
            elif letters[0] == 'ε' or letters[0].islower() and len(letters[0]) == 1:
                arcs[begin].append((end, letters[0].strip('ε')))
        found, waiting = set(), [('0', '')]
        while waiting:
            item = waiting.pop()
            if item in found or len(item[1]) > 30:
                continue
            found.add(item)
            waiting += [(end, item[1] + letter) for end, letter in arcs[item[0]]]
        yield from (word for place, word in found if place in ends)


def kind_of(readings):
    """What forms.txt says of a word, and how much it counts."""
    cases, isAdjective = collections.defaultdict(set), False
    for tags in readings:
        gender = next((GENDERS[tag] for tag in tags if tag in GENDERS), '')
        if tags[0] == 'n' or 'ger' in tags:
            if tags[-1] in CASES and gender:
                cases[gender].add((tags[-2] == 'pl', list(CASES).index(tags[-1])))
        isAdjective |= tags[0] in ('adj', 'det') or 'pp' in tags
    if not cases:
        return ('adjective', 0.7) if isAdjective else ('', 0.1)
    gender = max(cases, key=lambda name: len(cases[name]))
    return ' '.join([gender] + [list(CASES.values())[case] + 's' * plural for plural, case in sorted(cases[gender])]), 1


def main(packages, output):
    packages = pathlib.Path(packages)
    automaton = packages / 'apertium-pol-szl/usr/share/apertium/apertium-pol-szl/pol-szl.automorf.bin'
    words = sorted(set(words_of(run(packages, 'lt-print', automaton))))
    kinds = {}
    for line in run(packages, 'lt-proc', automaton, text='\n'.join(words)).splitlines():
        word, *readings = line.strip('^$').split('/')
        if not readings[0].startswith('*'):
            kind, weight = kind_of([re.findall('<([^>]+)>', reading) for reading in readings if '+' not in reading] or [['']])
            length = readings[0].find('<')
            kinds[word] = kind, weight * (2.5 if length <= 5 else 1.6 if length <= 7 else 0.6)
    noun_forms.write(kinds, f'{output}/forms.txt', 'data/pl_PL/generate.py from the dictionary of a translator, apertium-pol-szl.')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
