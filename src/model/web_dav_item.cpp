/*
 * Supplies the shared iCloud entry, copies of accounts under another id and name, and their JSON.
 */
#include "model/web_dav_item.h"

namespace reader {

const WebDavItem& WebDavItem::icloud()
{
    static const WebDavItem item {.id = -1, .name = QStringLiteral("iCloud")};
    return item;
}

WebDavItem WebDavItem::copyWith(qint64 id, const QString& name) const
{
    // Copying everything first carries over the address, the password and the enable flag.
    WebDavItem copy = *this;
    copy.id = id;
    copy.name = name;
    return copy;
}

Json WebDavItem::toJson() const
{
    return {{"id", id}, {"url", url}, {"name", name}, {"username", username}, {"password", password}, {"extra", extra},
        {"reserved", reserved}, {"enable", enable}};
}

}
