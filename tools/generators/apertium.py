"""Reads the dictionaries of a translator, which tell the gender, number and case of words in all their forms."""
import collections
import os
import pathlib
import re
import subprocess


def run(packages, tool, *arguments, text=None):
    library = next((packages / 'liblttoolbox3').resolve().glob('usr/lib/*/liblttoolbox*.so*'))
    return subprocess.run([next(packages.glob(f'lttoolbox*/usr/bin/{tool}')), *arguments], input=text, capture_output=True, check=True, encoding='utf-8',
                          env=os.environ | {'LD_LIBRARY_PATH': str(library.parent), 'LC_ALL': 'C.UTF-8'}).stdout


def words_of(automaton):
    """All that an automaton reads, of small letters."""
    for part in automaton.split('--\n'):
        arcs, ends, repeats = collections.defaultdict(list), set(), False
        for line in part.splitlines():
            begin, end, *letters = line.split('\t')
            if len(letters) < 2:
                ends.add(begin)
            elif letters[0] == 'ε' or letters[0].islower() and len(letters[0]) == 1:
                arcs[begin].append((end, letters[0].strip('ε')))
                repeats |= begin == end
        found, waiting = set(), [('0', '')]
        while waiting and not repeats:  # what has any letters again and again is no word, but an address
            item = waiting.pop()
            if item in found or len(item[1]) > 30:
                continue
            found.add(item)
            waiting += [(end, item[1] + letter) for end, letter in arcs[item[0]]]
        yield from (word for place, word in found if place in ends)


def words(packages, package, pair):
    """Yields (word, its base form, [the tags of each reading]) for all that a package translates by the dictionary `pair`."""
    packages = pathlib.Path(packages)
    automaton = packages / package / f'usr/share/apertium/{package}/{pair}.automorf.bin'
    known = sorted(set(words_of(run(packages, 'lt-print', automaton))))
    for line in run(packages, 'lt-proc', automaton, text='\n'.join(known)).splitlines():
        word, *readings = line.strip('^$').split('/')
        if not readings[0].startswith('*'):
            yield word, readings[0].partition('<')[0], [re.findall('<([^>]+)>', reading) for reading in readings if '+' not in reading]
