#!/usr/bin/env python3
"""Tells in which Greek words an i before a vowel is a syllable of its own, as a words.txt, and with which letters
of today to read those of older texts, as a spelling.txt, and where common words are stressed, as a stressed.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

"Λιμάνια" has none, as its singular ends in -ι, and "στάδια" has one, as its singular ends in -ιο: the dictionary of a
spell checker knows all forms. Other dictionaries tell how some words sound, and so their forms.
"""
import collections
import gzip
import pathlib
import re
import sys
import unicodedata

VOWELS = 'αεοωάέόώ'
SPOT = re.compile(f'(?<=[βγδζθκλμνξπρσςτφχψ])(ι|ει|οι)(?=[{VOWELS}])')
SYLLABLE = re.compile('αι|ει|οι|υι|ου|αί|εί|οί|υί|ού|αυ|ευ|ηυ|αύ|εύ|ηύ|[αεηιουωάέήίόύώϊϋΐΰ]')
# Adjectives and nouns in -ιος and -ιο without one: ασημένιος, ήλιος
JOINED = re.compile('ήλι|ίδι|γέλι|δίκι|μπάνι|κουράγι|κάποι|όποι|τέτοι|καινούργ?ι|ντόπι|(?!αρμέ|ευγέ|παρθέ|αρσέ|προπέ).+ένι')
JOINED_PLURALS = {'χρόνι', 'λόγι', 'μάγι', 'ψώνι'}
APART = {'σκι', 'στρατι', 'μητρι', 'πατρι'}
TOGETHER = {'σκορπι', 'ρολογι', 'τσαγι', 'χωρι', 'γονι'}

# How rules.txt knows both: μανία, νιάτα
IS_SYLLABLE, JOINS = 'ϊ', 'ј'


def plain(word):
    return ''.join(letter for letter in unicodedata.normalize('NFD', word) if letter != '\u0301')


def bare(word):
    """As people write it who leave out all signs."""
    return ''.join(letter for letter in unicodedata.normalize('NFD', word) if not unicodedata.combining(letter))


def common_words(packages):
    """Those that several dictionaries have."""
    counts = collections.Counter()
    for path in pathlib.Path(packages).glob('dict-freedict-ell-*/usr/share/dictd/*.dz'):
        with gzip.open(path, 'rt', encoding='utf-8', errors='replace') as lines:
            counts.update({match[1].lower() for line in lines if (match := re.match('(\\w+) /', line))})
    return {word for word, count in counts.items() if count > 2}


def sounds(packages):
    """What people wrote of words, not the program that filled gaps: that puts ˈ right before the vowel."""
    for path in pathlib.Path(packages).glob('dict-freedict-ell-*/usr/share/dictd/*.dz'):
        for line in gzip.open(path, 'rt', encoding='utf-8', errors='replace'):
            if (match := re.match('(\\w+) /([^/]+)/', line)) and re.search('\\.|ˈ[^aeiou]', match[2]):
                yield match[1].lower(), match[2]


def known_spots(packages):
    """Words without their last letter, with how long they are and whether the i is a syllable there."""
    known = {}
    for word, sound in sounds(packages):
        if word.startswith('στρατιωτ'):  # only some of its forms stand there
            continue
        spots = list(SPOT.finditer(word))
        syllables = len(SYLLABLE.findall(word)) - len(re.findall('[aeiou](?!̯)', sound))
        if len(spots) == 1 and syllables in (0, 1) and len(word) > 5:
            known.setdefault(plain(word[:-1]), (len(word), syllables == 0))
    return known


def today(letter):
    """Any of the old accents is the one of today; "ἀ" has only a breathing."""
    letters = re.sub('[\u0300\u0342]', '\u0301', unicodedata.normalize('NFD', letter))
    return unicodedata.normalize('NFC', re.sub('[^\\w\u0301\u0308]', '', letters))


def write_spelling(output):
    old = [chr(code) for code in range(0x1F00, 0x2000) if chr(code).isalpha()]
    with open(f'{output}/spelling.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/el_GR/generate.py from the names of characters.\n[spelling]\n')
        out.writelines(f'{letter} = {today(letter)}\n' for letter in old)
        out.write('µ = μ\n')  # the sign of a millionth, in many documents


def write_stressed(forms, packages, output):
    """For words without accents: forms of common ones."""
    common = {bare(word)[:-1] for word in common_words(packages) if len(word) > 3}
    with open(f'{output}/stressed.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/el_GR/generate.py from the dictionary of a spell checker.\n[words]\n')
        for form in sorted(forms):
            letters = bare(form)
            accents = [at for at, letter in enumerate(form) if '\u0301' in unicodedata.normalize('NFD', letter)]
            if len(accents) == 1 and len(SYLLABLE.findall(letters)) > 1 and any(letters[:-size] in common for size in (1, 2, 3)):
                out.write(f'{letters[:accents[0]]}ˈ{letters[accents[0]:]}\n')


def main(packages, output):
    write_spelling(output)
    text = (pathlib.Path(packages) / 'hunspell-el/usr/share/hunspell/el_GR.dic').read_text(encoding='iso-8859-7')
    forms = {form.lower() for form in text.split()[1:]}
    write_stressed(forms, packages, output)
    neuters = {plain(form) for form in forms if re.search('[^εο][ιί]$', form)}
    known = known_spots(packages)

    def is_syllable(stem, rest):
        """None if nobody knows."""
        if stem in TOGETHER:
            return False
        if stem == 'άδει' and rest != 'α':  # empty; "άδεια" is leave, too
            return False
        if rest in ('ού', 'ών'):
            joins = plain(stem) in neuters or stem + 'ά' in forms
            return stem in APART or not joins or (rest == 'ών' and stem[:-1] + 'ία' in forms)
        if rest in ('α', 'ο', 'ος', 'ου', 'ον', 'οι', 'ους', 'ε', 'ων'):
            is_neuter, is_adjective = stem in forms and stem[-2] not in 'εο', stem + 'ο' in forms or stem + 'ος' in forms
            if JOINED.fullmatch(stem) or (rest == 'α' and stem in JOINED_PLURALS):
                return False
            if is_adjective == is_neuter:
                return None
            return is_adjective if rest == 'α' else True
        # Other forms of a word whose sound is known: its end may differ by some letters.
        word = plain(stem + rest)
        for size in range(len(word) - 1, max(len(stem), len(word) - 5), -1):
            length, found = known.get(word[:size], (0, None))
            if length and len(word) <= length + 2 and word[len(stem) - 2] != 'δ':
                return found
        return None

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/el_GR/generate.py from the dictionaries of a spell checker and of others.\n')
        out.write('[words 1 any case beside rules]\n')
        for form in sorted(forms):
            spots = list(SPOT.finditer(form))
            if len(spots) != 1 or form.startswith('δι'):
                continue
            start, end = spots[0].span()
            found = is_syllable(form[:end], form[end:])
            if found is not None and len(SYLLABLE.findall(form)) > 2:
                out.write(f'{form} = "{form[:start]}{IS_SYLLABLE if found else JOINS}{form[end:]}"\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
