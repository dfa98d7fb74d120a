#!/usr/bin/env python3
"""Tells which gender and cases Czech nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

The flags of a spell checker's dictionary tell the gender, and the ends of the forms the case. Short words count more, as
they are the usual ones.
"""
import noun_forms

CASES = dict(zip('ngdail', noun_forms.CASES))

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


def tell(word, flags, _, forms):
    gender = gender_of(word, flags)
    last = 'e' if word[-1] == 'ě' else word[-1] if word[-1] in 'aeoí' else ''
    if gender == 'masculine' and 'S' in flags:
        last = 'soft'
    cases = PARADIGMS.get((gender, last))
    if not cases:
        return 'adjective' if 'Y' in flags and word[-1] in 'ýí' else ''
    base = word if last in ('', 'soft') else word[:-1]
    told = []
    for form, _ in forms:
        end = next((end for end in sorted(cases, key=len, reverse=True) if end and form.endswith(end) and (form != word or last == end)), '')
        if form == word and last in ('', 'soft'):
            end = ''
        if end or '' in cases and len(form) <= len(base) + 1:
            told.append((form, gender, {CASES[letter.lower()] + 's' * letter.isupper() for letter in cases[end]}))
    return told


if __name__ == '__main__':
    noun_forms.generate('cs_CZ', tell)
