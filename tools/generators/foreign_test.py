#!/usr/bin/env python3
"""Which words are read as if they had their accents?"""
import unittest

import foreign


class Dictionary:
    """A spell checker that knows these words."""

    def __init__(self, words):
        self.words = words

    def as_written(self):
        return self

    def has(self, word):
        return word in self.words

    knows = has


class PlainSpellings(unittest.TestCase):
    def test_are_no_other_words(self):
        rare = [f'slovo{"x" * number}' for number in range(100)]
        cases = [
            ('no word without it', 'že už', 'že už', {'uz': 'už', 'ze': 'že'}),
            ('another word', 'casă casa', 'casă casa', {}),
            ('one that is much rarer', ' '.join(['máš', *rare]), 'máš mas', {'mas': 'máš'}),
            ('the commonest of several', 'vážně vážné', 'vážně vážné', {'vazne': 'vážně'}),
            ('an abbreviation', ' '.join([*rare, 'dž']), 'dž', {}),
            ('a capital with a dot', 'İspanya', 'İspanya', {}),
        ]
        for why, common, known, plain in cases:
            self.assertEqual(foreign.plain_spellings(common.split(), Dictionary(known.split()), set(), {}), plain, why)

    def test_have_two_letters_for_one(self):
        self.assertEqual(foreign.plain_spellings(['købe', 'smør'], Dictionary(['smoer']), set(), {'ø': 'oe'}),
                         {'kobe': 'købe', 'koebe': 'købe', 'smor': 'smør'})


if __name__ == '__main__':
    unittest.main()
