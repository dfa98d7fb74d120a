"""Mends what classes cost behind each other where the dictionary errs."""
from vocabulary import NEVER

BEHIND_NOUNS = '助動詞,特殊・(デス|ダ)|助詞,格助詞,一般,[がを]|助詞,連体化,の'
WITH_SUFFIX = 500  # how much rather a noun has one
STEM_AS_NOUN = 6000
CLAUSE_END = 1500  # what a noun costs there: 海で泳ぎ、 has a verb


def mend_ends(vocabulary):
    """Texts end at signs far more often than without any."""
    (comma, *_), (stop, *_) = (vocabulary.classes_like(f'記号,{sign}') for sign in ('読点', '句点'))
    for before, costs in enumerate(zip(vocabulary.costs[comma], vocabulary.costs[stop])):
        vocabulary.costs[0][before] = sum(costs) // 2


def mend_nouns(vocabulary):
    costs = vocabulary.costs
    noun, verbal, suffix = map(vocabulary.classes.index, ('名詞,一般', '名詞,サ変接続', '名詞,接尾,一般'))
    # What a suffix makes is a noun, before です as well: else 案内板です has an いた.
    for behind in vocabulary.classes_like('助動詞'):
        costs[behind][suffix] = min(costs[behind][suffix], costs[behind][noun] - WITH_SUFFIX)

    # 終わりです and 読みが have nouns, which fall elsewhere than the verbs.
    stems = vocabulary.classes_like('動詞,自立,.*,連用形')
    for behind in vocabulary.classes_like(BEHIND_NOUNS):
        for stem in stems:
            costs[behind][stem] = min(costs[behind][stem] + STEM_AS_NOUN, NEVER)

    for before in noun, verbal:
        costs[0][before] += CLAUSE_END
