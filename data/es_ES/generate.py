#!/usr/bin/env python3
"""Teaches Spanish to tell English words that no list has, and how they sound: Cheekwood, Symphonies.

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Common English words, and those made of them, are the examples. What foreign.py learns from names comes behind this.
Reads: es_ES/foreign.txt names/chosen.txt names/common.txt names/en.txt names/es.txt
"""
import pathlib
import re
import sys
import zlib

import english
import foreign
import spelling

CAUTION = 2.5                   # as in foreign.py
ENDINGS = set('s es d ed ing ings er ers y ly ies ier ness less ful ship ment able ish ist ists est tion tions al ic ity en'.split())


def words_made_of(common, words):
    """Those of the words that begin as a common one and end as another one or with an ending: clockwork, hitmakers."""
    def is_made(begins, ends):
        return begins in common if ends in common else ends in ENDINGS and not common.isdisjoint({begins, begins + 'e', begins + 'y', begins[:-1]})

    return {word for word in words if word not in common and any(is_made(word[:at], word[at:]) for at in range(3, len(word)))}


def forms_of(dictionary):
    """{without accents: with them}, as not all people write them."""
    forms = {form for word, flags in dictionary.entries if word.islower() and word.isalpha()
             for form in (word, *(form for flag in flags for form in dictionary.forms(word, flag)))}
    return {spelling.without_accents(form): form for form in sorted(forms, reverse=True) if len(form) > 2 and 'ñ' not in form}


def that_look_foreign(forms, weights):
    """How they are read behind a capital: "Lider"."""
    return {word.capitalize(): f'"{form}"' for word, form in forms.items() if foreign.looks_foreign(word, weights)}


def main(packages, output):
    folders = foreign.folders_of('es_ES')
    speaker, dictionary, own = foreign.Speaker(folders), foreign.dictionary_of(folders, packages), foreign.own_readings(folders, [])
    sounds = english.sounds(packages)

    common = {word for word in english.common_words() if word.islower() and len(word) > 2 and word in sounds}
    words = (common | words_made_of(common, sounds)) - own.keys()
    # More of them teach little. Which ones doesn't hang on the others, so that a new word elsewhere changes no reading.
    words = sorted(word for word in words if len(word) > 3 and zlib.crc32(word.encode()) % 6 == 0 and not dictionary.knows(word))
    examples = {word.capitalize(): speaker.say_english(word, sounds[word]) for word in words}

    others, english_names, own_names = foreign.names_of_languages('es_ES', folders)
    others = others.keys() | english_names
    own_names -= set(re.findall(r'[^\W\d_]+', (foreign.DATA / 'names/chosen.txt').read_text(encoding='utf-8')))
    own_names -= foreign.section([foreign.DATA / 'names'], 'common.txt', 'names').keys()
    by_names = foreign.learn_letters(others, own_names, dictionary, CAUTION)
    weights = foreign.learn_letters(others | examples.keys(), own_names, dictionary, CAUTION)
    # Once more, with the own words that it got wrong.
    forms = forms_of(dictionary)
    wrong = that_look_foreign(forms, weights).keys()
    weights = foreign.learn_letters(others | examples.keys(), own_names | wrong, dictionary, CAUTION)

    pathlib.Path(output, 'letters.txt').write_text('[foreign letters]\n' + ''.join(
        f'{letters or "."} = {round(weights.get(letters, 0) * 100)}\n' for letters in sorted(by_names.keys() | weights.keys())), encoding='utf-8')
    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# English words, and own ones that look like them, made by data/es_ES/generate.py.\n[words 3 beside rules]\n')
        listed = others | {name for name in foreign.section([foreign.ENGLISH], 'foreign.txt', 'names')}
        out.writelines(f'{word} = {reading}\n' for word, reading in sorted(that_look_foreign(forms, weights).items())
                       if word not in listed and word.lower() not in own)
        out.write('[examples]\n')
        # Languages that build on this one don't have all of its sounds.
        out.writelines(f'{word} = {reading}\n' for word, reading in examples.items() if 'th' not in reading.split())


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
