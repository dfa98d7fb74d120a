"""Reads naist-jdic, the dictionary that most Japanese words come from."""
import struct
import sys
import typing
from array import array

FOLDER = 'open-jtalk-mecab-naist-jdic/var/lib/mecab/dic/open-jtalk/naist-jdic'
FIRST_UNIT = 72  # of sys.dic


class Entry(typing.NamedTuple):
    """A word in one of its forms."""
    word: str
    word_class: int  # its place among classes()
    cost: int
    kind: str  # 名詞, 動詞 ...
    group: str  # 固有名詞
    subgroup: str  # 人名
    conjugation: str  # 五段・カ行イ音便, or *
    form: str  # 基本形
    base: str
    kana: str  # as it is written: コウ
    sound: str  # コー
    accent: str  # the mora that it falls behind, and how many it has: 1/2
    join: str  # how it changes the accent of words before it: C1


def as_one(kana, sound, accent):
    """Verbs such as せっぱ詰まる are one word, though the dictionary accents their parts: セッパ:ツマル 1/3:2/3."""
    *before, (fall, size) = [map(int, part.split('/')) for part in accent.split(':')]
    length = sum(size for _, size in before)
    return kana.replace(':', ''), sound.replace(':', ''), f'{length + fall if fall else 0}/{length + size}'


def entries(packages):
    with open(f'{packages}/{FOLDER}/sys.dic', 'rb') as file:
        data = file.read()
    head = struct.unpack_from('<10I', data)
    first_token = FIRST_UNIT + head[6]
    first_text = first_token + head[7]
    token_at = struct.Struct('<HHHhII').unpack_from
    units = array('i')
    units.frombytes(data[FIRST_UNIT:first_token])
    base, check = units[0::2], units[1::2]

    # A double array: from the node with base b, the byte c leads to unit b + 1 + c.
    unit_of = array('i', [0]) * len(base)
    for unit, node in enumerate(base):
        if node > 0:
            unit_of[node] = unit

    for node, value in enumerate(base):
        if value >= 0 or check[node] != node:
            continue
        letters, at = bytearray(), node
        while at != base[0]:
            unit = unit_of[at]
            at = check[unit]
            letters.append(unit - at - 1)
        letters.reverse()
        word, tokens = sys.intern(letters.decode()), -value - 1
        for token in range(tokens >> 8, (tokens >> 8) + (tokens & 255)):
            word_class, _, _, cost, text, _ = token_at(data, first_token + 16 * token)
            text += first_text
            features = data[text:data.index(0, text)].decode().split(',')
            kind, group, subgroup, _, conjugation, form, base_form, kana, sound, accent, join = map(sys.intern, features)  # most stand many times
            if kind == '動詞' and ':' in accent:
                kana, sound, accent = as_one(kana, sound, accent)
            yield Entry(word, word_class, cost, kind, group, subgroup, conjugation, form, base_form, kana, sound, accent, join)


def classes(packages):
    """Their names."""
    with open(f'{packages}/{FOLDER}/left-id.def', encoding='utf-8') as lines:
        return [line.split()[1].replace(',*', '') for line in lines]


def costs(packages):
    """[class][another] = what the first costs behind the other."""
    with open(f'{packages}/{FOLDER}/matrix.bin', 'rb') as file:
        size, _ = struct.unpack('<HH', file.read(4))
        rows = [array('h') for _ in range(size)]
        for row in rows:
            row.fromfile(file, size)
    return rows
