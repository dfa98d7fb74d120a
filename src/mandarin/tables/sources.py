"""Reads the packages and files that the tables of Mandarin are made from."""
import bz2
import json
import pathlib
import re
import unicodedata

# What one letter stands for in the module's parts of speech, where it isn't the package's.
TAGS = {'nr': 'n', 'nrt': 'n', 'nrfg': 'n', 'ns': 'n', 'nz': '_', 'nt': '_', 'y': '_', 'h': '_', 'k': '_',
        'x': '', 'zg': '', 'g': '', 'eng': '', 'xx': ''}


def jieba_words(packages):
    """(word, count, tag) as the package has them."""
    path = pathlib.Path(packages, 'python3-jieba/usr/lib/python3/dist-packages/jieba/dict.txt')
    for line in path.read_text(encoding='utf-8').splitlines():
        word, count, tag = line.split(' ')
        yield word, int(count), tag


def counted_words(packages):
    """The same for all words that GBK can write, with the module's parts of speech. It lacks 很, 车, 每 and
    others that the package has without one."""
    for word, count, tag in jieba_words(packages):
        tag = TAGS.get(tag, tag[0])
        if tag and all(gbk_code(c) for c in word):
            yield word, count, tag


def gbk_code(character):
    """Both bytes as a number; 0 for a character that GBK lacks."""
    code = character.encode('gbk', 'ignore')
    return code[0] << 8 | code[1] if len(code) == 2 else 0


def word_readings(packages):
    """Pinyin with numbers by word: 长度 has ['chang2', 'du4']."""
    path = pathlib.Path(packages, '@pinyin-pro/data/json/complete.json')
    for word, (reading, _) in json.loads(path.read_text(encoding='utf-8')).items():
        syllables = [numbered(syllable) for syllable in reading.split()]
        if len(syllables) == len(word):
            yield word, syllables


def unihan(field, folder='/usr/share/unicode', part='Readings'):
    """(character, value) of each character that the Unicode database tells a field of."""
    for line in bz2.open(pathlib.Path(folder, f'Unihan_{part}.txt.bz2'), 'rt', encoding='utf-8'):
        fields = line.rstrip().split('\t')
        if len(fields) == 3 and fields[1] == field:
            yield chr(int(fields[0][2:], 16)), fields[2]


MARKS = {'\u0304': '1', '\u0301': '2', '\u030c': '3', '\u0300': '4'}


def numbered(syllable):
    """lǜ becomes lü4, men becomes men5."""
    letters = unicodedata.normalize('NFD', syllable)
    tone = ''.join(MARKS.get(c, '') for c in letters) or '5'
    return unicodedata.normalize('NFC', ''.join(c for c in letters if c not in MARKS)) + tone


def sections(path):
    """{title: lines} of a file in the form of data/README.md."""
    result = {}
    for line in pathlib.Path(path).read_text(encoding='utf-8').splitlines():
        line = re.sub(r'(^|\s)#(\s.*)?$', '', line).strip()
        if line.startswith('['):
            lines = result.setdefault(line.strip('[]'), [])
        elif line:
            lines.append(line)
    return result
