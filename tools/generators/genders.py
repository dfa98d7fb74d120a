"""Which nouns are feminine, or neuter: writes a table for patterns.txt, where numbers ask for it.

Endings tell it of most words, so a table has those, and another one the exceptions:

    [feminine-nouns]
    *ette
    [masculine-nouns]
    squelette

What people wrote into the tables of the same names counts more.
"""
import pathlib
import sys

SHORTEST = 3  # letters of an ending: others would find small words and verbs


class Ending:
    """The words that end so."""

    def __init__(self):
        self.longer = {}  # by the letter in front
        self.has = {True: 0, False: 0}
        self.word = None  # whether it is a word itself, and of which gender

    def pure(self, gender, text):
        """What tells all words of this gender from the others."""
        if not self.has[gender]:
            return []
        if not self.has[not gender]:
            return ['*' + text]
        words = [text] if self.word is gender else []
        return words + [found for letter, longer in self.longer.items() for found in longer.pure(gender, letter + text)]

    def told(self, text):
        """The endings and words of the gender, and the exceptions: as few as possible."""
        if not self.has[True]:
            return [], []
        words, exceptions = [text] if self.word is True else [], []
        for letter, longer in self.longer.items():
            more, others = longer.told(letter + text)
            words += more
            exceptions += others
        if len(text) >= SHORTEST and len(others := self.pure(False, text)) < len(words) + len(exceptions):
            return ['*' + text], others
        return words, exceptions


def written_words(title, others):
    """Those of the tables.txt beside generate.py, without endings."""
    words, section = {}, ''
    for line in (pathlib.Path(sys.argv[0]).parent / 'tables.txt').read_text(encoding='utf-8').splitlines():
        if line.startswith('['):
            section = line[1:].partition(']')[0]
        elif section in (title, others):
            words |= dict.fromkeys((word for word in line.partition('#')[0].split() if '*' not in word), section == title)
    return words


def write_tables(output, *tables):
    """Each is (words, title, others): `words` tells of each whether it belongs into the table `title` or into the other."""
    with open(f'{output}/tables.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by tools/generators/genders.py from the dictionaries that packages.txt names.\n')
        for table in tables:
            write_table(out, *table)


def write_table(out, words, title, others):
    root = Ending()
    for word, gender in {**words, **written_words(title, others)}.items():
        ending = root
        ending.has[gender] += 1
        for letter in reversed(word):
            ending = ending.longer.setdefault(letter, Ending())
            ending.has[gender] += 1
        ending.word = gender
    endings, exceptions = root.told('')
    for name, found in (title, endings), (others, exceptions):
        out.write(f'[{name}]\n')
        out.writelines(f'{ending}\n' for ending in sorted(found))
