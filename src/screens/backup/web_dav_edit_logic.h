// The dialog in which the user adds or changes an account of a net disk.
#pragma once

#include "base/cancel_token.h"
#include "model/web_dav_item.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// An account as the form shows it.
struct EditedAccount : WebDavItem {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString url MEMBER url)
    Q_PROPERTY(QString username MEMBER username)
    Q_PROPERTY(QString password MEMBER password)
};

class WebDavEditLogic : public reader::FormLogic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(reader::EditedAccount account READ account WRITE setAccount NOTIFY changed)
    Q_PROPERTY(bool testing READ isTesting NOTIFY changed)

public:
    // Opens the form of the account, which is a new one without an id.
    static void open(const WebDavItem& account);
    explicit WebDavEditLogic(const WebDavItem& account) : m_account {account} { }
    ~WebDavEditLogic() override { m_test.cancel(); }

    QString title() const;
    const EditedAccount& account() const { return m_account; }
    void setAccount(const EditedAccount& account);
    bool isTesting() const { return m_testing; }
    // Says whether the disk answers.
    Q_INVOKABLE void test();

signals:
    void changed();

protected:
    Task<bool> save() override;

private:
    WebDavItem typed() const;
    PageTask<> testAccount();

    EditedAccount m_account;
    bool m_testing = false;
    CancelToken m_test;
};

}
