// What sites write around the values that their pages give.
#pragma once

#include <QSet>
#include <QStringList>

namespace reader {

// A view that shows a megabyte holds the window for a second, and any page can give one as a title.
QString shortened(const QString& text);
QString shortenedIntro(const QString& text);

// Without "作者：" and without "字数：".
QString pureAuthor(const QString& text);
QString pureWordCount(const QString& text);

QString withoutFragment(const QString& link);
// An address as links are compared: without its fragment, and the same whether or not its characters are escaped. Of the
// options behind it, a page's address holds only those that choose the page: what is sent with a POST.
QString comparableLink(const QString& link);
// Whether a page can be behind it: "javascript:;" and "about:blank" stand for none.
bool leadsToPage(const QString& link);
// Whole addresses of pages, each once: pages have the same link above and below their text.
QStringList distinctLinks(const QString& address, const QStringList& links);

// The pages that a run has read. Sites link them by other addresses than those that they answer from.
class ReadPages {
public:
    // False when it was read already.
    bool add(const QString& link);
    // Where a page has come from in the end; `link` is what was asked.
    bool addAnswer(const QString& link, const QString& answered);

private:
    QSet<QString> m_links;
};

}
