#!/usr/bin/env python3
"""Writes the character maps of the library as C++ data.

    generate.py CHARACTER_TYPES OUTPUT

Inputs: character_types.txt beside this script, UnicodeData.txt of Debian's
unicode-data, the character dictionary of its opencc, and Python's own codecs
for GB18030 and EUC-KR. A map takes a code point to a 16-bit value; 0 stands for
"no entry". It is stored as blocks of 64 values, equal blocks once.
"""
import re
import subprocess
import sys
import unicodedata

UNICODE = "/usr/share/unicode/"
BLOCK = 64


def characters(first, last):
    return range(first, last + 1)


def read_types(path):
    types = {}
    for line in open(path, encoding="ascii"):
        if line.startswith("#"):
            continue
        first, last, code = line.split()
        rises = code.endswith("+")
        for i, c in enumerate(characters(int(first, 16), int(last, 16))):
            types[c] = int(code.rstrip("+")) + (i if rises else 0)
    return types


def simple_lower_case():
    lower = {}
    for line in open(UNICODE + "UnicodeData.txt", encoding="ascii"):
        fields = line.split(";")
        if fields[13]:
            lower[int(fields[0], 16)] = int(fields[13], 16)
    return lower


def compatible(c):
    """The one character that compatibility composition gives, else c."""
    text = unicodedata.normalize("NFKC", chr(c))
    return ord(text) if len(text) == 1 else c


# Mathematical letters that keep the form of a Greek symbol, by the letter that
# compatibility composition would give.
MATH_FIRST, MATH_LAST = 0x1D400, 0x1D7FF
GREEK_SYMBOLS = {0x3F4: 0x3F4, 0x3F5: 0x3F5, 0x3D1: 0x3D1, 0x3F0: 0x3F0, 0x3D5: 0x3D5, 0x3F1: 0x3F1, 0x3D6: 0x3D6}


def math_letter(c):
    """As compatible(), but symbol forms stay symbols."""
    decomposed = unicodedata.decomposition(chr(c)).split()
    if len(decomposed) == 2 and decomposed[0] == "<font>":
        symbol = int(decomposed[1], 16)
        if symbol in GREEK_SYMBOLS:
            return symbol
    return compatible(c)


def fold_map():
    """What comparisons without regard to case take each character for."""
    lower = simple_lower_case()
    cased = [(0x41, 0x5A), (0xC0, 0x24F), (0x370, 0x527), (0x1E00, 0x1EFF), (0x2C60, 0x2C7F),
             (0xA640, 0xA697), (0xA722, 0xA7AA)]
    unchanged = {0x3D8, 0x3DA, 0x3DC, 0x3DE, 0x3E0, 0x3F4,
                 0x37F, 0xA796, 0xA798, 0xA79A, 0xA79C, 0xA79E}  # the last row came after Unicode 6.1
    letters = {c: lower[c] for first, last in cased for c in characters(first, last)
               if c in lower and c not in unchanged}
    fold = dict(letters)
    for c in [*characters(0x3041, 0x3096), 0x309D, 0x309E]:
        fold[c] = c + 0x60  # hiragana to katakana

    for c in characters(0xFF01, 0xFFEE):
        plain = compatible(c)
        if plain != c:
            fold[c] = letters.get(plain, plain)
    fold[0xFFE3] = 0xAF
    fold[0xFFA0] = 0x3164
    for c in characters(0xFFA1, 0xFFBE):
        fold[c] = 0x3131 + c - 0xFFA1
    vowels = [c for c in characters(0xFFC2, 0xFFDC) if unicodedata.category(chr(c)) != "Cn"]
    for i, c in enumerate(vowels):
        fold[c] = 0x314F + i

    for c in characters(MATH_FIRST, MATH_LAST):
        if unicodedata.category(chr(c)) != "Cn":
            plain = math_letter(c)
            fold[c] = 0x3D1 if plain == 0x3F4 else lower.get(plain, plain)
    fold[0x1D455] = 0x68
    return fold


def normal_map():
    """Full-width, half-width and mathematical forms to ordinary characters."""
    ranges = [(0x2102, 0x2102), (0x210A, 0x210D), (0x2110, 0x2113), (0x2115, 0x2115), (0x2119, 0x211D),
              (0x2124, 0x2124), (0x2128, 0x2128), (0x212C, 0x212D), (0x212F, 0x2131), (0x2133, 0x2134),
              (0x213C, 0x213F), (0x2145, 0x2149), (0xFF01, 0xFF5E), (0xFF66, 0xFF9F), (0xFFE0, 0xFFE4),
              (0xFFE6, 0xFFE6), (0xFFE9, 0xFFEE)]
    normal = {c: compatible(c) for first, last in ranges for c in characters(first, last)}
    normal[0x1E9F] = 0x3B4
    normal[0xFFE3] = 0xAF
    for c in characters(MATH_FIRST, MATH_LAST):
        if unicodedata.category(chr(c)) != "Cn" and c not in (0x1D6A4, 0x1D6A5):
            plain = math_letter(c)
            normal[c] = 0x3B4 if plain == 0x2202 else plain  # partial differential reads as delta
    return normal


def two_byte_codes(codec, leads, trails):
    """Code point to code, for every two-byte code that stands for one character."""
    codes = {}
    for lead in leads:
        for trail in trails:
            try:
                text = bytes([lead, trail]).decode(codec)
            except UnicodeDecodeError:
                continue
            if len(text) == 1:
                codes[ord(text)] = lead << 8 | trail
    return codes


def gb18030_map():
    codes = two_byte_codes("gb18030", range(0x81, 0xFF), [*range(0x40, 0x7F), *range(0x80, 0xFF)])
    # Currency signs that have only a four-byte code.
    codes.update({0xA3: 0xA1EA, 0xA5: 0xA3A4, 0x20A9: 0xA3DC, 0xFFE6: 0xA3DC})
    return codes


def euckr_map():
    codes = two_byte_codes("euc_kr", range(0xA1, 0xFF), range(0xA1, 0xFF))
    for c in [0x3000, 0x6231, 0x665E, 0x66E6, 0x7199, 0x71B9, 0x71BA, 0x72A7, 0x79A7, 0x7A00, 0x7FB2, 0x8A70,
              0x3164, 0x327E]:  # the last two: only some converters know them
        codes.pop(c, None)
    codes[0xAE44] = 0x8385
    # Characters without a code that are written as a near one.
    for c, near in {0x20A9: 0xFFE6, 0xC0FE: 0xC0F5, 0xCD5D: 0xCC45, 0xCD63: 0xCD6F, 0xCD77: 0xCC59,
                    0x2212: 0xFF0D, 0x00A2: 0xFFE0, 0x00A3: 0xFFE1, 0x00A5: 0xFFE5, 0x00B5: 0x03BC, 0x2013: 0x2015, 0x2014: 0x2015}.items():
        codes[c] = codes[near]
    codes[0x00A0] = 0xA1A1  # the wide blank, which keeps two words apart
    return codes


def gb2312(c):
    try:
        code = chr(c).encode("gb2312")
    except UnicodeEncodeError:
        return 0
    return code[0] << 8 | code[1] if len(code) == 2 else 0


def in_big5(c):
    try:
        return len(chr(c).encode("cp950")) == 2
    except UnicodeEncodeError:
        return False


def private_gbk():
    """Characters that GBK once kept among its private ones, by their code in Unicode."""
    private = {}
    for trail in [*range(0x50, 0x7F), *range(0x80, 0xA1)]:
        c = ord(bytes([0xFE, trail]).decode("gb18030"))
        private[c] = 0xE815 + trail - (0x50 if trail < 0x7F else 0x51)
    return private


def opencc(dictionary):
    """(character, its forms, the usual one first) of a dictionary of opencc."""
    text = subprocess.run(["opencc_dict", "-i", f"/usr/share/opencc/{dictionary}.ocd2", "-f", "ocd2", "-o", "/dev/stdout", "-t", "text"],
                          check=True, capture_output=True).stdout
    for line in text.decode("utf-8").splitlines():
        character, *forms = map(ord, re.split("[\t ]", line))
        yield character, forms


def simplified_map():
    """Traditional to simplified: characters of Big5 whose other form is in GB2312.

    Rarer forms would leave common characters without a single traditional form
    to go back to. Simplified characters that GBK once kept among its private
    characters come out as those: text of that time holds them.
    """
    private = private_gbk()
    del private[0x3C6E]  # the one that text holds under its own code

    pairs = {}
    for traditional, variants in opencc("TSCharacters"):
        simplified = next((v for v in variants if v in private), variants[0])
        if simplified == traditional:
            continue
        if simplified in private or simplified == 0x3C6E or (gb2312(simplified) and in_big5(traditional)):
            pairs[private.get(traditional, traditional)] = private.get(simplified, simplified)
    # A character that is itself simplified is no traditional one.
    return {t: s for t, s in pairs.items() if t not in pairs.values() and s not in pairs}


def traditional_map(simplified):
    forms = {}
    for t, s in simplified.items():
        forms.setdefault(s, []).append(t)
    return {s: t[0] for s, t in forms.items() if len(t) == 1}


# Simplified characters that traditional text writes as well, in other words: 公里, 皇后.
USUAL_TRADITIONAL = {"钟": "鐘"}  # where others put a rarer form first
ALSO_TRADITIONAL = "采里荐辟腌凶台吁吃后岩岳夸咨咸唇干皂挂栗涌托游斗朴丑伙云亘仆余佣范熏征准厘占郁杠"


def usual_traditional_map():
    """Simplified to traditional for whole texts, so each character has one form at most.

    Below U+4E00 stand many that no text holds: only those of GBK and Singapore count.
    """
    private = private_gbk()
    living = {ord(c) for c in "㑩㓆㓥㔉㖊㛟㛠㛿㟆㨫㭣㱩㲿㶉㶶㶽㺍㻏㻘䀥䅉䅪䇲䌶䌼䌽䌾䌿䍀䍁䓕䓨䗖䘛䘞䙊䙓䜤䜥䜧䝙䞌䞎䞐䢂䥾䥿䦀䦁䩄䭪䯃䯄䯅䲝䲞"} | set(private)
    pairs = {}
    for simplified, forms in opencc("STCharacters"):
        if (simplified == forms[0] or max(simplified, forms[0]) > 0xFFFF or chr(simplified) in ALSO_TRADITIONAL
                or (simplified < 0x4E00 and simplified not in living)):
            continue
        pairs[simplified] = ord(USUAL_TRADITIONAL.get(chr(simplified), chr(forms[0])))
        if simplified in private:
            pairs[private[simplified]] = forms[0]
    return pairs


def letter_map():
    """The byte that letter-to-sound rules know a European letter by.

    Lower-case letters of ISO 8859-1, then of 8859-2 and 8859-7 where the first
    has none; a few that no charset has share the byte of a near letter.
    """
    lower = simple_lower_case()
    codes = {c: lower.get(c, c) for c in characters(0xC0, 0xFF) if c not in (0xD7, 0xF7)}
    for c in characters(0x100, 0x17F):
        small = chr(lower.get(c, c))
        if small in "ăąćčďđęěĺľłńňőŕřśşšťůűźżžţ":
            codes[c] = small.encode("iso8859_2")[0]
    codes.update({ord("Œ"): 0xBD, ord("œ"): 0xBD, ord("Ÿ"): 0xFF})
    codes.update({ord("Ș"): 0xAA, ord("ș"): 0xAA, ord("Ț"): 0xFE, ord("ț"): 0xFE})
    for c in characters(0x386, 0x3CE):
        if c != 0x387 and unicodedata.category(chr(c)) != "Cn":
            codes[c] = chr(lower.get(c, c)).encode("iso8859_7")[0]
    codes.update({ord("Ґ"): 0xBD, ord("ґ"): 0xAD})
    return codes


def koi8_map():
    codes = {}
    for c in characters(0x400, 0x45F):
        try:
            codes[c] = chr(c).encode("koi8_u")[0]
        except UnicodeEncodeError:
            pass
    return codes


def accented_letters():
    """(letter, accent, both in one), also for accents in an unusual order, as older Vietnamese texts have them."""
    accents = [chr(c) for c in [*characters(0x300, 0x36F), 0x3099, 0x309A]]
    letters = [chr(c) for c in [*characters(0x41, 0x52F), *characters(0x1E00, 0x1FFF), *characters(0x3041, 0x30FF)]
               if unicodedata.category(chr(c))[0] == "L"]
    used = [a for a in accents if any(a in unicodedata.normalize("NFD", letter) for letter in letters)]
    pairs = ((letter, accent, unicodedata.normalize("NFC", letter + accent)) for letter in letters for accent in used)
    return [(ord(letter), ord(accent), ord(joined)) for letter, accent, joined in pairs if len(joined) == 1]


def write_map(out, name, values):
    top = max(values) // BLOCK + 1
    blocks, index = {}, []
    for b in range(top):
        block = tuple(values.get(c, 0) for c in range(b * BLOCK, (b + 1) * BLOCK))
        index.append(blocks.setdefault(block, len(blocks)))
    out.write(f"\nstatic constexpr std::uint16_t {name}Values[] = {{\n")
    for block in blocks:
        out.write(",".join(map(str, block)) + ",\n")
    out.write(f"}};\nstatic constexpr std::uint16_t {name}Index[] = {{\n")
    out.write(",".join(map(str, index)) + f"}};\nconst CharacterMap {name} = "
              f"{{{name}Values, {name}Index, {top * BLOCK}}};\n")


def main():
    types_path, out_path = sys.argv[1:]
    simplified = simplified_map()
    maps = {
        "kTypeMap": read_types(types_path),
        "kFoldMap": fold_map(),
        "kNormalMap": normal_map(),
        "kLetterMap": letter_map(),
        "kKoi8Map": koi8_map(),
        "kGb18030Map": gb18030_map(),
        "kEucKrMap": euckr_map(),
        "kSimplifiedMap": simplified,
        "kTraditionalMap": traditional_map(simplified),
        "kUsualTraditionalMap": usual_traditional_map(),
        "kGb2312OfTraditionalMap": {t: gb2312(s) for t, s in simplified.items() if gb2312(s)},
    }
    with open(out_path, "w", encoding="ascii") as out:
        out.write('// Made by generate.py.\n#include "util/character_map.h"\n\nnamespace qlv::util {\n')
        for name, values in maps.items():
            write_map(out, name, values)
        out.write("\nstatic constexpr AccentedLetter kAccentedLetterValues[] = {\n")
        out.writelines(f"{{{letter},{accent},{joined}}},\n" for letter, accent, joined in accented_letters())
        out.write("};\nconst std::span<const AccentedLetter> kAccentedLetters = kAccentedLetterValues;\n")
        out.write("\n}\n")


if __name__ == "__main__":
    main()
