// The pictures behind the pages, decoded and stretched once for all pages of a size.
#pragma once

#include <QImage>
#include <QObject>
#include <QSize>

namespace reader {

class GroundPictures : public QObject {
    Q_OBJECT

public:
    static GroundPictures& shared();

    // In device pixels. Null until it is there: `loaded` tells. A file that is no picture stays null.
    QImage picture(const QString& file, const QSize& size);

signals:
    void loaded();

private:
    struct Picture {
        QString file;
        QSize size;
        QImage image;
    };
    void load(const QString& file, const QSize& size);

    // A chapter's first page may have one of its own, and light and dark differ.
    QList<Picture> m_pictures;
};

}
