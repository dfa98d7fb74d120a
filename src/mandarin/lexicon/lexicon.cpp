#include "mandarin/lexicon/lexicon.h"

#include "mandarin/tables/tables.h"

namespace qlv::mandarin {

char CHINESE_LookupLexicon(std::string_view word)
{
    const auto place = kLexiconWords.Find(word);
    return place ? kLexiconTags[place->word] : '\0';
}

UsedWord FindUsedWord(std::string_view word)
{
    if (const auto place = kLexiconWords.Find(word))
        return {kLexiconTags[place->word], kLexiconUses[place->word]};
    if (const auto place = kFurtherWords.Find(word))
        return {kFurtherTags[place->word], kFurtherUses[place->word]};
    return {};
}

}
