#!/usr/bin/env python3
"""Writes a words.txt with English names and words, and some of others, as a language says them:

    foreign.py LOCALE PACKAGES_FOLDER OUTPUT_FOLDER [FOLDER_OF_GENERATED_WORDS]...

data/english/foreign.txt tells which ones people abroad read as English, the CMU dictionary how they
sound, and the foreign.txt of the language what becomes of that.
"""
import pathlib
import re
import sys
import unicodedata

import english
import spelling

DATA = pathlib.Path(__file__).resolve().parents[2] / 'data'
VOWEL = r'[aeiou][a-z]\d'
BEFORE = {'_': r'(?<=\n)', 'V': r'(?<=\d:. )'}
BEHIND = {'_': '$', 'V': f'(?={VOWEL})', 'C': f'(?!{VOWEL}|[wy] |$)', 'I': '(?=eh|er|ey|ih|iy|y )'}


def folders_of(locale):
    """Its folder, and those that it builds on."""
    base = DATA / locale / 'base.txt'
    return [DATA / locale] + (folders_of(base.read_text().split()[0]) if base.exists() else [])


def section(folders, name, title):
    """What the folders tell there, the first one most: for each left side the right one, or ''."""
    found = {}
    for path in (folder / name for folder in folders if (folder / name).exists()):
        at = ''
        for line in path.read_text(encoding='utf-8').splitlines():
            line = re.sub(r'(^|\s)#(\s.*)?$', '', line).strip()
            if re.fullmatch(r'\[.*\]', line):
                at = line[1:-1].removesuffix(' beside rules')
            elif line and at == title:
                left, is_pair, right = line.partition(' =')
                for word in [left.strip()] if is_pair else line.split():
                    found.setdefault(word, right.strip())
    return found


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


def test_of_own_words(folders, packages):
    """Tells whether the language has a word: by its spell checker, or by letters that its own words never have."""
    checkers = [path for folder in folders for path in pathlib.Path(packages).glob(f'hunspell-*/usr/share/hunspell/{folder.name}.dic')]
    if checkers:
        return spelling.Dictionary(checkers[0]).knows
    letters = '|'.join(section(folders, 'foreign.txt', 'foreign letters'))
    return lambda word: not letters or not re.search(letters, word)


class Speaker:
    """Says English with the phonemes of a language."""

    def __init__(self, folders):
        sounds = section(folders, 'foreign.txt', 'sounds')
        self.letters = {letter: letter for letter in 'aeiou'} | section(folders, 'foreign.txt', 'letters')
        self.has_stress = sounds.pop('stress', '') != 'no'
        self.phonemes = section([next(folder for folder in folders if (folder / 'phonemes.txt').exists())], 'phonemes.txt', 'phonemes')
        self.rules = []
        for left, right in sounds.items():
            before, phones, behind = re.fullmatch(r'(?:\((.)\))?([^()]+)(?:\((.)\))?', left).groups()
            pattern = ''.join(phone + r'\d?' * (not phone[-1].isdigit()) + '(?::.)? ' for phone in phones.split())
            self.rules.append((len(left), re.compile(BEFORE.get(before, '') + pattern + BEHIND.get(behind, '')), right.split()))
        self.rules.sort(key=lambda rule: -rule[0])  # the more it asks for, the more it counts

    def with_stress(self, sounds, stress):
        """Puts the digit behind the first sound that has such a form."""
        for at, sound in enumerate(sounds):
            for digit in (stress if self.has_stress else '0', '0'):
                if sound + digit in self.phonemes:
                    return [*sounds[:at], sound + digit, *sounds[at + 1:]]
        return sounds

    def say(self, word, phones):
        text, at, names = '\n' + ' '.join(as_in_europe(word, phones)) + ' ', 1, []
        while at < len(text):
            end = text.index(' ', at) + 1
            sounds = [text[at:end - 1]]
            for _, rule, right in self.rules:
                if match := rule.match(text, at):
                    end, sounds = match.end(), right
                    break
            if vowel := re.search(r'(\d):(.)', text[at:end]):
                sounds = self.with_stress([self.letters[vowel[2]] if sound == 'letter' else sound for sound in sounds], vowel[1])
            for sound in sounds:
                if not names or sound != names[-1]:
                    names.append(sound)
            at = end
        return ' '.join(names)


def main(locale, packages, output, *generated):
    folders, names_of_all = folders_of(locale), [DATA / 'english']
    speaker = Speaker(folders)
    sounds = {word: ' '.join(phones) for word, phones in english.sounds(packages).items()}
    others = [f'sounds {language}' for language in ('fr', 'de', 'it', 'es') if not locale.startswith(language)]
    for title in ('sounds', *others):
        sounds |= {word.lower(): phones for word, phones in section(names_of_all, 'foreign.txt', title).items()}
    words = {word.lower() for title in ('names', 'words', 'sounds', *others) for word in section(names_of_all, 'foreign.txt', title)}
    is_own = test_of_own_words(folders, packages)
    has_capitals = not section(folders, 'words.txt', 'pieces any case')  # else "BAG" would be read like "bag"
    # Initials have several stresses.
    common = {word for word in english.common_words()
              if word.islower() and len(word) > 3 - has_capitals and sounds.get(word, '11').count('1') < 2 and not is_own(word)}

    # What the language says in its own way.
    lists = [(folders, 'pieces any case'), (folders, 'words any case'), (map(pathlib.Path, generated), 'words 1 any case')]
    own = {}
    for places, title in lists:
        own |= {word.lower().rstrip('+'): right for word, right in section(places, 'words.txt', title).items()}
    own |= dict.fromkeys(section([*folders, *names_of_all], 'foreign.txt', 'own'), '')

    # Names have capitals: "Ames", but "que me ames".
    names = [name for title in ('names', 'sounds', *others) for name in section(names_of_all, 'foreign.txt', title)]
    spelled = {name.lower(): name for name in names if name[0].isupper()}
    said = {word: speaker.say(word, sounds[word].split()) for word in (words | common) - own.keys()}
    endings = section(folders, 'foreign.txt', 'endings')
    for name, capital in sorted(spelled.items()):
        reading = said.get(name) or own[name]
        for ending, more in endings.items():
            # "Steva" and "Johna", but not "Dala", which is a word of its own.
            form = (capital if ending[0] == 's' else capital.removesuffix('e')) + ending
            word, shortest = form.lower(), 6 if name in said else 5
            if reading and name[-1] not in ('szx' if ending[0] == 's' else 'aiouy') and len(word) >= shortest and word not in own:
                spelled.setdefault(word, form)
                said.setdefault(word, f'{reading[:-1]}{ending}"' if reading[0] == '"' else f'{reading} {more}')

    # Names that nobody listed: Hillsborough.
    ends = '|'.join(section(names_of_all, 'foreign.txt', 'ends of names'))
    names = {word for word in sounds if re.fullmatch(f'[a-z]{{3,}}({ends})', word) and not is_own(word)}
    for letters in section(folders, 'foreign.txt', 'foreign letters of names'):
        names |= {word.lower() for word in english.common_words() if word[0].isupper() and re.search(letters, word.lower())} & sounds.keys()
    for word in names - said.keys() - own.keys():
        spelled[word] = word.capitalize()
        said[word] = speaker.say(word, sounds[word].split())

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# English, made by tools/generators/foreign.py from the CMU dictionary.\n')
        # Classes that know the stress look for it only in [pieces], and have no others for names.
        if not has_capitals:
            lexicons = {'pieces any case': said}
        else:
            short = {word for word in common if len(word) == 3} - words
            only_names = (said.keys() & spelled.keys()) - common
            lexicons = {'words 2 any case beside rules': {word: said[word] for word in said.keys() - only_names - short},
                        'words 3 beside rules': {form: said[word] for word in only_names for form in (spelled[word], word.upper())} |
                                                {form: said[word] for word in short & said.keys() for form in (word, word.capitalize())}}
        for title, lexicon in lexicons.items():
            out.write(f'[{title}]\n')
            out.writelines(f'{word} = {phonemes}\n' for word, phonemes in sorted(lexicon.items()))


if __name__ == '__main__':
    if len(sys.argv) < 4:
        sys.exit('usage: foreign.py LOCALE PACKAGES_FOLDER OUTPUT_FOLDER [FOLDER_OF_GENERATED_WORDS]...')
    main(*sys.argv[1:])
