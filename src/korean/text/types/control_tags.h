// Inline control tags of a text, such as <speed="fast">: what the reader made of them.
// They travel with the word behind them, from list to list, until the phone units take
// the voice's settings from them. Who holds a list owns its tags: move lists, and never
// drop one that isn't applied yet, since a lost end tag changes the voice for good.
#pragma once

#include <cstdint>
#include <iterator>
#include <string>
#include <vector>

namespace qlv::korean {

namespace ctrl {
enum Id : std::int32_t
{
    Voice = 1, EndVoice,
    Pause = 3, EndPause,    // in milliseconds
    Speed = 5, EndSpeed,    // in percent, as the next two
    Volume = 7, EndVolume,
    Pitch = 9, EndPitch,
    EndEmphasis = 12,
    Effect = 13, EndEffect,
    TextStart = 101, TextEnd,  // the text's number
    // How the word before is bound to the one behind the tag.
    NoBreak = 103, AccentualBreak, IntonationBreak,
    NameMark = 106, DigitMark, AddressStart, AddressEnd, Mark,
    KoreanNumbers = 111, EndKoreanNumbers,
    KoreanSymbols = 113, EndKoreanSymbols,
    Name = 115, EndName,
    Digit = 117, EndDigit,
};
}

struct CtrlTagNode
{
    std::int32_t id = 0;  // of ctrl::Id
    std::int32_t value = 0;
    std::string digits;   // given with a Digit tag
};

// In reading order.
using CtrlTagList = std::vector<CtrlTagNode>;

// Empties `from` into `to`: in front of its tags, or behind them.
inline void MoveCtrlTag(CtrlTagList& from, CtrlTagList& to)
{
    to.insert(to.begin(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
    from.clear();
}
inline void MoveCtrlTagBehind(CtrlTagList& from, CtrlTagList& to)
{
    to.insert(to.end(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
    from.clear();
}

}
