#!/usr/bin/env python3
"""Turns the words of US English into British ones:

    generate.py PACKAGES_FOLDER OUTPUT_FOLDER

Reads: en_US en_GB/words.txt

Each word is set beside its letters, "k/c ao1/o .f/ff iy0/ee", and RULES rewrite that. Every r stays:
the language's class silences those that nobody hears.
"""
import pathlib
import re
import sys

DATA = pathlib.Path(__file__).resolve().parents[1]
ENTRY = re.compile(r'([^\s#\[]\S*)( \w+)? += +([a-z]\w*(?: [.a-z]\w*)*)')

# ---- Which letters stand for which sound ----

CONSONANTS = {phone: set(letters.split()) for phone, letters in {
    'b': 'b bb', 'ch': 'ch tch t c cc', 'd': 'd dd t', 'dh': 'th', 'f': 'f ff ph gh', 'g': 'g gg gh gu x', 'hh': 'h wh j', 'jh': 'j g dg d gg dj',
    'k': 'c k ck ch cc q qu cq x kh', 'l': 'l ll', 'm': 'm mm', 'n': 'n nn kn gn', 'ng': 'n ng', 'p': 'p pp', 'r': 'r rr wr rh', 's': 's ss c sc ps z',
    'sh': 'sh s ss t c ch sc sch x', 't': 't tt th d', 'th': 'th', 'v': 'v f vv w', 'w': 'w wh u o', 'y': 'y i j e', 'z': 'z zz s ss x', 'zh': 's z g j',
}.items()}
SPELLED_VOWEL = re.compile(r'[aeiouy]{1,4}(?:w|gh|h)?')
SPELLED_R = re.compile(r'[aeiouy]{1,3}rr?')
MOST_SILENT = 6


def align(word, phones):
    """Where the letters of each phone begin; None if they don't go together, as in "aaa"."""
    failed = set()

    def fit(i, at, silent):
        """For the phones from i on, with so many silent letters at most; a silent phone costs two."""
        if i == len(phones):
            return [] if len(word) - at <= silent else None
        if (i, at, silent) in failed:
            return None
        phone = phones[i].rstrip('012')
        if phone in CONSONANTS:
            lengths = [length for length in (3, 2, 1) if word[at:at + length] in CONSONANTS[phone] and at + length <= len(word)]
            if phone == 'y' or (phone in 'sz' and word[at - 1:at] == 'x'):
                lengths.append(0)
        else:
            found = SPELLED_R.match(word, at) if phone == 'er' else None
            lengths = [len(found[0])] if found else []
            found = SPELLED_VOWEL.match(word, at)
            lengths += range(len(found[0]), 0, -1) if found else []
            lengths += [0] if phone == 'ah' and word.startswith('le', at) else []  # people
        for length in lengths:
            rest = fit(i + 1, at + length, silent)
            if rest is not None:
                return [at] + rest
        if silent and at < len(word):
            rest = fit(i, at + 1, silent - 1)
            if rest is not None:
                return rest
        if silent > 1:
            rest = fit(i + 1, at, silent - 2)
            if rest is not None:
                return [at] + rest
        failed.add((i, at, silent))
        return None

    for silent in range(MOST_SILENT):
        starts = fit(0, 0, silent)
        if starts is not None:
            return starts
    return None


# ---- Words with the a of "father" ----

# Where a word has these letters, its A is broad; small ones are exceptions, and the longest text
# counts.
BROAD_A = """
    Ask alask nebrask askew damask gasket rAscal clAss classi glAss grAss pAss passag passeng passio passiv passat brAss brassi
    lAst elast plast blAst blasto plAster scholast pAst pasta pastel pastis fAst cAst castig castr lancast mAst masti masto mastu vAst devast nAsty nAstier
    disAst gastric sarcast contrAst ghAst gAst bAth pAth pathe patho pathi pathy empath telepath psychopath rAther lAther stAff chAff girAff Aft nafta mafte
    lAugh drAught hAlf hAlv cAlf cAlv calvi calva chAnc dAnc frAnce frAncis francisc glAnc lAnce lancet surveill balance freelAnce advAnc enhAnc trAnce prAnc
    grAnt plAnt plantain plantation slAnt chAnt enchAnt cAn't shAn't Aunt auntie vAntag demAnd commAnd commando remAnd reprimAnd slAnder flAnders alexAndr sAnders
    brAnch rAnch avalAnch exAmpl sAmpl Answer grAph graphi graphe graphy gAsp clAsp grAsp rAsp banAna irAq irAn pakistAn sultAn morAle
"""
BROAD_A = [(word.lower(), {i for i, c in enumerate(word) if c == 'A'}) for word in sorted(BROAD_A.split(), key=len, reverse=True)]


def has_broad_a(word, at):
    for text, broad in BROAD_A:
        found = word.find(text, max(0, at - len(text) + 1), at + len(text))
        if found >= 0:
            return at - found in broad
    return False


# ---- Rules ----

# "aa o = oh": the sound aa becomes oh where an o is written. On the left stand the sound, with its
# stress or without, and a regular expression for the letters from there on; on the right sounds that
# keep the stress or tell their own. Of the lines for a sound, the first that fits counts.
RULES = r"""
# ---- Before r ----
er0   er(?=al|en[ct]|age)       = r            # general, different
er0   (?<=[fvb])er(?=ing|y$)    = r            # offering, every
er0   (?<=^d)ir                 = ay0 r        # direct
er0   (?<=[a-z]p)erson          = er2 r        # spokesperson
er0   [eu]r[bg]s?$              = er2 r        # suburb, Johannesburg
y-er0 (?<=c)ure                 = ua r         # insecure
er0                             = ah r
er1   urr(ed|ing|er)$           = er r
y-er1 ur                        = ua r         # urine
er1   (ou|o|u)rr?[aeiouyh]      = ah r         # hurry, courage, worry
er                              = er r

eh2   (ar|err?)(y|ies|ily|iness)$ = ah0          # military, cemetery, strawberry
eh    (?<=..b)ury$              = ah0          # Canterbury
ae    arr                       = ae           # marry
eh    arr                       = ae
ae    (are|ari(a|o|ou|u|ng|es$)|ary(ing)?$|arah) = ea           # area, parent
eh    (are|ari(a|o|ou|u|ng|es$)|ary(ing)?$|arah) = ea
eh    ar[aeiouy]                = ae           # character
eh    (ai|aye?|ei|ea|ae|a)r     = ea           # prayer
eh    ere?(s|'s|'re|fore|by|in|of|after|as|abouts)?$ = ea           # there
ih0   ^er                       = ih0          # erosion
ih    (e|ee|ea|ie|ei|eo)r       = ia           # near, serious
ih    ir$                       = ia
iy1   (e|ee|ea|ei|ie)r          = ia
uh    (?<=s)ur                  = ao           # sure
uh    oor                       = ao           # poor
uh    (?<=[dt])ur               = y ua         # during
uh    (u|ou|eu|e)r              = ua

# ---- The vowels of "lot" and "thought" ----
aa    oughs?$                   = oh           # cough
aa    (au|aw|ou|alk)            = ao           # caught
aa    en                        = oh           # entrepreneur
aa    o                         = oh           # lot
aa    (?<=w)a(?!r)              = oh           # want
aa    (?<=wh)a                  = oh           # what
aa    (?<=qu)a(?!r)             = oh           # quality
ao2   or(y|ies|ily)$            = ah0          # territory
ao    orr                       = oh           # sorry
ao    or(ic|it|ig|id|iz|oth|ac|eign|est|ang|enc|is) = oh           # historic, foreign
ao    (?<=[wu])ar(r|an)         = oh           # warranty, quarrel
ao    (?<=[cm])oral(?!e)        = oh           # moral
ao    (?<=c)oron|aur(e[al]|ice) = oh           # coroner, laurel
ao    (?<=[cr])oughs?$          = oh
ao    (oa|ou|oo|or)             = ao
ao    o                         = oh           # cross
ao    (?<=w)a(sh|n|s|tch)       = oh
ao    aus                       = oh           # Australia
ao    alt(?!h|er|o)             = oh           # salt

# ---- A y before the vowel of "new" ----
uw    u$                        = uw           # Hindu
uw    (?<=[tdn])(u|ew|eu)       = y uw
uw    (?<=th)(u|ew|eu)          = y uw
uw    (?<=[ensr]s)u[mie]        = y uw         # assume, resume, pursuit
uw0   u([ao]|e[ln])             = uh           # situation
jh    d(?=u[^r])                = d y          # education
y-ah0 u                         = uh           # popular

# ---- Weak syllables ----
ow2   on(y|ies)$                = ah0          # ceremony
ow0   (?<=^pr)o[^aeiouh]        = ah0          # proceed
ow0   ^ol|(?<=[cdmr])om         = ah0          # Olympic, domain
ae2   (?<=[ds]l)and(?=s?$)      = ah0          # woodland
ae2   (?<=..nl)and(?=s?$)       = ah0          # mainland
ae    (?<=.{3}h)am$             = ah0          # Nottingham
ah0   (?<=di)a                  = ah0
ah0   iles?$                    = ay
ih0   iles?$                    = ay           # hostile
ah0   i[sz]ation                = ay0          # organisation
ih0   i[sz]ation                = ay0
ah0   (?<=i)e                   = ah0          # society
ah0   ils?$                     = ah0          # civil
ah0   (?<!t)l(er|ers|ing|ist|ists|est)$ =              # simpler, cycling
ah0   (i(?![aeou])|y)           = ih
ah0   e[^aeiourlnm]             = ih           # market
ah0   [ae]nge                   = ih           # orange
ah0   em(?=ent)                 = ih           # element
ah0   (?<=[pn]t)ain             = ih           # captain
ah0   (?<=^s)el                 = ih           # select
ah0   (?<=ns)ul(?=[aei])        = y uh         # insulin
ah0   (?<=t)u[lg]               = uh           # congratulate
ah0   age                       = ih           # message
ah0   ag(ing|er|ed|ers|ement)$  = ih
ah0   a[ct]e                    = ih           # surface, private
ah0   ^u[np]                    = ah2          # until
ah0   uct                       = ah2          # product
ae0   ^a(d[vm]|cc|ck)           = ah0          # advice
ae0   (?<=^un)acc               = ah0
iy0   (y|ie|ey|i|ee|e|ay)(s|d|'s|ing)?$ = iy
ey0   (?<=d)ay(s|'s)?$          = iy           # Monday
iy0   (?<=^r)e                  = ih           # reality
iy0   e(?=a)                    = iy           # create
iy0                             = ih           # report, anything
iy2   (?<=^r)e                  = ih0
iy1   (?<=^r)eal(?!ig)          = ia           # real
ih1   (?<=^r)eal                = ia
ah    (?<=wh)at                 = oh           # what

# ---- Consonants ----
d     t                         = t            # thirty
th    (?<=^wi)th                = dh           # withdraw
hh    (?<=.{3})ham$             =              # Nottingham
zh                              = zj
ch    (?<=n)[tc]i               = sh           # ancient
y     (?<=l)i(?=a[nr]?$)        = ih0 .        # Australia
"""


def rules_by_sound():
    rules = {}
    for line in re.sub(r'\s+#\s.*', '', RULES, flags=re.M).strip().splitlines():
        if line:
            left, _, right = (line + ' ').rpartition(' = ')
            sound, _, letters = left.partition(' ')
            for stress in ('', '0', '1', '2') if not sound[-1].isdigit() else ('',):
                rules.setdefault(sound + stress, []).append((re.compile(letters.strip()), right.split()))
    return rules


RULES = rules_by_sound()
VOWELS = 'aeiou'


def rewrite(word, phone, at, before):
    if phone[:2] == 'ae' and has_broad_a(word, at):
        return ['aa' + phone[2:]]
    for letters, sounds in RULES.get('y-' + phone, []) * (before == 'y') + RULES.get(phone, []):
        if letters.match(word, at):
            sounds = [sound + phone[-1] if sound[0] in VOWELS and not sound[-1].isdigit() else sound for sound in sounds]
            return sounds[sounds[:1] == ['y'] and before in ('y', 'ch', 'jh', 'sh'):]
    return [phone]


# Words have one main stress, but the dictionary marks weaker ones alike. The last one counts if only one
# syllable stands behind its neighbour, as in "education", or if the word has one of these ends or beginnings.
STRESSED_END = re.compile(r'(selves|self|[mh]ends?|esents?|duce[sd]?|stand|stands|stood|tain|tained|tains|eers?|oons?|ees?|ese|nel|appear|appears|appeared|'
                          r'ettes?|iques?|spond|sponds|create|[ael]nades?|monades?|(?<=over)(come|seas|throw|due|whelm|looks?|do|hang|state)|'
                          r'(?<=under)(mines?|go|goes|gone|lies?|lines?|way)|(?<=inter)(act|acts|sects?|feres?))$')
STRESS_BEFORE_END = re.compile(r'((?<!st)ations?|iptions?|ian?|ical|[^r]a|esso)$')  # Sumatra, plantation
STRESSED_STEM = re.compile(r'(un(?!i|der)|dis|im(?!p))')                         # unaware, disrespect
UNSTRESSED_END = re.compile(r'(at(ing|ed|or|ors|ive|ively)|i[sz](es|ing|ed|er|ers)|if(ying|iers?)|isms?|ment(ed|ing)|(com|mo)mentary|(?<!ment)ar(y|ies|ily)|(?<!ct)or(y|ies)|er(y|ies)|'
                            r'on(y|ies)|bury|bod(y|ies)|television|politics|tics?ians?|(viewer|fighter|market|visor|taker|maker|system|melon|face|base)s?)$')


def mark_main_stress(word, phones):
    vowels = [i for i, phone in enumerate(phones) if phone[-1].isdigit()]
    stressed = [i for i in vowels if phones[i][-1] == '1']
    if len(stressed) < 2:
        return phones
    first, last = stressed[0], stressed[-1]
    has_weak_between = vowels.index(last) > vowels.index(stressed[-2]) + 1
    if last == vowels[-1]:
        is_last = STRESSED_END.search(word) or (has_weak_between and first == vowels[0] and STRESSED_STEM.match(word))
    else:
        is_last = (has_weak_between or STRESS_BEFORE_END.search(word)) and not UNSTRESSED_END.search(word)
    if phones[first] == 'iy1' and re.match('re[^aeiou]|de[^aeiou]', word):
        is_last = True
    main = last if is_last else stressed[-2] if len(stressed) > 2 else first
    return [phone[:-1] + '2' if i in stressed and i != main else phone for i, phone in enumerate(phones)]


# Words with these letters have other syllables: what sounds so becomes that, before any rule about letters.
SYLLABLES = [
    ('^[^w]+$', r'ah0 \. w (?=a[eh])', 'uh0 . '),        # actually, spirituality
    ('ual', r'zh \. w (?=ah)', 'zh uh0 . '),             # visual
    ('.shire', r'sh (ay|ih)\d r', 'sh er0'),             # Derbyshire
    ('', r'(a[yw]\d) r', r'\1 . er0'),                   # vampire
]


def british(word, names):
    """The names of phonemes, rewritten; a dot stands between syllables."""
    word = word.lower()
    for spelling, sounds, british_sounds in SYLLABLES:
        if re.search(spelling, word):
            names = re.sub(sounds, british_sounds, names)
    phones = mark_main_stress(word, [name for name in names.split() if name != '.'])
    starts = align(word, phones)
    if starts is None:
        starts = [len(word)] * len(phones)  # no rule about letters fits
    result, places, lacks_vowel = [], iter(zip(phones, starts)), False
    for name in names.split():
        if name == '.' and not lacks_vowel:
            result.append('.')
        elif name != '.':
            sounds = rewrite(word, *next(places), result[-1] if result else '')
            lacks_vowel = name[-1].isdigit() and not any(sound[-1].isdigit() for sound in sounds)
            result += sounds
    return ' '.join(result)


NAMES = '# ---- Names of today'  # "Xiaomi" teaches nothing about other words, so both regions list these themselves


def read_words(path):
    """By spelling: the pronunciations, each with its part of speech, if it is for one."""
    words = {}
    for entry in filter(None, map(ENTRY.match, path.read_text(encoding='utf-8').partition(NAMES)[0].splitlines())):
        words.setdefault(entry[1], {})[entry[2] or ''] = entry[3]
    return words


def is_form_of(word, own):
    """Whether the engine reads the word by one of words.txt and its ending, as "processes"."""
    stems = [word[:-len(ending)] + more for ending in ('s', 'es', 'ed', 'ing', 'ly') if word.endswith(ending) for more in ('', 'e')]
    return any(len(stem) > 3 and own.get(stem, {}).keys() == {''} for stem in stems)


def main(_, output):
    words = read_words(pathlib.Path(output).parent / 'en_US/words.txt') | read_words(DATA / 'en_US/words.txt')
    own = read_words(DATA / 'en_GB/words.txt')
    with open(f'{output}/words.txt', 'w', encoding='utf-8') as out:
        out.write('# Made by data/en_GB/generate.py from the words of US English.\n[words 1 any case]\n')
        for word, kinds in words.items():
            if not is_form_of(word, own):
                for kind, names in kinds.items():
                    out.write(f'{word}{kind} = {british(word, names)}\n')


if __name__ == '__main__':
    if len(sys.argv) != 3:
        sys.exit('usage: generate.py PACKAGES_FOLDER OUTPUT_FOLDER')
    main(*sys.argv[1:])
