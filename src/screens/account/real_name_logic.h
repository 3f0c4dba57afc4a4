// Tells the account service who the user is, or shows what it knows. Opened with true when it knows.
#pragma once

#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

class RealNameLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool verified READ isVerified CONSTANT)
    // Only partly shown.
    Q_PROPERTY(QString knownName READ knownName CONSTANT)
    Q_PROPERTY(QString knownIdCard READ knownIdCard CONSTANT)
    Q_PROPERTY(QString name MEMBER m_name)
    Q_PROPERTY(QString idCard MEMBER m_idCard)

public:
    bool isVerified() const { return argument<bool>().value_or(false); }
    static QString knownName();
    static QString knownIdCard();

    // Give the key of what is wrong.
    Q_INVOKABLE static QString checkName(const QString& text);
    Q_INVOKABLE static QString checkIdCard(const QString& text);

protected:
    Task<bool> save() override;

private:
    QString m_name;
    QString m_idCard;
};

}
