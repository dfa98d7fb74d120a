"""The words and readings of data/zh_CN: what is collected from packages, corrected by hand."""
import pathlib

import sources

ALL_USES = 26      # of all words together, as a power of 2
WANTED_USES = 10   # of a word that only corrections.txt has


class Lists:
    """Pinyin has numbers for tones. Parts of speech are those of the module."""

    def __init__(self, folder):
        readings = sources.sections(pathlib.Path(folder, 'readings.txt'))
        self.corrections = sources.sections(pathlib.Path(folder, 'corrections.txt'))

        # How often a word is used, as a power of 2.
        self.tags, self.uses = {}, {}
        for word, tag, power in counted(sources.sections(pathlib.Path(folder, 'lexicon.txt'))):
            self.tags[word], self.uses[word] = tag, power
        no_words = set(' '.join(self.corrections['no words']).split())
        for word in no_words:
            self.tags.pop(word, None)
            self.uses.pop(word, None)
        self.tags |= wanted_words(self.corrections)
        told_by_character = words_by_character(self.corrections)
        self.tags |= {word: tag for word, tag in corrected_readings(self.corrections) if tag and len(word) > 1}
        self.tags |= {word: tag for word, (tag, _) in told_by_character.items()}
        self.uses |= {word: int(power) for title, words in wanted_sections(self.corrections)
                      for power in title.split()[2:] for word in words}
        for word in self.tags:
            self.uses.setdefault(word, WANTED_USES)

        self.single = by_character(readings['characters'])   # characters with one reading
        self.default = by_character(readings['otherwise'])   # those whose reading depends on the word's part of speech
        self.by_tag = {(c, tag): reading for c, groups in split(readings['parts of speech'])
                       for reading, *tags in map(str.split, groups.split(', ')) for tag in tags}
        self.words = {word: reading.split() for word, reading in split(readings['words'])}

        # Words with a sound of their own that the lexicon lacks: their part of speech and uses.
        self.further = {}
        for left, reading in split(readings.get('further words', [])):
            word, tag, uses = left.split()
            if word not in self.tags and word not in no_words:
                self.further[word] = tag, int(uses)
                self.words[word] = reading.split()

        # Frequent words that it has no room for.
        frequent = sources.sections(pathlib.Path(folder, 'frequent.txt'))
        self.frequent = {word: (tag, power) for word, tag, power in counted(frequent)
                         if word not in self.tags and word not in self.further and word not in no_words}
        self.further |= self.frequent
        self.words |= {word: reading.split() for word, reading in split(frequent.get('readings', [])) if word in self.frequent}

        # Words keep their sound whatever is corrected about their characters.
        whole = {word: self.of(word, tag) for word, tag in self.tags.items() if len(word) > 1}
        for word, (_, sounds) in told_by_character.items():
            whole[word] = self.words[word] = [sounds.get(c, reading) for c, reading in zip(word, whole[word])]
        for (word, tag), reading in corrected_readings(self.corrections).items():
            if len(word) > 1:
                whole[word] = self.words[word] = reading
            elif tag:
                self.by_tag[word, tag] = reading[0]
            else:
                self.default[word] = reading[0]
                if word in self.single:
                    self.single[word] = reading[0]
        for character, _ in self.by_tag:
            self.single.pop(character, None)
        for word in ' '.join(self.corrections['light ends']).split():
            *first, last = whole.get(word) or self.of(word, self.tags.get(word, ''))
            whole[word] = self.words[word] = [*first, last[:-1] + '5']
        self.words |= {word: reading for word, reading in whole.items() if all(reading) and self.by_characters(word, self.tags.get(word, '')) != reading}

    def of_character(self, character, tag):
        return self.single.get(character) or self.by_tag.get((character, tag)) or self.default.get(character, '')

    def by_characters(self, word, tag):
        return [self.of_character(c, tag) for c in word]

    def of(self, word, tag):
        return self.words.get(word) or self.by_characters(word, tag)


def counted(words):
    """(word, part of speech, uses) of a list by part of speech, where a number counts for all words behind it."""
    for tag, lines in words.items():
        if tag == 'readings':
            continue
        power = 0
        for word in ' '.join(lines).split():
            if word.isascii():
                power = int(word)
            else:
                yield word, tag, power


def split(lines):
    return (line.split(' = ') for line in lines)


def by_character(lines):
    return {c: reading for reading, characters in split(lines) for c in characters}


def wanted_sections(corrections):
    """The titles "words TAG" and "words TAG USES" with their words."""
    return [(title, ' '.join(lines).split()) for title, lines in corrections.items() if title.startswith('words ')]


def wanted_words(corrections):
    """{word: tag}"""
    return {word: title.split()[1] for title, words in wanted_sections(corrections) for word in words}


def words_by_character(corrections):
    """{word: (part of speech, {character: syllable})}"""
    result = {}
    for left, words in split(corrections['readings by character']):
        character, syllable, tag = left.split()
        for word in words.split():
            result[word] = tag, result.get(word, (tag, {}))[1] | {character: syllable}
    return result


def corrected_readings(corrections):
    """{(word, part of speech or ''): syllables}"""
    result = {}
    for line in corrections['readings']:
        left, right = (side.split() for side in line.split('='))
        for tag in left[1:] or ['']:
            result[left[0], tag] = right
    return result
