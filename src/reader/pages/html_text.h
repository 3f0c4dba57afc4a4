// A chapter that is a web page, as its view shows it: in the theme's text style, with what is marked in it.
#pragma once

#include "reader/reader3rd_logic.h"

#include <qqmlregistration.h>
#include <QColor>
#include <QHash>
#include <QPointer>
#include <QTimer>

namespace reader {

class HtmlText : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reader3rdLogic* logic READ logic WRITE setLogic NOTIFY logicChanged REQUIRED)
    Q_PROPERTY(reader::ReaderPageData page READ page WRITE setPage NOTIFY pageChanged REQUIRED)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QColor color READ color NOTIFY changed)
    // A text shows only pictures that are there when it is set: the view loads these first.
    Q_PROPERTY(QStringList pictures READ pictures NOTIFY pageChanged)

public:
    explicit HtmlText(QObject* parent = nullptr);

    Reader3rdLogic* logic() const { return m_logic; }
    void setLogic(Reader3rdLogic* logic);
    const ReaderPageData& page() const { return m_page; }
    void setPage(const ReaderPageData& page);
    const QString& text() const { return m_text; }
    const QColor& color() const { return m_color; }
    QStringList pictures() const;
    Q_INVOKABLE void addPicture(const QString& source, double width);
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
    // The voice moves several times a second, but seldom to another piece of text.
    void remark();
    std::optional<qint64> spokenPiece() const;

    QPointer<Reader3rdLogic> m_logic;
    ReaderPageData m_page;
    QString m_text;
    QColor m_color;
    QString m_keyword;
    std::optional<qint64> m_spoken;
    QHash<QString, int> m_widths; // of the pictures that are there
    // Each new text is laid out anew: those that come together are added together.
    QTimer m_adding;
};

}
