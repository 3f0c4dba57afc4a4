#include "screens/account/avatar_logic.h"

#include "base/events.h"
#include "base/screen.h"
#include "books/compress_image.h"
#include "net/account/casdoor_service.h"
#include "settings/trans.h"
#include "ui/actions/action.h"
#include "ui/pictures/picture_cache.h"

#include <QFile>

namespace reader {

namespace {

QByteArray readSmall(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(path + ": " + file.errorString());
    return compressImage(file.readAll());
}

}

QString AvatarLogic::avatar() { return CasdoorService::user().value_or(User()).avatar.value_or(QString()); }

void AvatarLogic::onReady()
{
    keep(CasdoorService::onChange([this] { emit changed(); }));
}

void AvatarLogic::showActions()
{
    ActionPanel::open({{"mine_member_pickByGallery", "photo_library",
                           [self = QPointer(this)] {
                               if (self)
                                   self->pickImage();
                           }},
        {"common_cancel", "close", [] {}}});
}

void AvatarLogic::pickImage()
{
    if (m_change.isRunning())
        return;
    m_change = change();
    start(m_change, QStringLiteral("changing the avatar"));
}

PageTask<> AvatarLogic::change()
{
    const QStringList pictures = co_await Screen::shared().pickImages();
    if (pictures.isEmpty())
        co_return;
    const QVariant cropped = co_await Screen::shared().open("/mine/imageCropper", pictures.first());
    if (!cropped.toString().isEmpty())
        co_await uploadAvatar(cropped.toString());
}

Task<> AvatarLogic::uploadAvatar(QString path)
{
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    QString url;
    try {
        const QByteArray picture = co_await runOnPool([path] { return readSmall(path); });
        url = co_await CasdoorService::instance().updateAvatar(picture);
        if (!url.isEmpty()) {
            // The address may be the old one.
            co_await runOnPool([url, picture] { PictureCache::put(url, picture); });
            Event::bus().fire(FileEvent {path, ImportType::image});
        }
    } catch (...) {
        qWarning().noquote() << "upload avatar failed:" << currentErrorText();
    }
    if (url.isEmpty())
        Screen::shared().toast(Trans::tr("common_uploadFailure"), ToastKind::error);
    else
        Screen::shared().toast(Trans::tr("common_uploadSuccess"), ToastKind::success);
}

}
