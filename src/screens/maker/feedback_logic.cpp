/*
 * Fills the list of ways to reach the maker and acts on the one that the user picks. use() decides
 * by the channel's click value: it copies the link, offers the picture in a dialog, or hands the
 * link to another program. A picture that is wanted goes from the picture cache to a copy in the
 * temporary folder, which is then shared.
 */
#include "screens/maker/feedback_logic.h"

#include "base/user_action.h"
#include "books/file_care.h"
#include "books/file_copy.h"
#include "screens/maker/maker_list.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"
#include "ui/pictures/picture_cache.h"
#include "ui/web/open_link.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QImageReader>
#include <QUrl>

namespace reader {

namespace {

// Compared with FeedbackChannel::click as numbers: join is 0, copy 1 and picture 2, so the order
// must stay.
enum Click { join, copy, picture };

QString subtitleOf(const FeedbackChannel& channel)
{
    // Comes first: without a link there is nothing to join or copy, whatever the click value says.
    if (channel.link.isEmpty())
        return channel.desc;
    if (channel.click == join)
        return Trans::tr("mine_clickToJoin") + ": " + channel.link;
    return channel.click == copy ? Trans::tr("common_clickToCopy") + ": " + channel.link : channel.link;
}

// The kept picture stays where it is; its own name may be anything.
Task<> savePicture(QString url)
{
    const QString kept = co_await PictureCache::fetch(url, {}, {});
    // The copy is made on the pool, so that a large file does not hold up the window. Its ending
    // comes from the content, not from the name: a PNG becomes "picture.png".
    const QString path = co_await runOnPool([kept, folder = Folder::temp()] {
        const QString path = folder.filePath(u"picture."_qs + QString::fromLatin1(QImageReader::imageFormat(kept)));
        copyFile(kept, path);
        return path;
    });
    const bool isSaved = co_await shareFile(path);
    Screen::shared().toast(
        Trans::tr(isSaved ? "common_saveSuccess" : "common_saveFailure"), isSaved ? ToastKind::success : ToastKind::error);
}

// Mail, a messenger, a page: what no program here knows is at least shown.
Task<> openChannel(QString link)
{
    if (!co_await openWithProgram(QUrl(link.trimmed())))
        Screen::shared().toast(Trans::tr("common_couldNotLaunch") + u": "_qs + link, ToastKind::error);
}

Task<> offerPicture(QString url)
{
    // show() returns before the user has answered; the answer comes with the wait below. A dialog
    // closed without a value gives an invalid QVariant, which counts as no.
    const Deferred<QVariant> closed
        = Navigator::shared().show(Route::Dialog, {QStringLiteral("Screens/SavePictureDialog.qml"), {{"url", url}}});
    const QVariant wanted = co_await closed;
    if (wanted.toBool())
        co_await savePicture(url);
}

}

FeedbackLogic::FeedbackLogic()
    : m_channels {{"name", &FeedbackChannel::name}, {"picture", &FeedbackChannel::icon}, {"detail", subtitleOf}}
{
}

PageTask<> FeedbackLogic::load() { m_channels.setRecords(co_await loadMakerList<FeedbackChannel>(NetLink::feedback)); }

void FeedbackLogic::use(int index) const
{
    // Only valid until the records are replaced. The tasks below take their strings by value, as a
    // reload may do that while they wait.
    const FeedbackChannel& channel = m_channels.records().at(index);
    if (channel.click == copy) {
        QGuiApplication::clipboard()->setText(channel.link);
        Screen::shared().toast(Trans::tr("common_copyLinkSuccess"), ToastKind::success);
    } else if (channel.click == picture) {
        startForUser(offerPicture(channel.image), QStringLiteral("common_saveImage"));
    } else {
        // Takes join and any value that is neither copy nor picture.
        start(openChannel(channel.link), QStringLiteral("opening a feedback channel"));
    }
}

}
