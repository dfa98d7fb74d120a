#include "lang/eastasian/mandarin_neighbours.h"

#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/tone_digits.h"
#include "util/characters.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <ranges>
#include <vector>

namespace qlv::eastasian {
namespace {

template<std::size_t count>
bool IsOneOf(std::string_view text, const std::string_view (&words)[count]) { return std::ranges::find(words, text) != std::end(words); }

// ---- 一 ----

constexpr std::string_view kDigits = "零〇一二三四五六七八九", kNumerals = "零〇一二三四五六七八九十百千万亿点第";

bool IsNumber(std::string_view text)
{
    for (std::size_t at = 0; at < text.size(); at += kCharacter)
        if (!IsAmong(CharacterAt(text, at), kNumerals))
            return false;
    return !text.empty();
}

void KeepOneInNumbers(std::span<const SpokenWord> words, std::size_t number)
{
    const SpokenWord& word = words[number];
    const bool goesOn = number + 1 < words.size() && !word.is_before_pause;
    const bool isBehindNumber = number > 0 && !words[number - 1].is_before_pause && IsNumber(words[number - 1].text);
    const std::string behind = word.text + (goesOn ? words[number + 1].text : std::string());
    for (std::size_t at = 0; at < word.text.size(); at += kCharacter)
    {
        if (CharacterAt(word.text, at) != "一")
            continue;
        const std::string_view before = at > 0 ? CharacterAt(word.text, at - kCharacter)
                                      : isBehindNumber ? LastCharacter(words[number - 1].text)
                                                       : std::string_view();
        const std::string_view next = CharacterAt(behind, at + kCharacter), second = CharacterAt(behind, at + 2 * kCharacter);
        const bool isDay = (next == "日" || next == "号") && (before == "月" || (at == 0 && number > 0 && words[number - 1].text.ends_with("月")));
        const bool isScore = word.text == "一" && number > 1 && words[number - 1].text == "比" && IsNumber(words[number - 2].text);  // 三比一战胜
        const bool isListed = next == "为" || next == "是";  // 一为英国籍，另一为法国籍
        if (isDay || isScore || isListed || IsAmong(before, kDigits) || before == "十" || before == "第" || IsAmong(next, kDigits) || next == "十" || (next == "点" && (IsAmong(second, kDigits) || IsAmong(second, "半钟整"))))
            SetTone(*word.sounds, at / kCharacter + 1, '1');
    }
}

// ---- 为 ----

// What stands before 为 where it means "is", and where something is done for somebody.
constexpr std::string_view kIs[] = {"成", "原", "本", "实", "亦", "则", "即", "同", "称", "作", "变", "分", "设", "名", "命名", "列", "评", "定", "改", "译", "视", "升", "升格", "任命", "演变", "约", "皆", "均",
                       "多", "现", "仅", "蔚", "意", "大", "之", "更名", "改名", "更换", "描述", "标记", "定义", "归类", "认定", "评选", "推选", "误认", "得知", "是", "划分", "归", "编", "选", "推", "尊", "奉", "封", "改编", "合并", "扩建", "翻译", "判", "简称", "统称", "俗称", "解", "根", "通解", "特解"};
constexpr std::string_view kDoes[] = {"在", "正在", "专", "专门", "要", "不要", "别", "请", "常", "常常", "经常", "竭力", "努力", "愿", "愿意", "特", "特地", "特意", "一心", "甘愿", "不断",
                         "纷纷", "全力", "积极", "共同", "亲自", "主动", "决定", "开始", "继续", "拒绝", "想", "去", "来", "可以", "能", "能够", "会", "应该", "必须"};

// What makes somebody something, with the name between.
constexpr std::string_view kNames[] = {"任命", "聘请", "聘任", "委任", "推举", "推选", "选举", "选出", "册封", "册立", "晋封", "加封", "追封", "追赠", "追认", "改封", "提拔", "擢升", "尊称"};

// What stands behind it: 以他为例, 以贸易商为主体.
constexpr std::string_view kRoles[] = {"主", "主要", "唯一", "首要", "典型", "止", "准", "例", "本", "首", "由", "供", "邻近", "最", "每", "其中", "基础", "代表", "主体", "核心", "中心", "主题", "重点", "目标",
                          "单位", "特色", "背景", "依据", "蓝本", "原型", "主角", "界", "荣", "耻", "伍", "目的", "原料", "爱国", "亲", "反", "泛", "非", "副"};

// Verbs that may end what is done.
constexpr std::string_view kDeeds[] = {"服务", "着想", "加油", "报仇", "祈祷", "效力", "代言", "庆祝", "庆生", "打工", "骄傲", "自豪", "高兴", "担心", "操心", "拍摄", "拍照", "配音", "配乐", "作曲",
                          "辩护", "祈福", "买单", "治病", "献花", "欢呼", "送行", "效劳", "撰稿", "写歌", "作序", "写序", "作画", "画像", "伴奏", "命名", "奔走", "操劳", "喝彩", "求情", "捐躯", "献身", "牺牲",
                          "助攻", "顶罪", "复仇", "背书", "站台", "助选", "拉票", "打气", "把关", "接生", "开刀", "填词", "作词", "编曲", "伴舞", "治疗", "募款", "筹款", "平反",
                          "出场", "上场", "登场", "出战", "上阵", "助阵", "进球", "铺路", "指路", "投票", "祝福", "化妆", "洗脸", "干活", "证明", "保密", "庆功", "接风", "洗尘", "饯行", "守夜", "守灵", "让路", "带路", "努力", "发愁", "减税", "代班"};

// What verbs before them only describe: 为韩国演唱团体.
constexpr std::string_view kKinds[] = {"团体", "组合", "歌手", "选手", "演员", "运动员", "艺人", "机构", "动物", "植物", "组织", "企业", "学校", "运动", "要道", "枢纽", "重镇", "基地", "产地", "大国", "强国", "公司", "品牌", "管理", "关系", "方式", "制度", "性质", "阶段", "工程", "项目", "产品", "设施", "设备", "机场", "片", "区域", "状态", "作品"};

// For whom, or what, people do something: 老师为学生补课, 他们为小事吵架.
constexpr std::string_view kHelped[] = {"家人", "家里", "孩子", "孩子们", "学生", "学生们", "同学", "老人", "老人们", "客户", "顾客", "客人", "游客", "旅客", "乘客", "居民", "村民", "市民", "农民", "工人", "群众", "百姓", "人民",
                          "观众", "读者", "用户", "患者", "病人", "员工", "职工", "同事", "朋友", "朋友们", "女儿", "儿子", "父母", "母亲", "父亲", "妈妈", "爸爸", "妻子", "丈夫", "奶奶", "爷爷", "弟弟", "妹妹", "哥哥", "姐姐",
                          "球迷", "球队", "企业", "灾区", "业主", "车主", "明星", "新生", "考生", "战士", "对方", "大家", "别人", "他人", "国", "公司", "小事", "琐事", "梦想", "理想", "生计", "生活", "钱", "房子", "前途", "电影", "后世", "宝宝", "女友", "偶像"};

// Whether a verb tells what is done for somebody: 为(地貌学)提供空间, but not 为(最受欢迎)的节目.
bool IsDoneFor(std::span<const SpokenWord> words, std::size_t number)
{
    constexpr std::size_t kFar = 14;  // words

    for (std::size_t i = number; i-- > 0 && !words[i].is_before_pause;)
        if (IsOneOf(words[i].text, kNames) || IsOneOf(words[i].text, {"以", "不以", "并以"}))
            return false;  // 以他为例, 任命他为助理
    const bool goesOn = number > 0 && !words[number - 1].is_before_pause;
    const std::string_view before = goesOn ? std::string_view(words[number - 1].text) : std::string_view();
    if (IsOneOf(before, kIs))
        return false;
    constexpr std::string_view kNamed = "名称积数度率量价额长高宽重口差值比径龄温压速距训因果题码质色型旨徽籍身";  // 校名为, 面积为
    constexpr std::string_view kNotNamed[] = {"擅长", "家长", "校长", "局长", "市长", "县长", "村长", "队长", "班长", "部长", "院长", "厂长", "会长", "董事长", "秘书长", "省长", "镇长", "首长", "店长"};
    if (!IsOneOf(before, kNotNamed) && IsAmong(LastCharacter(before), kNamed))
        return false;
    std::span<const SpokenWord> behind = words.subspan(number + 1, std::min(kFar, words.size() - number - 1));
    if (words[number].is_before_pause || behind.empty())
        return false;
    behind = behind.first(std::min<std::size_t>(std::ranges::find(behind, true, &SpokenWord::is_before_pause) - behind.begin() + 1, behind.size()));
    if (IsOneOf(behind[0].text, kRoles))
        return false;
    if (IsOneOf(before, kDoes))
        return true;

    const auto isVerb = [&](std::size_t i) {
        const bool isAttribute = i + 1 < behind.size() && IsOneOf(behind[i + 1].text, {"的", "者", "使", "性", "型", "式"});  // 导演的作品, 保持者
        const bool endsClause = i + 2 == behind.size() && behind[i + 1].text == "的";                      // 为游戏设计的
        return (behind[i].tag == "v" || IsOneOf(behind[i].text, kDeeds)) && (!isAttribute || endsClause);
    };
    // 为生活所迫, 为病痛所苦, but 为两所学校捐款
    for (std::size_t i = 1; i + 1 < behind.size(); ++i)
        if (behind[i].text == "所" && behind[i - 1].tag != "m" && (isVerb(i + 1) || behind[i + 1].tag == "a"))
            return false;
    // 为台湾制作成本最高的电影, but 为出价最高的人卖命
    const auto most = std::ranges::find_if(behind, [](const SpokenWord& word) { return word.text.starts_with("最"); });
    const std::size_t mostAt = static_cast<std::size_t>(most - behind.begin());
    if (mostAt > 0 && most != behind.end() && behind[mostAt - 1].tag == "n" && std::ranges::none_of(std::views::iota(mostAt, behind.size()), isVerb))
        return false;
    const bool isPerson = IsOneOf(before, {"我", "你", "您", "他", "她", "我们", "你们", "他们", "她们", "自己", "曾", "还", "又"});
    const std::string_view first = behind[0].tag;
    if (!isPerson && (first == "m" || behind[0].text == "一个" || behind[0].text == "和"))
        return std::ranges::any_of(std::views::iota(std::size_t{1}, behind.size()), [&](std::size_t i) { return behind[i - 1].text == "而" && isVerb(i); });
    const bool isAim = before.empty() && (behind[0].text == "纪念" || (first == "a" && behind.size() > 1 && behind[1].tag == "v"));  // 为方便使用，
    // "，为直立植物。" tells what something is, but not "，为提高产量，" or "，为提高产量提供保障。"
    const bool isLastClause = before.empty() && number > 0 && number + 1 + behind.size() == words.size();
    const bool isNoun = behind.size() == 1 && !before.empty() && !isPerson && !IsOneOf(behind[0].text, kDeeds);  // 上卷为理论，下卷为实践
    const bool isKind = behind.size() == 2 && !before.empty() && !isPerson && IsOneOf(behind[1].text, kKinds);  // 两者为合作关系
    const bool isAction = isVerb(0) && !isNoun && !isKind && (!isLastClause || std::ranges::any_of(std::views::iota(std::size_t{1}, behind.size()), isVerb));
    constexpr std::string_view kPointing = "其这该那各全某本此每";  // 为该国的语言
    const bool isSomebody = first == "r" && behind[0].text != "我国" && !IsAmong(CharacterAt(behind[0].text, 0), kPointing);
    if (isAim || isAction || first == "p" || isSomebody)
        return true;
    for (std::size_t i = 1; i < behind.size(); ++i)
    {
        if (behind[i].text == "而" && i + 1 < behind.size())
            return true;  // 为钱而工作
        if (!isVerb(i))
            continue;
        if (!isPerson && i + 2 == behind.size() && IsOneOf(behind[i + 1].text, kKinds))
            return false;
        if (i + 1 == behind.size())
            return isPerson || number == 0 || IsOneOf(behind[i].text, kDeeds) || IsOneOf(behind[0].text, kHelped);
        return !IsOneOf(behind[i].text, {"是", "有", "立"});
    }
    return false;
}

}

void ListenToNeighbours(std::span<const SpokenWord> words)
{
    for (std::size_t i = 0; i < words.size(); ++i)
        if (words[i].sounds && words[i].text == "为")
            SetToneFromEnd(*words[i].sounds, 1, IsDoneFor(words, i) ? '4' : '2');
        else if (words[i].sounds && words[i].text.find("一") != std::string::npos)
            KeepOneInNumbers(words, i);
}

void ListenToNeighbours(frontend::CUtterance& utterance, const frontend::CLanguageData& data)
{
    std::vector<SpokenWord> words;
    for (frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        const char* const tag = data.m_pos_tags.Find(word->m_pos);
        words.push_back({util::SimplifiedText(word->m_text), tag ? tag : "", IsBeforePause(*word), &word->m_pronunciation});
    }
    ListenToNeighbours(words);
}

}
