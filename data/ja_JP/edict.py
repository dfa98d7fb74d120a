"""Reads EDICT, a dictionary of Japanese, and ENAMDICT, its dictionary of proper names."""
import functools
import re

from kana import to_katakana

KINDS = re.compile(r'(?:^|/)\(([a-z,]+)\)')


def entries(path):
    """Yields each word with its reading in katakana and what it means."""
    with open(path, encoding='euc-jp', errors='replace') as lines:
        next(lines)
        for line in lines:
            word, _, meaning = line.partition(' /')
            word, _, sound = word.partition(' ')
            yield word, to_katakana(sound.strip('[]') or word), meaning


@functools.cache  # many ask for them
def words(packages):
    """Each word of EDICT with its reading in katakana, whether it is common, and what it means."""
    return [(word, sound, '(P)' in meaning, meaning) for word, sound, meaning in entries(f'{packages}/edict/usr/share/edict/edict')]


def written(packages):
    """The words of EDICT as they are written."""
    return {word for word, *_ in words(packages)}


@functools.cache
def kinds_in(marks):
    return frozenset(kind for kinds in marks for kind in kinds.split(','))


def names(packages):
    """Yields each name of ENAMDICT with its reading in katakana, what it may name, and its spelling in Latin letters, where a blank parts
    surnames from given names. It may name s surnames, f and g given names of women and others, h whole names of people, p places,
    st stations, c firms, o organisations, wk works, pr products, u others."""
    for name, sound, meaning in entries(f'{packages}/enamdict/usr/share/edict/enamdict'):
        yield name, sound, kinds_in(tuple(KINDS.findall(meaning))), meaning.partition(') ')[2]
