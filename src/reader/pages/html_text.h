// A chapter that is a web page, as its view shows it: in the theme's text style, with what is marked in it, and with links
// in place of what can be played.
#pragma once

#include "reader/reader3rd_logic.h"

#include <QColor>
#include <QPointer>
#include <QSet>

namespace reader {

class HtmlText : public QObject {
    Q_OBJECT
    Q_PROPERTY(reader::Reader3rdLogic* logic READ logic WRITE setLogic NOTIFY logicChanged REQUIRED)
    Q_PROPERTY(reader::ReaderPageData page READ page WRITE setPage NOTIFY pageChanged REQUIRED)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QColor color READ color NOTIFY changed)

public:
    using QObject::QObject;

    Reader3rdLogic* logic() const { return m_logic; }
    void setLogic(Reader3rdLogic* logic);
    const ReaderPageData& page() const { return m_page; }
    void setPage(const ReaderPageData& page);
    const QString& text() const { return m_text; }
    const QColor& color() const { return m_color; }
    // As a web page with the link's text as its title; what can be played, with the desktop's own player.
    Q_INVOKABLE void openLink(const QString& link) const;

    // Marks each occurrence of the keyword outside tags, and the text between two tags that holds the place.
    static QString markup(const QString& html, const QString& keyword, std::optional<qint64> highlight);

signals:
    void logicChanged();
    void pageChanged();
    void changed();

private:
    void update();
    QString withPlayLinks(const QString& html);

    QPointer<Reader3rdLogic> m_logic;
    ReaderPageData m_page;
    QString m_text;
    QColor m_color;
    QSet<QString> m_playable;
};

}
