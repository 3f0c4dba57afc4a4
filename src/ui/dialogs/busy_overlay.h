// Covers the window with a turning ring while something runs that the user has to wait for.
//
//   const Busy busy(text);             // until the end of the block, also when it fails; several may overlap
//   BusyOverlay::shared().setProgress(0.4);
#pragma once

#include "ui/shared_object.h"
#include "base/cancel_token.h"

#include <qqmlregistration.h>
#include <QObject>

#include <optional>

namespace reader {

class BusyOverlay : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool shown READ isShown NOTIFY shownChanged)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    // 0 to 1; negative when nobody knows.
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    // The work can be cancelled; it may take a while until it ends.
    Q_PROPERTY(bool cancellable READ isCancellable NOTIFY changed)
    Q_PROPERTY(bool cancelled READ isCancelled NOTIFY changed)

public:
    static BusyOverlay& shared();
    static BusyOverlay* create(QQmlEngine*, QJSEngine*) { return sharedObject(shared()); }

    bool isShown() const { return m_shown; }
    QString message() const;
    double progress() const;
    bool isCancellable() const;
    bool isCancelled() const;
    void setProgress(double progress);
    void setProgress(double progress, const QString& message);
    Q_INVOKABLE void cancel();

signals:
    void shownChanged();
    void changed();

private:
    friend class Busy;
    friend class BusyPause;

    // One piece of work that covers the window.
    struct Veil {
        QString message;
        std::optional<CancelToken> cancel;
        double progress = -1;
        // How many questions lie above the veil.
        int questions = 0;
    };
    using Veils = QList<std::shared_ptr<Veil>>;

    BusyOverlay() = default;
    // The newest one in view; null when there is none.
    std::shared_ptr<Veil> top() const;
    QList<CancelToken> tokens() const;
    void update();

    Veils m_veils;
    bool m_shown = false;
};

class Busy {
public:
    explicit Busy(const QString& message = {}, std::optional<CancelToken> cancel = {});
    ~Busy();
    Q_DISABLE_COPY_MOVE(Busy)

private:
    std::shared_ptr<BusyOverlay::Veil> m_veil;
};

// While this lives, what covers the window now doesn't.
class BusyPause {
public:
    BusyPause();
    ~BusyPause();
    Q_DISABLE_COPY_MOVE(BusyPause)

private:
    BusyOverlay::Veils m_veils;
};

}
