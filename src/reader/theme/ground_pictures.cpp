/*
 * Hands out page pictures from a small list: the first question for a file and size returns null
 * and has it decoded on a pool, then `loaded` tells the pages to ask again.
 */
#include "reader/theme/ground_pictures.h"

#include "books/harmless_picture.h"

#include <QImageReader>

namespace reader {

namespace {

constexpr qsizetype kKept = 3;

QImage decode(const QString& file, const QSize& size)
{
    QImageReader reader(file);
    reader.setDecideFormatFromContent(true);
    if (!isHarmlessPicture(reader))
        return {};
    reader.setScaledSize(size);
    return readPicture(reader).convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

}

GroundPictures& GroundPictures::shared()
{
    static GroundPictures pictures;
    return pictures;
}

QImage GroundPictures::picture(const QString& file, const QSize& size)
{
    const Picture wanted {file, size, QFileInfo(file).lastModified(), {}};
    const auto known = std::ranges::find_if(m_pictures, [&](const Picture& each) { return each.isLike(wanted); });
    if (known != m_pictures.end())
        return known->image;
    // Listed before its image is there, so asking again starts no second decoding. Finding an
    // entry doesn't move it: the one added first drops out.
    m_pictures.prepend(wanted);
    if (m_pictures.size() > kKept)
        m_pictures.removeLast();
    start(load(this, wanted), QStringLiteral("loading a page's picture"));
    return {};
}

Task<> GroundPictures::load(GroundPictures* self, Picture picture)
{
    const QImage image = co_await runOnPool([=] { return decode(picture.file, picture.size); });
    // Looked up anew, as the entry may have dropped out during the wait.
    for (Picture& each : self->m_pictures) {
        if (each.isLike(picture))
            each.image = image;
    }
    emit self->loaded();
}

}
