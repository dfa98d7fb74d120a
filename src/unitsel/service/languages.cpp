#include "unitsel/service/languages.h"

#include "config/config.h"
#include "unitsel/service/data_root.h"
#include "unitsel/service/file_mapper.h"
#include "unitsel/service/xml/xstring.h"
#include "util/ascii.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

namespace {

// Puts zeros between codes that are written with blanks.
template<std::size_t N>
constexpr std::array<char, N + 1> Codes(const char (&text)[N])
{
    std::array<char, N + 1> codes{};
    std::ranges::replace_copy(text, codes.begin(), ' ', '\0');
    return codes;
}

constexpr auto kIso639 = Codes(
    "ab aa af ak sq am ar an hy as av ae ay az bm ba ba eu be bn bh bi bs br bg my ca ch ce ny zh cv kw co cr hr cs da dv nl "
    "dz en eo et ee fo fj fi fr ff gl ka de el gn gu ht ha he hz hi ho hu ia id ie ga ig ik io is it iu ja jv kl kn kr ks kk "
    "km ki rw ky kv kg ko ku kj la lb lg li ln lo lt lu lv gv mk mg ms ml mt mi mr mh mn na nv nd ne ng nb nn no ii nr oc oj "
    "cu om or os pa pi fa pl ps pt qu rm rn ro ru sa sc sd se sm sg sr gd sn si sk sl so st es su sw ss sv ta te tg th ti bo "
    "tk tl tn to tr ts tt tw ty ug uk ur uz ve vi vo wa cy wo fy xh yi yo za zu");
constexpr auto kLettersToPhonesCodes = Codes(
    "af am an az bg bn bs ca cs cy da de el en en-gb en-sc en-uk-north en-uk-rp en-uk-wmids en-us en-wi eo es es-la et eu fa "
    "fa-pin fi fr-be fr-fr ga gd grc gu hi hr hu hy hy-west id is it jbo ka kl kn ko ku la lfn lt lv mk ml ms nci ne nl no or "
    "pa pap pl pt-br pt-pt ro ru si sk sl sq sr sv sw ta te tr ur vi vi-hue vi-sgn zh zh-yue");
constexpr auto kEnglishForLatinCodes = Codes("as bn fa gu hi hy ka kn ko ko ku ml ne or pa si sr ta te ur zh");

constexpr auto kAlphabets = std::to_array<const char*>({"x-kyro", "x-kyro-sampa", "x-tessarine-en", "x-sampa", "x-ipa"});

}

const char* const ISO_639_1 = kIso639.data();
const char* const LANGS_G2P = kLettersToPhonesCodes.data();
const char* const LANGS_ENGLISHFORLATIN = kEnglishForLatinCodes.data();

namespace qlv::unitsel {
namespace {

constexpr std::uint8_t kFirstIsoId = 32;

template<std::size_t N, class Function>
void ForEach(const std::array<char, N>& codes, const Function& function)
{
    for (const char* code = codes.data(); *code; code += std::string_view(code).size() + 1)
        function(code);
}

// A code keeps the first id that it is given, and an id its first code.
class language_info
{
public:
    language_info();

    std::uint8_t Find(std::string_view code) const;
    const char* Code(std::uint8_t id) const { return m_codes[id]; }
    std::uint32_t Properties(std::uint8_t id) const { return m_properties[id]; }

private:
    void Add(std::uint8_t id, const char* code);

    std::map<std::string, std::uint8_t> m_ids;
    std::array<const char*, 256> m_codes = {};
    std::array<std::uint32_t, 256> m_properties = {};
};

language_info::language_info()
{
    constexpr auto kNamed = std::to_array<std::pair<std::uint8_t, const char*>>({
        {1, "el"},    {2, "en-old"}, {3, "bg"}, {4, "fr"}, {5, "de"}, {6, "en-uk"}, {6, "en-gb"}, {6, "gb"},
        {7, "en-us"}, {7, "en"},     {7, "us"}, {8, "es"}, {9, "ru"}, {10, "kk"},   {11, "ar"},   {12, "ur"},
    });
    for (const auto& [known, code] : kNamed)
        Add(known, code);
    std::uint8_t id = kFirstIsoId;
    ForEach(kIso639, [this, &id](const char* code) { Add(id++, code); });

    ForEach(kLettersToPhonesCodes, [this](const char* code) { m_properties[Find(code)] |= kLettersToPhones; });
    for (const int known : {4, 5, 12})
        m_properties[known] |= kEnglishForLatin;
    ForEach(kEnglishForLatinCodes, [this](const char* code) {
        if (const std::uint8_t known = Find(code); known > kNoLanguage)
            m_properties[known] |= kEnglishForLatin;
    });

    Add(Find("hi"), "ra");
    Add(Find("en-uk"), "en-au");
}

void language_info::Add(std::uint8_t id, const char* code)
{
    m_ids.try_emplace(code, id);
    if (!m_codes[id])
        m_codes[id] = code;
}

std::uint8_t language_info::Find(std::string_view code) const
{
    const std::string lower = util::WithSmallAscii(code);
    auto found = m_ids.find(lower);
    if (found == m_ids.end() && lower.size() >= 4 && lower[2] == '-')
        found = m_ids.find(lower.substr(0, 2));
    return found == m_ids.end() ? kNoLanguage : found->second;
}

// Made when somebody first asks: most hosts that load the library never do.
const language_info& Languages()
{
    static const language_info languages;
    return languages;
}

std::mutex g_filesLock;
std::map<std::string, std::unique_ptr<const utils::FileMapper>> langs;

}

std::uint8_t languageIDFromString(const char* code)
{
    return code ? Languages().Find(code) : kNoLanguage;
}

const char* languageIDToString(std::uint8_t id)
{
    return Languages().Code(id);
}

std::uint32_t languageProperties(std::uint8_t id)
{
    return Languages().Properties(id);
}

std::uint8_t alphabetIDFromString(const char* name)
{
    const auto found =
        std::ranges::find_if(kAlphabets, [name](const char* known) { return utils::xstring::compareIString(known, name) == 0; });
    return static_cast<std::uint8_t>(found - kAlphabets.begin());
}
static_assert(kAlphabets.size() == kNoAlphabet);

const char* alphabetIDToString(std::uint8_t id)
{
    return id < kAlphabets.size() ? kAlphabets[id] : nullptr;
}

const utils::FileMapper* getLangFileMap(const char* name)
{
    if (!name || !*name || ARBITER_GetModelFiles()->m_by_descriptor)
        return nullptr;
    const std::scoped_lock lock(g_filesLock);
    auto& mapper = langs[name];
    if (!mapper)
        mapper = std::make_unique<utils::FileMapper>((getRootPath() + ("data/langs/" + std::string(name)) + ".lang").c_str());
    return mapper.get();
}

std::uint8_t* getLangFileData(const char* name, std::uint8_t index, unsigned long* size)
{
    struct Entry
    {
        std::uint64_t offset, size;
        std::uint32_t flags, reserved;
    };
    constexpr std::uint32_t kScrambled = 1;

    const utils::FileMapper* const file = getLangFileMap(name);
    if (!file)
        return nullptr;
    const std::span<const std::byte> bytes = file->Bytes();
    util::CByteReader in(bytes);
    std::uint32_t keyLength = 0, reserved = 0;
    std::span<const std::byte> key;
    if (!in.Read(keyLength) || !in.Read(reserved) || !in.Take(keyLength, key))
        return nullptr;

    // The directory has no count: the data of its first entry ends it.
    const std::size_t directory = bytes.size() - in.Remaining();
    std::vector<Entry> entries;
    if (!in.Read(1, entries) || entries[0].offset < directory + (index + 1) * sizeof(Entry) || entries[0].offset > bytes.size())
        return nullptr;
    const auto entry = util::Load<Entry>(bytes.data() + directory + index * sizeof(Entry));
    if (entry.offset > bytes.size() || entry.size > bytes.size() - entry.offset)
        return nullptr;

    auto* const data = new std::uint8_t[entry.size + 1]();
    std::ranges::transform(bytes.subspan(entry.offset, entry.size), data, std::to_integer<std::uint8_t>);
    if ((entry.flags & kScrambled) && keyLength > 0)
        for (std::uint64_t i = 0; i < entry.size; ++i)
            data[i] ^= std::to_integer<std::uint8_t>(key[i % keyLength]);
    if (size)
        *size = entry.size;
    return data;
}

void releaseFileData(std::uint8_t* data)
{
    delete[] data;
}

}
