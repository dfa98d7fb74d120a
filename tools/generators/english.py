"""English words for languages that read them in their own text: those of data/en_US/words.txt, and
Festival's CMU dictionary.

Names of phonemes are those of data/en_US, but consonants that another language may have, too,
get a "_": t_, n_g.
"""
import pathlib
import re
import unicodedata

DATA = pathlib.Path(__file__).resolve().parents[2] / 'data'
OWN_WORDS = DATA / 'en_US/words.txt'
ONLY_ENGLISH = '# ---- For English voices alone'  # what stands below would change how others guess words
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
    entries = filter(None, map(OWN_ENTRY.match, OWN_WORDS.read_text(encoding='utf-8').partition(ONLY_ENGLISH)[0].splitlines()))
    return {entry[1]: ' '.join(MARKED.get(name, name) for name in entry[2].split() if name != '.') for entry in entries}


def words(packages):
    """Each word with its usual pronunciation."""
    found = {word: ' '.join(name_of(phone, stress) for phones, stress in syllables for phone in phones.split())
             for word, syllables in festival_words(packages).items()}
    for word, phones in newer_words().items():
        found.setdefault(word, ' '.join(MARKED.get(phone, phone) for phone in phones).replace('2', '1'))
    return found | own_words()


def write(out, title, packages, without=()):
    """A section of words.txt."""
    out.write(f'# English, made by tools/generators/english.py from the CMU dictionary.\n[{title}]\n')
    for word, phonemes in words(packages).items():
        if word not in without:
            out.write(f'{word} = {phonemes}\n')


def spelled_vowels(word, phones):
    """For each vowel among the phones the letters that stand for it: "ay" and "o" in "Taylor"."""
    word = re.sub('^mc', 'mac', unicodedata.normalize('NFD', word).encode('ascii', 'ignore').decode()).replace('x', 'ks')
    word = re.sub(r'^y(?=[aeiou])|(?<=q)u|(?<=g)u(?=[ei])|([^aeiouy])(?=\1)|(?<=[cstpgw])h|(?<=c)k|d(?=g)', '', word)
    groups, consonants = [], 0
    for letters in re.findall('[aeiouy]+|.', word):
        if letters[0] in 'aeiouy':
            groups.append((consonants, letters))
        else:
            consonants += 1
    consonants = 0
    for at, phone in enumerate(phones):
        if not phone[-1].isdigit():
            consonants += phone != 'y'
            continue
        # Some letters are silent: those that as many consonants precede are meant.
        left = max(len(groups) - sum(other[-1].isdigit() for other in phones[at + 1:]), 1)
        group = min(range(min(left, len(groups))), key=lambda place: abs(groups[place][0] - consonants), default=None)
        if group is None:
            yield 'e'
            continue
        place, letters = groups[group]
        groups = groups[group + 1:]
        if len(letters) > 1 and phones[at + 1:] and phones[at + 1][-1].isdigit():  # "Ian"
            groups.insert(0, (place, letters[1:]))
            letters = letters[0]
        yield letters


def as_in_europe(word, phones):
    """The phones, and behind each vowel its letter: "aa1:o". Americans don't tell all vowels apart."""
    spelled = spelled_vowels(word, phones)
    result = []
    for at, phone in enumerate(phones):
        behind = phones[at + 1:] + ['', '']
        if not phone[-1].isdigit():
            result.append(phone)
            continue
        letters = next(spelled)
        name, stress, letter = phone[:2], phone[2].replace('2', '0'), letters[-1].replace('y', 'i')
        if name == 'er' and letter == 'a' and stress == '0':                                # Edward
            result += ['aa0:a', 'r']
            continue
        if name == 'er' and behind[0][-1:].isdigit() and stress == '1':                     # Murray
            result += [f'ah1:{letter}', 'r']
            continue
        if name == 'uw' and letters[0] in 'eu' and result and result[-1] in ('t', 'd', 'n'):  # news
            result.append('y')
        if name == 'eh' and letters == 'a' and behind[0] == 'r' and behind[1][-1:].isdigit():  # Harry
            name = 'ae'
        if name == 'ae' and stress == '0':                                                  # Birmingham
            name = 'aa'
        if name == 'ey' and letters == 'e' or name + stress == 'ih0' and letter == 'e':     # Pedro, Elizabeth
            name = 'eh'
        if name + stress == 'ih0' and letter in 'aou':                                      # personal
            name = 'ah'
        if name == 'ah' and letter == 'u' and at == 0:                                      # unlimited
            stress = '2'
        result.append(f'{name}{stress}:{letter}')
    return result


def common(packages):
    """Common words and names with their sounds as Europeans say them."""
    names = (DATA / 'english/foreign.txt').read_text(encoding='utf-8').split()
    for word in sorted({word.lower() for word in common_words() + names if len(word) > 1} & (known := sounds(packages)).keys()):
        yield word, as_in_europe(word, known[word])
