/*
 * Tells the sentences with which sites refuse a chapter from those of a story, by a list of
 * phrases, and remembers which chapters were asked for since a sign-in. noteSignIn sets a record
 * under the key of a source or site; mayComeWhole and chaptersToAsk find chapters only while there
 * is one that lacks their marks; noteAsked adds a mark, so that a chapter isn't asked for again
 * until the next sign-in.
 */
#include "books/refused_text.h"

#include "base/regex.h"
#include "books/book_on_read.h"
#include "model/ana_cache.h"
#include "net/hosts.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"

#include <QCryptographicHash>
#include <QFile>

namespace reader {

namespace {

const Regex& phrases()
{
    static const Regex phrases = [] {
        QFile file(u":/assets/refusals.txt"_qs);
        file.open(QIODevice::ReadOnly);
        // Each line is one alternative of the pattern, in regex syntax. A newline left at the end
        // would add an empty alternative, which matches every sentence.
        return Regex(QString::fromUtf8(file.readAll()).trimmed().replace(u'\n', u'|'), Regex::IgnoreCase);
    }();
    return phrases;
}

bool isLetter(QChar sign) { return sign.isLetter(); }
bool isEnd(QChar sign) { return u"\n。！？!?…"_qs.contains(sign); }

// Under it stand the chapters that were asked for since.
QString signInKey(const QString& origin) { return u"__signedIn_"_qs + origin; }

QString signInKey(const BookFields& book)
{
    const bool isOfSource = BookOnRead::family(book) == BookFamily::source;
    return signInKey(isOfSource ? book.origin : hosts::registeredDomain(hosts::hostOf(book.bookUrl)));
}

// Short, since a novel may have thousands.
QString markOf(const QString& chapterUrl)
{
    // The blank keeps the marks apart within the record, where `contains` looks for them.
    return u' ' + QString::fromLatin1(QCryptographicHash::hash(chapterUrl.toUtf8(), QCryptographicHash::Md5).toHex().left(8));
}

}

bool RefusedText::isAll(const QString& text)
{
    bool isSaid = false;
    for (auto begin = text.begin(); begin != text.end();) {
        const auto end = std::find_if(begin, text.end(), isEnd);
        const QString sentence(begin, end - begin);
        begin = std::find_if_not(end, text.end(), isEnd);
        // What has no letters, such as a row of dashes, neither refuses nor tells a story; a text
        // of nothing else gives false.
        if (std::ranges::none_of(sentence, isLetter))
            continue;
        if (!phrases().hasMatch(sentence))
            return false;
        isSaid = true;
    }
    return isSaid;
}

bool RefusedText::isLast(const QString& text)
{
    // Backwards from the last letter to the end sign before it: of "雨停了。请登录！" this leaves "请登录".
    const auto end = std::find_if(text.rbegin(), text.rend(), isLetter);
    const auto begin = std::find_if(end, text.rend(), isEnd);
    return phrases().hasMatch(QString(begin.base(), end.base() - begin.base()));
}

QString RefusedText::withoutLast(QString text)
{
    const auto cutBehind = [&](auto sign) { text.truncate(sign.base() - text.begin()); };
    while (isLast(text))
        cutBehind(std::find_if(std::find_if(text.rbegin(), text.rend(), isLetter), text.rend(), isEnd));
    // Also takes the marks behind the last letter that stays: "雨停了。" becomes "雨停了".
    cutBehind(std::find_if(text.rbegin(), text.rend(), isLetter));
    return text;
}

void RefusedText::noteSignIn(const QString& origin) { AnaCache::instance().set(signInKey(origin), u""_qs); }

bool RefusedText::mayComeWhole(const BookFields& book, const ChapterContent& stored)
{
    const auto asked = AnaCache::instance().get(signInKey(book));
    return asked && !asked->contains(markOf(stored.url)) && isLast(stored.content);
}

Task<QSet<QString>> RefusedText::chaptersToAsk(BookFields book)
{
    // Spares reading all texts of the book when nobody has signed in.
    if (!AnaCache::instance().get(signInKey(book)))
        co_return QSet<QString>();
    const auto texts = co_await Dbm::content().gets(book.bookUrl);
    co_return co_await runOnPool([=] {
        QSet<QString> urls;
        for (const ChapterContent& text : texts) {
            if (mayComeWhole(book, text))
                urls += text.url;
        }
        return urls;
    });
}

void RefusedText::noteAsked(const BookFields& book, const QString& chapterUrl)
{
    const QString key = signInKey(book), mark = markOf(chapterUrl);
    // Without a sign-in nothing is written, since the mere presence of a record counts as one.
    if (const auto asked = AnaCache::instance().get(key); asked && !asked->contains(mark))
        AnaCache::instance().set(key, *asked + mark);
}

}
