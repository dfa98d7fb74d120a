"""Reads EDICT, a dictionary of Japanese, and ENAMDICT, its dictionary of proper names."""
import functools
import re

from kana import to_katakana


@functools.cache  # many ask for them
def entries(path):
    """Each word with its reading in katakana and what it means."""
    found = []
    with open(path, encoding='euc-jp', errors='replace') as lines:
        next(lines)
        for line in lines:
            word, _, meaning = line.partition(' /')
            word, _, sound = word.partition(' ')
            found.append((word, to_katakana(sound.strip('[]') or word), meaning))
    return found


def words(packages):
    """Yields each word of EDICT with its reading in katakana, whether it is common, and what it means."""
    for word, sound, meaning in entries(f'{packages}/edict/usr/share/edict/edict'):
        yield word, sound, '(P)' in meaning, meaning


@functools.cache
def written(packages):
    """The words of EDICT as they are written."""
    return {word for word, *_ in entries(f'{packages}/edict/usr/share/edict/edict')}


def names(packages):
    """Yields each name of ENAMDICT with its reading in katakana and what it may name: s surnames, f and g given names of
    women and others, h whole names of people, p places, st stations, c firms, o organisations, wk works, pr products, u others."""
    for name, sound, meaning in entries(f'{packages}/enamdict/usr/share/edict/enamdict'):
        yield name, sound, {kind for kinds in re.findall(r'(?:^|/)\(([a-z,]+)\)', meaning) for kind in kinds.split(',')}


def persons(packages):
    """Yields whole names, with their reading in katakana and in Latin letters, where a blank parts the surname from the given name."""
    for name, sound, meaning in entries(f'{packages}/enamdict/usr/share/edict/enamdict'):
        kinds, _, latin = meaning.partition(') ')
        if 'h' in kinds or 'u' in kinds:
            yield name, sound, latin
