// What a tile or a row shows of a book: BookFace { id: face; book: model.book }  AppText { text: face.name }
// A new value for `book` counts as a change, also when it is the same book: its fields may have changed.
#pragma once

#include "base/subscription.h"
#include "model/book.h"

#include <qqmlregistration.h>
#include <QColor>
#include <QObject>
#include <QVariant>

namespace reader {

class BookFace : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant book READ book WRITE setBook NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString author READ author NOTIFY changed)
    // Cut to what fits beside the author.
    Q_PROPERTY(QString kind READ kind NOTIFY changed)
    Q_PROPERTY(QString intro READ intro NOTIFY changed)
    // What the kind tells, without dates.
    Q_PROPERTY(QStringList tags READ tags NOTIFY changed)
    Q_PROPERTY(QString wordCount READ wordCount NOTIFY changed)
    Q_PROPERTY(QString latestChapter READ latestChapter NOTIFY changed)
    Q_PROPERTY(QString lastCheck READ lastCheck NOTIFY changed)
    // How many chapters are left to read.
    Q_PROPERTY(QString unread READ unread NOTIFY changed)
    // There is a chapter that the user hasn't seen.
    Q_PROPERTY(bool hasUpdate READ hasUpdate NOTIFY changed)
    Q_PROPERTY(QString origin READ origin NOTIFY changed)
    // The user wants no sources on the shelf.
    Q_PROPERTY(bool hidesOrigin READ hidesOrigin NOTIFY changed)
    Q_PROPERTY(QString sourceStatus READ sourceStatus NOTIFY changed)
    Q_PROPERTY(QColor sourceColor READ sourceColor NOTIFY changed)
    Q_PROPERTY(QString coverUrl READ coverUrl NOTIFY changed)
    Q_PROPERTY(QString customCoverUrl READ customCoverUrl NOTIFY changed)
    Q_PROPERTY(bool coverEmbedded READ coverEmbedded NOTIFY changed)
    // The book stands for something advertised; `kind` and `intro` are that item's then.
    Q_PROPERTY(bool isAdvert READ isAdvert NOTIFY changed)
    // Its table of contents is being loaded.
    Q_PROPERTY(bool loading READ isLoading NOTIFY loadingChanged)

public:
    explicit BookFace(QObject* parent = nullptr);

    QVariant book() const { return QVariant::fromValue(m_book); }
    void setBook(const QVariant& book);

    QString name() const;
    QString author() const;
    QString kind() const;
    QString intro() const;
    QStringList tags() const;
    QString wordCount() const { return m_book->wordCount; }
    QString latestChapter() const;
    QString lastCheck() const;
    QString unread() const;
    bool hasUpdate() const;
    QString origin() const;
    bool hidesOrigin() const;
    QString sourceStatus() const;
    QColor sourceColor() const;
    QString coverUrl() const;
    QString customCoverUrl() const { return m_book->customCoverUrl; }
    bool coverEmbedded() const;
    bool isAdvert() const { return bool(m_book->goods); }
    bool isLoading() const { return m_book->chaptersLoading.value(); }

    Q_INVOKABLE void read() const;
    // Shows what else can be done with the book.
    Q_INVOKABLE void openPanel() const;
    Q_INVOKABLE void openLink() const;
    // The server answered with this status instead of a cover. Only when it says that there is none any more does the book
    // lose it: a look at the shelf without a network changes nothing.
    Q_INVOKABLE void coverFailed(int status) const;

signals:
    void changed();
    void loadingChanged();

private:
    // Never null.
    BookPtr m_book;
    QPropertyNotifier m_loading;
    Subscription m_hidesOrigin;
};

}
