#!/usr/bin/env python3
"""Tells which gender and cases Slovak nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A spell checker's dictionary tells them beside its endings. Short words count more, as they are the usual ones.
"""
import collections
import pathlib
import sys

import noun_forms

LONG = 9  # letters; longer words end like shorter ones
PEOPLE = set('CcHL')  # flags of animate nouns
CASES = ['nominative', 'genitive', 'dative', 'accusative', 'instrumental', 'locative']


def main(packages, output):
    folder = pathlib.Path(packages) / 'hunspell-sk/usr/share/hunspell'
    endings = noun_forms.endings_of(folder / 'sk_SK.aff')
    found = collections.defaultdict(lambda: collections.defaultdict(set))  # the cases of each word by gender
    others = {}
    for line in (folder / 'sk_SK.dic').read_text(encoding='utf-8').splitlines()[1:]:
        word, _, flags = line.split()[0].partition('/') if line.strip() else ('', '', '')
        if not word.islower() or len(word) > LONG:
            continue
        gender = next((name for name in ('masculine', 'feminine', 'neuter') if f'po:noun is:{name}' in line), '')
        isPerson = gender == 'masculine' and PEOPLE & set(flags)
        forms = [(word, {'nominative'})]
        for flag in flags:
            forms += [(word.removesuffix(strip) + add, tags) for strip, add, fits, tags in endings[flag] if word.endswith(strip) and fits.search(word)]
        for form, tags in forms:
            kind = 'adjective' if 'po:adjective' in line else ''
            if not gender:
                others[form] = max(others.get(form, ('', 0, 0)), (kind, 0.5 if kind else 0.1, len(word)))
                continue
            plural = 's' * ('plural' in tags or form.endswith('mi'))  # some lack it there
            cases = {case for case in CASES if case in tags}
            if 'nominative' in cases and not isPerson and (plural or gender != 'feminine' or not word.endswith('a')):
                cases.add('accusative')
            isAnimal = form.endswith('y')  # "dva psy", but "dvaja muži"
            found[form]['men' if isPerson and not isAnimal else gender] |= {case + plural for case in cases}
    order = {case + plural: (plural, place) for place, case in enumerate(CASES) for plural in ('', 's')}
    words = {}
    for form, genders in found.items():
        gender = max(genders, key=lambda name: len(genders[name]))
        if genders[gender]:
            words[form] = ' '.join([gender] + sorted(genders[gender], key=order.get)), 2 if len(form) <= 7 else 0.7 if len(form) <= 9 else 0.3
    for form, (kind, weight, length) in others.items():
        words.setdefault(form, (kind, weight * (4 if length <= 5 else 0.7 if length <= 7 else 0.3)))
    noun_forms.write(words, f'{output}/forms.txt', 'data/sk_SK/generate.py from the dictionary of a spell checker.')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
