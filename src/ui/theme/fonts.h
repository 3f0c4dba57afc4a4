// Fonts by the names that preferences store: "system", a preset one, or a file in the font folder. Qt knows files by the
// family inside them and takes those that share one for its regular, bold and slanted faces. Here each file is a font, so it
// gets a family of its own, and every font is set through family().
#pragma once

#include "base/task.h"

#include <QDateTime>
#include <QString>

namespace reader {

// Registers one file of the font folder.
class FontLoader {
public:
    explicit FontLoader(QString name) : m_name(std::move(name)) { }

    // Reads the file, again only when another has taken its place. Fails when it is missing or no font.
    Deferred<> load();
    // Empty until it is loaded.
    const QString& family() const { return m_family; }

private:
    static Task<> read(FontLoader* self);

    QString m_name;
    QString m_family;
    QDateTime m_time;
    std::optional<Deferred<>> m_load;
};

// The one loader of that file; it lives as long as the process.
FontLoader& fontLoaderFor(const QString& name);

namespace Fonts {

// The family to set for a stored name: the platform's for "system" and for what isn't there.
QString family(const QString& name);
// Chinese characters that a font lacks are drawn as that language writes them. Called before the first text is drawn.
void setLanguage(const QString& language, const QString& country);

}

}
