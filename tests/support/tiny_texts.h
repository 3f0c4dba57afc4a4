// The texts of a view in letters that are too small to read. Symbols are letters, too.
#pragma once

#include <QFont>
#include <QQuickItem>

namespace reader {

inline QStringList tinyTexts(const QQuickItem& item)
{
    QStringList texts;
    if (!item.isVisible())
        return texts;
    const auto font = item.property("font").value<QFont>();
    const QString text = item.property("text").toString();
    if (item.inherits("QQuickText") && !text.isEmpty() && font.pixelSize() < 11 && !font.family().startsWith("Reader Symbols"))
        texts.append(QStringLiteral("%1 (%2 pixels)").arg(text).arg(font.pixelSize()));
    for (const QQuickItem* child : item.childItems())
        texts += tinyTexts(*child);
    return texts;
}

}
