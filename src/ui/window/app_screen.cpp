#include "ui/window/app_screen.h"

#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "ui/dialogs/busy_overlay.h"
#include "ui/dialogs/toast.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/text/failure.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QGuiApplication>
#include <QLibraryInfo>
#include <QStandardPaths>
#include <QTranslator>
#include <QWindow>

namespace reader {

namespace {

// Also in the midst of something that covers the window, or that has a time limit.
Task<QVariant> showDialog(QString view, QVariantMap properties)
{
    const BusyPause pause;
    const ThinkingTime time;
    co_return co_await Navigator::shared().show(Route::Dialog, {view, properties});
}

QString nameFilter(const QStringList& extensions)
{
    QStringList shown, patterns;
    for (const QString& extension : extensions) {
        shown += '*' + extension;
        // Some platforms' dialogs take the case seriously.
        patterns += {'*' + extension, '*' + extension.toUpper()};
    }
    shown.removeDuplicates();
    patterns.removeDuplicates();
    return patterns.isEmpty() ? QString() : shown.join(' ') + u" ("_qs + patterns.join(' ') + ')';
}

// The toolkit's own dialog speaks the language of the program too.
void translateDialogs()
{
    static QTranslator texts;
    const Locale locale = PrefsSystem::locale();
    const QString country = locale.language != u"zh" ? QString() : locale.country == u"CN" ? u"_CN"_qs : u"_TW"_qs;
    if (texts.load(u"qtbase_"_qs + locale.language + country, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&texts);
    else
        QCoreApplication::removeTranslator(&texts);
}

// Where the user last chose a file; at first where browsers put them.
QString& lastFolder()
{
    static QString folder = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    if (!QFileInfo(folder).isDir())
        folder = QDir::homePath();
    return folder;
}

// The platform's own dialog where there is one.
Task<QStringList> pick(std::shared_ptr<QFileDialog> dialog)
{
    const ThinkingTime time;
    const Deferred<QStringList> chosen;
    QObject::connect(dialog.get(), &QFileDialog::finished, dialog.get(), [chosen, picker = dialog.get()](int result) {
        chosen.resolve(result == QDialog::Accepted ? picker->selectedFiles() : QStringList());
    });
    // It stays above the window, which waits for it.
    dialog->winId();
    dialog->windowHandle()->setTransientParent(QGuiApplication::focusWindow());
    dialog->open();
    QStringList files = co_await chosen;
    if (!files.isEmpty())
        lastFolder() = QFileInfo(files.first()).path();
    co_return files;
}

// Whoever types a name of his own leaves the extension out, and the file couldn't be opened again. The dialog adds it, but takes
// the end of "Novel v1.2" for one. A file that has the whole name stays: the dialog hasn't asked about it.
QString withExtension(const QString& path, const QString& extension)
{
    const QString ending = '.' + extension;
    if (extension.isEmpty() || path.endsWith(ending, Qt::CaseInsensitive))
        return path;
    QString whole = path + ending;
    for (int i = 1; QFileInfo::exists(whole); ++i)
        whole = path + u"(%1)"_qs.arg(i) + ending;
    return whole;
}

}

void AppScreen::toast(const QString& message, ToastKind kind, std::chrono::milliseconds time)
{
    Toast::show(message, int(kind), int(time.count()));
}

void AppScreen::tellFailure(const QString& action, const std::exception_ptr& error)
{
    const QString what = Trans::joined({Trans::tr(action), Trans::tr("common_failure")});
    // Often said only once: the usual time is too short for two lines that nobody waits for.
    toast(what + u'\n' + reasonOf(error), ToastKind::error, std::chrono::seconds(5));
}

QString AppScreen::reasonOf(const std::exception_ptr& error) const { return reader::reasonOf(error); }

std::shared_ptr<void> AppScreen::busy(const QString& message, std::optional<CancelToken> cancel)
{
    return std::make_shared<Busy>(message, std::move(cancel));
}

void AppScreen::showProgress(const QString& message, double progress) { BusyOverlay::shared().setProgress(progress, message); }

Task<bool> AppScreen::confirm(QString title, QString text)
{
    const QVariant answer = co_await showDialog(QStringLiteral("Ui/ConfirmDialog.qml"), {{"title", title}, {"message", text}});
    co_return answer.toBool();
}

Task<std::optional<int>> AppScreen::ask(Question question)
{
    QVariantList answers;
    for (const Question::Answer& answer : question.answers)
        answers.append(QVariantMap {{"label", answer.label}, {"tone", int(answer.tone)}});
    const QVariant chosen = co_await showDialog(QStringLiteral("Ui/QuestionDialog.qml"),
        {{"title", question.title}, {"message", question.text}, {"answers", answers}, {"warning", question.warning},
            {"dismissible", question.dismissible}, {"large", question.large}});
    co_return chosen.isValid() ? std::optional(chosen.toInt()) : std::nullopt;
}

Task<std::optional<QString>> AppScreen::edit(QString title, QString text)
{
    const QVariant edited = co_await showDialog(QStringLiteral("Ui/EditDialog.qml"), {{"title", title}, {"text", text}});
    co_return edited.isValid() ? std::optional(edited.toString()) : std::nullopt;
}

Task<QStringList> AppScreen::pickFiles(QStringList extensions, QString title)
{
    translateDialogs();
    const auto dialog = std::make_shared<QFileDialog>(
        nullptr, title.isEmpty() ? Trans::tr("common_importFile") : title, lastFolder(), nameFilter(extensions));
    dialog->setFileMode(QFileDialog::ExistingFiles);
    dialog->setOption(QFileDialog::HideNameFilterDetails);
    return pick(dialog);
}

Task<QStringList> AppScreen::pickImages() { return pickFiles({".png", ".jpg", ".jpeg", ".gif", ".bmp", ".wbmp", ".webp"}); }

Task<QString> AppScreen::pickTarget(QString title, QString fileName)
{
    translateDialogs();
    const auto dialog = std::make_shared<QFileDialog>(nullptr, title, lastFolder());
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    const QString extension = QFileInfo(fileName).suffix();
    dialog->setDefaultSuffix(extension);
    dialog->selectFile(fileName);
    const QStringList chosen = co_await pick(dialog);
    co_return chosen.isEmpty() ? QString() : withExtension(chosen.first(), extension);
}

Task<QVariant> AppScreen::open(QString route, QVariant argument, QList<std::pair<QString, QString>> parameters)
{
    co_return co_await Navigator::shared().open(route, argument, parameters);
}

Task<> AppScreen::gotoRead(QVariant book) { return GetNavigationExt::gotoRead(book.value<BookPtr>()); }

QString AppScreen::route() const { return Navigator::shared().current().section(u'?', 0, 0); }

}
