#!/usr/bin/env python3
"""Writes a words.txt with English words and names of many languages, as a language says them:

    foreign.py LOCALE PACKAGES_FOLDER OUTPUT_FOLDER [FOLDER_OF_GENERATED_WORDS]...

data/english/foreign.txt tells which ones people abroad read as English, the CMU dictionary how they
sound. data/names tells that of other names, and the foreign.txt of the language what becomes of it.
"""
import pathlib
import re
import sys

import english
import spelling

DATA = pathlib.Path(__file__).resolve().parents[2] / 'data'
VOWEL = r'[aeiou][a-z]?:?\d'
BEFORE = {'_': r'(?<=\n)', 'V': r'(?<=\d:. )', 'C': '(?<=[^:][a-z] )'}
BEHIND = {'_': '$', 'V': f'(?={VOWEL})', 'C': f'(?!{VOWEL}|[wy] |$)', 'I': '(?=eh|er|ey|ih|iy|[ei]:?\\d|y )',
          'O': rf'(?=$|([^\d ]+ |[bcdfgkpt] [lr] )?{VOWEL})'}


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


def foreign_names(locale, folders, chosen):
    """Names of other languages with their sounds, and the English ones among them."""
    alike = {locale[:2], *section(folders, 'foreign.txt', 'languages read alike')}
    lists = {path.stem: path.name for path in sorted((DATA / 'names').glob('*.txt')) if path.stem not in ('chosen', 'sounds', 'packages')}
    own = {name for language in alike & lists.keys() for name in section([DATA / 'names'], lists[language], 'names that others have, too')}
    names = {name: sounds for language in lists.keys() - alike - {'common'}
             for name, sounds in section([DATA / 'names'], lists[language], 'names').items() if name not in own or name in chosen}
    names |= section([DATA / 'names'], 'common.txt', 'names')
    return {name: sounds for name, sounds in names.items() if sounds}, {name for name, sounds in names.items() if not sounds}


def tests_of_own_words(folders, packages):
    """Tell whether the language has a word, also a name, and whether it has it in small letters: by its spell checker, or by
    letters that its own words never have."""
    checkers = [path for folder in folders for path in pathlib.Path(packages).glob(f'hunspell-*/usr/share/hunspell/{folder.name}.dic')]
    if checkers:
        dictionary = spelling.Dictionary(checkers[0])
        return dictionary.knows, dictionary.has
    letters = '|'.join(section(folders, 'foreign.txt', 'foreign letters'))
    return lambda word: not letters or not re.search(letters, word), lambda word: False


class Speaker:
    """Says English with the phonemes of a language."""

    def __init__(self, folders):
        sounds = section(folders, 'foreign.txt', 'sounds')
        self.letters = {letter: letter for letter in 'aeiou'} | section(folders, 'foreign.txt', 'letters')
        self.has_stress = sounds.pop('stress', '') != 'no'
        self.phonemes = section([next(folder for folder in folders if (folder / 'phonemes.txt').exists())], 'phonemes.txt', 'phonemes')
        self.general = section([DATA / 'names'], 'sounds.txt', 'sounds')
        self.rules = []
        for left, right in sounds.items():
            before, phones, behind = re.fullmatch(r'(?:\((.)\))?([^()]+)(?:\((.)\))?', left).groups()
            pattern = ''.join(phone + r'\d?' * (not phone[-1].isdigit()) + '(?::.)? ' for phone in phones.split())
            self.rules.append((len(left), re.compile(BEFORE.get(before, '') + pattern + BEHIND.get(behind, '')), right.split()))
        self.rules.sort(key=lambda rule: -rule[0])  # the more it asks for, the more it counts

    def letter(self, vowel):
        stress, letter = vowel.groups()
        return self.letters.get(letter + stress) or self.letters[letter]

    def with_stress(self, sounds, stress):
        """Puts the digit behind the first sound that has such a form."""
        for at, sound in enumerate(sounds):
            for digit in (stress if self.has_stress else '0', '0'):
                if sound + digit in self.phonemes:
                    return [*sounds[:at], sound + digit, *sounds[at + 1:]]
        return sounds

    def say_english(self, word, phones):
        return self.say(english.as_in_europe(word, phones))

    def say_name(self, phones):
        """One of data/names."""
        return self.say(re.sub(r'([aeiou])\S*\d$', r'\g<0>:\1', phone) for phone in phones.split())

    def say(self, phones):
        """What becomes of these phones, which tell of each vowel how it is spelled: "aa1:o"."""
        text, at, names = '\n' + ' '.join(phones) + ' ', 1, []
        while at < len(text):
            end = text.index(' ', at) + 1
            sounds = [text[at:end - 1]]
            for _, rule, right in self.rules:
                if match := rule.match(text, at):
                    end, sounds = match.end(), right
                    break
            else:
                # Without a line it's like another sound: a French "on" is an o and an n.
                phone, *stress = re.split(r'(?=\d:)', sounds[0])
                if phone in self.general:
                    first, *more = self.general[phone].split()
                    text = text[:at] + ' '.join([first + ''.join(stress), *more]) + text[end - 1:]
                    continue
            if text.startswith('ng k ', at) and sounds[-1] == 'g':  # "link", but "sing" with a g
                sounds = sounds[:-1]
            if re.match('t (ch|ts) |d (jh|dz) ', text[at:]):  # Gucci
                sounds = []
            if vowel := re.search(r'(\d):(.)', text[at:end]):
                sounds = self.with_stress([self.letter(vowel) if sound == 'letter' else sound for sound in sounds], vowel[1])
            for sound in sounds:
                if not names or sound != names[-1]:
                    names.append(sound)
            at = end
        return ' '.join(names)


def main(locale, packages, output, *generated):
    folders, names_of_all = folders_of(locale), [DATA / 'english']
    speaker = Speaker(folders)
    sounds = {word: ' '.join(phones) for word, phones in english.sounds(packages).items()}
    sounds |= {word.lower(): phones for word, phones in section(names_of_all, 'foreign.txt', 'sounds').items()}
    words = {word.lower() for title in ('names', 'words', 'sounds') for word in section(names_of_all, 'foreign.txt', title)}
    is_own, is_word = tests_of_own_words(folders, packages)
    # Initials have several stresses.
    common = {word for word in english.common_words()
              if word.islower() and len(word) > 2 and sounds.get(word, '11').count('1') < 2 and not is_own(word)}

    # What the language says in its own way.
    lists = [(folders, 'pieces any case'), (folders, 'words any case'), (map(pathlib.Path, generated), 'words 1 any case')]
    own = {}
    for places, title in lists:
        own |= {word.lower().rstrip('+'): right for word, right in section(places, 'words.txt', title).items()}
    own |= dict.fromkeys(section([*folders, *names_of_all], 'foreign.txt', 'own'), '')

    chosen = set(re.findall(r'[^\W\d_]+', (DATA / 'names/chosen.txt').read_text(encoding='utf-8')))
    others, english_names = foreign_names(locale, folders, chosen)
    others = {name: speaker.say_name(phones) for name, phones in others.items()}
    others |= {name: speaker.say_english(name.lower(), sounds[name.lower()].split()) for name in english_names}

    # Names have capitals: "Ames", but "que me ames".
    names = [name for title in ('names', 'sounds') for name in section(names_of_all, 'foreign.txt', title)]
    spelled = {name.lower(): name for name in names if name[0].isupper()}
    said = {word: speaker.say_english(word, sounds[word].split()) for word in (words | common) - own.keys()}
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
        said[word] = speaker.say_english(word, sounds[word].split())

    for name, reading in others.items():
        word = name.lower()
        if word not in said and word not in own and (name in chosen or not is_word(word)):
            spelled[word] = name
            said[word] = reading

    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# English, made by tools/generators/foreign.py from the CMU dictionary.\n')
        apart = section(folders, 'letters.txt', 'unknown words 2')  # the lexicon of languages that read English apart
        short = {word for word in common if len(word) == 3} - words  # "BAG" is no bag
        only_names = (said.keys() & spelled.keys()) - common
        lexicons = {'words 2 any case beside rules': {word: said[word] for word in said.keys() - only_names - short},
                    'words 3 beside rules': {form: said[word] for word in only_names for form in {spelled[word], word.upper() if spelled[word] not in others else spelled[word]}} |
                                            {form: said[word] for word in short & said.keys() for form in (word, word.capitalize())}}
        for title, lexicon in ({f'{next(iter(apart))} any case': said} if apart else lexicons).items():
            out.write(f'[{title}]\n')
            out.writelines(f'{word} = {phonemes}\n' for word, phonemes in sorted(lexicon.items()))


if __name__ == '__main__':
    if len(sys.argv) < 4:
        sys.exit('usage: foreign.py LOCALE PACKAGES_FOLDER OUTPUT_FOLDER [FOLDER_OF_GENERATED_WORDS]...')
    main(*sys.argv[1:])
