// A long job that the user started: how far it is, and afterwards what failed in it. A LongJobBar shows it.
#pragma once

#include "base/cancel_token.h"

#include <QObject>
#include <QTimer>

namespace reader {

// The first of many names, for a short message.
QString someOf(const QStringList& names);

class LongJob : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    // Work that ends soon isn't worth a sign.
    Q_PROPERTY(bool shown READ isShown NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(QString text READ text NOTIFY changed)

public:
    LongJob();

    bool isRunning() const { return m_isRunning; }
    bool isShown() const { return m_isShown; }
    double progress() const { return m_progress; }
    QString text() const;

    // The user can end it through the token.
    CancelToken begin(const QString& name);
    // From 0 to 1.
    void setProgress(double progress);
    // Ends the job, perhaps with a result that stays in sight until the user closes it, and the names that it is about.
    void end(const QString& result = {}, const QStringList& names = {});

    // Ends the job, or takes its result away.
    Q_INVOKABLE void close();
    // Shows all names.
    Q_INVOKABLE void open();

signals:
    void changed();

private:
    QString m_name;
    QString m_result;
    QStringList m_names;
    CancelToken m_cancel;
    QTimer m_patience;
    double m_progress = 0;
    bool m_isRunning = false;
    bool m_isShown = false;
};

}
