#!/usr/bin/env python3
"""Writes a forms.txt that tells which Norwegian nouns are neuter, and ask for "et":

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import scandinavian

if __name__ == '__main__':
    scandinavian.write_genders('apertium-nno-nob', 'nob-nno', 'norwegian')
