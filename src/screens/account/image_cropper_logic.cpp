#include "screens/account/image_cropper_logic.h"

#include "base/save_file.h"
#include "base/screen.h"
#include "books/harmless_picture.h"
#include "settings/folder.h"
#include "settings/trans.h"

#include <QBuffer>
#include <QImageReader>

#include <cmath>

namespace reader {

namespace {

constexpr double minSide = 0.05;

// Any number of megapixels may come in: it is read no larger than it has to be.
QImage readPart(const QString& path, const QRectF& part)
{
    constexpr double enough = 1024;
    constexpr double maxPixels = 24 << 20;
    QImageReader reader(path);
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
    if (!isHarmlessPicture(reader))
        return {};
    if (const QSizeF whole = reader.size(); !whole.isEmpty()) {
        const double longer = std::max(whole.width(), whole.height()) * std::min(part.width(), part.height());
        const double scale = std::min(enough / longer, std::sqrt(maxPixels / (whole.width() * whole.height())));
        if (scale < 1)
            reader.setScaledSize((whole * scale).toSize().expandedTo({1, 1}));
    }
    const QImage picture = readPicture(reader);
    const QSizeF size = picture.size();
    const QRectF place(
        part.x() * size.width(), part.y() * size.height(), part.width() * size.width(), part.height() * size.height());
    return picture.copy(place.toRect() & picture.rect());
}

void savePart(const QString& path, const QRectF& part, const QString& target)
{
    QBuffer buffer;
    if (!readPart(path, part).save(&buffer, "PNG"))
        throw Error(Trans::tr("common_imageFailure"));
    saveFile(target, buffer.data());
}

}

void ImageCropperLogic::begin(double width, double height)
{
    const double side = 0.8 * std::min(width, height);
    m_part = QRectF(0, 0, side / width, side / height);
    m_part.moveCenter({0.5, 0.5});
    m_steps = {m_part};
    m_step = 0;
    emit changed();
}

void ImageCropperLogic::press(const QPointF& point, const QSizeF& reach)
{
    m_edges = {};
    m_pressed = point;
    m_isMoving = m_part.contains(point);
    if (!m_part.adjusted(-reach.width(), -reach.height(), reach.width(), reach.height()).contains(point))
        return;
    // Of a narrow part, the nearer edge.
    const double left = std::abs(point.x() - m_part.left()), right = std::abs(point.x() - m_part.right());
    const double top = std::abs(point.y() - m_part.top()), bottom = std::abs(point.y() - m_part.bottom());
    if (std::min(left, right) <= reach.width())
        m_edges |= left < right ? Qt::LeftEdge : Qt::RightEdge;
    if (std::min(top, bottom) <= reach.height())
        m_edges |= top < bottom ? Qt::TopEdge : Qt::BottomEdge;
}

void ImageCropperLogic::drag(const QPointF& point)
{
    const QPointF way = point - m_pressed;
    QRectF part = m_steps.value(m_step, m_part);
    if (m_edges & Qt::LeftEdge)
        part.setLeft(std::clamp(part.left() + way.x(), 0.0, part.right() - minSide));
    if (m_edges & Qt::RightEdge)
        part.setRight(std::clamp(part.right() + way.x(), part.left() + minSide, 1.0));
    if (m_edges & Qt::TopEdge)
        part.setTop(std::clamp(part.top() + way.y(), 0.0, part.bottom() - minSide));
    if (m_edges & Qt::BottomEdge)
        part.setBottom(std::clamp(part.bottom() + way.y(), part.top() + minSide, 1.0));
    if (!m_edges && m_isMoving)
        part.moveTo(
            std::clamp(part.x() + way.x(), 0.0, 1 - part.width()), std::clamp(part.y() + way.y(), 0.0, 1 - part.height()));
    m_part = part;
    emit changed();
}

void ImageCropperLogic::release()
{
    if (m_part == m_steps.value(m_step, m_part))
        return;
    m_steps.resize(m_step + 1);
    m_steps.append(m_part);
    goTo(m_step + 1);
}

void ImageCropperLogic::goTo(qsizetype step)
{
    if (step < 0 || step >= m_steps.size())
        return;
    m_step = step;
    m_part = m_steps.at(step);
    emit changed();
}

void ImageCropperLogic::crop()
{
    if (m_saving.isRunning())
        return;
    m_saving = save();
    start(m_saving, QStringLiteral("cropping a picture"));
}

PageTask<> ImageCropperLogic::save()
{
    const auto busy = Screen::shared().busy();
    const QString target = kAvatarFile();
    try {
        co_await runOnPool([path = file(), part = m_part, target] { savePart(path, part, target); });
        close(target);
    } catch (...) {
        Screen::shared().toast(Screen::shared().reasonOf(std::current_exception()), ToastKind::error);
    }
}

}
