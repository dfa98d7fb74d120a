// The pitch of Japanese. A word falls behind one of its syllables or not at all, and words
// that lean on each other share one such accent: はし が is high up to its end, or falls before
// が, or behind は.
#pragma once

#include "frontend/language_data.h"
#include "frontend/utterance.h"

#include <cstdint>

namespace qlv::eastasian {

// The pitch of a vowel stands in these bits of its phoneme's id. Phonemes that the language
// has in one form only carry no pitch.
enum Pitch : std::uint16_t
{
    PITCH_low = 0x000,      // at the beginning
    PITCH_high = 0x100,     // also: the word's accent, as long as the phrases aren't known
    PITCH_falling = 0x200,  // behind the accent
    PITCH_rising = 0x300,   // of a long vowel at the beginning
    PITCH_sunk = 0x400,     // further behind the accent
    PITCH_dropping = 0x500, // of a long vowel that has the accent
    PITCH_asking = 0x600,   // at the end of a question
    PITCH_bits = 0x700,
};

// How a word joins the one before it. Its part of speech tells: each kind has ten numbers, from
// this one on. All others begin a phrase of their own.
enum AccentJoin : std::uint8_t
{
    JOINS_loosely = 20,     // verbs behind others: they make one word of two, or lean on a て
    JOINS_compound = 30,    // nouns: those that follow each other become one word
    JOINS_plainly = 40,     // the accent stays as it is
    JOINS_if_flat = 50,     // its own accent counts where there is none before it
    JOINS_on_last = 60,     // behind a verb without one, its last syllable gets it: する゠が, あか゠いが, but はしが
    JOINS_ruling = 70,      // its own accent takes the place of the verb's
    JOINS_as_suffix = 80,   // the syllable before it has the accent; kPlural leaves the noun its own
    JOINS_flat = 90,        // there is none any more
    JOINS_on_first = 110,   // its first syllable has the accent
    JOINS_as_own = 120,     // its own accent counts; there is none if it has none
    JOINS_of = 130,         // an accent at the end of the word before is gone: やま゠, but やまの
    JOINS_if_short = 140,   // words of one mora join as where flat; longer ones begin a phrase
    JOINS_to_verbs = 150,   // an accent moves to the verb's end, わから゠ない; behind other words they begin a phrase
    JOINS_as_past = 160,    // た and て: their own accent counts where there is none, but あか゠くて
    JOINS_anew = 170,       // begins a phrase, if there is an accent; its own counts
};

// Parts of speech of words that no dictionary has.
constexpr std::uint8_t kUnknownWord = 34, kLatinWord = 97, kHangulWord = 100;

// Nouns that join in ways of their own, and their plurals.
constexpr std::uint8_t kPlural = 83, kPerson = 18, kName = 31, kNumber = 32, kHonour = 33, kOpening = 35, kRest = 54, kTime = 36, kFlatNoun = 37, kOwnNoun = 38, kPrefix = 39;

// Verbs and adjectives (kComing is 来 of 来ない, kDoing する), their endings, and the verbs that are endings: 食べ|られ|た.
constexpr std::uint8_t kSpokenDigit = 1, kVerb = 10, kAdjective = 11, kAdverb = 12, kAdnominal = 13, kConjunction = 14, kInterjection = 15, kComing = 19, kEnding = 42, kHelper = 43, kDoing = 47, kLikely = 48, kCopula = 50,
                       kClause = 60, kTopic = 61, kParticle = 62,
                       kWish = 71, kEasy = 72, kWhile = 73, kWill = 82, kNot = 150, kPast = 160;

// Gives all vowels their pitch. Phrases end at pauses, too, and behind words whose m_accent is set; questions rise at their end.
void SetPitch(frontend::CUtterance& utterance, const frontend::CLanguageData& data);

}
