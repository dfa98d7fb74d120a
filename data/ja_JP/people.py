"""How people are called: ENAMDICT has the names of 50,000 persons, which tell how a surname or a given
name is usually read, and lists of other names."""
import collections
import re
import typing
from array import array

import edict
from kana import MORA, alike, marked, to_katakana, with_long_vowels
from vocabulary import NEVER

PERSON = '名詞,固有名詞,人名'
SURNAME, GIVEN = f'{PERSON},姓', f'{PERSON},名'
NAME = re.compile('[一-鿿々ヶぁ-ゖァ-ヺー]*[一-鿿][一-鿿々ヶぁ-ゖァ-ヺー]*')
FOREIGN = re.compile('[ァ-ヵヷ-ヺー]{2,}.*[一-鿿]|.*[一-鿿].*[ァ-ヵヷ-ヺー]')  # リック吉村 is no surname
PARTICLE = re.compile('[のはがをにへともでか]|.*[のはがをにへと]$')  # at the end of what is no name
TITLE = re.compile('.*(天皇|皇后|中宮|親王|皇子|女王|大王|大師|上人|法師|太夫|夫人|[院姫尼帝])$')
KANJI = re.compile('[一-鿿々ヶ]+')
LATIN = re.compile("([A-Z][a-zāēīōū'-]+) ([Nn]o )?([A-Z][a-zāēīōū'-]+)(?= \\(|/|$)")
SAME_SOUND = str.maketrans('ヂヅヲヱヰ', 'ジズオエイ')
WITHOUT_VOWEL = re.compile('[ァィゥェォャュョヮンッー]')
# Parts of the names of monks, which sound Chinese: 顕進 is ケンシン.
MONKS = dict(zip('顕玄教了法慈覚妙智浄蓮源寂融順澄恵祐淳堯', 'ケン ゲン キョー リョー ホー ジ カク ミョー チ ジョー レン ゲン ジャク ユー ジュン チョー ケー ユー ジュン ギョー'.split()))
MONKS_ENDS = dict(zip('真順進融海雲善寂尊恵信昭仁淳哲俊', 'シン ジュン シン ユー カイ ウン ゼン ジャク ソン ケー シン ショー ニン ジュン テツ シュン'.split()))
# The same of lords and warriors, as 義峰, who are more than any list has.
LORDS = dict(zip('義忠正信資直利光重宗政親長勝秀頼家康吉高隆元輝景清盛時氏泰貞行久広種昌朝治茂俊篤慶経基教兼師良通成綱幸晴豊輔顕', 'ヨシ タダ マサ ノブ スケ ナオ トシ ミツ シゲ ムネ マサ チカ ナガ カツ ヒデ ヨリ イエ ヤス ヨシ タカ タカ モト テル カゲ キヨ モリ トキ ウジ ヤス サダ ユキ ヒサ ヒロ タネ マサ トモ ハル シゲ トシ アツ ヨシ ツネ モト ノリ カネ モロ ヨシ ミチ ナリ ツナ ユキ ハル トヨ スケ アキ'.split()))
LORDS_ENDS = dict(zip('峰敬直信政昌宗長重勝房綱景家頼時清盛隆久秀親成朝忠輝種元晴茂次武康高春敏方寛則徳恒知常英弘安矩興', 'ミネ タカ ナオ ノブ マサ マサ ムネ ナガ シゲ カツ フサ ツナ カゲ イエ ヨリ トキ キヨ モリ タカ ヒサ ヒデ チカ ナリ トモ タダ テル タネ モト ハル シゲ ツグ タケ ヤス タカ ハル トシ カタ ヒロ ノリ ノリ ツネ トモ ツネ ヒデ ヒロ ヤス ノリ オキ'.split()))
# Chinese persons keep the Chinese sound of their given names, which is the first that Unihan has, but for some.
CHINESE = f'{SURNAME},中国', f'{GIVEN},中国,前', f'{GIVEN},中国,後'  # a surname, the first character of two behind it, and the last one
CHINESE_SURNAMES = dict(zip('王李張劉陳楊趙黄周呉徐孫朱馬胡郭羅梁宋鄭謝韓唐馮于董蕭曹袁鄧許傅沈曽曾彭呂蘇盧蒋蔣蔡賈魏薛葉閻潘杜戴鍾汪范陸姜譚廖孔孟邵黎龔樊翁莫兪魯韋畢聶焦柯屠艾游', (
    'オー リ チョー リュー チン ヨー チョー コー シュー ゴ ジョ ソン シュ バ コ カク ラ リョー ソー テー シャ カン トー フー ウ トー ショー ソー エン トー キョ フ シン ソー ソー '
    'ホー リョ ソ ロ ショー ショー サイ カ ギ セツ ヨー エン ハン ト タイ ショー オー ハン リク キョー タン リョー コー モー ショー レー キョー ハン オー '
    'バク ユ ロ イ ヒツ ジョー ショー カ ト ガイ ユー').split()))
CHINESE_GIVEN = (
    '美陶悲列厳啓寛峻延彊彰恭操晃植毅煥登祐稲章紘統継脩興角諒一丁発印橋舟滬昱靖崑晩釗臻向汝禧台柱鈺鑫淼焱湛溶在載顕求未三世丘中丹久之九乃乾二五井亜亨亮人仁介仙令以仲任伊休伯伸似佐佑佩佳来侃依俊保信修倩倫健偉傑傲儀優元充兆先光克全公兵其典冬冰凌凡凱初利剛剣功勇勉勤勲'
    '化升卓南博卿厚友双可古史司吉吾周呈命和品哲唯善喜嘉四国坤培基堂堅士壮夏多夢大天太夫央奇奉奎妍妙妮姍姫姿威娜娟婉婕婧婷媛孝孟季学宇守安宏宗官定宜実宣容富寒寧寿少尚岐岩岳峰崇嵐川巧希帆帥常平幸幹広庚庭康庸建弘張強彤彦彪彬影征律徳微心志忠念思怡恒恩恵悌悠惇惟想慈慎慕'
    '慧慶憲懐成扁承抗振捷授揚搏政敏敬斌斐文旅旭旺昂昆昊昌明易星春昭晋晏晗晟晨景晴智暁暉暢曜曦曼有朋望朝朴杏東松林果枝柏柔柯柳栄桂桃桐桓梁梅森椿楊楓楚楠楽榕槐樹樺欣欽歌正武歩民永江汐沁沂沖治法泉波泰洋洛洪津浩海涛涵淑淳深淵清渓渝湖湘源溥滔漢漪潔潤潮澄澤濤瀚瀛炎炯炳烈'
    '然煜照煌熙熹燕燦爽献玄玉玖玲珂珊珍珠珩理琛琦琪琳琴瑋瑛瑜瑞瑠瑤瑶瑾璇璋環瓊甫畏白皎皓盈盛真眉睿知石碧磊礼祖祥禄禎福秀秉秋穎積穆立童笙筠節範紀紅純素紫紹絢維綱綺緒練績羽羿義翔翠翰翼耀耕聖聡聯聴肇育胤自至致舒航良艶艾芝芬芳芸芷芹苑若英茂茜茵茹菁菊菲萌萍華萱葆葉蒙蒼'
    '蓉蓓蓮蔚蔭蕊蕙蕾薇藍藹藻蘭虎虹融行衍衛裕西詩誉誠誼謀謙豊豪貞貴賢賓赤超越軍軒輔輝辰逸進遠達道遙遥遷邦郁郎金鈞鈴銀銘鋒鋼錦鍾鎮鎔鏡長開陀陽隆際雁雄雅雨雪雯雲霆震霏霖霜霞静韜音順頌顔風飛馨馳駿騰驥高魁魯鳳鳴鴻鵬鶴麒麗麟黎鼎龍竜嬌嫣娥嫦敦儒勝宝家小工月水生竹')
CHINESE_OTHERWISE = dict(zip('乾発興世太宗帥曦柔楽欣治溥石紅純笙自赤卿', 'ケン ハツ コー セー タイ ソー スイ キ ジュー ラク キン チ フ セキ コー ジュン ショー ジ セキ ケー'.split()))
CHINESE_COST, CHINESE_SINGLE = 2500, 2500  # of each character, and what one by itself costs more
LONGEST = 6  # characters that the engine's words may have
KINDS = {SURNAME: {'s'}, GIVEN: {'g', 'f', 'm'}}
PLAUSIBLE = 300  # how well the parts of a name must be known that no person here has
LIKELY = 30  # the same of one that a single person has
DICTIONARY = 1.5  # how many persons it weighs as much as
OLD_FAMILY = 3  # how many persons with の tell one
COMMON = 5  # how many names tell where others that end alike fall
COSTS = {SURNAME: 7900, GIVEN: 7000}  # given names cost less than a surname and a name of one character each
RARE = 8200  # what a name costs at most that only dictionaries have
BESIDE_WORD = 4000  # how much more a name costs than a word that is written so
BESIDE_PERSONS, SINGLE_PERSONS = 3, 8  # and how many must be called so; also by a single character
KANA_COST, SINGLE_COST = 13000, 10000
LONG_GIVEN = 1500  # how much less given names of three characters cost: else 万里子 is 万 and 里子
WITHOUT_PERSON = 1200  # how much more names cost that none here has
UNLISTED_WORD = 6500
LEAD = 1500  # how much less whole names cost than their parts


def spoken(katakana):
    """As it sounds, but for long vowels."""
    return katakana.translate(SAME_SOUND)


def end_of_surname(sound, latin):
    """Where in the katakana a surname ends that is spelled so; 0 if nowhere."""
    vowels = sum(2 if letter in 'āēīōū' else letter in 'aeiou' for letter in latin.lower())
    for place in range(1, len(sound)):
        if not WITHOUT_VOWEL.match(sound[place]) and len(WITHOUT_VOWEL.sub('', sound[:place])) == vowels:
            return place
    return 0


class Person(typing.NamedTuple):
    surname: str
    surname_sound: str
    of: str  # ノ between the names of old families
    given: str
    given_sound: str
    is_sure: bool  # others have these names, too


class Names:
    """What the source tells of surnames and given names."""

    def __init__(self, packages):
        self.listed = {SURNAME: collections.defaultdict(set), GIVEN: collections.defaultdict(set)}
        whole = []
        for written, sound, kinds, latin in edict.names(packages):
            if not NAME.fullmatch(written):
                continue
            sound = spoken(sound)
            if kinds & {'h', 'u'} and len(written) > 1:
                whole.append((written, sound, latin))
            for kind, signs in KINDS.items():
                if kinds & signs:
                    self.listed[kind][written].add(sound)

        self.persons = list(filter(None, (self.person(*each) for each in whole)))
        families = collections.Counter((person.surname, person.surname_sound) for person in self.persons if person.of)
        self.families = {family for family, count in families.items() if count >= OLD_FAMILY}
        self.persons += filter(None, (self.of_old(written, sound) for written, sound, latin in whole if not LATIN.match(latin)))

        self.read = {SURNAME: collections.defaultdict(collections.Counter), GIVEN: collections.defaultdict(collections.Counter)}
        for person in self.persons:
            self.read[SURNAME][person.surname][person.surname_sound] += 1
            self.read[GIVEN][person.given][person.given_sound] += 1

        # How the first and the last character of names sound.
        self.parts = {kind: collections.Counter() for kind in KINDS}
        for kind, names in self.read.items():
            for written, sounds in names.items():
                if len(written) > 1:
                    for sound, count in sounds.items():
                        for place in range(1, len(sound)):
                            self.parts[kind][written[0], sound[:place]] += count
                            self.parts[kind][sound[place:], written[-1]] += count

    def all(self):
        """The names that persons have."""
        return {name for read in self.read.values() for name in read}

    def surnames(self):
        """Those that several persons have."""
        return {name for name, sounds in self.read[SURNAME].items() if sounds.total() >= BESIDE_PERSONS}

    def is_known(self, kind, written, sound):
        return to_katakana(written) == sound or sound in self.listed[kind].get(written, ())

    def person(self, written, sound, latin):
        """Whose name is spelled so, if the spelling tells where the surname ends."""
        spelled = LATIN.match(latin)
        place = spelled and end_of_surname(sound, spelled[1])
        if not place or TITLE.match(written):
            return None
        of = 'ノ' if spelled[2] else ''
        surname, given = sound[:place], sound[place:].removeprefix(of)
        known, _, end = max((self.is_known(SURNAME, written[:end], surname) + self.is_known(GIVEN, written[end:], given), -abs(end - 2), end) for end in range(1, len(written)))
        return Person(written[:end], surname, of, written[end:], given, known == 2) if known else None

    def of_old(self, written, sound):
        """源順 is only spelled Minamotonoshitagou."""
        for family, its in self.families:
            if written.startswith(family) and sound.startswith(its + 'ノ') and len(written) > len(family) and len(sound) > len(its) + 1:
                return Person(family, its, 'ノ', written[len(family):], sound[len(its) + 1:], True)
        return None

    def last_part(self, kind, written, sound):
        """How well the parts of a name are known that sounds so, and where its last character begins."""
        parts, morae, place, best = self.parts[kind], MORA.findall(sound), 0, (0, 0)
        for mora in morae[:-1]:
            place += len(mora)
            found = parts[written[0], sound[:place]] * parts[sound[place:], written[-1]]
            best = max(best, (found, place), key=lambda each: each[0])
        return best

    def usual(self, kind, written, known=''):
        """How a name is mostly read, and how many persons are called so. `known` is what another dictionary says, which is more than one of them."""
        persons, known = self.read[kind].get(written, {}), alike(known)
        sounds = persons.keys() | self.listed[kind].get(written, set())
        if len(sounds) > 1:
            likely = {sound: self.last_part(kind, written, sound)[0] for sound in sounds}
            whole = 2 * sum(likely.values()) or 1
            weight = lambda sound: persons.get(sound, 0) + (alike(sound) == known) * DICTIONARY + likely[sound] / whole
            usual = max(sounds, key=lambda sound: (weight(sound), sound))
        else:
            usual = next(iter(sounds), '')
        isOther = known and known not in map(alike, sounds) and persons.get(usual, 0) < DICTIONARY
        return '' if isOther else usual, sum(persons.values())


class Accents:
    """Names fall where most others do that end alike."""

    def __init__(self, vocabulary):
        self.known = collections.defaultdict(collections.Counter)
        for (word, word_class), (_, sound, _) in vocabulary.words.items():
            kind = vocabulary.classes[word_class]
            if kind in KINDS and len(word) > 1 and KANJI.fullmatch(word):
                accent = len(MORA.findall(sound.partition('゠')[0])) if '゠' in sound else 0
                for key in self.keys(kind, word, sound.replace('゠', '')):
                    self.known[key][accent] += 1

    def keys(self, kind, written, sound):
        size = len(MORA.findall(sound))
        return (kind, size, written[-1], sound[-2:]), (kind, size, sound[-2:]), (kind, size, sound[-1]), (kind, size)

    def of(self, kind, written, sound):
        for key in self.keys(kind, written, sound):
            if sum(self.known[key].values()) >= COMMON:
                return self.known[key].most_common(1)[0][0]
        return 0


def sound_of(names, kind, written, sound):
    """With long vowels, but none where two characters meet: タケイ."""
    place = names.last_part(kind, written, sound)[1] if len(written) > 1 else 0
    return with_long_vowels(sound[:place]) + with_long_vowels(sound[place:])


class Known(typing.NamedTuple):
    """What is known of a text that may be a name."""
    written: str
    kind: str
    persons: int  # that are called so
    word_cost: int | None  # if it is an ordinary word, too
    name: tuple | None  # its cost, sound and tag, if it has them already


def is_name(names, known, sound, is_whole):
    """Whether a text should be read as a surname or a given name. `is_whole`: whole names are written so."""
    written, isKana = known.written, not KANJI.search(known.written)
    if len(written) > LONGEST or PARTICLE.match(written) or FOREIGN.fullmatch(written):
        return False
    if isKana and (len(written) < 3 or to_katakana(written) == written):
        return False
    if known.kind == SURNAME and len(written) > 2 and written not in names.listed[SURNAME]:
        return False  # 坂東玉 is a surname and a part of 玉三郎
    if is_whole and known.persons < BESIDE_PERSONS:
        return False
    isSure = known.name or known.persons >= (SINGLE_PERSONS if len(written) == 1 else BESIDE_PERSONS)
    if not isSure and (known.word_cost is not None or len(written) == 1):
        return False
    return known.persons > 0 or not (known.name or isKana or names.last_part(known.kind, written, sound)[0] < PLAUSIBLE)


def cost_of(known):
    """Words and names that are better known cost less."""
    size = len(known.written)
    if known.name and (known.word_cost is not None or size == 1):
        return known.name[0]
    cost = COSTS[known.kind] + (known.persons == 0) * WITHOUT_PERSON - (size > 2 and known.kind == GIVEN) * LONG_GIVEN
    if not KANJI.search(known.written):
        cost = KANA_COST
    elif size == 1:
        cost = SINGLE_COST
    if known.word_cost is not None:
        cost = max(cost, known.word_cost + BESIDE_WORD)
    return min(cost, known.name[0]) if known.name else cost


def usual_names(vocabulary, names, others):
    """{(text, kind): (persons, cost, sound)} of all surnames and given names that persons have, or that others are like."""
    accents, classes = Accents(vocabulary), vocabulary.classes
    words = dict.fromkeys(others, UNLISTED_WORD)
    whole = set()  # 関羽 has no surname
    for (word, word_class), (cost, *_) in vocabulary.words.items():
        if not classes[word_class].startswith(PERSON):
            words[word] = min(cost, words.get(word, cost))
        elif classes[word_class] not in KINDS:
            whole.add(word)
    found = {}
    for kind in KINDS:
        word_class = classes.index(kind)
        for written in sorted(names.read[kind].keys() | names.listed[kind].keys()):
            name = vocabulary.words.get((written, word_class))
            sound, count = names.usual(kind, written, name[1] if name else '')
            known = Known(written, kind, count, words.get(written), name)
            if not sound or not is_name(names, known, sound, written in whole):
                continue
            if name and alike(name[1]) == alike(sound):
                sound = name[1]
            else:
                sound = sound_of(names, kind, written, sound)
                sound = marked(sound, accents.of(kind, written, sound))
            found[written, kind] = count, cost_of(known), sound
    return found, words


def add(vocabulary, names, others):
    """Adds surnames and given names, and gives those that it has their usual reading. `others`: words that it may lack."""
    found, words = usual_names(vocabulary, names, others)
    kinds = {word_class: vocabulary.classes[word_class] for word_class in vocabulary.classes_like(PERSON)}
    best = vocabulary.words
    # The engine tells no surname from a given name that is written so: the more frequent one counts.
    for (written, kind), (count, cost, sound) in found.items():
        other = found.get((written, GIVEN if kind == SURNAME else SURNAME))
        if other and (other[0], kind) > (count, GIVEN):
            sound = other[2]
        for word_class, its in kinds.items():
            known = best.get((written, word_class))
            if its == kind and (not known or known[:2] != (cost, sound)):
                vocabulary.add(written, word_class, cost, sound)
            elif its not in KINDS and known and known[1] != sound:
                vocabulary.add(written, word_class, known[0], sound)

    given = vocabulary.classes.index(GIVEN)
    for (word, word_class), (cost, sound, _) in list(best.items()):
        if word_class == given and cost > RARE and len(word) == 2 and KANJI.fullmatch(word) and word not in words and (word, GIVEN) not in found:
            vocabulary.add(word, given, RARE, sound)
    for name, sound in of_parts():
        if (name, given) not in best and (name, GIVEN) not in found and name not in words:
            vocabulary.add(name, given, COSTS[GIVEN], sound)


def of_parts():
    """Yields the names of monks and lords that their two characters make."""
    for firsts, lasts, accent in (MONKS, MONKS_ENDS, 1), (LORDS, LORDS_ENDS, 2):
        for first, sound in firsts.items():
            for last, end in lasts.items():
                if first != last and sound != end:
                    yield first + last, marked(sound + end, accent)


def add_whole_names(cutter, names):
    """Adds persons whose names would be read otherwise: the usual readings aren't theirs. They cost less than the parts by `LEAD`."""
    vocabulary = cutter.vocabulary
    accents, persons = Accents(vocabulary), collections.defaultdict(collections.Counter)
    for person in names.persons:
        if 3 <= len(person.surname + person.given) <= LONGEST and KANJI.search(person.given):
            persons[person.surname + person.given][person] += 1
    for written, known in persons.items():
        cut = cutter.cut(written)
        if not cut or any(alike(''.join(cut[1])) == alike(each.surname_sound + each.of + each.given_sound) for each in known):
            continue
        person = known.most_common(1)[0][0]
        if not person.is_sure and names.last_part(GIVEN, person.given, person.given_sound)[0] < LIKELY:
            continue
        surname = sound_of(names, SURNAME, person.surname, person.surname_sound) + person.of
        given = sound_of(names, GIVEN, person.given, person.given_sound)
        accent = accents.of(GIVEN, person.given, given)
        vocabulary.add(written, vocabulary.classes.index(GIVEN), cut[0] - LEAD, marked(surname + given, accent and accent + len(MORA.findall(surname))))


def add_classes(vocabulary):
    """Those of Chinese names, whose parts only find each other."""
    costs, size = vocabulary.costs, len(vocabulary.classes)
    surname, given = map(vocabulary.classes.index, (SURNAME, GIVEN))
    joined, never = costs[given][surname], [NEVER] * size
    for row in costs:
        row.extend((NEVER, NEVER, row[given]))
    costs += costs[surname][:], array('h', (*never, joined, NEVER, NEVER)), array('h', (*never, joined + CHINESE_SINGLE, 0, NEVER))
    vocabulary.classes += CHINESE


def add_chinese(vocabulary, readings):
    """Adds surnames of China and the parts of given names behind them. `readings`: those of characters."""
    words, persons = vocabulary.words, vocabulary.classes_like(PERSON)
    usual, surname, first, last = map(vocabulary.classes.index, (SURNAME, *CHINESE))
    for written, sound in CHINESE_SURNAMES.items():
        vocabulary.add(written, surname, words.get((written, usual), (COSTS[SURNAME],))[0], marked(sound, 1))
        for word_class in persons:
            if (written, word_class) in words:
                vocabulary.add(written, word_class, words[written, word_class][0], marked(sound, 1))
    for written in CHINESE_GIVEN:
        sound = with_long_vowels(CHINESE_OTHERWISE.get(written) or readings[written])
        vocabulary.add(written, first, CHINESE_COST, marked(sound, 1))
        vocabulary.add(written, last, CHINESE_COST, sound)
