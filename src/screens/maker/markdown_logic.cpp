/*
 * Downloads the document named in the page's address, reports progress meanwhile and opens links
 * from its text.
 */
#include "screens/maker/markdown_logic.h"

#include "net/nm.h"
#include "ui/web/open_link.h"

namespace reader {

PageTask<> MarkdownLogic::load()
{
    // The page may be gone before the download ends, hence the QPointer. Without a known total
    // there is no fraction to show.
    const auto report = [self = QPointer(this)](qint64 received, qint64 total) {
        if (!self || total <= 0)
            return;
        self->m_progress = double(received) / double(total);
        emit self->changed();
    };
    const Json answer = co_await NM::get(parameter(QStringLiteral("url")).value_or(QString()), report);
    m_text = textOf(answer).value_or(toText(answer, 2));
    // Also ends a download whose size was never known.
    m_progress = 1;
    emit changed();
}

void MarkdownLogic::open(const QString& link) const { start(openLinkUrl(link), QStringLiteral("opening a link")); }

}
