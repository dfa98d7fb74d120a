#!/usr/bin/env python3
"""Writes a words.txt with what French dictionaries tell of pronunciation:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import sys

import french

if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    french.write_words(sys.argv[2], french.words_of(sys.argv[1]))
