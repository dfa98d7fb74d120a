#!/usr/bin/env python3
"""Compiles the words and readings of Mandarin into the tables of tables.h:

    generate.py DATA_FOLDER OUTPUT.cpp
"""
import pathlib
import sys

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


def split(lines, what):
    for line in lines:
        left, equals, right = line.partition(' = ')
        if not equals:
            sys.exit(f'no {what}: {line}')
        yield left, right


def main(folder, output):
    lexicon = {word: tag for tag, lines in sources.sections(pathlib.Path(folder, 'lexicon.txt')).items() for line in lines
               for word in line.split()}
    readings = sources.sections(pathlib.Path(folder, 'readings.txt'))
    words = sorted(lexicon, key=word_order)
    exceptions = {word: reading.split() for word, reading in split(readings['words'], 'reading of a word')}
    for word, reading in exceptions.items():
        if len(word) != len(reading):
            sys.exit(f'{word} needs {len(word)} syllables: {" ".join(reading)}')
    exception_words = sorted(exceptions, key=word_order)

    by_tag = {}
    for character, groups in split(readings['parts of speech'], 'reading by parts of speech'):
        for reading, *tags in (group.split() for group in groups.split(', ')):
            by_tag |= {sources.gbk_code(character) << 16 | TAG_KEYS.get(tag, ord(tag[0])): reading for tag in tags}

    def by_character(title):
        return {sources.gbk_code(c): reading for reading, characters in split(readings[title], 'characters of a syllable')
                for c in characters}

    single, default = by_character('characters'), by_character('otherwise')
    # All others, as in names. Most are never asked for: the engine simplifies traditional characters first.
    rare = {code: reading for c, readings in sources.unihan('kMandarin')
            if (code := sources.gbk_code(c)) and code not in single and code not in default
            and (reading := syllables.nearest(sources.numbered(readings.split()[0])))}
    if both := {key >> 16 for key in by_tag} & set(single):
        sys.exit('characters with one reading and with several: ' + ' '.join(f'{code:X}' for code in both))

    def english(name, file, title, reading):
        rows = sorted(split(sources.sections(pathlib.Path(folder, file))[title], 'sound of a word'))
        lines = ''.join(f'{word} {reading(sounds)}\n' for word, sounds in rows)
        return f'const std::string_view {name} =\n{literal(lines.encode())};\n'

    inventory = ', '.join(f'"{text}"' for text in syllables.TEXTS)
    pathlib.Path(output).write_text('\n'.join([
        '// Made by src/mandarin/tables/generate.py from data/zh_CN.',
        '#include "mandarin/tables/tables.h"\n',
        'namespace qlv::mandarin {\n',
        word_table('kLexiconWords', words),
        f'const char kLexiconTags[] =\n{literal("".join(lexicon[word] for word in words).encode())};\n',
        word_table('kExceptionWords', exception_words),
        'const std::uint16_t kExceptionSyllables[] = {\n'
        + numbers(number_of(reading) for word in exception_words for reading in exceptions[word]) + '\n};\n',
        reading_table('kCharacterReadings', single),
        reading_table('kPolyphoneReadings', by_tag),
        reading_table('kDefaultReadings', default),
        reading_table('kRareReadings', rare),
        english('kEnglishSyllables', 'english.txt', 'words',
                lambda reading: ' '.join(syllables.TEXTS[number_of(s) - 1] for s in reading.split())),
        english('kEnglishPhonemes', 'english_sounds.txt', 'sounds', str),
        f'const char kSyllableTexts[kSyllables][5] = {{{inventory}}};\n',
        '}\n']), encoding='utf-8')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
