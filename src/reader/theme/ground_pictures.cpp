#include "reader/theme/ground_pictures.h"

#include "base/task.h"

#include <QImageReader>

namespace reader {

namespace {

constexpr qsizetype kKept = 3;

QImage decode(const QString& file, const QSize& size)
{
    QImageReader reader(file);
    reader.setDecideFormatFromContent(true);
    reader.setScaledSize(size);
    return reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

}

GroundPictures& GroundPictures::shared()
{
    static GroundPictures pictures;
    return pictures;
}

QImage GroundPictures::picture(const QString& file, const QSize& size)
{
    const auto known
        = std::ranges::find_if(m_pictures, [&](const Picture& each) { return each.file == file && each.size == size; });
    if (known != m_pictures.end())
        return known->image;
    m_pictures.prepend({file, size, {}});
    if (m_pictures.size() > kKept)
        m_pictures.removeLast();
    load(file, size);
    return {};
}

void GroundPictures::load(const QString& file, const QSize& size)
{
    const auto task = [](GroundPictures* self, QString file, QSize size) -> Task<> {
        const QImage image = co_await runOnPool([=] { return decode(file, size); });
        for (Picture& each : self->m_pictures) {
            if (each.file == file && each.size == size)
                each.image = image;
        }
        emit self->loaded();
    };
    start(task(this, file, size), QStringLiteral("loading a page's picture"));
}

}
