// List rules that are regular expressions: each narrows the text for the next, and the last one cuts it into items.
#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

namespace reader::AnalyzeByRegex {

// Each item is one match: the whole text, then its groups.
QList<QStringList> getElements(const QString& text, const QStringList& expressions, qsizetype index = 0);
// The first item, or none.
std::optional<QStringList> getElement(const QString& text, const QStringList& expressions, qsizetype index = 0);

}
