// One of OpenCC's configurations: Chinese in one script to another, word by word.
#pragma once

#include <QString>

#include <memory>
#include <vector>

namespace opencc {
class Dict;
class Segmentation;
}

namespace reader {

class WordConversion {
public:
    // Loaded at the first call, which takes up to 60 ms, and kept. None when the system lacks it. Any thread.
    static const WordConversion* named(const QString& mode);
    // "tw2sp" for "s2twp", and nothing for what is no mode.
    static QString reverseOf(const QString& mode);

    // A word that would change the text's length is converted character by character.
    QString convert(const QString& text) const;

private:
    std::shared_ptr<opencc::Segmentation> m_segmentation;
    // One after another, each on what the one before it made.
    std::vector<std::shared_ptr<opencc::Dict>> m_steps;
};

}
