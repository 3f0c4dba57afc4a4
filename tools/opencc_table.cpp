// Prints the pairs of simplified and traditional characters that ICU knows, for the program's conversion table.
// Built and run with the program: opencc_table FILE
#include <unicode/translit.h>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>

#include <fstream>
#include <iostream>
#include <set>

namespace {

// Simplified characters that everyday traditional texts use too, but for which another one is nearly always meant.
constexpr std::u16string_view kMeantOtherwise = u"并杰佣仆儿划采坏尸几后挂扑于晒杠朴涌准范筑帘听荐虫里夸丰丑斗云愿余松郁咸么占游";

// Pairs that ICU lacks or has otherwise, the simplified character first: it makes 其馀 of 其餘.
constexpr std::u16string_view kCorrections = u"余餘托託钟鍾钟鐘俱俱跤跤咨諮";

// Big5 keeps them in its first level.
bool isEverydayTraditional(UChar unit)
{
    UErrorCode error = U_ZERO_ERROR;
    static UConverter* const big5 = ucnv_open("Big5", &error);
    char bytes[8];
    error = U_ZERO_ERROR;
    const int length = ucnv_fromUChars(big5, bytes, sizeof bytes, &unit, 1, &error);
    const int code = length == 2 ? uint8_t(bytes[0]) << 8 | uint8_t(bytes[1]) : 0;
    return U_SUCCESS(error) && code >= 0xA440 && code <= 0xC67E;
}

class Table {
public:
    explicit Table(const char* path) : m_file(path) { m_file << "# Simplified, traditional. Later lines win.\n"; }

    // Of the characters that have one character as their form in the other script.
    void addPairs(const char* id, bool simplifiedFirst)
    {
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<icu::Transliterator> convert(icu::Transliterator::createInstance(id, UTRANS_FORWARD, error));
        if (U_FAILURE(error))
            throw std::runtime_error(u_errorName(error));
        for (int unit = 0x2E80; unit <= 0xFFFF; ++unit) {
            // ICU exchanges quotation marks too, in English texts as well.
            if (!u_hasBinaryProperty(unit, UCHAR_IDEOGRAPHIC))
                continue;
            const icu::UnicodeString from {UChar(unit)};
            icu::UnicodeString to = from;
            convert->transliterate(to);
            if (to != from && to.length() == 1)
                add(simplifiedFirst ? from : to, simplifiedFirst ? to : from);
        }
    }

    void correct()
    {
        for (size_t i = 0; i < kCorrections.size(); i += 2)
            add(icu::UnicodeString(kCorrections[i]), icu::UnicodeString(kCorrections[i + 1]));
    }

    // ICU makes 瞭 of each 了 and 齣 of each 出: they stay as they are.
    void keepEverydayOnes()
    {
        for (const UChar unit : std::set<UChar>(m_simplified)) {
            if (isEverydayTraditional(unit) && kMeantOtherwise.find(unit) == kMeantOtherwise.npos)
                add(icu::UnicodeString(unit), icu::UnicodeString(unit));
        }
    }

    bool isWritten() { return !m_file.flush().fail(); }

private:
    void add(const icu::UnicodeString& simplified, const icu::UnicodeString& traditional)
    {
        m_simplified.insert(simplified[0]);
        std::string line;
        (simplified + traditional).toUTF8String(line);
        m_file << line << '\n';
    }

    std::ofstream m_file;
    std::set<UChar> m_simplified;
};

}

int main(int, char** arguments)
{
    try {
        Table table(arguments[1]);
        table.addPairs("Traditional-Simplified", false);
        table.addPairs("Simplified-Traditional", true);
        table.correct();
        table.keepEverydayOnes();
        return table.isWritten() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
