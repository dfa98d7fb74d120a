"""English words for languages that read them in their own text: those of data/en_US/words.txt, and
Festival's CMU dictionary.

Names of phonemes are those of data/en_US, but consonants that another language may have, too,
get a "_": t_, n_g.
"""
import pathlib
import re

DATA = pathlib.Path(__file__).resolve().parents[2] / 'data'
OWN_WORDS = DATA / 'en_US/words.txt'
NEWER_ENTRY = re.compile(r"([a-z']+) = (.+)")
OWN_ENTRY = re.compile(r"([a-z']+) += ([a-z]\w*(?: [.a-z]\w*)*)")
ENTRY = re.compile(r'\("([^"]+)" (\S+) \((.*)\)\)\s*$')
SYLLABLE = re.compile(r'\(\(([a-z ]+)\) ([01])\)')
VOWELS = {'aa', 'ae', 'ah', 'ao', 'aw', 'ax', 'ay', 'eh', 'er', 'ey', 'ih', 'iy', 'ow', 'oy', 'uh', 'uw'}
MARKED = {name: name + '_' for name in ('b', 'ch', 'd', 'f', 'k', 'l', 'm', 'n', 'p', 'r', 's', 't', 'th', 'w')} | {'ng': 'n_g'}


def name_of(phone, stress):
    if phone in VOWELS:
        return ('ah' if phone == 'ax' else phone) + stress
    return MARKED.get(phone, phone)


def newer_words():
    """Those of data/english/pronunciations.txt: for each its sounds as ["hh", "ah0", "l", "ow1"]."""
    lines = (DATA / 'english/pronunciations.txt').read_text(encoding='utf-8').splitlines()
    return {entry[1]: entry[2].split() for entry in filter(None, map(NEWER_ENTRY.match, lines))}


def festival_words(packages):
    """Each word of Festival's CMU dictionary with its usual syllables: pairs of phones and of "1" for stressed ones."""
    found = {}
    with open(f'{packages}/festlex-cmu/usr/share/festival/dicts/cmu/cmudict-0.4.out', encoding='latin-1') as lines:
        for entry in filter(None, map(ENTRY.match, lines)):
            word, kind, syllables = entry[1].lower(), entry[2], SYLLABLE.findall(entry[3])
            if syllables and word.isascii() and word.replace("'", '').isalpha() and (word not in found or kind == 'nil'):
                found[word] = syllables
    return found


def with_main_stress(syllables):
    """The sounds, with a 1 only where the word is stressed most, and a 2 for other stresses."""
    stressed = [at for at, (_, stress) in enumerate(syllables) if stress == '1']
    # Of several the last one, as in "information", if it doesn't end the word, as in "Hollywood".
    main = stressed[-1 if len(stressed) == 1 or stressed[-1] < len(syllables) - 1 else -2] if stressed else None
    for at, (phones, stress) in enumerate(syllables):
        for phone in phones.split():
            yield phone.replace('ax', 'ah') + ('1' if at == main else '2' if stress == '1' else '0') if phone in VOWELS else phone


def sounds(packages):
    """Each word with its sounds, as newer_words."""
    return {word: list(with_main_stress(syllables)) for word, syllables in festival_words(packages).items()} | newer_words()


def common_words(language='english'):
    """The most frequent first."""
    return (DATA / f'frequent/{language}.txt').read_text(encoding='utf-8').split()


def own_words():
    entries = filter(None, map(OWN_ENTRY.match, OWN_WORDS.read_text(encoding='utf-8').splitlines()))
    return {entry[1]: ' '.join(MARKED.get(name, name) for name in entry[2].split() if name != '.') for entry in entries}


def words(packages):
    """Each word with its usual pronunciation."""
    found = {word: ' '.join(name_of(phone, stress) for phones, stress in syllables for phone in phones.split())
             for word, syllables in festival_words(packages).items()}
    return found | own_words()


def write(out, title, packages, without=()):
    """A section of words.txt."""
    out.write(f'# English, made by tools/generators/english.py from the CMU dictionary.\n[{title}]\n')
    for word, phonemes in words(packages).items():
        if word not in without:
            out.write(f'{word} = {phonemes}\n')


def common(packages, letters='', sounds=()):
    """The 10,000 commonest words, names among them, that a pattern finds: letters which a
    language's own words never have. `sounds` tells its phonemes for each sound, with a "*" for the
    stress; "ah0" is looked for before "ah"."""
    usual = {word.lower() for word in common_words()}
    for word, phonemes in words(packages).items():
        if word in usual and len(word) > 1 and re.search(letters, word):
            phones = [phone.replace('_', '').replace('2', '0') for phone in phonemes.split()]
            yield word, ' '.join(sounds.get(phone) or sounds[phone.rstrip('01')].replace('*', phone[-1]) for phone in phones)


def write_common(out, title, packages, letters, sounds, without=()):
    """A section of words.txt with them, but for words that the language has as well."""
    out.write(f'# English, made by tools/generators/english.py from the CMU dictionary.\n[{title}]\n')
    for word, phonemes in common(packages, letters, sounds):
        if word not in without:
            out.write(f'{word} = {phonemes}\n')
