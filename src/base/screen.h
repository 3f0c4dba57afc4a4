// What the lower libraries ask of the screen. The user interface fills it at start-up; until then, and in tests,
// toasts go to the log and nobody answers.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <QString>
#include <QStringList>
#include <QVariant>

#include <chrono>

namespace reader {

enum class ToastKind { info, success, error };

// A dialog with buttons.
struct Question {
    enum class Tone { plain, quiet, danger };
    struct Answer {
        QString label;
        Tone tone = Tone::plain;
    };

    QString title;
    QString text;
    QList<Answer> answers;
    // Shows the text as a warning.
    bool warning = false;
    // A tap beside the dialog closes it.
    bool dismissible = true;
    // The answers are large buttons below each other, the quiet ones paler.
    bool large = false;
};

class Screen {
public:
    virtual ~Screen() = default;

    // A short message that goes by itself, after the usual time when none is given.
    virtual void toast(const QString& message, ToastKind kind = ToastKind::info, std::chrono::milliseconds time = {});
    // What the user asked for didn't work. The action is named by the key of its text.
    virtual void tellFailure(const QString& action, const std::exception_ptr& error);
    // What went wrong, in words for the user; never empty.
    virtual QString reasonOf(const std::exception_ptr& error) const;
    // Covers the window until the last copy of what it returns is dropped. Nothing below it acts; what is asked meanwhile
    // lies above it. With a token, the user can cancel: the work then ends as soon as it can.
    virtual std::shared_ptr<void> busy(const QString& message = {}, std::optional<CancelToken> cancel = {});
    // What covers the window says how far it is, from 0 to 1.
    virtual void showProgress(const QString& message, double progress);

    // A question with yes and no.
    virtual Task<bool> confirm(QString title, QString text);
    // The place of the chosen answer; none when it was dismissed.
    virtual Task<std::optional<int>> ask(Question question);
    // A text that the user changes, of several lines; none when it was dismissed.
    virtual Task<std::optional<QString>> edit(QString title, QString text);

    // Files of these kinds (".txt"), or of any kind; none when it was dismissed. Without a title they are to be imported.
    virtual Task<QStringList> pickFiles(QStringList extensions, QString title = {});
    virtual Task<QStringList> pickImages();
    // Where to save a file; empty when it was dismissed.
    virtual Task<QString> pickTarget(QString title, QString fileName);

    // Opens a page; gives what it handed back when it closed, or an invalid value.
    virtual Task<QVariant> open(QString route, QVariant argument = {}, QList<std::pair<QString, QString>> parameters = {});
    // Opens a book (a BookPtr) where its type belongs. Ends when the user has left it.
    virtual Task<> gotoRead(QVariant book);
    // The name of the page in view, without parameters.
    virtual QString route() const;

    static Screen& shared();
    static void setShared(std::unique_ptr<Screen> screen);
};

}
