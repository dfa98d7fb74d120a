"""Which words the engine would find in a text."""
import collections

from vocabulary import NEVER

LONGEST = 6  # characters of a word
REMEMBERED = 10_000  # beginnings of texts of each length; most texts come in alphabetical order


class Behind(dict):
    """{class: (cost, sounds)} of the cheapest words before a place where a word of the class follows. `ways`: the same by their last class."""

    def __init__(self, ways, costs):
        super().__init__()
        self.ways, self.costs = [(last, *way) for last, way in ways.items()], costs

    def __missing__(self, word_class):
        costs = self.costs[word_class]
        found = self[word_class] = min([(cost + costs[last], sounds) for last, cost, sounds in self.ways])
        return found


class Cutter:
    """Finds the cheapest row of words for a text, as the engine does."""

    def __init__(self, vocabulary, but=None):
        """With all words but those whose class begins so."""
        self.vocabulary, self.costs = vocabulary, vocabulary.costs
        self.words = collections.defaultdict(list)
        others = set(vocabulary.classes_like(but)) if but else ()
        for (word, word_class), (cost, sound, _) in vocabulary.words.items():
            if word_class not in others:
                self.words[word].append((cost, word_class, sound))
        self.known = [{} for _ in range(LONGEST + 1)]  # by length: what stands behind the beginnings of texts

    def changed(self, word):
        """Only longer texts have the word in them."""
        for known in self.known[len(word):]:
            known.clear()

    def add(self, word, cost, word_class, sound):
        self.words[word].append((cost, word_class, sound))
        self.changed(word)

    def lower(self, word, classes, surplus):
        """Makes the word cost less where it has one of these classes, in the vocabulary as well."""
        for word_class in classes:
            self.vocabulary.raise_cost(word, word_class, -surplus)
        self.words[word] = [(cost - surplus * (word_class in classes), word_class, sound) for cost, word_class, sound in self.words[word]]
        self.changed(word)

    def behind(self, text):
        if len(text) > LONGEST:
            return Behind(self.ways(text), self.costs)
        known = self.known[len(text)]
        if text not in known:
            if len(known) == REMEMBERED:
                known.clear()
            known[text] = Behind(self.ways(text) if text else {0: (0, ())}, self.costs)
        return known[text]

    def ways(self, text, in_parts=False):
        """{class of the last word: (cost, sounds)}"""
        found = {}
        for begin in range(max(in_parts, len(text) - LONGEST), len(text)):
            words = self.words.get(text[begin:])
            if not words:
                continue
            before = self.behind(text[:begin])
            for cost, word_class, sound in words if before.ways else ():
                way, sounds = before[word_class]
                if word_class not in found or way + cost < found[word_class][0]:
                    found[word_class] = way + cost, (*sounds, sound)
        return found

    def cut(self, text, in_parts=False):
        """The cost and the sounds of the words. `in_parts`: of several, even if the text is one."""
        end = self.costs[0]
        cost, sounds = min([(cost + end[last], sounds) for last, (cost, sounds) in self.ways(text, in_parts).items()], default=(NEVER, ()))
        return (cost, [sound.replace('゠', '').replace('’', '') for sound in sounds]) if cost < NEVER else None

    def whole(self, word):
        """The cost if it is one word, which it has to be."""
        return min(cost + self.costs[word_class][0] + self.costs[0][word_class] for cost, word_class, _ in self.words[word])
