#!/usr/bin/env python3
"""Tells which gender and cases Slovak nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A spell checker's dictionary tells them beside its endings. Short words count more, as they are the usual ones.
"""
import noun_forms

PEOPLE = set('CcHL')  # flags of animate nouns


def tell(word, flags, line, forms):
    gender = next((name for name in ('masculine', 'feminine', 'neuter') if f'po:noun is:{name}' in line), '')
    if not gender:
        return 'adjective' if 'po:adjective' in line else ''
    isPerson = gender == 'masculine' and PEOPLE & flags
    told = []
    for form, tags in forms:
        plural = 's' * ('plural' in tags or form.endswith('mi'))  # some lack it there
        cases = {case for case in noun_forms.CASES if case in tags}
        if 'nominative' in cases and not isPerson and (plural or gender != 'feminine' or not word.endswith('a')):
            cases.add('accusative')
        if gender == 'masculine' and 'dative' in cases and word[-1] in 'kgh':  # "v roku"
            cases.add('locative')
        isAnimal = form.endswith('y')  # "dva psy", but "dvaja muži"
        told.append((form, 'men' if isPerson and not isAnimal else gender, {case + plural for case in cases}))
    return told


if __name__ == '__main__':
    noun_forms.generate('sk_SK', tell)
