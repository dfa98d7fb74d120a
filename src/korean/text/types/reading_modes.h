// How a word is to be read, found by its look before the analysis. The letter travels from
// its token to its eojeol, where the readers of numbers, signs and foreign words ask for it.
#pragma once

namespace qlv::korean::mode {

enum : char
{
    General = 'G',
    Arithmetic = 'M',     // 3 x 4 = 12
    CarNumber = 'C',
    Digits = 'D',         // one by one
    NativeNumber = 'K',   // 하나, not 일
    SpokenSign = 'S',
    Address = 'W',        // of mail or web
    FileName = 'E',
    FileExtension = 'e',
    PhoneNumber = 'P',    // whose area code stands in brackets
    ResidentNumber = 'J',
    Numbered = '1',       // readers know it, though nothing in a text gives it
};

// What a word's mode becomes when it takes in another one's.
constexpr char Join(char kept, char absorbed)
{
    const bool isStronger = absorbed == Arithmetic || absorbed == Numbered;
    return isStronger || kept == General ? absorbed : kept;
}

}
