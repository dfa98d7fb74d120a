#!/usr/bin/env python3
"""Writes how Hanja and names of places are read in Korean:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

- numbers.txt, the usual reading of each character
- tables.txt, words that sound otherwise than their characters, as 女子: 여자, not 녀자, and places in Latin
  letters: Nairobi is 나이로비
"""
import collections
import gettext
import pathlib
import re
import sys
import unicodedata

import english

PLACES = ['libgweather-4-common/{}/libgweather-4.0-locations.mo', 'iso-codes/{}/iso_3166-1.mo']
# More often words or persons, or called by their English name in English company: Air China
NO_PLACES = set("""Acre Angeles Antarctica Atlantic Bath Carolina China Columbia Eugene Florence Germany India Japan Jordan Latina
    Hahn Hof Male Midlands Nan Nancy Nice Oral Split Taiwan Thailand Tours Wake""".split())


def places(packages):
    """Names of one word, the same in Hangul: short ones and common ones. Some tell where they lie, as Athens in Georgia."""
    common = {word.lower() for word in english.common_words()}
    for path in PLACES:
        with open(packages / path.format('usr/share/locale/ko/LC_MESSAGES'), 'rb') as messages:
            names = gettext.GNUTranslations(messages)._catalog
        for name, hangul in names.items():
            country, _, name = str(name).rpartition('\x04')
            is_wanted = name not in NO_PLACES and 'United States' not in country and (len(hangul) <= 3 or name.lower() in common)
            if is_wanted and re.fullmatch('[A-Z][a-z]{2,}', name) and re.fullmatch('[가-힣]+', hangul):
                yield name.lower(), hangul


def dictionary(path):
    """Words and characters with their readings, in Hangul."""
    words, characters = {}, {}
    for line in path.read_text(encoding='utf-8').splitlines():
        reading, _, rest = line.partition(':')
        hanja = rest.partition(':')[0]
        if line.startswith('#') or not hanja or len(hanja) != len(reading):
            continue
        (characters if len(hanja) == 1 else words).setdefault(hanja, reading)
    return words, characters


def usual_words(path):
    """Nouns that people use, to leave out the names of temples and emperors."""
    for line in path.read_text(encoding='utf-8').splitlines():
        word, _, classes = unicodedata.normalize('NFC', line.strip()).partition('/')
        if classes.partition('/')[0] in ('10', '25'):
            yield word


def main(packages, output):
    packages, output = pathlib.Path(packages), pathlib.Path(output)
    words, readings = dictionary(packages / 'libhangul-data/usr/share/libhangul/hanja/hanja.txt')
    usual = set(usual_words(packages / 'hunspell-ko/usr/share/hunspell/ko.dic'))

    counts = collections.defaultdict(collections.Counter)
    for word, reading in words.items():
        for character, syllable in zip(word, reading):
            counts[character][syllable] += 20 if reading in usual else 1
    for character, found in counts.items():
        readings[character] = found.most_common(1)[0][0]

    with open(output / 'numbers.txt', 'w', encoding='utf-8') as out:
        out.write('[letters hanja]\n')
        out.writelines(f'{character} = {reading}\n' for character, reading in sorted(readings.items()) if len(character.encode()) == 3)
    with open(output / 'tables.txt', 'w', encoding='utf-8') as out:
        out.write('[hanja-words 90]\n')
        out.writelines(f'{word} = {reading}\n' for word, reading in sorted(words.items())
                       if reading in usual and ''.join(readings[c] for c in word) != reading)
        out.write('[english 1]\n')
        out.writelines(f'{name} = {hangul}\n' for name, hangul in sorted(dict(places(packages)).items()))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
