#!/usr/bin/env python3
"""Writes a forms.txt that tells which Swedish nouns are neuter, and ask for "ett":

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER
"""
import scandinavian

if __name__ == '__main__':
    scandinavian.write_genders('apertium-swe-nor', 'swe-nob', 'swedish')
