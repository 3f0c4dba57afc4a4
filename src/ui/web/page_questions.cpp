/*
 * Puts what a web page asks into the program's dialogs and file picker, and hands the result back
 * to the page's script. A question first needs a token from `begin`: with it the dialog opens,
 * without it the result is resolved empty at once. Both ways end in `wait`, which holds the token
 * until there is a result and then calls `answer`. `clicked` sets the count back and so allows new
 * questions.
 */
#include "ui/web/page_questions.h"

#include "base/screen.h"
#include "net/hosts.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"

#include <QJSEngine>
#include <QMimeDatabase>

namespace reader {

namespace {

// Limits messages and the text of a prompt alike, which a page may make as long as it likes.
constexpr qsizetype kLongestMessage = 1000;

// The types are like ".epub", "image/png" or "image/*". Empty when a page takes any file, or names what nobody knows.
QStringList extensionsOf(const QStringList& types)
{
    QStringList extensions;
    for (const QString& type : types) {
        if (type.startsWith(u'.')) {
            extensions.append(type);
            continue;
        }
        const qsizetype before = extensions.size();
        const QMimeDatabase database;
        const auto add = [&](const QMimeType& mime) {
            for (const QString& suffix : mime.suffixes())
                extensions.append(u'.' + suffix);
        };
        if (type.endsWith(QLatin1String("/*"))) {
            for (const QMimeType& mime : database.allMimeTypes()) {
                if (mime.name().startsWith(QStringView(type).chopped(1)))
                    add(mime);
            }
        } else {
            add(database.mimeTypeForName(type));
        }
        // One type without extensions drops the whole filter: with ".epub" and an unknown type, a
        // filter for ".epub" alone would hide files that the page takes.
        if (extensions.size() == before)
            return {};
    }
    extensions.removeDuplicates();
    return extensions;
}

QString nameOf(const QUrl& site) { return hosts::shownHost(site.host()); }

Task<> pick(QUrl site, QStringList types, bool canBeMany, Deferred<QVariant> chosen)
{
    const QStringList files
        = co_await Screen::shared().pickFiles(extensionsOf(types), Trans::tr("web_pickFiles", {{"site", nameOf(site)}}));
    // `first(1)` needs a file, so an empty choice asks for `first(0)` and stays an empty list.
    chosen.resolve(canBeMany ? files : files.first(std::min<qsizetype>(files.size(), 1)));
}

}

std::shared_ptr<void> PageQuestions::begin()
{
    constexpr int kMostWithoutClick = 3;
    if (!m_inSight || !m_open.expired() || m_count >= kMostWithoutClick)
        return nullptr;
    // With no click between them the count goes 1, 2, 3, and the fourth question gets null. A
    // refused one isn't counted.
    ++m_count;
    // Only its lifetime matters: `m_open` expires with the last copy, and the next question may
    // begin.
    const auto question = std::make_shared<char>();
    m_open = question;
    return question;
}

void PageQuestions::clicked()
{
    m_count = 0;
    m_hasClick = true;
}

void PageQuestions::alert(const QUrl& site, const QString& message, const QJSValue& answer)
{
    const QVariantList answers {QVariantMap {{"label", Trans::tr("common_iSee")}}};
    show(QStringLiteral("Ui/QuestionDialog.qml"),
        {{"title", nameOf(site)}, {"message", message.left(kLongestMessage)}, {"answers", answers}}, answer);
}

void PageQuestions::confirm(const QUrl& site, const QString& message, const QJSValue& answer)
{
    show(QStringLiteral("Ui/ConfirmDialog.qml"), {{"title", nameOf(site)}, {"message", message.left(kLongestMessage)}}, answer);
}

void PageQuestions::prompt(const QUrl& site, const QString& message, const QString& text, const QJSValue& answer)
{
    show(QStringLiteral("Ui/InputDialog.qml"),
        {{"title", nameOf(site)}, {"message", message.left(kLongestMessage)}, {"text", text.left(kLongestMessage)}}, answer);
}

void PageQuestions::signIn(const QUrl& site, const QJSValue& answer)
{
    show(QStringLiteral("Ui/SignInDialog.qml"), {{"title", nameOf(site)}}, answer);
}

void PageQuestions::pickColor(const QColor& color, const QJSValue& answer)
{
    show(QStringLiteral("Ui/AppColorDialog.qml"), {{"color", color}}, answer);
}

void PageQuestions::pickFiles(const QUrl& site, const QStringList& types, bool canBeMany, const QJSValue& answer)
{
    const auto question = begin();
    const Deferred<QVariant> chosen;
    if (question)
        reader::start(pick(site, types, canBeMany, chosen), QStringLiteral("picking files for a web page"));
    else
        chosen.resolve();
    reader::start(wait(chosen, question, answer), QStringLiteral("answering a web page"));
}

void PageQuestions::show(const QString& view, const QVariantMap& properties, const QJSValue& answer)
{
    Deferred<QVariant> chosen;
    const auto question = begin();
    if (question)
        chosen = Navigator::shared().show(Route::Dialog, {view, properties});
    else
        chosen.resolve();
    reader::start(wait(chosen, question, answer), QStringLiteral("answering a web page"));
}

PageTask<> PageQuestions::wait(Deferred<QVariant> chosen, std::shared_ptr<void> question, QJSValue answer)
{
    const QVariant value = co_await chosen;
    // Let go before the call, as the script may ask its next question from within `answer`, and
    // `begin` refuses that while the token lives.
    question.reset();
    // A refused question has an invalid value, for which the script gets undefined.
    if (auto* engine = qjsEngine(this))
        answer.call({value.isValid() ? engine->toScriptValue(value) : QJSValue()});
}

}
