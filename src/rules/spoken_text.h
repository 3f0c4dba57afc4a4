// What a voice's rule makes of the words to speak. It stands in the rule as a mark while address and options are taken
// apart, so that no word of a book counts as syntax; then it is filled in, escaped for its place.
#pragma once

#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

namespace reader {

class SpokenText {
public:
    // The mark to put in place of the value.
    QString hide(const QString& value);

    // As the words are.
    QString plain(const QString& text) const;
    // A value with a "%" was encoded by its script, since the words have none.
    QString inAddress(const QString& text, const std::function<QString(const QString&)>& encode) const;
    QString inXml(const QString& text) const;
    // In JSON and scripts: outside quotes a value that isn't JSON itself becomes a literal.
    QString inCode(const QString& text) const;
    // Only those outside quotes: afterwards the text can be parsed.
    QString outsideQuotes(const QString& text) const;

private:
    std::optional<QString> valueOf(QChar unit) const;
    QString fill(const QString& text, const std::function<QString(const QString&)>& escape) const;
    QString fillCode(const QString& text, bool inQuotesToo) const;

    QStringList m_values;
};

}
