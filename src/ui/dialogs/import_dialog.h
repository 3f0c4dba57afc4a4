// Tells what can be imported, and from where: a file, an address, or an address in a QR code.
//   ImportDialog::open({ImportType::font});           // no kinds: everything
//   Imports.open("font")                              // in QML
#pragma once

#include "base/enums.h"
#include "base/task.h"
#include "ui/navigation/logic.h"

#include <QJSValue>
#include <qqmlregistration.h>

namespace reader {

class ImportDialog : public Logic {
    Q_OBJECT
    QML_NAMED_ELEMENT(ImportDialogLogic)
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    // Each row has `kinds`, `extensions` and `bold`.
    Q_PROPERTY(QVariantList rows READ rows CONSTANT)
    // Each tip has `label`, `text` and `warning`.
    Q_PROPERTY(QVariantList tips READ tips CONSTANT)

public:
    explicit ImportDialog(QList<ImportType> types);
    // Ends when the dialog is closed.
    static Deferred<QVariant> open(const QList<ImportType>& types = {});
    // The address that the user typed; none when it was dismissed.
    static Task<std::optional<QString>> showUrlImportDialog();
    static Task<> showHelpDialog(QString text);

    QString title() const;
    QVariantList rows() const;
    QVariantList tips() const;

    // These close the dialog first.
    Q_INVOKABLE void importLocal();
    Q_INVOKABLE void importNetwork();
    Q_INVOKABLE void importQr();

private:
    struct Offer {
        QList<ImportType> types;
        QStringList extensions;
    };

    QList<ImportType> m_types;
    QList<Offer> m_offers;
};

// The dialogs in QML.
class Imports : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // The name of a kind, or nothing.
    Q_INVOKABLE void open(const QString& type = {});
    // What is wrong with an address as it was typed; empty when it will do.
    Q_INVOKABLE QString errorOf(const QString& address) const;
};

}
