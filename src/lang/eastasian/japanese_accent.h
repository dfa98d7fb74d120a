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
    PITCH_bits = 0x700,
};

// How a word joins the one before it. Its part of speech tells: each kind has ten numbers, from
// this one on. Numbers below and above begin a phrase of their own.
enum AccentJoin : std::uint8_t
{
    JOINS_compound = 30,   // nouns: those that follow each other become one word
    JOINS_plainly = 40,    // the accent stays as it is
    JOINS_if_flat = 50,    // its own accent counts where there is none before it
    JOINS_on_last = 60,    // where there is none, the syllable before it gets one
    JOINS_ruling = 70,     // its own accent counts, if it follows a word that began the phrase
    JOINS_as_suffix = 80,  // the syllable before it has the accent
    JOINS_flat = 90,       // there is none any more
    JOINS_not = 97,
};

// Parts of speech of words that no dictionary has.
constexpr std::uint8_t kLatinWord = 97, kHangulWord = 100;

// Leaves the accent of its noun alone: お話.
constexpr std::uint8_t kPrefix = 33;

// Gives all vowels their pitch. Phrases end at pauses, too.
void SetPitch(frontend::CUtterance& utterance, const frontend::CLanguageData& data);

}
