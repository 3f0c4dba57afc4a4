// The fonts, the pictures or the music that the user imported, by the names of their files. Follows what comes in and goes, here
// and elsewhere:
//   OwnFiles { id: fonts; kind: "font" }       // or "image", "music"
//   fonts.names, fonts.add(), fonts.remove(name)
#pragma once

#include "base/enums.h"
#include "base/reload.h"
#include "base/subscription.h"

#include <qqmlregistration.h>
#include <QStringList>

namespace reader {

class OwnFiles : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString kind READ kind WRITE setKind NOTIFY changed)
    // The newest first.
    Q_PROPERTY(QStringList names READ names NOTIFY changed)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QString kind() const;
    void setKind(const QString& kind);
    const QStringList& names() const { return m_names; }
    Reload* reload() { return &m_reload; }

    // Asks where from.
    Q_INVOKABLE void add() const;
    // Asks first. Themes and preferences that name the file stay as they are.
    Q_INVOKABLE void remove(const QString& name);

signals:
    void changed();

private:
    PageTask<> load();
    static Task<> askAndRemove(ImportType type, QString name);

    ImportType m_type = ImportType::font;
    QStringList m_names;
    Reload m_reload {this, &OwnFiles::load, QStringLiteral("listing files")};
    Subscription m_following;
};

}
