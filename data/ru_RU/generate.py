#!/usr/bin/env python3
"""Tells where Russian words are stressed, as a words.txt, and which cases nouns have, as a forms.txt:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Festival's Russian voice and dictionaries know the stress of some forms of a word, a spell checker all its
forms, and where they have a ё. What their endings have in common tells the stress of the others: "кни́га" and
"ко́шку" that of "кни́гу".
rules.txt reads the words and knows stressed vowels by letters of their own.
Reads: ru_RU/hard.txt ru_RU/names.txt ru_RU/stress.txt
"""
import bisect
import collections
import functools
import gzip
import os
import pathlib
import re
import sys

import noun_cases

VOWELS = 'аеёиоуыэюя'
VOWEL = re.compile(f'[{VOWELS}]')
STRESSED = dict(zip(VOWELS, 'áéëíóúýèûâ'))
WORD = re.compile('[А-ЯЁа-яё][а-яё]*')
SHORT_PARTICIPLE = re.compile('(.+)ен[аоы]')  # "введена", of "введён"
BOTH = 'небо', 'падеж', 'совершенный', 'опушенный', 'отсек', 'мел', 'железка', 'крестный'  # words of their own beside "нёбо" and so on
CASES = {  # endings of names and new words, in place of what CHANGING finds
    'ировать': 'ую уешь ует уем уете уют уя овал овала овало овали', 'ироваться': 'уюсь уешься уется уемся уетесь уются уясь овался овалась овалось овались',
    'ский': 'ого ому им ом ая ой ую ое ие их ими', 'цкий': 'ого ому им ом ая ой ую ое ие их ими', 'ый': 'ого ому ым ом ая ой ую ое ые ых ыми',
    'ов': 'а у ым ом е ы ых ыми', 'ев': 'а у ым ом е ы ых ыми', 'ёв': 'а у ым ом е ы ых ыми', 'ин': 'а у ым ом е ы ых ыми', 'ич': 'а у ем е и ей',
    'ний': 'его ему им ем яя ей юю ее ие их ими', 'овой': 'ого ому ым ом ая ой ую ое ые ых ыми', 'евой': 'ого ому ым ом ая ой ую ое ые ых ыми', 'ие': 'я ю ем и й ям ями ях',
    'ец': 'ца цу цем цом це цы цев цам цами цах', 'ия': 'и ю ей й ям ями ях', 'а': 'ы и е у ой ей ам ами ах', 'я': 'и е ю ей ям ями ях', 'й': 'я ю ем е и ев ям ями ях',
    'ь': 'и ю я ем е ей ям ями ях', 'ы': 'ам ами ах', 'и': '', 'во': 'а у ом е', 'но': 'а у ом е', 'о': '', 'у': '', 'е': '', 'ю': '', 'э': '', '': 'а у ом е ы ов ам ами ах'}
CHANGING = re.compile('(?<=ир)овать(ся)?$|(?<=[кцн])ий$|ый$|(?<=[ое]в)ой$|ец$|(?<=и)е$|(?<=[вн])о$|[аяйьы]$')
PLURAL = re.compile('(ов|[ая]м|[аяыи]ми|[аяыи]х)$')  # of nouns and surnames: "Ивано́вых", but not "Ивано́вым"
NUMERALS = ('двух трёх четырёх пяти шести семи восьми девяти десяти одиннадцати двенадцати тринадцати четырнадцати пятнадцати шестнадцати семнадцати восемнадцати '
            'девятнадцати двадцати тридцати сорока пятидесяти шестидесяти семидесяти восьмидесяти девяносто сто двухсот трёхсот четырёхсот пятисот много одно').split()
FIRST_PARTS = ('авиа авто агро аэро вело видео внутри вне водо газо гидро гипер гео евро зоо ино интер квази кибер кино контр космо макро мега мета микро мини моно мото мульти '
               'нано нейро нефте обще пара пост прото психо радио ракето само сверх спец средне суб супер тепло теле термо техно транс турбо ультра фото электро энерго эко '
               'анти без бес био все еже квази контр мало меж между много мульти над не недо ново перво поли полу под после псевдо старо').split()
MOVING = re.compile('.+([аияю]к|[аи]ч|аш|ун|ыш|[аиы]рь)')  # "чуда́к" and "чудака́": nouns that end so stress all their endings
SURNAMES = re.compile('.+([чщшртпм]у|[йн]ду|[ндлвцтмс]ю|[чш]а|[лс]я|тья)к')  # that do the same: "Кравчука́"
STAYING = set('акведук антик патронташ барак бивак бутик буерак вурдалак зодиак канун лайфхак маньяк поляк словак австрияк самурай тайфун трибун драгун бабуин коммун'.split())
NOUN_ENDINGS = set('а у ом ем е и ы ов ей ам ами ах я ю ям ями ях'.split())
MOST_KNOWN = 12  # forms of a word that tell about the others
MOST_LESSONS = 98_000  # langc leaves out every second word of more than 100,000
PARTICIPLE = re.compile('енн([аоы]|[ыо]й|[аую]я|[уюо]ю|[оы]е|[ыо]м|ого|ому|ых|ыми|ость|ости|остью)$')  # "введённый", as most texts write it


def with_e(word):
    return word.replace('ё', 'е')


def count_vowels(text):
    return len(VOWEL.findall(text))


def voice_stresses(packages):
    """(word, number of the stressed vowel, whether it is a name): a line is ("абажур" n (3)). Small words have none."""
    path = packages / 'festvox-ru/usr/share/festival/voices/russian/msu_ru_nsh_clunits/dict/msu_ru_nsh_dict.scm'
    for word, use, number in re.findall(r'\("([а-яё]+)" (\S+) \((\d+)\)\)', path.read_text(encoding='utf-8')):
        if 0 < int(number) <= count_vowels(word) or count_vowels(word) == 1 or len(word) == 1:
            yield word, int(number), use.endswith('name') and count_vowels(word) > 1


def listed_words(file, part=0):
    """(word, number of the stressed vowel) of a list in this folder. Its parts begin behind titles such as [rare]."""
    plain = {stressed: letter for letter, stressed in STRESSED.items()}
    text = pathlib.Path(__file__).with_name(file).read_text(encoding='utf-8')
    for line in re.split(r'\n\[.+\]\n', text)[part].splitlines():
        for name in () if line.startswith('#') else line.split():
            at = next((at for at, letter in enumerate(name) if letter in plain), name.find('ё'))
            yield ''.join(plain.get(letter, letter) for letter in name), count_vowels(name[:at]) + 1


def inflected(name):
    """Its other cases."""
    endings = next(endings for end, endings in CASES.items() if name.endswith(end))
    return [CHANGING.sub('', name) + ending for ending in endings.split()]


def cases_of(name, number):
    """(form, number of its stressed vowel): most names are stressed alike in all cases."""
    moves = SURNAMES.fullmatch(name) and 1 < number == count_vowels(name)
    return [(form, number + 1 if moves else number) for form in inflected(name)]


def has_case(name, form):
    """Only surnames and names such as "Карпаты" have a plural."""
    return form == name or not PLURAL.search(form) or name[-1] in 'ыи' or re.search('([оеё]в|[иы]н|[сц]к)(ых|их|ыми|ими)$', form)


def dictionary_stresses(packages):
    """The same of Russian words in an English dictionary, which writes "признавАть"."""
    with gzip.open(packages / 'mueller7accent-dict/usr/share/dictd/mueller7accent.dict.dz', 'rt', encoding='utf-8') as text:
        for word in sorted(set(re.findall('[А-Яа-яЁё]*[а-яё][А-ЯЁ][А-Яа-яЁё]*', text.read()))):
            stressed = re.findall(f'[{VOWELS.upper()}]', word)
            if len(stressed) == 1 and count_vowels(word.lower()) > 1:
                yield word.lower(), count_vowels(word[:word.index(stressed[0]) + 1].lower())


def translated_stresses(packages):
    """The same of words in dictionaries of other languages, which write "призна́ть"."""
    for path in sorted(packages.glob('dict-freedict-*-rus/usr/share/dictd/*.dict.dz')):
        with gzip.open(path, 'rt', encoding='utf-8') as text:
            for word in sorted(set(re.findall('(?<!-)\\b[А-Яа-яё\u0301]+\\b(?!-)', text.read()))):
                if word.count('\u0301') == 1 and count_vowels(word.lower()) > 1:
                    yield word.replace('\u0301', '').lower(), count_vowels(word[:word.index('\u0301')].lower())


def entries(packages):
    """("кошка", "I") of the spell checker's list, without names and "береза", which is only "берёза"."""
    found = {(word, flags) for word, flags in lines(packages) if word.islower()}
    with_yo = {(with_e(word), flags) for word, flags in found if 'ё' in word}
    return sorted(entry for entry in found if 'ё' in entry[0] or entry not in with_yo or entry[0] in BOTH)


def lines(packages):
    """Each begins with the number of letters that it shares with the last one."""
    data = gzip.decompress((packages / 'aspell-ru/usr/share/aspell/ru.cwl.gz').read_bytes())
    line = b''
    for match in re.finditer(rb'([\x00-\x1f])([^\x00-\x1f]*)', data[1:]):
        line = line[:match[1][0]] + match[2]
        word, _, flags = line.decode('koi8-r').partition('/')
        if WORD.fullmatch(word):
            yield word, flags


class Forms:
    """All forms of a word, by the flags of its line."""

    def __init__(self, packages):
        self.endings = collections.defaultdict(list)
        for line in (packages / 'aspell-ru/usr/lib/aspell/ru_affix.dat').read_text(encoding='koi8-r').splitlines():
            fields = line.split()
            if len(fields) == 5 and fields[0] == 'SFX':
                _, flag, strip, add, condition = fields
                self.endings[flag].append((strip.strip('0'), add.strip('0'), re.compile(condition + '$')))

    def of(self, word, flags):
        forms = {word} | {word[:len(word) - strip] + add for strip, add in self.changes(word[-8:], flags)}
        return {form for form in forms if not re.search('ён[аоы]$', form) or with_e(form) not in forms}  # not "введёна"

    @functools.lru_cache(maxsize=None)
    def changes(self, end, flags):
        return [(len(strip), add) for flag in flags for strip, add, condition in self.endings[flag]
                if end.endswith(strip) and condition.search(end)]


class Word:
    """Its forms as endings of one stem. Stresses are told as vowels behind the stem: 0 is its last one."""

    def __init__(self, forms, stresses):
        forms = sorted(forms, reverse=True)  # those with ё first
        plain = [with_e(form) for form in forms]
        self.stem = os.path.commonprefix(plain)
        self.vowels = count_vowels(self.stem)
        self.endings = {form[len(self.stem):]: form for form in plain}
        self.known = {}
        for form in forms:
            number = count_vowels(form[:form.rindex('ё') + 1]) if 'ё' in form else stresses.get(form) or stresses.get(re.sub('с[ья]$', '', form))
            if number:
                self.known[with_e(form)[len(self.stem):]] = number - self.vowels
        base = next((base for base in (self.stem, self.stem + 'ь') if base[len(self.stem):] in self.endings), '')
        self.moves = bool({'ами', 'ями'} & self.endings.keys() and self.vowels > 1 and self.known.get(base[len(self.stem):]) == 0
                          and MOVING.fullmatch(base) and base not in STAYING and 'ой' not in self.endings)
        self.few = tuple(sorted(self.known.items(), key=lambda known: (len(known[0]), known[0]))[:MOST_KNOWN])


class Habits:
    """How often one ending is stressed so where another one is stressed otherwise."""

    def __init__(self, words):
        self.counts = collections.defaultdict(collections.Counter)
        for word in words:
            for ending, place in word.few:
                for other, place_there in word.known.items():
                    if other != ending:
                        in_stem = place <= 0 and place_there <= 0
                        self.counts[ending, max(place, 0), other][in_stem, place_there - place if in_stem else place_there] += 1
        self.guess = functools.lru_cache(maxsize=None)(self.guess)

    def guess(self, known, other):
        """How sure it is where another ending has its stress, and where."""
        best, place = 0, None
        for ending, place_there in known:
            counts = self.counts.get((ending, max(place_there, 0), other))
            if counts:
                (in_stem, found), count = counts.most_common(1)[0]
                share = (count + 0.5) / (sum(counts.values()) + 2)
                if share > best:
                    best, place = share, found + place_there if in_stem else found
        return best, place


def marked(word, number):
    """With the stressed vowel's letter for rules.txt, if there is a choice."""
    places = [vowel.start() for vowel in VOWEL.finditer(word)]
    if len(places) <= 1 or 'ё' in word:
        return word
    at = places[min(number, len(places)) - 1]  # "столиц", without the last of "столица"
    return word[:at] + STRESSED[word[at]] + word[at + 1:]


def marked_beside_yo(word, number):
    """The same of "Тро́мсё", one of few that are stressed beside their ё."""
    letters = list(word)
    at = [vowel.start() for vowel in VOWEL.finditer(word)][number - 1]
    if letters[at] != 'ё' and 'ё' in word:
        letters = ['ø' if letter == 'ё' else letter for letter in letters]
        letters[at] = STRESSED[letters[at]]
        return ''.join(letters)
    return marked(word, number)


def hard_beginnings():
    """"компьютер" and where it has a hard consonant, as hard.txt writes "компьютэр"."""
    text = re.sub('(?m)^#.*', '', pathlib.Path(__file__).with_name('hard.txt').read_text(encoding='utf-8'))
    return {word.replace('э', 'е'): [at for at, letter in enumerate(word) if letter == 'э'] for word in text.split()}


def hardened(word, form, beginnings):
    """The form with э behind hard consonants."""
    for end in range(4, len(word) + 2):
        for at in beginnings.get(with_e(word + '_').replace('э', 'е')[:end], ()):
            form = form[:at] + {'é': 'è', 'е': 'э'}.get(form[at], form[at]) + form[at + 1:]
    return form


def stress_of_kin(word, stresses, in_order):
    """Of "авиарейс", as of "рейс", and of "аморфность", as of "аморфный"; None if there is no such word."""
    first = next((first for first in FIRST_PARTS if word.startswith(first) and len(word) > len(first) + 3 and word[len(first):] in stresses), None)
    if first:
        return count_vowels(first) + stresses[word[len(first):]]
    if not re.search('(ость|ный|ский|[нк]о|ник|ница|ство|ка)$', word):
        return None
    at = bisect.bisect(in_order, word)
    kin = max(in_order[max(at - 2, 0):at + 2], key=lambda other: len(os.path.commonprefix([word, other])))
    shared = os.path.commonprefix([word, kin])
    return stresses[kin] if len(shared) >= max(5, len(word) - 4) and stresses[kin] <= count_vowels(shared) else None


def stress_of_end(word, ends):
    """Of "киновед", as "*вéд" tells; None for other ends."""
    end = next((word[at:] for at in range(1, len(word)) if word[at:] in ends), None)
    return end and count_vowels(word) - ends[end]


def hides_yo(word, form):
    return 'ё' in form and 'ё' not in word


def is_archaic(word, said):
    """Whether it is "новою", an adjective's "новой"."""
    stem, behind = re.fullmatch('(.*?)(ся)?', word).groups()
    return stem.endswith(('ою', 'ею')) and any(stem[:-2] + ending + (behind or '') in said for ending in ('ого', 'его'))


def lessons(said, names, firms):
    """Words that teach where unknown ones are stressed: names, firms, and of all others as many as there is room for."""
    firms = {begin[:-1] + end[1:]: marked(begin[:-1] + end[1:], count_vowels(begin) + number)
             for begin in firms if begin.endswith('-') for end, number in firms.items() if end.startswith('-')}
    taught = {word: form for word, form in (firms | names).items() if count_vowels(word) > 1}
    others = sorted((word, form) for word, form in said.items() if count_vowels(word) > 1 and word not in taught
                    and (not hides_yo(word, form) or PARTICIPLE.search(word)))  # unknown names rarely have a ё
    room = min(MOST_LESSONS - len(taught), len(others))
    return taught | dict(others[at * len(others) // room] for at in range(room))


def main(packages, output):
    known_names, listed = dict(listed_words('names.txt')), dict(listed_words('stress.txt'))
    counted = {word: listed.pop(word) for word in list(listed) if word[0] in '-+'}  # "-летний"
    ends = {word[1:]: count_vowels(word) - listed.pop(word) for word in list(listed) if word.startswith('*')}  # vowels behind the stress
    usual, names = {}, {}
    for word, number, is_name in voice_stresses(packages):
        usual.setdefault(word, number)
        if is_name:
            names.setdefault(word, number)
    usual |= listed | known_names | dict(listed_words('stress.txt', 1))
    stresses = dict(translated_stresses(packages)) | dict(dictionary_stresses(packages)) | {with_e(word): number for word, number in usual.items()}
    in_order = sorted(stresses)

    forms, bases, families, short_participles = Forms(packages), [], [], {}
    noun_cases.write(((word, flags, forms.of(word, flags)) for word, flags in entries(packages)), packages, output / 'forms.txt')
    for word, flags in entries(packages):
        family = forms.of(word, flags)
        bases.append(word)
        families.append(family)
        if 'ё' not in word and word not in stresses and (number := stress_of_kin(word, stresses, in_order)):
            stresses[word] = number
        short_participles |= {form: marked(form, count_vowels(form)) for form in family
                              if (participle := SHORT_PARTICIPLE.fullmatch(form)) and participle[1] + 'ён' in family}
    capitals = {word.lower(): flags for word, flags in lines(packages) if word.lower() in stresses and not word.islower()}
    cases = {written: marked(form, place) for word, number in listed.items() for form, place in cases_of(word, number) for written in (form, with_e(form))}
    cases_of_names = {written: marked(form, place) for word, number in (names | known_names).items() for form, place in cases_of(word, number)
                      if has_case(word, form) for written in (form, with_e(form))}
    cases_of_names |= {form: marked(form, stresses[word]) for word, flags in capitals.items() for form in forms.of(word, flags) if has_case(word, form)}

    # "секретарем" is only "секретарём", but "звезды" isn't always "звёзды".
    plain = {form for family in families for form in family - {with_e(form) for form in family if 'ё' in form} if 'ё' not in form}
    with_yo = {with_e(form): form for family in families for form in family if 'ё' in form and with_e(form) not in plain}
    words = [word for word in (Word(family, stresses) for family in families) if word.known]
    habits = Habits(words)

    said = {form: form for form in with_yo.values()}
    said |= {form: written for form, written in with_yo.items() if written.endswith('ён') or stresses.get(form) in (None, count_vowels(written[:written.index('ё') + 1]))}
    said = short_participles | {word: marked(word, number) for word, number in (stresses | usual).items()} | said
    guesses = {}
    for word in words:
        for ending, form in word.endings.items():
            if form not in said:
                sure, place = (1, 1) if word.moves and ending in NOUN_ENDINGS else habits.guess(word.few, ending)
                if place is not None and 0 < place + word.vowels <= count_vowels(form):
                    guesses[form] = max((sure, marked(form, place + word.vowels)), guesses.get(form, (0, '')))
    said = cases_of_names | cases | {form: guess for form, (_, guess) in guesses.items()} | said
    said |= {written: numeral + marked(form, number) for word, number in counted.items() for form in (word[1:], *inflected(word[1:]))
             if word[0] == '-' for numeral in NUMERALS for written in (numeral + form, with_e(numeral + form))}
    said |= {written: marked(word, number) for word, number in (listed | known_names).items() for written in (word, with_e(word))}

    careless = {re.sub('тся$', 'ться', form): re.sub('тся$', 'ться', said[form]) for form in said if re.search('[еёую]тся$', form)}  # "кажеться"
    said = careless | said

    # "Смени́те!", but "вы сме́ните": trees.txt tells which one is meant.
    asked = {}
    for family in families:
        for form in (form for form in family if form.endswith(('ите', 'итесь')) and 'ё' not in form):
            stem, behind = re.fullmatch('(.+)и(те|тесь)', form).groups()
            forms_of_one = {stem + 'и', stem + 'ит'} if behind == 'те' else {stem + 'ись', stem + 'ится'}
            order, it = said.get(stem + 'и', ''), said.get(stem + 'ит', '')
            if forms_of_one <= family and order.endswith('í') and it.endswith('ит') and not it.startswith('вý'):
                asked |= {f'{form} friend': it[:-1] + behind, form: order + behind}

    by_end = {}
    for word, family in zip(bases, families):
        if not family & said.keys() and (number := stress_of_end(word, ends)):
            by_end |= {form: marked(form, number) for form in family}

    rare = {written: marked_beside_yo(form, place) for part in (1, 2) for word, number in listed_words('names.txt', part)
            for form, place in (*cases_of(word, number), (word, number)) if part == 1 or not PLURAL.search(form) or form == word for written in (form, with_e(form))}
    three_and_four = {written: numeral.replace('ё', 'ø') + marked(form, number) for word, number in counted.items() for form in (word[1:], *inflected(word[1:]))
                      for numeral in ('трёх', 'четырёх') for written in (numeral + form, with_e(numeral + form))}

    said = {word: form for word, form in said.items() if not is_archaic(word, said)}
    taught = {word: stresses[word] for word in capitals} | known_names | dict(listed_words('names.txt', 1)) | dict(listed_words('names.txt', 2))
    examples = lessons(said, {word: marked(word, number) for word, number in taught.items()}, dict(listed_words('names.txt', 3)))

    mending = {word for word, form in rare.items() if said.get(word, by_end.get(word, form)) != form}

    beginnings = hard_beginnings()
    with open(output / 'words.txt', 'w', encoding='utf-8') as out:
        out.write("# Made by data/ru_RU/generate.py from Festival's Russian voice, Müller's and FreeDict's dictionaries and Lebedev's spelling list.\n"
                  '[examples]\n')
        out.writelines(f'{word} = "{hardened(word, form, beginnings)}"\n' for word, form in sorted(examples.items()))
        out.write('[words 1 any case]\n')
        out.writelines(f'{word} = "{hardened(word, form, beginnings)}"\n' for word, form in sorted(rare.items()) if word in mending)
        out.writelines(f'{word} = "{form}"\n' for word, form in sorted(three_and_four.items()))
        out.writelines(f'{word} = "{hardened(word.split()[0], form, beginnings)}"\n' for word, form in sorted(asked.items()))
        out.write('[words 5 any case beside rules]\n')
        out.writelines(f'{word} = "{hardened(word, form, beginnings)}"\n' for word, form in sorted(rare.items()) if word not in mending)
        out.write('[words 2 any case beside rules]\n')
        out.writelines(f'{word} = "{hardened(word, form, beginnings)}"\n' for word, form in sorted(said.items()) if not hides_yo(word, form))
        out.write('[words 4 any case beside rules]\n')
        out.writelines(f'{word} = "{hardened(word, form, beginnings)}"\n' for word, form in sorted(said.items()) if hides_yo(word, form))
        out.writelines(f'{word} = "{form}"\n' for word, form in sorted(by_end.items()))


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*map(pathlib.Path, sys.argv[1:]))
