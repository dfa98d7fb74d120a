"""The words of Cantonese in traditional characters, and how they sound in Jyutping."""
import re

import sources

NOTHING = 0  # what a rare reading of a character counts


def phonemes(jyutping):
    """The names of phonemes.txt: hang4 becomes "H A4 NG_C". Empty for what is no syllable."""
    if re.fullmatch('h?(m|ng)[1-6]', jyutping):
        return jyutping.lstrip('h').upper()
    match = re.fullmatch('(ng|gw|kw|[bpmfdtnlgkhwzcsj]|)(aa[iu]?|a[iu]?|eoi|eo|oe|e[iu]?|iu?|o[iu]?|yu|ui?)(ng|[mnptk]|)([1-6])', jyutping)
    if not match:
        return ''
    onset, vowel, coda, tone = match.groups()
    return ' '.join([onset] * bool(onset) + [vowel + tone] + [coda + '_c'] * bool(coda)).upper()


def rows(packages, name):
    path = packages / f'rime-data-jyut6ping3/usr/share/rime-data/{name}'
    text = path.read_text(encoding='utf-8')
    for line in text.split('\n...\n')[-1].splitlines():
        fields = line.split('\t')
        if len(fields) > 1 and not line.startswith('#'):
            yield fields


def characters(packages):
    """{character: {reading: weight}}, weights from 0 to 100."""
    found = {}
    for character, reading, *weight in rows(packages, 'jyut6ping3.chars.dict.yaml'):
        found.setdefault(character, {})[reading] = float(weight[0].rstrip('%')) if weight else 100
    return found


def counts(packages):
    return {word: int(count) for word, count in rows(packages, 'essay-cantonese.txt')}


def words(packages, known):
    """{word: syllables}; of several readings the one with the usual ones of its characters."""
    found = {}
    for word, reading, *_ in rows(packages, 'jyut6ping3.words.dict.yaml'):
        syllables = reading.split()
        if len(syllables) == len(word):
            usual = sum(known.get(c, {}).get(s, NOTHING) for c, s in zip(word, syllables))
            found[word] = max(found.get(word, (-1,)), (usual, syllables), key=lambda entry: entry[0])
    return {word: syllables for word, (_, syllables) in found.items()}


def tags(packages):
    """{word: tag} of written Chinese, in simplified characters."""
    return {word: tag for word, _, tag in sources.counted_words(packages)}
