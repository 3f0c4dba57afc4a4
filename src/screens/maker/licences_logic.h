// The licences of what the program consists of besides its own code, as the build lists them.
#pragma once

#include "base/reload.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

struct Licence {
    // Of one package or several.
    QString name;
    QString kind;
    QString text;
};

class LicencesLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::RecordModel* licences READ licences CONSTANT)

public:
    Reload* reload() { return &m_reload; }
    RecordModel* licences() { return &m_licences; }
    // Some licences are as long as a book.
    Q_INVOKABLE QStringList paragraphs(int row) const;

protected:
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();

    RecordList<Licence, &Licence::name> m_licences {{"name", &Licence::name}, {"kind", &Licence::kind}};
    Reload m_reload {this, &LicencesLogic::load, QStringLiteral("loading the licences")};
};

}
