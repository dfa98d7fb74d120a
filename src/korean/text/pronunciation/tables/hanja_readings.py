#!/usr/bin/env python3
"""Writes the Korean readings of the Hanja of KS X 1001 as C++ data.

    hanja_readings.py OUTPUT

KS X 1001 sorts its Hanja by reading, so the first one of each reading is enough.
Input: the kHangul readings of Debian's unicode-data, and Python's own codec.
"""
import bz2
import sys
import unicodedata

READINGS = 473


def read_unihan():
    readings = {}
    with bz2.open("/usr/share/unicode/Unihan_Readings.txt.bz2", "rt", encoding="utf-8") as lines:
        for line in lines:
            fields = line.rstrip("\n").split("\t")
            if len(fields) == 3 and fields[1] == "kHangul":
                readings[chr(int(fields[0][2:], 16))] = {r.split(":")[0] for r in fields[2].split()}
    return readings


def main(output):
    unihan = read_unihan()
    rows = []
    reading = ""
    for lead in range(0xCA, 0xFE):
        for trail in range(0xA1, 0xFF):
            # Hanja with several readings stand in the code once for each; the second ones
            # are compatibility characters.
            hanja = bytes([lead, trail]).decode("cp949")
            known = unihan.get(hanja, set()) | unihan.get(unicodedata.normalize("NFC", hanja), set())
            if reading not in known:
                reading = min(r for r in known if r > reading)
                code = int.from_bytes(reading.encode("cp949"), "big")
                rows.append(f"{{0x{lead:02X}{trail:02X}, 0x{code:04X}}},  // {hanja} {reading}")
    assert len(rows) == READINGS, f"{len(rows)} readings: Unihan has changed"
    with open(output, "w", encoding="utf-8") as out:
        out.write("// Made by hanja_readings.py from Unihan.\n" + "\n".join(rows) + "\n")


main(sys.argv[1])
