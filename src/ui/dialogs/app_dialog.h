// Shows a dialog that the maker's server or the program describes: an announcement, a promotion over the whole window, or a
// notice of an update.
//   const bool isConfirmed = co_await showAppDialog(options, DialogCheck::due);
#pragma once

#include "base/reload.h"
#include "model/book.h"
#include "model/dialog_options.h"
#include "ui/navigation/logic.h"
#include "ui/web/in_app_web_view.h"

#include <QTimer>
#include <qqmlregistration.h>

namespace reader {

// Those of the dialogs that are due, each with its record.
Task<QList<DialogOptions>> verifyDialogOptions(QList<DialogOptions> options);

// What keeps a dialog from being shown.
enum class DialogCheck {
    shown, // it is in view already, or an update that nobody needs
    due, // also its own rule
    none,
};

// True when the user has agreed. What can't be shown gives false, and so does a dialog that is dismissed. The book that
// stands for something advertised takes the place of the text.
Task<bool> showAppDialog(DialogOptions options, DialogCheck check = DialogCheck::shown, BookPtr advert = {});

class AppDialogLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool fullscreen READ isFullscreen CONSTANT)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString message MEMBER m_message NOTIFY messageChanged)
    Q_PROPERTY(bool markdown READ isMarkdown CONSTANT)
    // What is shown in place of the message.
    Q_PROPERTY(QString image READ image CONSTANT)
    Q_PROPERTY(reader::InAppWebView* page READ page CONSTANT)
    Q_PROPERTY(QVariant advert READ advert CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // Empty for a button that isn't there.
    Q_PROPERTY(QString confirmText READ confirmText NOTIFY ticked)
    Q_PROPERTY(QString cancelText READ cancelText NOTIFY ticked)
    Q_PROPERTY(QString skipText READ skipText NOTIFY ticked)
    Q_PROPERTY(QString jumpText READ jumpText CONSTANT)
    // The buttons may have to wait.
    Q_PROPERTY(bool canConfirm READ canConfirm NOTIFY ticked)
    Q_PROPERTY(bool canCancel READ canCancel NOTIFY ticked)

public:
    AppDialogLogic(DialogOptions options, BookPtr advert);

    bool isFullscreen() const { return m_options.fullscreen; }
    QString title() const;
    bool isMarkdown() const { return m_options.messageType == 1; }
    QString image() const { return m_options.messageType == 3 ? m_options.messageUrl : QString(); }
    // Null for other kinds of message.
    InAppWebView* page() const { return m_page.get(); }
    // The dialog's advert; undefined without one.
    QVariant advert() const { return m_advert ? QVariant::fromValue(m_advert) : QVariant(); }
    Reload* reload() { return &m_reload; }
    QString confirmText() const;
    QString cancelText() const;
    QString skipText() const;
    QString jumpText() const;
    bool canConfirm() const { return left(m_options.confirmButtonSkip) == 0; }
    bool canCancel() const { return left(m_options.cancelButtonSkip) == 0; }

    Q_INVOKABLE void confirm();
    Q_INVOKABLE void jump();
    Q_INVOKABLE void openAdvert();
    Q_INVOKABLE static void openLink(const QString& link);

signals:
    void messageChanged();
    void ticked();

protected:
    void onReady() override;
    void onClose() override;

private:
    PageTask<> load();
    // What is left of a countdown, in seconds.
    qint64 left(qint64 seconds) const { return std::max<qint64>(seconds - m_seconds, 0); }
    QString counted(const QString& text, const char* usual, qint64 seconds) const;

    DialogOptions m_options;
    BookPtr m_advert;
    std::unique_ptr<InAppWebView> m_page;
    QString m_message;
    QTimer m_clock;
    qint64 m_seconds = 0;
    Reload m_reload {this, &AppDialogLogic::load, QStringLiteral("loading a dialog's text")};
};

}
