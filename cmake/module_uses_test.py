#!/usr/bin/env python3
"""Each module includes only headers of its own and of the modules that it USES, with what
those use in turn, and no module uses itself that way: module_uses_test.py SRC MODULES

MODULES has a line for each module: its name, folder, sources and USES, separated by "|",
and lists by blanks."""
import pathlib
import re
import sys

src = pathlib.Path(sys.argv[1])
modules = {}
for line in pathlib.Path(sys.argv[2]).read_text().splitlines():
    name, folder, sources, uses = line.split("|")
    modules[name] = (pathlib.Path(folder), sources.split(), uses.split())


def reached(name):
    """The modules that this one uses, directly or not."""
    found, left = set(), list(modules[name][2])
    while left:
        other = left.pop()
        if other not in found:
            found.add(other)
            left += modules[other][2]
    return found


def owners(header):
    """The modules of the nearest folder; where several share it, the one that has the source."""
    for folder in header.parents:
        here = [name for name, module in modules.items() if module[0] == folder]
        if here:
            source = header.relative_to(folder).with_suffix(".cpp")
            return [name for name in here if str(source) in modules[name][1]] or here
    return []


def is_test(file):
    return file.name.startswith("test_") or file.stem.endswith("_test")


faults = [f"{name} uses itself" for name in modules if name in reached(name)]
checked = 0
for file in sorted(src.rglob("*.h")) + sorted(src.rglob("*.cpp")):
    if is_test(file):
        continue
    own = owners(file)
    allowed = set(own).union(*(reached(name) for name in own))
    for included in re.findall(r'^#include "([^"]+/[^"]+)"', file.read_text(), flags=re.M):
        checked += 1
        target = src / included
        if is_test(target) or (target.exists() and not allowed.intersection(owners(target))):
            faults.append(f"{file.relative_to(src)} includes {included}, which {', '.join(own)} must not")
print(f"{checked} includes of {len(modules)} modules", *faults, sep="\n")
sys.exit(bool(faults) or checked < 100)
