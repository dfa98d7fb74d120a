#!/usr/bin/env python3
"""Tells which gender and cases Polish nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A translator's dictionary knows them. Short words count more, as they are the usual ones.
"""
import collections
import sys

import apertium
import noun_forms

CASES = {'nom': 'nominative', 'gen': 'genitive', 'dat': 'dative', 'acc': 'accusative', 'ins': 'instrumental', 'loc': 'locative'}
GENDERS = {'mi': 'masculine', 'ma': 'animate', 'mp': 'men', 'f': 'feminine', 'nt': 'neuter', 'nm': 'neuter'}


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
    kinds = {}
    for word, base, readings in apertium.words(packages, 'apertium-pol-szl', 'pol-szl'):
        kind, weight = kind_of(readings)
        kinds[word] = kind, weight * (2.5 if len(base) <= 5 else 1.6 if len(base) <= 7 else 0.6)
    kinds = noun_forms.by_frequency(kinds, packages, 'polish')
    noun_forms.write(kinds, f'{output}/forms.txt', 'data/pl_PL/generate.py from the dictionary of a translator, apertium-pol-szl.')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
