#!/usr/bin/env python3
"""Every function and variable that a header declares between QLV_C_BEGIN and QLV_C_END
can be seen outside the library: exports_test.py LIBRARY FOLDER_OF_HEADERS ..."""
import pathlib
import re
import subprocess
import sys


def declared(header):
    text = re.sub(r"/\*.*?\*/|//[^\n]*", "", header.read_text(), flags=re.S)
    for section in re.findall(r"QLV_C_BEGIN\n(.*?)QLV_C_END", text, flags=re.S):
        while re.search(r"\{[^{}]*\}", section):
            section = re.sub(r"\{[^{}]*\}", "", section)
        for statement in section.split(";"):
            name = re.search(r"(\w+)\s*(?:\(.*|\[.*)?$", statement.strip(), flags=re.S)
            if name and not re.match(r"typedef|struct \w+$|#", statement.strip()):
                yield name[1]


library, *folders = sys.argv[1:]
symbols = subprocess.run(["nm", "-D", "--defined-only", library], check=True, capture_output=True, text=True).stdout
seen = {line.split()[-1].split("@")[0] for line in symbols.splitlines()}
headers = [header for folder in folders for header in sorted(pathlib.Path(folder).rglob("*.h"))]
names = {name: header for header in headers for name in declared(header)}
missing = [f"{header}: {name}" for name, header in names.items() if name not in seen]
print(f"{len(names)} names declared, missing from src/exports.map: {missing or 'none'}")
sys.exit(bool(missing) or len(names) < 100)
