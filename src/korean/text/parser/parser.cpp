#include "korean/text/parser/parser.h"

#include "korean/text/ktagger/tags.h"

namespace qlv::korean {

// No grammar yet: each eojeol depends on the next one.
ParserResult GetKoreanParsingResult(const TaggedList& morphs)
{
    ParserResult result;
    for (const TaggedMorph& morph : morphs)
    {
        if (result.empty() || result.back().sources.back() != morph.input)
        {
            ParsedEojeol& eojeol = result.emplace_back();
            eojeol.index = static_cast<int>(result.size()) - 1;
            eojeol.sources = {morph.input};
        }
        ParsedEojeol& eojeol = result.back();
        eojeol.forms.push_back({morph.text, GetPosID(morph.tag)});
        eojeol.rightIdx = static_cast<int>(eojeol.forms.size()) - 1;
    }
    for (std::size_t i = 1; i < result.size(); ++i)
    {
        result[i - 1].head = static_cast<int>(i);
        result[i].firstChild = static_cast<int>(i) - 1;
    }
    return result;
}

}
