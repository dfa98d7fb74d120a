#!/usr/bin/env python3
"""Compiles the words and readings of Mandarin into the tables of tables.h:

    generate.py DATA_FOLDER OUTPUT.cpp
"""
import pathlib
import re
import sys

import lists
import sources
import syllables

LONGEST_WORD = 12  # characters
TAG_KEYS = {'_': 256}  # others go by their letter


def literal(text):
    """Bytes as a string of C++, in lines that compilers take."""
    escaped = [f'\\{byte:03o}' for byte in text]
    return '\n'.join('    "' + ''.join(escaped[i:i + 24]) + '"' for i in range(0, len(escaped), 24)) or '    ""'


def numbers(values):
    values = [str(value) for value in values]
    return '\n'.join('    ' + ', '.join(values[i:i + 20]) + ',' for i in range(0, len(values), 20))


def number_of(reading):
    if not syllables.exists(reading):
        sys.exit(f'the engine has no syllable "{reading}"')
    return syllables.number_of(reading)


def word_table(name, words):
    """The words must be sorted by word_order."""
    counts = [sum(len(word) == length for word in words) for length in range(1, LONGEST_WORD + 1)]
    return (f'constexpr char {name}Bytes[] =\n{literal("".join(words).encode("gbk"))};\n'
            f'const WordTable {name} = {{{{{name}Bytes, sizeof {name}Bytes - 1}}, {{{", ".join(map(str, counts))}}}}};\n')


def word_order(word):
    return len(word), word.encode('gbk')


def reading_table(name, readings):
    """readings: {key: pinyin}"""
    rows = '\n'.join(f'    {{{key}, {number_of(reading)}}},' for key, reading in sorted(readings.items()))
    return f'constexpr CharacterReading {name}Rows[] = {{\n{rows}\n}};\nconst std::span<const CharacterReading> {name} = {name}Rows;\n'


# What a line of data/mandarin/trees.txt may ask for, the most important first.
NEIGHBOURS = ['next', 'before', 'tag', 'next-tag', 'before-tag', 'pause-before', 'mark-behind', 'second-next', 'third-next', 'second-before']


def neighbour_rules(path):
    """How single words sound beside others: rows of NeighbourRule."""
    rules = []
    given = ''  # what all lines ask that follow
    for line in sources.sections(path)['tree 4']:
        if line.startswith('given model Polyphonic'):
            given = line.removeprefix('given model Polyphonic')
        match = re.fullmatch(r'word (\S+)(?:, (.*?))?\s+= "(.*)"', line)
        if not match:
            continue
        word, conditions, phonemes = match.groups()
        asked = dict(condition.replace('latin', 'nx').split() for condition in f'{given}, {conditions or ""}'.split(', ') if condition)
        if not asked.keys() <= set(NEIGHBOURS):
            continue  # it asks for what this front end doesn't know
        reading = [syllables.from_phonemes(names) for names in re.findall(r'(?:[A-Z]+ )?[A-Z]+[1-5]', phonemes)]
        order = [place not in asked for place in NEIGHBOURS]
        texts = [f'|{asked[place]}|' if place in asked else '' for place in NEIGHBOURS]
        rules += [(each, order, texts, reading) for each in word.split('|')]
    rules.sort(key=lambda rule: rule[:2])
    pool, places = b'', {}

    def place(text):
        nonlocal pool
        if text not in places:
            code = in_gbk(text)
            places[text] = f'{{{len(pool)}, {len(code)}}}'
            pool += code
        return places[text]

    rows = [f'    {{{place(word)}, {{{", ".join(map(place, texts))}}}, {{{", ".join(str(number_of(s)) for s in reading)}}}}},'
            for word, _, texts, reading in rules]
    return (f'const char kNeighbourTexts[] = "{"".join(f"{chr(92)}{byte:03o}" for byte in pool)}";\n'
            + 'constexpr NeighbourRule kRules[] = {\n' + '\n'.join(rows) + '\n};\nconst std::span<const NeighbourRule> kNeighbourRules = kRules;\n')


def in_gbk(text):
    """With the module's marker for "|", which is half of some characters there."""
    return b'\xff'.join(part.encode('gbk') for part in text.split('|'))


def names(path):
    """The characters of names, and how they sound there."""
    sections = sources.sections(path)
    bits = {part: {c: bits for line in sections[part] for bits, characters in [line.split()] for c in characters} for part in ('surnames', 'given', 'foreign')}
    seldom_last = set(''.join(sections['seldom last']))
    rows = sorted((sources.gbk_code(c), *(part.get(c, 0) for part in bits.values()), int(c in seldom_last))
                  for c in {c for part in bits.values() for c in part})
    readings = [(table, {sources.gbk_code(c): reading for reading, characters in lists.split(sections[title]) for c in characters})
                for table, title in (('kSurnameReadings', 'surname readings'), ('kLongSurnameReadings', 'surname readings of long names'),
                                    ('kGivenReadings', 'given readings'), ('kForeignReadings', 'foreign readings'))]
    return ('constexpr NameCharacter kNameRows[] = {\n' + '\n'.join(f'    {{{", ".join(map(str, row))}}},' for row in rows)
            + '\n};\nconst std::span<const NameCharacter> kNameCharacters = kNameRows;\n' + ''.join(reading_table(*table) for table in readings))


def main(folder, output):
    known = lists.Lists(folder)
    lexicon = known.tags
    words = sorted(lexicon, key=word_order)
    if wrong := [f'{word} {tag}' for word, tag in lexicon.items() if len(tag) != 1]:
        sys.exit('parts of speech have one letter here: ' + ', '.join(wrong))
    exceptions = known.words
    for word, reading in exceptions.items():
        if len(word) != len(reading):
            sys.exit(f'{word} needs {len(word)} syllables: {" ".join(reading)}')
    exception_words = sorted(exceptions, key=word_order)
    further = sorted(known.further, key=word_order)

    by_tag = {sources.gbk_code(c) << 16 | TAG_KEYS.get(tag, ord(tag[0])): reading for (c, tag), reading in known.by_tag.items()}
    single = {sources.gbk_code(c): reading for c, reading in known.single.items()}
    default = {sources.gbk_code(c): reading for c, reading in known.default.items()}
    # All others, as in names. Most are never asked for: the engine simplifies traditional characters first.
    rare = {code: reading for c, readings in sources.unihan('kMandarin')
            if (code := sources.gbk_code(c)) and code not in single and code not in default
            and (reading := syllables.nearest(sources.numbered(readings.split()[0])))}
    def english(name, file, title, reading):
        rows = sorted(lists.split(sources.sections(pathlib.Path(folder, file))[title]))
        lines = ''.join(f'{word} {reading(sounds)}\n' for word, sounds in rows)
        return f'const std::string_view {name} =\n{literal(lines.encode())};\n'

    inventory = ', '.join(f'"{text}"' for text in syllables.ALL)
    pathlib.Path(output).write_text('\n'.join([
        '// Made by src/mandarin/tables/generate.py from data/zh_CN.',
        '#include "mandarin/tables/tables.h"\n',
        'namespace qlv::mandarin {\n',
        word_table('kLexiconWords', words),
        f'const char kLexiconTags[] =\n{literal("".join(lexicon[word] for word in words).encode())};\n',
        f'const char kLexiconUses[] =\n{literal(bytes(known.uses[word] for word in words))};\n',
        word_table('kFurtherWords', further),
        f'const char kFurtherTags[] =\n{literal("".join(known.further[word][0] for word in further).encode())};\n',
        f'const char kFurtherUses[] =\n{literal(bytes(known.further[word][1] for word in further))};\n',
        word_table('kExceptionWords', exception_words),
        'const std::uint16_t kExceptionSyllables[] = {\n'
        + numbers(number_of(reading) for word in exception_words for reading in exceptions[word]) + '\n};\n',
        reading_table('kCharacterReadings', single),
        reading_table('kPolyphoneReadings', by_tag),
        reading_table('kDefaultReadings', default),
        reading_table('kRareReadings', rare),
        names(pathlib.Path(folder, 'names.txt')),
        neighbour_rules(pathlib.Path(folder, '../mandarin/trees.txt')),
        english('kEnglishSyllables', 'english.txt', 'words',
                lambda reading: ' '.join(syllables.ALL[number_of(s) - 1] for s in reading.split())),
        english('kEnglishPhonemes', 'english_sounds.txt', 'sounds', str),
        f'const char kSyllableTexts[][5] = {{{inventory}}};\n',
        '}\n']), encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
