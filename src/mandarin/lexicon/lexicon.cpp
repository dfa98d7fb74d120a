#include "mandarin/lexicon/lexicon.h"

#include "mandarin/tables/tables.h"

namespace qlv::mandarin {

char CHINESE_LookupLexicon(std::string_view word)
{
    const auto place = kLexiconWords.Find(word);
    return place ? kLexiconTags[place->word] : '\0';
}

}
