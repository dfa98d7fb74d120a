"""The words of Cantonese in traditional characters, and how they sound in Jyutping."""
import collections
import re

import sources


def phonemes(jyutping):
    """The names of phonemes.txt: haang4 becomes "H A4 NG_C". Empty for what is no syllable."""
    if re.fullmatch('h?(m|ng)[1-6]', jyutping):
        return jyutping.lstrip('h').upper()
    match = re.fullmatch('(ng|gw|kw|[bpmfdtnlgkhwzcsj]|)(aa[iu]?|a[iu]?|eoi|eo|oe|e[iu]?|iu?|o[iu]?|yu|ui?)(ng|[mnptk]|)([1-6])', jyutping)
    if not match:
        return ''
    onset, vowel, coda, tone = match.groups()
    vowel = {'aa': 'a', 'a': 'ah'}.get(vowel, vowel)
    return ' '.join([onset] * bool(onset) + [vowel + tone] + [coda + '_c'] * bool(coda)).upper()


def rows(packages, name):
    path = packages / f'rime-data-jyut6ping3/usr/share/rime-data/{name}'
    text = path.read_text(encoding='utf-8')
    for line in text.split('\n...\n')[-1].splitlines():
        fields = line.split('\t')
        if len(fields) > 1 and not line.startswith('#'):
            yield fields


def characters(packages):
    """{character: its readings}"""
    found = {}
    for character, reading, *_ in rows(packages, 'jyut6ping3.chars.dict.yaml'):
        if phonemes(reading):
            found.setdefault(character, []).append(reading)
    return found


def counts(packages):
    return {word: int(count) for word, count in rows(packages, 'essay-cantonese.txt')}


def words(packages, counts):
    """{word: syllables}, and how often each character is read in which way. Of several readings a word
    has the one with the usual ones of its characters."""
    readings = {}
    for word, reading, *_ in rows(packages, 'jyut6ping3.words.dict.yaml'):
        if len(reading.split()) == len(word):
            readings.setdefault(word, []).append(reading.split())
    uses = collections.defaultdict(collections.Counter)
    for word, choices in readings.items():
        for syllables in choices:
            for c, syllable in zip(word, syllables):
                uses[c][syllable] += counts.get(word, 1) / len(choices)
    chosen = {word: max(choices, key=lambda syllables: sum(uses[c][s] / sum(uses[c].values()) for c, s in zip(word, syllables)))
              for word, choices in readings.items()}
    return chosen, uses
