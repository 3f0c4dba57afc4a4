/*
 * Converts text with OpenCC's dictionaries while keeping its length in UTF-16 units, so that
 * positions in the text still hold afterwards. A mode is first checked against a fixed table, then
 * its segmentation and dictionaries are loaded once and shared through a locked cache. Converting
 * cuts the text into segments and passes each through the dictionaries in turn.
 */
#include "books/word_conversion.h"

#include <QDebug>
#include <QHash>
#include <QMutex>

#include <opencc/Config.hpp>
#include <opencc/ConversionChain.hpp>
#include <opencc/Converter.hpp>
#include <opencc/Dict.hpp>

#include <algorithm>

namespace reader {

namespace {

// Each mode with the one that leads back.
constexpr std::pair<const char16_t*, const char16_t*> kModes[] = {{u"s2t", u"t2s"}, {u"s2tw", u"tw2s"}, {u"s2hk", u"hk2s"},
    {u"s2twp", u"tw2sp"}, {u"t2tw", u"tw2t"}, {u"t2hk", u"hk2t"}, {u"t2jp", u"jp2t"}};

// In UTF-16, as texts are measured here.
std::size_t lengthOf(std::string_view utf8)
{
    std::size_t length = 0;
    // Continuation bytes add nothing, and a lead byte from 0xF0 on stands for a surrogate pair:
    // one Chinese character of three bytes counts 1, one of four bytes counts 2.
    for (const char byte : utf8)
        length += (uchar(byte) & 0xC0) == 0x80 ? 0 : uchar(byte) >= 0xF0 ? 2 : 1;
    return length;
}

void convertWords(const opencc::Dict& words, std::string_view text, std::string& result)
{
    while (!text.empty()) {
        const std::size_t character = opencc::UTF8Util::NextCharLength(text.data());
        const auto word = words.MatchPrefix(text.data(), text.size());
        const std::string_view found = text.substr(0, word.IsNull() ? character : word.Get()->KeyLength());
        const std::string converted = word.IsNull() ? std::string(found) : word.Get()->GetDefault();
        // Compared in UTF-16 units, not bytes: a character of three bytes may become one of two,
        // but not one of four.
        if (lengthOf(converted) == lengthOf(found)) {
            result += converted;
        } else if (found.size() == character) {
            // A single character can't be divided further, so it stays unconverted.
            result += found;
        } else {
            // Each call sees one character only, so no longer word can match again and the
            // recursion ends there.
            for (std::string_view rest = found; !rest.empty();) {
                const std::size_t next = opencc::UTF8Util::NextCharLength(rest.data());
                convertWords(words, rest.substr(0, next), result);
                rest.remove_prefix(next);
            }
        }
        text.remove_prefix(found.size());
    }
}

}

QString WordConversion::reverseOf(const QString& mode)
{
    for (const auto& [there, back] : kModes) {
        if (mode == there || mode == back)
            return QString::fromUtf16(mode == there ? back : there);
    }
    return {};
}

const WordConversion* WordConversion::named(const QString& mode)
{
    // Other modes may name any file.
    if (reverseOf(mode).isEmpty())
        return nullptr;
    static QMutex mutex;
    static QHash<QString, std::shared_ptr<const WordConversion>> loaded;
    // Held while loading too, so that threads asking for the same mode at once don't load it
    // twice.
    const QMutexLocker lock(&mutex);
    if (const auto known = loaded.constFind(mode); known != loaded.cend())
        return known->get();
    auto conversion = std::make_shared<WordConversion>();
    try {
        const opencc::ConverterPtr converter = opencc::Config().NewFromFile((mode + QStringLiteral(".json")).toStdString());
        conversion->m_segmentation = converter->GetSegmentation();
        for (const opencc::ConversionPtr& step : converter->GetConversionChain()->GetConversions())
            conversion->m_steps.push_back(step->GetDict());
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> Chinese is converted without words:" << error.what();
        // The null is kept as well: a mode that failed is not tried again.
        conversion.reset();
    }
    return loaded.insert(mode, conversion)->get();
}

QString WordConversion::convert(const QString& text) const
{
    const opencc::SegmentsPtr segments = m_segmentation->Segment(text.toStdString());
    std::string result;
    for (const char* const segment : *segments) {
        std::string converted = segment;
        for (const auto& words : m_steps) {
            std::string next;
            convertWords(*words, converted, next);
            converted = std::move(next);
        }
        result += converted;
    }
    return QString::fromStdString(result);
}

}
