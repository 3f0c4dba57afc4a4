#include "application_links.h"

#include "books/file_import.h"

#include <QFileInfo>
#include <QUrl>

namespace reader {

namespace {

bool isAddress(const QString& link)
{
    static const QStringList schemes {u"http"_qs, u"https"_qs, u"ftp"_qs, u"ftps"_qs};
    return schemes.contains(QUrl(link).scheme());
}

Deferred<>& window()
{
    static Deferred<> stands;
    return stands;
}

Task<> import(QStringList links)
{
    const Deferred<> stands = window();
    co_await stands;
    QStringList files, addresses;
    for (const QString& link : links)
        (isAddress(link) ? addresses : files).append(link);
    if (!addresses.isEmpty())
        co_await FileImport::importFromUrls(addresses);
    co_await FileImport::dealFiles(files);
}

}

QStringList ApplicationLinks::of(const QStringList& arguments)
{
    QStringList links;
    for (const QString& argument : arguments.mid(1)) {
        const QUrl url(argument);
        if (isAddress(argument))
            links += argument;
        else if (url.isLocalFile())
            links += url.toLocalFile();
        else if (!argument.startsWith(u'-') || QFileInfo::exists(argument))
            links += QFileInfo(argument).absoluteFilePath();
    }
    return links;
}

void ApplicationLinks::open(const QStringList& links)
{
    if (!links.isEmpty())
        start(import(links), QStringLiteral("importing what the program was started with"));
}

void ApplicationLinks::windowStands() { window().resolve(); }

}
