#!/usr/bin/env python3
"""Tells which gender and cases Czech nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

The flags of a spell checker's dictionary tell the gender, and the ends of the forms the case. Short words count more, as
they are the usual ones.
"""
import collections
import pathlib
import sys

import noun_forms

LONG = 9  # letters; longer words end like shorter ones
CASES = dict(zip('ngdail', noun_forms.CASES))
SOFT = 'cčďjňřšťžl'

# By gender, and how the base form ends: what other forms end with, and their cases as n g d a i l; capitals are plurals.
PARADIGMS = {
    ('feminine', 'a'): {'a': 'n', 'y': 'gNA', 'i': 'gNA', 'ě': 'dl', 'e': 'dl', 'u': 'a', 'ou': 'i', '': 'G', 'ám': 'D', 'ách': 'L', 'ami': 'I'},
    ('feminine', 'e'): {'e': 'ngNA', 'ě': 'ngNA', 'i': 'dal', 'í': 'iG', 'ím': 'D', 'ích': 'L', 'emi': 'I', 'ěmi': 'I'},
    ('feminine', ''): {'': 'na', 'e': 'gNA', 'ě': 'gNA', 'i': 'gdlNA', 'í': 'iG', 'ím': 'D', 'em': 'D', 'ích': 'L', 'ech': 'L', 'emi': 'I', 'ěmi': 'I', 'mi': 'I'},
    ('neuter', 'o'): {'o': 'na', 'a': 'gNA', 'u': 'dl', 'ě': 'l', 'e': 'l', 'em': 'i', '': 'G', 'ům': 'D', 'ech': 'L', 'ách': 'L', 'ích': 'L', 'y': 'I'},
    ('neuter', 'e'): {'e': 'ngaNA', 'ě': 'ngaNA', 'i': 'dl', 'em': 'i', 'ěm': 'i', 'í': 'G', 'ím': 'D', 'ích': 'L'},
    ('neuter', 'í'): {'í': 'ngdalNGA', 'ím': 'iD', 'ích': 'L', 'ími': 'I'},
    ('masculine', ''): {'': 'na', 'u': 'gdl', 'a': 'g', 'e': 'l', 'ě': 'l', 'em': 'i', 'y': 'NAI', 'ů': 'G', 'ům': 'D', 'ech': 'L', 'ích': 'L', 'ách': 'L'},
    ('masculine', 'soft'): {'': 'na', 'e': 'gNA', 'ě': 'gNA', 'i': 'dlI', 'em': 'i', 'ěm': 'i', 'ů': 'G', 'ům': 'D', 'ích': 'L'},
    ('men', ''): {'': 'n', 'a': 'ga', 'e': 'gaA', 'ě': 'gaA', 'u': 'dl', 'ovi': 'dl', 'em': 'i', 'i': 'N', 'ové': 'N', 'é': 'N', 'y': 'AI', 'ů': 'G', 'ům': 'D', 'ech': 'L', 'ích': 'L'},
}


def gender_of(word, flags):
    if 'Y' in flags or {'A', 'T'} <= flags:
        return ''
    last = word[-1]
    soft = last in 'eě'
    rules = [('M', 'neuter'), ('Z', 'feminine'), ('K', 'neuter' if soft else 'feminine'), ('S', 'neuter' if last == 'í' else ''),
             ('PUVDI', 'men'), ('HLSQ', 'masculine' if last not in 'aeěiouyáéíóúůý' else '')]
    return next((gender for letters, gender in rules if gender and flags & set(letters)), '')


def main(packages, output):
    folder = pathlib.Path(packages) / 'hunspell-cs/usr/share/hunspell'
    endings = noun_forms.endings_of(folder / 'cs_CZ.aff')
    found = collections.defaultdict(lambda: collections.defaultdict(set))  # the cases of each word by gender
    others = {}
    for line in (folder / 'cs_CZ.dic').read_text(encoding='utf-8').splitlines()[1:]:
        word, _, flags = line.partition('/')
        if not word.islower() or len(word) > LONG:
            continue
        gender = gender_of(word, set(flags))
        forms = {word} | {word.removesuffix(strip) + add for flag in flags for strip, add, fits, _ in endings[flag] if word.endswith(strip) and fits.search(word)}
        last = 'e' if word[-1] == 'ě' else word[-1] if word[-1] in 'aeoí' else ''
        if gender == 'masculine' and 'S' in flags:
            last = 'soft'
        cases = PARADIGMS.get((gender, last))
        if not cases:
            kind = 'adjective' if 'Y' in flags and word[-1] in 'ýí' else ''
            for form in forms:
                others[form] = max(others.get(form, ('', 0, 0)), (kind, 0.5 if kind else 0.1, len(word)))
            continue
        base = word if last in ('', 'soft') else word[:-1]
        for form in forms:
            end = next((end for end in sorted(cases, key=len, reverse=True) if end and form.endswith(end) and (form != word or last == end)), '')
            if form == word and last in ('', 'soft'):
                end = ''
            if end or '' in cases and len(form) <= len(base) + 1:
                found[form][gender] |= {CASES[letter.lower()] + 's' * letter.isupper() for letter in cases[end]}
    noun_forms.write(noun_forms.weighed(found, others), f'{output}/forms.txt', 'data/cs_CZ/generate.py from the dictionary of a spell checker.')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
