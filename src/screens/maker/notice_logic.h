// What the maker tells all users: notices, which lead to a page, and the announcements that were shown as dialogs.
#pragma once

#include "base/reload.h"
#include "model/dialog_options.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class NoticeLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // {title, message} each.
    Q_PROPERTY(QVariantList notices READ notices NOTIFY changed)
    Q_PROPERTY(QVariantList announcements READ announcements NOTIFY changed)

public:
    Reload* reload() { return &m_reload; }
    QVariantList notices() const { return shown(m_notices); }
    QVariantList announcements() const { return shown(m_announcements); }
    Q_INVOKABLE void openNotice(int index) const;
    Q_INVOKABLE void openAnnouncement(int index) const;

signals:
    void changed();

protected:
    void onReady() override { m_reload.now(); }

private:
    static QVariantList shown(const QList<DialogOptions>& options);
    PageTask<> load();

    QList<DialogOptions> m_notices;
    QList<DialogOptions> m_announcements;
    Reload m_reload {this, &NoticeLogic::load, QStringLiteral("loading the notices")};
};

}
