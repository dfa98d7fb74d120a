#!/usr/bin/env python3
"""Writes the names of emoji and symbols in all languages as C++ data.

    generate.py KEYS DATA OUTPUT

Inputs: keys.txt beside this script, what the languages' own patterns say for signs, and
for all others the annotations of Debian's unicode-cldr-core. English has the Unicode names
besides. Each text is stored once; a name is its place in the texts, 0 for none.
"""
import itertools
import pathlib
import re
import sys
import unicodedata
import xml.etree.ElementTree

CLDR = "/usr/share/unicode/cldr/common/"

# The languages of the columns, by their files, each with those it inherits from.
EMOJI_COLUMNS = """en ar bg ca cs da de el es fi fr he hi hr hu id it ja ko no nl pl pt_PT<pt ro ru sk sl
    sr_Latn sv th tr uk vi zh zh_Hant zh_Hant_HK<zh_Hant pt es_419<es""".split()
SYMBOL_COLUMNS = """en ar bg ca cs da de el es fi fr he hi hr hu id it ja ko no nl pl pt_PT<pt ro ru sk sl
    sr_Latn sv th en tr uk vi zh""".split()

SKIN_TONES = range(0x1F3FB, 0x1F400)
CANCEL_TAG = 0xE007F  # ends the flag of a region
UNSEEN = {0x200D, 0xFE0E, 0xFE0F}  # joiner and variation selectors
FIRST_SEQUENCE_KEY = 0x80010000

# Where the annotation doesn't read well, or there is none.
ENGLISH = {
    (0x1F44D,): "Thumbs-up sign",
    (0x1F44E,): "Thumbs-down sign",
    (0xF4FF,): "Prayer beads",
    (0xFE82B,): "Unknown flag",
}


def read_keys(path):
    """The code points that each key stands for."""
    keys, sequences, section = {}, set(), None
    for line in open(path, encoding="ascii"):
        line = line.split("#")[0].strip()
        if line.startswith("["):
            section = line
        elif section == "[characters]":
            for word in line.split():
                first, last = (word + "-" + word).split("-")[:2]
                keys.update({c: (c,) for c in range(int(first, 16), int(last, 16) + 1)})
        elif section == "[flags]":
            for a, b in line.split():
                keys[0x80000000 + (ord(a) << 8) + ord(b)] = (0x1F1A5 + ord(a), 0x1F1A5 + ord(b))
        elif line:
            choices = [[int(c, 16) for c in word.split("|")] for word in line.split()]
            sequences.update(itertools.product(*choices))
    sequences = sorted(sequences)
    keys.update({FIRST_SEQUENCE_KEY + i: s for i, s in enumerate(sequences)})
    return keys, sequences


def read_names(language):
    names = {}
    for folder in ("annotations/", "annotationsDerived/"):
        for node in xml.etree.ElementTree.parse(f"{CLDR}{folder}{language}.xml").iter("annotation"):
            if node.get("type") == "tts" and "\u2191" not in node.text:  # arrows: inherited
                names[tuple(ord(c) for c in node.get("cp") if ord(c) not in UNSEEN)] = node.text
    return names


def read_signs(data, language):
    """What the language's voices say for a sign alone, as in `"★"|"☆" = HANGUL 별`. Shared patterns
    have `© = {copyright}`, and the language tells that text."""
    own = sorted(data.glob({"no": "nb_NO", "id": "malayic"}.get(language, language + "_*") + "/patterns.txt"))
    sources = [path.read_text(encoding="utf-8") for path in own]
    if any("[texts]" in source for source in sources):
        sources.insert(0, (data / "common/patterns.txt").read_text(encoding="utf-8"))
    said = {}
    for pattern, _, text in (line.partition(" = ") for source in sources for line in source.splitlines()):
        said.update({sign.strip(' "'): text for sign in pattern.split("|")})
    signs = {}
    for sign, text in said.items():
        text = said.get(text.strip(" {}"), text) if text.startswith("{") else text
        words = re.sub(r"\b[A-Z_]+\b|[|゠]", "", text).split()  # without names of scripts and accents
        if len(sign) == 1 and words and all(unicodedata.category(c)[0] in "LM" for c in "".join(words)):
            signs[(ord(sign),)] = " ".join(words)
    return signs


def name_of(names, language, characters):
    name = names.get(characters)
    if language == "en":
        if characters in ENGLISH:
            return ENGLISH[characters]
        if not name and len(characters) == 1:
            name = unicodedata.name(chr(characters[0]), "").lower()
    if not name:
        return ""
    if characters[0] in SKIN_TONES:
        return name
    if language == "en":
        name = re.sub("^flag: ", "flag of ", name)
    elif 0x1F1E6 <= characters[0] <= 0x1F1FF or characters[-1] == CANCEL_TAG:
        name = re.sub(r"\s*[:\uFF1A]\s*", " ", name, count=1)  # no pause between "flag" and the country
    first = "\u0130" if language == "tr" and name[0] == "i" else name[0].upper()
    return first + name[1:]


def quoted(text):
    return '"' + "".join(chr(b) if 32 <= b < 127 and b not in b'"\\?' else f"\\{b:03o}" for b in text.encode()) + '\\0"\n'


def main():
    keys_path, data_path, out_path = sys.argv[1:]
    keys, sequences = read_keys(keys_path)
    read = {}
    for column in EMOJI_COLUMNS + SYMBOL_COLUMNS:
        names = {}
        for language in reversed(column.split("<")):
            names.update(read_names(language))
        signs = read_signs(pathlib.Path(data_path), column[:2])
        names.update({sign: name for sign, name in signs.items() if sign[0] in keys})
        read[column] = names

    texts, size, places = [], 1, {"": 0}

    def place(text):
        nonlocal size
        if text not in places:
            places[text] = size
            texts.append(text)
            size += len(text.encode()) + 1
        return places[text]

    def row(columns, characters):
        return ",".join(str(place(name_of(read[c], c.split("<")[0], characters))) for c in columns)

    out = ['// Made by generate.py.\n#include "supervisor/emoji_names.h"\n\nnamespace qlv::supervisor {\n\n',
           "const EmojiNames kEmojiNames[] = {\n",
           *(f"{{0x{key:X},{{{row(EMOJI_COLUMNS, keys[key])}}}}},\n" for key in sorted(keys)),
           f"}};\nconst std::uint32_t kEmojiCount = {len(keys)};\n\n",
           f"const std::uint32_t kSquareRootNames[] = {{{row(SYMBOL_COLUMNS, (0x221A,))}}};\n\n",
           "const std::uint32_t kEmojiSequences[][kLongestEmojiSequence + 1] = {\n",
           *("{" + ",".join(f"0x{c:X}" for c in s) + "},\n" for s in sequences),
           f"}};\nconst std::uint32_t kEmojiSequenceCount = {len(sequences)};\n\n",
           'const char kEmojiTexts[] = "\\0"\n', *map(quoted, texts), ";\n\n}\n"]
    path, text = pathlib.Path(out_path), "".join(out)
    if not path.exists() or path.read_text(encoding="ascii") != text:  # else nothing needs compiling
        path.write_text(text, encoding="ascii")


if __name__ == "__main__":
    main()
