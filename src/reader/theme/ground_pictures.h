// The pictures behind the pages, decoded and stretched once for all pages of a size.
#pragma once

#include "base/task.h"

#include <QDateTime>
#include <QImage>
#include <QObject>
#include <QSize>

namespace reader {

class GroundPictures : public QObject {
    Q_OBJECT

public:
    static GroundPictures& shared();

    // The picture in device pixels. Null until it is there: `loaded` tells. A file that is no picture stays null.
    QImage picture(const QString& file, const QSize& size);

signals:
    void loaded();

private:
    struct Picture {
        QString file;
        QSize size;
        // When the file was written: another picture may come in under the same name.
        QDateTime time;
        QImage image;

        bool isLike(const Picture& other) const { return file == other.file && size == other.size && time == other.time; }
    };
    static Task<> load(GroundPictures* self, Picture picture);

    // A chapter's first page may have one of its own, and light and dark differ.
    QList<Picture> m_pictures;
};

}
