/*
 * Builds site rows and their stored form. The two factories differ in the id: unique derives it
 * from the address, repeatable draws a random one.
 */
#include "model/site.h"

#include "base/string_ext.h"

#include <QUuid>

namespace reader {

Site Site::unique(const QString& name, const QString& url, const QString& icon)
{
    return {.id = StringExt::md5Code(StringExt::persistURL(url)), .name = name, .url = url, .icon = icon};
}

Site Site::repeatable(const QString& name, const QString& url)
{
    return {.id = QUuid::createUuid().toString(QUuid::WithoutBraces), .name = name, .url = url};
}

Site Site::persisted() const
{
    // Works on a copy and leaves the id alone, since unique has already hashed the stored form of
    // the URL.
    Site site = *this;
    site.url = StringExt::persistURL(url);
    site.icon = StringExt::persistURL(icon);
    return site;
}

Json Site::toJson() const
{
    return {{"id", id}, {"name", name}, {"url", url}, {"icon", icon}, {"top", top}, {"reserved", reserved},
        {"createAt", createAt.toMSecsSinceEpoch()}, {"updateAt", updateAt.toMSecsSinceEpoch()}};
}

}
