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
            cases = {case for case in noun_forms.CASES if case in tags}
            if 'nominative' in cases and not isPerson and (plural or gender != 'feminine' or not word.endswith('a')):
                cases.add('accusative')
            isAnimal = form.endswith('y')  # "dva psy", but "dvaja muži"
            found[form]['men' if isPerson and not isAnimal else gender] |= {case + plural for case in cases}
    noun_forms.write(noun_forms.weighed(found, others), f'{output}/forms.txt', 'data/sk_SK/generate.py from the dictionary of a spell checker.')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
