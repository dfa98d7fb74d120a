"""The words that the engine gets, while generate.py collects them."""
import re

NEVER = 32767  # what a class costs behind another one that it doesn't follow


class Vocabulary:
    """A class is a number: its place in `classes`, which has the names."""

    def __init__(self, classes, costs):
        self.classes, self.costs = classes, costs  # costs[class][another]: what the first costs behind the other
        self.words = {}  # {(word, class): (cost, reading with ゠ behind the accent, tag)}

    def classes_like(self, pattern):
        """Those whose names begin so."""
        return [number for number, name in enumerate(self.classes) if re.match(pattern, name)]

    def add(self, word, word_class, cost, reading, tag=''):
        self.words[word, word_class] = cost, reading, tag

    def raise_cost(self, word, word_class, more):
        cost, *rest = self.words[word, word_class]
        self.words[word, word_class] = cost + more, *rest
