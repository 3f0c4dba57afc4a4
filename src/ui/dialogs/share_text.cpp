/*
 * Shows a text in a question and puts it on the clipboard if the user chooses to copy it.
 */
#include "ui/dialogs/share_text.h"

#include "base/screen.h"
#include "settings/trans.h"

#include <QClipboard>
#include <QGuiApplication>

namespace reader {

Task<> shareText(QString title, QString text)
{
    Question question;
    question.title = std::move(title);
    question.text = text;
    question.answers = {{Trans::tr("common_close"), Question::Tone::quiet}, {Trans::tr("common_copy")}};
    const std::optional<int> answer = co_await Screen::shared().ask(question);
    // Answers count from 0, so 1 is the copy button; closing gives 0, and no answer at all also
    // differs from 1.
    if (answer != 1)
        co_return;
    QGuiApplication::clipboard()->setText(text);
    Screen::shared().toast(Trans::tr("common_copied"), ToastKind::success);
}

}
