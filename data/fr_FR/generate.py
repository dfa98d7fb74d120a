#!/usr/bin/env python3
"""Writes a words.txt with what French dictionaries tell of pronunciation, and a tables.txt with feminine nouns
and with words that many type without their accents:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
Reads: fr_FR/tables.txt
"""
import sys

import french
import genders

if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    french.write_words(sys.argv[2], french.words_of(sys.argv[1]))
    genders.write_tables(sys.argv[2], (french.feminine_words(sys.argv[1]), 'feminine-nouns', 'masculine-nouns'))
    french.write_table(sys.argv[2], 'participles', french.participles(sys.argv[1]))
    french.write_table(sys.argv[2], 'plain', french.plain_spellings(sys.argv[1]))
