#include "lang/eastasian/labels.h"

#include "frontend/labels/test_labels.h"

using namespace qlv::eastasian;
using namespace qlv::frontend;

TEST(TaiwanLabels, TellTonesAndBoundaries)
{
    constexpr const char* kPause = "@X_X/A:X_X_X/B:X-X-X@X-X&X-X#X-X$X-X!X-X;X-X|X/C:X+X+X/D:X_X/E:X+X@X+X&X+X#X+X/F:X_X/G:X_X/H:X=X^X=X|X/I:X=X/J:X+X-X";
    TonalFrontEnd front;
    const std::vector<std::string> taiwan = front.Write(kTaiwanLabels);
    EXPECT_EQ(taiwan[0], std::string("X^X-pau+t=a") + kPause);
    EXPECT_EQ(taiwan[1], "x^pau-t+a=t@1_2/A:X_X_X/B:3-0-2@1-2&1-2#1-1$1-1!0-0;3-3|a/C:4+X+2/D:x_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:2=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(taiwan[4], "a^t-a+sp=a@2_1/A:3_X_2/B:4-0-2@2-1&2-1#1-1$1-1!0-0;0-0|a/C:1+X+1/D:x_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:1=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(taiwan[8], "a^t-k+pau=x@2_1/A:1_X_1/B:X-0-2@1-1&2-1#1-1$1-1!0-0;1-1|no/C:X+X+X/D:NN_1/E:NN+1@2+1&1+1#0+0/F:x_X/G:2_1/H:1=2^2=1|E/I:X=X/J:4+3-2");
}
