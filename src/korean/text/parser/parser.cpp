/*
 * Takes tagged morphemes through pre-parsing, nodes, a first tree, its repair and the way back to
 * eojeols; one `work` carries the changes from step to step, and the first tree's predicates go to
 * the case step.
 */
#include "korean/text/parser/parser.h"

#include "korean/text/parser/case_frames.h"
#include "korean/text/parser/dependency.h"
#include "korean/text/parser/nodes.h"
#include "korean/text/parser/pre_parsing.h"
#include "korean/text/parser/repairs.h"
#include "korean/text/parser/restore.h"
#include "korean/text/parser/tree.h"

namespace qlv::korean {

ParserResult GetKoreanParsingResult(const TaggedList& morphs)
{
    ParseWork work = ConvertMorph2Ejel(DoPreParsing(morphs));
    PrediStack predicates = AnalyzeDepStruct(work);
    CTree tree(work);
    AnalyzeParallelNoun(tree);
    AnalyzeCaseStruct(tree, predicates);
    RestoreSent(work);
    MergeEojeol(work);
    return PrintPNode(work);
}

}
