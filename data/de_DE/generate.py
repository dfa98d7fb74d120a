#!/usr/bin/env python3
"""Turns the German words of free dictionaries into a words.txt, and a tables.txt with feminine nouns:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

A line of theirs is: plädieren /plɛˈdiːʁən/ <v>
Reads: de_DE/tables.txt
"""
import collections
import glob
import gzip
import re
import sys
import unicodedata

import genders

# The longest sign that fits counts.
SOUNDS = {
    'aː': 'aa', 'ɑː': 'aa', 'aɪ': 'ei', 'ai': 'ei', 'aʊ': 'au', 'au': 'au', 'a': 'a', 'ɑ': 'a', 'ɛː': 'ae', 'æː': 'ae', 'ɛɪ': 'ee', 'eɪ': 'ee', 'ɛ': 'e', 'æ': 'e',
    'eː': 'ee', 'e': 'ee', 'iː': 'ii', 'i̯': 'j', 'i': 'ii', 'ɪ̯': 'j', 'ɪ': 'i', 'ɔʏ': 'eu', 'ɔɪ': 'eu', 'ɔi': 'eu', 'ɔː': 'o', 'ɔ': 'o', 'oː': 'oo', 'oʊ': 'oo',
    'o̯': 'oo', 'o': 'oo', 'uː': 'uu', 'u̯': 'v', 'u': 'uu', 'ʊ': 'u', 'œː': 'oe', 'œ': 'oe', 'øː': 'oeoe', 'ø': 'oeoe', 'yː': 'ueue', 'y': 'ueue', 'ʏ': 'ue',
    'ə': 'ax', 'ɐ̯': 'rr', 'ɐ': 'er', 'p͡f': 'pf', 'pf': 'pf', 't͡s': 'ts', 't͡ʃ': 'tsch', 'd͡ʒ': 'dzh', 'p': 'p', 'b': 'b', 't': 't', 'd': 'd', 'k': 'k',
    'ɡ': 'g', 'g': 'g', 'f': 'f', 'v': 'v', 's': 's', 'z': 'z', 'θ': 's', 'ð': 'd', 'ʃ': 'sch', 'ʒ': 'zh', 'ç': 'ich', 'x': 'ach', 'χ': 'ach', 'h': 'h',
    'm': 'm', 'n': 'n', 'ŋ': 'ng', 'l': 'l', 'ʁ': 'r', 'r': 'r', 'ɹ': 'r', 'ʀ': 'r', 'j': 'j', 'w': 'v',
    'n̩': 'ax n', 'l̩': 'ax l', 'm̩': 'ax m', 'ŋ̩': 'ax n', 'ɛ̃': 'e ng', 'ɑ̃': 'a ng', 'ɔ̃': 'o ng', 'õ': 'o ng', 'œ̃': 'oe ng', 'ʔ': '', '.': '', 'ˌ': '', '(': '', ')': '',
}
SIGNS = sorted(SOUNDS, key=len, reverse=True)
VOWELS = {'a', 'aa', 'e', 'ae', 'ee', 'i', 'ii', 'o', 'oo', 'u', 'uu', 'oe', 'oeoe', 'ue', 'ueue', 'er', 'ei', 'au', 'eu'}
ENTRY = re.compile(r'^([A-Za-zÄÖÜäöüßéèêàáç]{2,}) (/.+/)(?: *<(\w+))?')
GENDER = re.compile('<[^>]*(fem|masc|neut)')
# Texts come without these letters.
WRITTEN = str.maketrans(dict(zip('ßéèêàáç', ['ss', *'eeeaas'])))
# Where a dictionary had no pronunciation, it took espeak's, which writes some sounds otherwise and sets the mark
# right before the vowel.
ESPEAK = re.compile('[-…ɾɜɚ?]|ɑ(?!\u0303)|ɔø|[^ʔˈˌ. ][ˈˌ][aeiouyɛɪɔʊœøʏæ]')

# Voiceless at the end of a syllable, voiced before a vowel.
FINAL = {'b': 'p', 'd': 't', 'g': 'k', 'z': 's', 'v': 'f', 'r': 'rr'}
LONG = {'aa', 'ae', 'ee', 'ii', 'oo', 'uu', 'oeoe', 'ueue'}
PLURALS = [(singular, plural, old.split(), new.split()) for singular, plural, old, new in [
    ('ium', 'ien', 'j u m', 'j ax n'), ('eum', 'een', 'ee1 u m', 'ee1 ax n'), ('um', 'en', 'u m', 'ax n'), ('or', 'oren', 'oo rr', 'oo1 r ax n'),
    ('us', 'en', 'u s', 'ax n'), ('a', 'en', 'a', 'ax n'), ('is', 'en', 'i s', 'ax n'), ('on', 'en', 'o n', 'ax n'), ('ie', 'ien', 'ii1', 'ii1 ax n'), ('ie', 'ien', 'ii', 'ii ax n'), ('ee', 'een', 'ee1', 'ee1 ax n')]]

# What stands between such words and others.
FIRST_PARTS = [(('er',), ''), (('ung', 'heit', 'keit', 'schaft', 'ion', 'tät', 'ling', 'tum'), 's')]


def phonemes_of(ipa):
    """The names of phonemes.txt, or None for signs that German doesn't have."""
    ipa = unicodedata.normalize('NFD', ipa).replace('c\u0327', 'ç').replace('\u030d', '\u0329').replace('\u0311', '\u032f')
    ipa = re.sub('[\u0325\u030a\u031d\u031e\u032a]', '', ipa)  # less voice and the like
    ipa = re.sub('([aɔɛeo])([ɪʊʏiu])\u032f', r'\1\2', ipa)
    ipa = ipa.replace('\u0303ː', '\u0303')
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
            names.append('rr' if name == 'er' and names and names[-1].rstrip('1') == 'e' else name)
    stressed = [at for at, name in enumerate(names) if name[-1] == '1']
    if not stressed:
        # Words of one syllable go without the mark.
        vowels = [at for at, name in enumerate(names) if name in VOWELS]
        if len(vowels) != 1:
            return None
        names[vowels[0]] += '1'
    for at in stressed[:-1]:  # "Südkorea"
        names[at] = names[at][:-1]
    return names


def final(names):
    """Where no vowel follows: Tag, but Tage."""
    last, before = names[-1], names[-2:-1]
    if names[-2:] == ['i', 'g']:
        return names[:-1] + ['ich']
    if names[-2:] == ['ax', 'r']:
        return names[:-2] + ['er']
    if last == 'r' and before and before[0].rstrip('1') not in LONG:
        return names
    return names[:-1] + [FINAL.get(last, last)]


def other_forms(kinds, word, names):
    """What endings join or what ends a part of a longer word, and plurals that change more than their end."""
    if 'v' in kinds and (word.endswith('en') and names[-2:] == ['ax', 'n'] or word.endswith(('eln', 'ern')) and len(word) > 4 and names[-1] == 'n'):
        without = 2 if word.endswith('en') else 1
        yield word[:-without], final(names[:-without])
        if word.endswith('eln') and names[-3:] == ['ax', 'l', 'n']:  # Wandler
            yield word[:-3] + 'l', names[:-3] + ['l']
    elif word.endswith('e') and names[-1] == 'ax' and len(word) > 4 and word[-2] not in 'aeiouäöü':
        yield word[:-1], final(names[:-1])
    if 'adj' in kinds and word.endswith(('el', 'er')):  # dunkle, teure
        yield word[:-2] + word[-1], names[:-2] + ['l'] if names[-2:] == ['ax', 'l'] else names[:-1] + ['r']
    for singular, plural, old, new in PLURALS if not kinds & {'v', 'adj'} and len(word) > 4 else []:
        if word.endswith(singular) and names[-len(old):] == old:
            sounds = names[:-len(old)]
            if new[0][-1] == '1':
                sounds = [name.rstrip('1') for name in sounds]
            yield word.removesuffix(singular) + plural, sounds + new


def faults(word, names, ipa):
    """What speaks against a reading: dictionaries also have those of regions and other forms, in no order."""
    vowels = sum(name.rstrip('1') in VOWELS | {'ax'} for name in names)
    return (('ˈ' not in ipa and vowels > 1) + (word[-1] == 'e' and names[-1][-1] != '1' and names[-1] != 'ax')
            + (word.endswith('en') and 'ax' not in names) + (word[-1] not in 'en' and names[-1] in ('ax', 'n') and word[-2:] != 'on')
            + (len(re.findall('ch|ig|j', word)) < names.count('ich') + names.count('ach'))
            + (names[-1] == 's' and word[-1] not in 'szxec') + (names[0] == 's' and word.startswith(('sp', 'st'))) + (names[0] == 'ach') + (names[-2:] == ['i1', 'k'])
            + (word.startswith(('che', 'chi')) and names[0] == 'k')
            + max(0, len(re.findall('(?<!s)s(?=[aeiouäöü])', word)) - names.count('z'))
            + ('ä' in word and 'äu' not in word and not any(name.rstrip('1') in ('ae', 'e') for name in names)))


def reading(word, readings, is_noun):
    """The names of phonemes.txt, or None."""
    found = []
    for ipa in readings.strip('/').split('/'):
        names = not ESPEAK.search(ipa) and phonemes_of(ipa)
        if names and abs(len(names) - len(word)) < 6:
            found.append((faults(word, names, ipa), ipa.find('ˈ') * (1 if is_noun and len(word) > 10 else -1), len(found), names))
    if not found:
        return None
    names = min(found)[-1]
    if 'em' not in word:  # "lebmt"
        names = ['n' if name == 'm' and names[max(at - 1, 0)] == 'ax' else name for at, name in enumerate(names)]
    if word.endswith('en') and names[-1] == 'ng':
        names = names[:-1] + ['n']
    if re.search('ig(?!lich|reich|[aeiouäöü])', word) and not re.search('ic?k', word):  # "wichtik", "berechtikt"
        names = ['ich' if names[max(at - 1, 0):at + 1] == ['i', 'k'] else name for at, name in enumerate(names)]
    return names


def main(packages, output):
    readings, kinds, forms = collections.defaultdict(collections.Counter), collections.defaultdict(set), {}
    nouns = collections.defaultdict(collections.Counter)
    for path in sorted(glob.glob(f'{packages}/dict-freedict-deu-*/usr/share/dictd/*.dict.dz')):
        with gzip.open(path, 'rt', encoding='utf-8') as lines:
            for line in lines:
                entry = ENTRY.match(line)
                if entry and entry[1].istitle() and (gender := GENDER.search(line)):
                    nouns[entry[1]][gender[1]] += 1
                word = entry and entry[1].lower().translate(WRITTEN)
                if names := entry and reading(word, entry[2], entry[1][0].isupper()):
                    readings[word][tuple(names)] += 1
                    kinds[word].add(entry[3])
    words = {word: list(counted.most_common(1)[0][0]) for word, counted in readings.items()}
    for word, names in words.items():
        for form, sounds in other_forms(kinds[word], word, names):
            forms.setdefault(form, sounds)
    # Whole words that begin others: else "Schlagersänger" is made of "Schlag-" and "er-", "Leistungsschau" of "Leist-".
    parts = {word + link + '-': names + link.split() for word, names in words.items() for ends, link in FIRST_PARTS
             if len(word) > 4 and word.endswith(ends) and not word.startswith(ends)}
    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/de_DE/generate.py from FreeDict.\n[words 1 any case]\n')
        for word, names in (forms | words).items():
            out.write(f'{word} = {" ".join(names)}\n')
        out.write('[words any case]\n')  # unknown words don't sound like these
        for part, names in parts.items():
            out.write(f'{part} = {" ".join(names)}\n')
    # What only one of the dictionaries has is rare.
    common = {word: counted.most_common(1)[0][0] for word, counted in nouns.items() if counted.total() > 1}
    genders.write_tables(output, ({word: gender == 'fem' for word, gender in common.items()}, 'feminine-nouns', 'masculine-nouns'),
                         ({word: gender == 'masc' for word, gender in common.items() if nouns[word].total() > 3}, 'he-nouns', 'she-and-it-nouns'))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
