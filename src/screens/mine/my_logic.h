// The user's own tab: the account, the entries used most, and what is advertised.
#pragma once

#include "model/book.h"
#include "screens/mine/entry_counts.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class MyLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EntryCounts* counts READ counts CONSTANT)
    Q_PROPERTY(QString version READ version CONSTANT)
    // How long the user has read in all.
    Q_PROPERTY(QString duration MEMBER m_duration NOTIFY durationChanged)
    Q_PROPERTY(QString nickname READ nickname NOTIFY userChanged)
    // The address of a picture; empty without one.
    Q_PROPERTY(QString avatar READ avatar NOTIFY userChanged)
    // {name, detail, image} each.
    Q_PROPERTY(QVariantList adverts READ adverts NOTIFY advertsChanged)

public:
    EntryCounts* counts() { return &m_counts; }
    static QString version();
    static QString nickname();
    static QString avatar();
    QVariantList adverts() const;

    // Leads to the account, or to the sign-in.
    Q_INVOKABLE void clickUser();
    Q_INVOKABLE static void shareApp();
    Q_INVOKABLE void openAdvert(int index);

signals:
    void durationChanged();
    void userChanged();
    void advertsChanged();

protected:
    void onReady() override;

private:
    void load();
    PageTask<> loadDuration();
    void loadSponsors();
    PageTask<> openAccount();

    EntryCounts m_counts {{"/source", "/speech/voice"}};
    QString m_duration;
    QList<BookPtr> m_adverts;
    PageTask<> m_account;
};

}
