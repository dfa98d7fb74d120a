#!/usr/bin/env python3
"""Turns the German words of free dictionaries into a words.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A line of theirs is: plädieren /plɛˈdiːʁən/ <v>
"""
import glob
import gzip
import re
import sys
import unicodedata

# The longest sign that fits counts.
SOUNDS = {
    'aː': 'aa', 'ɑː': 'aa', 'aɪ̯': 'ei', 'aɪ': 'ei', 'aʊ̯': 'au', 'aʊ': 'au', 'a': 'a', 'ɑ': 'a', 'ɛː': 'ae', 'ɛ': 'e', 'eː': 'ee', 'e': 'ee',
    'iː': 'ii', 'i̯': 'j', 'i': 'ii', 'ɪ̯': 'j', 'ɪ': 'i', 'ɔʏ̯': 'eu', 'ɔɪ̯': 'eu', 'ɔʏ': 'eu', 'ɔɪ': 'eu', 'ɔ': 'o', 'oː': 'oo', 'o': 'oo',
    'uː': 'uu', 'u̯': 'v', 'u': 'uu', 'ʊ': 'u', 'œ': 'oe', 'øː': 'oeoe', 'ø': 'oeoe', 'yː': 'ueue', 'y': 'ueue', 'ʏ': 'ue', 'ə': 'ax',
    'ɐ̯': 'rr', 'ɐ': 'er', 'p͡f': 'pf', 'pf': 'pf', 't͡s': 'ts', 't͡ʃ': 'tsch', 'd͡ʒ': 'dzh', 'p': 'p', 'b': 'b', 't': 't', 'd': 'd', 'k': 'k',
    'ɡ': 'g', 'g': 'g', 'f': 'f', 'v': 'v', 's': 's', 'z': 'z', 'ʃ': 'sch', 'ʒ': 'zh', 'ç': 'ich', 'x': 'ach', 'χ': 'ach', 'h': 'h',
    'm': 'm', 'n': 'n', 'ŋ': 'ng', 'l': 'l', 'ʁ': 'r', 'r': 'r', 'ʀ': 'r', 'j': 'j', 'w': 'v',
    'n̩': 'ax n', 'l̩': 'ax l', 'm̩': 'ax m', 'ɛ̃': 'e ng', 'ɑ̃ː': 'a ng', 'ɑ̃': 'a ng', 'ɔ̃ː': 'o ng', 'ɔ̃': 'o ng', 'ʔ': '', '.': '', 'ˌ': '', '(': '', ')': '',
}
SIGNS = sorted(SOUNDS, key=len, reverse=True)
VOWELS = {'a', 'aa', 'e', 'ae', 'ee', 'i', 'ii', 'o', 'oo', 'u', 'uu', 'oe', 'oeoe', 'ue', 'ueue', 'er', 'ei', 'au', 'eu'}
ENTRY = re.compile(r'^([A-Za-zÄÖÜäöüß]{2,}) /([^/]+)/(?: *<(\w+))?')

# Voiceless at the end of a syllable, voiced before a vowel.
FINAL = {'b': 'p', 'd': 't', 'g': 'k', 'z': 's', 'v': 'f', 'r': 'rr'}
VOICED_LETTERS = {'b': 'b', 'd': 'd', 'g': 'g', 's': 'z', 'r': 'r'}
SEPARABLE = ('ab', 'an', 'auf', 'aus', 'bei', 'ein', 'her', 'hin', 'los', 'mit', 'nach', 'um', 'vor', 'weg', 'weiter', 'zu')
WITH_VOWEL = {'e': ['ax'], 'en': ['ax', 'n'], 'em': ['ax', 'm'], 'er': ['er'], 'es': ['ax', 's']}


def phonemes_of(ipa):
    """The names of phonemes.txt, or None for signs that German doesn't have."""
    ipa = unicodedata.normalize('NFD', ipa).replace('c\u0327', 'ç')
    names, is_stressed = [], False
    while ipa:
        if ipa[0] == 'ˈ':
            is_stressed, ipa = True, ipa[1:]
            continue
        sign = next((sign for sign in SIGNS if ipa.startswith(sign)), None)
        if sign is None:
            return None
        ipa = ipa[len(sign):]
        for name in SOUNDS[sign].split():
            if is_stressed and name in VOWELS:
                name, is_stressed = name + '1', False
            # The r of "verstehen" is no syllable.
            names.append('rr' if name == 'er' and names and names[-1].rstrip('1') in VOWELS else name)
    if sum(name[-1] == '1' for name in names) != 1:
        # Words of one syllable go without the mark.
        vowels = [at for at, name in enumerate(names) if name in VOWELS]
        if any(name[-1] == '1' for name in names) or len(vowels) != 1:
            return None
        names[vowels[0]] += '1'
    return names


def forms_of_verb(word, names):
    """Of "sagen": sage, sagt, gesagt, sagst, sagte, sagten."""
    if names[-2:] != ['ax', 'n'] or not word.endswith('en'):
        return
    stem, sounds = word[:-2], names[:-2]
    yield stem + 'e', sounds + ['ax']
    if re.search('([dt]|[^aeiouäöülrhmn][mn])$', stem):  # findet, rechnet
        stem, sounds = stem + 'e', sounds + ['ax']
    elif sounds[-1] in FINAL and (sounds[-1] != 'r' or sounds[-2].rstrip('1') in VOWELS):
        sounds = sounds[:-1] + [FINAL[sounds[-1]]]
    yield stem + 't', sounds + ['t']
    if next(name for name in names if name.rstrip('1') in VOWELS)[-1] == '1' and not word.startswith(SEPARABLE):
        yield 'ge' + stem + 't', ['g', 'ax'] + sounds + ['t']
    if sounds[-1] not in ('s', 'ts'):
        yield stem + 'st', sounds + ['s', 't']
    yield stem + 'te', sounds + ['t', 'ax']
    yield stem + 'ten', sounds + ['t', 'ax', 'n']


def with_vowel(word, names, endings):
    """Of "lieb": liebe, lieben, liebem, lieber, liebes."""
    if word.endswith('e') and names[-1] == 'ax':
        word, names = word[:-1], names[:-1]
    elif names[-1] == 'er':
        names = names[:-1] + ['ax', 'r']
    elif names[-1] in FINAL.values() or word.endswith('ig'):
        if not word.endswith(('ss', 'ß')):
            names = names[:-1] + [VOICED_LETTERS.get(word[-1], names[-1])]
    for ending in endings:
        yield word + ending, names + WITH_VOWEL[ending]


def forms_of(kind, word, names):
    if kind == 'v':
        return forms_of_verb(word, names)
    if kind == 'adj':
        return with_vowel(word, names, WITH_VOWEL)
    if kind == 'n' and word.endswith('e'):
        return with_vowel(word, names, ['en'])
    return []


def main(packages, output):
    words, forms = {}, {}
    for path in sorted(glob.glob(f'{packages}/dict-freedict-deu-*/usr/share/dictd/*.dict.dz')):
        with gzip.open(path, 'rt', encoding='utf-8') as lines:
            for line in lines:
                entry = ENTRY.match(line)
                names = entry and phonemes_of(entry[2])
                # "geben" is said "gebm" by some.
                if names and entry[1].endswith('en') and names[-2:] in (['ax', 'm'], ['ax', 'ng']):
                    names[-1] = 'n'
                # Where a dictionary had none, it took espeak's, which sets the mark right before the vowel.
                if names and not re.search('ˈ[aeiouyɛɪɔʊœøʏ]', entry[2].lstrip('ˈ')) and abs(len(names) - len(entry[1])) < 6:
                    words.setdefault(entry[1].lower().replace('ß', 'ss'), names)
                    for form, sounds in forms_of(entry[3], entry[1].lower(), names):
                        forms.setdefault(form.replace('ß', 'ss'), sounds)
    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/de_DE/generate.py from FreeDict.\n[words 1 any case]\n')
        for word, names in (forms | words).items():
            out.write(f'{word} = {" ".join(names)}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
