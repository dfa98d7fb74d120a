"""Which words a language has: asks the dictionaries that spell checkers have (hunspell)."""
import collections
import copy
import functools
import pathlib
import re
import unicodedata

BLANK = re.compile(r'\s')
Ending = collections.namedtuple('Ending', 'flag strip more fits')  # what makes a form of a word, if it fits that


class PlainLetters(dict):
    """{code: letters} for str.translate, which finds out what it is asked for."""

    def __missing__(self, code):
        self[code] = ''.join(letter for letter in unicodedata.normalize('NFD', chr(code)) if not unicodedata.combining(letter))
        return self[code]


PLAIN_LETTERS = PlainLetters()


def without_accents(word):
    return word if word.isascii() else word.translate(PLAIN_LETTERS)


@functools.cache
def test_of(kind, condition):
    """Whether a word ends so, or begins so."""
    pattern = condition.replace('-', r'\-')
    return re.compile(pattern + '$').search if kind == 'SFX' else re.compile(pattern).match


class Dictionary:
    """Knows words with their endings and beginnings, but no compounds."""

    def __init__(self, path):
        path = pathlib.Path(path)
        self.aliases = []  # sets of flags by number
        self.affixes = {'SFX': collections.defaultdict(list), 'PFX': collections.defaultdict(list)}  # by the letters that they add
        encoding = 'utf-8'
        aff = path.with_suffix('.aff').read_bytes()
        if match := re.search(rb'(?m)^SET +(\S+)', aff):
            encoding = match[1].decode()
        lines = [line.split() for line in aff.decode(encoding, 'replace').splitlines()]
        self.kind = next((line[1] for line in lines if line[:1] == ['FLAG']), 'short')
        for line in lines:
            if line[:1] == ['AF'] and len(line) > 1:
                self.aliases.append(line[1])
        self.aliases = self.aliases[1:]  # the first one is their number
        for line in lines:
            if len(line) >= 5 and line[0] in self.affixes:
                kind, flag, strip, (add, _, more), condition = line[0], line[1], line[2].strip('0'), line[3].partition('/'), line[4]
                self.affixes[kind][add.strip('0')].append(Ending(flag, strip, self.flags(more), test_of(kind, condition)))
        self.words = {}  # with their flags
        self.entries = []  # words as they are written, with their flags
        for line in path.read_text(encoding=encoding, errors='replace').splitlines()[1:]:
            word, _, flags = BLANK.split(line, maxsplit=1)[0].partition('/')
            flags = self.flags(flags)
            self.entries.append((word, flags))
            for form in {word, without_accents(word)}:  # not all people write them
                known = self.words.get(form, flags)
                self.words[form] = flags if known is flags else known | flags  # most sets are shared by many words

    def as_written(self):
        """The same without words as people write them who leave accents out."""
        exact = copy.copy(self)
        exact.words = collections.defaultdict(frozenset)
        for word, flags in self.entries:
            exact.words[word] |= flags
        exact.words.default_factory = None
        return exact

    @functools.lru_cache(maxsize=None)
    def flags(self, text):
        if text.isdigit() and self.aliases:
            text = self.aliases[int(text) - 1]
        if self.kind == 'num':
            return frozenset(text.split(','))
        return frozenset(re.findall('..' if self.kind == 'long' else '.', text))

    def forms(self, word, flag):
        """What endings of this flag make of a word."""
        stems, endings = self.endings_of(flag)
        stems = [word[:len(word) - len(strip)] if word.endswith(strip) and fits(word) else None for strip, fits in stems]
        return [stems[number] + add for add, number in endings if stems[number] is not None]

    @functools.lru_cache(maxsize=None)
    def prefixes(self, flags):
        return [add for add, beginnings in self.affixes['PFX'].items() if any(beginning.flag in flags for beginning in beginnings)]

    @functools.lru_cache(maxsize=None)
    def endings_of(self, flag):
        """What they ask for, as many endings ask for the same, and each with the number of that."""
        found = [(add, (ending.strip, ending.fits)) for add, endings in self.affixes['SFX'].items() for ending in endings if ending.flag == flag]
        numbers = {stem: number for number, stem in enumerate(dict.fromkeys(stem for _, stem in found))}
        return list(numbers), [(add, numbers[stem]) for add, stem in found]

    def knows(self, word):
        return any(self.has(form) for form in {word, word.capitalize()})

    def has(self, word, flag=None, depth=2):
        """Whether it is a word that may take the ending of this flag."""
        flags = self.words.get(word)
        if flags is not None and (flag is None or flag in flags):
            return True
        if depth == 0:
            return False
        return any((depth > 1 or stem in self.words) and ending.fits(stem) and self.has(stem, ending.flag, depth - 1) for ending, stem in self.stems(word, flag))

    @functools.lru_cache(maxsize=None)
    def joined_by(self, flag):
        """The endings and the beginnings that may take one of this flag, by their letters; all of them for None."""
        return [{add: joined for add, endings in self.affixes[kind].items() if (joined := [ending for ending in endings if flag is None or flag in ending.more])}
                for kind in ('SFX', 'PFX')]

    def stems(self, word, flag):
        """What makes the word, and of what, if that may take the ending of this flag."""
        suffixes, prefixes = self.joined_by(flag)
        for size in range(len(word)) if suffixes or prefixes else ():
            for ending in suffixes.get(word[len(word) - size:], ()):
                yield ending, word[:len(word) - size] + ending.strip
            for beginning in prefixes.get(word[:size], ()):
                yield beginning, beginning.strip + word[size:]
