// What a rule's address gets from outside: a keyword, which may be a title from some page, or the words to speak. It stands
// there as a mark while address and options are taken apart, so that none of it counts as syntax; then it is filled in,
// escaped for its place.
#pragma once

#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

namespace reader {

class GivenText {
public:
    // The mark to put in place of the value.
    QString hide(const QString& value);

    QString fill(const QString& text, const std::function<QString(const QString&)>& escape) const;
    // Puts in the values as they are.
    QString plain(const QString& text) const;
    QString inXml(const QString& text) const;
    // Outside quotes a value that isn't JSON itself becomes a literal, in JSON as in a script.
    QString inJson(const QString& text) const;
    QString inScript(const QString& code) const;
    // Puts in only the values outside quotes: afterwards the text can be parsed.
    QString outsideQuotes(const QString& text) const;

private:
    std::optional<QString> valueOf(QChar unit) const;
    QString fillJson(const QString& text, bool inQuotesToo) const;

    QStringList m_values;
};

}
