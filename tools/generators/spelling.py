"""Which words a language has: asks the dictionaries that spell checkers have (hunspell)."""
import collections
import functools
import pathlib
import re
import unicodedata

Ending = collections.namedtuple('Ending', 'flag strip more condition')  # what makes a form of a word


def without_accents(word):
    return ''.join(letter for letter in unicodedata.normalize('NFD', word) if not unicodedata.combining(letter))


class Dictionary:
    """Knows words with their endings and beginnings, but no compounds."""

    def __init__(self, path):
        path = pathlib.Path(path)
        self.aliases, self.wide = [], 0  # sets of flags by number; how many characters a flag has, 0 for numbers
        self.affixes = {'SFX': collections.defaultdict(list), 'PFX': collections.defaultdict(list)}  # by the letters that they add
        flags_are, encoding = 'short', 'utf-8'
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
                condition = condition.replace('-', r'\-') + '$' * (kind == 'SFX')
                self.affixes[kind][add.strip('0')].append(Ending(flag, strip, self.flags(more), condition))
        self.words = collections.defaultdict(set)
        self.entries = []  # words as they are written, with their flags
        for line in path.read_text(encoding=encoding, errors='replace').splitlines()[1:]:
            word, _, flags = re.split(r'\s', line, maxsplit=1)[0].partition('/')
            self.entries.append((word, self.flags(flags)))
            for form in {word, without_accents(word)}:  # not all people write them
                self.words[form] |= self.flags(flags)

    @functools.lru_cache(maxsize=None)
    def flags(self, text):
        if text.isdigit() and self.aliases:
            text = self.aliases[int(text) - 1]
        if self.kind == 'num':
            return frozenset(text.split(','))
        return frozenset(re.findall('..' if self.kind == 'long' else '.', text))

    def forms(self, word, flag):
        """What endings of this flag make of a word."""
        for add, ending in self.endings_of(flag):
            if word.endswith(ending.strip) and re.search(ending.condition, word):
                yield word[:len(word) - len(ending.strip)] + add

    @functools.lru_cache(maxsize=None)
    def prefixes(self, flags):
        return [add for add, beginnings in self.affixes['PFX'].items() if any(beginning.flag in flags for beginning in beginnings)]

    @functools.lru_cache(maxsize=None)
    def endings_of(self, flag):
        return [(add, ending) for add, endings in self.affixes['SFX'].items() for ending in endings if ending.flag == flag]

    def knows(self, word):
        return any(self.has(form) for form in {word, word.capitalize()})

    def has(self, word, flag=None, depth=2):
        """Whether it is a word that may take the ending of this flag."""
        if word in self.words and (flag is None or flag in self.words[word]):
            return True
        if depth == 0:
            return False
        for size in range(len(word)):
            for kind, add, rest in (('SFX', word[len(word) - size:], word[:len(word) - size]), ('PFX', word[:size], word[size:])):
                for ending in self.affixes[kind].get(add, ()):
                    stem = rest + ending.strip if kind == 'SFX' else ending.strip + rest
                    if (flag is None or flag in ending.more) and (re.search if kind == 'SFX' else re.match)(ending.condition, stem) and self.has(stem, ending.flag, depth - 1):
                        return True
        return False
