// The icons under which the desktop may list the program.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>
#include <QStringList>

namespace reader {

class AppIconLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList names READ names CONSTANT)
    // Choosing it again takes back the default one, which isn't among them.
    Q_PROPERTY(QString iconName MEMBER m_iconName NOTIFY iconNameChanged)

public:
    static const QStringList& names();
    Q_INVOKABLE void setIconName(const QString& name);

signals:
    void iconNameChanged();

protected:
    void onInit() override;

private:
    QString m_iconName;
};

}
