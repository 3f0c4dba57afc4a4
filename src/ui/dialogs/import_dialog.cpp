/*
 * Works out which kinds of file to offer for the kinds asked for, and starts the import from the
 * source that the user picks. The constructor filters the table of kinds and extensions once into
 * m_offers, from which title, rows and tips are then built. Each import method closes the dialog
 * and hands a separate task to startForUser; a typed and a scanned address both go through
 * importAddress.
 */
#include "ui/dialogs/import_dialog.h"

#include "base/enum_names.h"
#include "base/import_types.h"
#include "base/reg_exps.h"
#include "base/user_action.h"
#include "books/import/file_import.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

// The translation key is built from the enumerator's name, so renaming a kind or adding one needs
// a matching key.
QString nameOf(ImportType type) { return Trans::tr("import_type_" + enumName(type)); }

QStringList namesOf(const QList<ImportType>& types)
{
    QStringList names;
    for (const ImportType type : types)
        names.append(nameOf(type));
    return names;
}

// Many books travel in archives.
QStringList extensionsOf(const QList<ImportType>& types)
{
    QStringList extensions;
    for (const ImportType type : types)
        extensions += ImportTypes::extensions(type);
    if (types.contains(ImportType::book))
        extensions += ImportTypes::extensions(ImportType::zip);
    return extensions;
}

// Without an address, because the question was dismissed or the scan gave none, nothing is
// imported.
Task<> importAddress(Task<std::optional<QString>> question, bool isChosen)
{
    if (const auto address = co_await question)
        co_await FileImport::importFromUrls({*address}, isChosen);
}

Task<std::optional<QString>> scanQr()
{
    const QVariant text = co_await Navigator::shared().open(u"/qr"_qs, Trans::tr("common_qrImport"));
    // Whatever the page returns that isn't a string counts as no address.
    co_return text.typeId() == QMetaType::QString ? std::optional(text.toString()) : std::nullopt;
}

}

ImportDialog::ImportDialog(QList<ImportType> types) : m_types(std::move(types))
{
    // No kinds give no extensions, and an empty list here means that every row is wanted.
    const QStringList wanted = extensionsOf(m_types);
    for (const auto& [kinds, extensions] : ImportTypes::extensionTuples()) {
        Offer offer {kinds, extensions};
        // A row is cut down to the kinds asked for, except one that includes zip: it keeps all its
        // kinds, so that archives are still offered to someone who asked for books only.
        if (!m_types.isEmpty() && !kinds.contains(ImportType::zip))
            offer.types.removeIf([&](ImportType type) { return !m_types.contains(type); });
        const bool isWanted = wanted.isEmpty()
            || std::ranges::any_of(extensions, [&](const QString& extension) { return wanted.contains(extension); });
        // A row needs both a kind that is left and an extension in common with those wanted.
        if (!offer.types.isEmpty() && isWanted)
            m_offers.append(offer);
    }
}

Deferred<QVariant> ImportDialog::open(const QList<ImportType>& types)
{
    Overlay overlay {QStringLiteral("Ui/ImportDialog.qml")};
    overlay.logic = std::make_unique<ImportDialog>(types);
    return Navigator::shared().show(Route::Dialog, std::move(overlay));
}

QString ImportDialog::title() const
{
    QList<ImportType> offered;
    for (const Offer& offer : m_offers)
        offered += offer.types;
    // The archive row may have brought in kinds that nobody asked for; they must not appear in the
    // title.
    if (!m_types.isEmpty())
        offered.removeIf([this](ImportType type) { return !m_types.contains(type); });
    // One or two entries are named in the title; none, or three and more, give the general one.
    return offered.isEmpty() || offered.size() > 2 ? Trans::tr("import_title")
                                                   : Trans::joined({Trans::tr("common_import"), namesOf(offered).join(u',')});
}

QVariantList ImportDialog::rows() const
{
    QVariantList rows;
    for (const Offer& offer : m_offers) {
        // When the dialog was opened for everything, m_types is empty and no row is bold.
        const bool isAsked = std::ranges::any_of(offer.types, [&](ImportType type) { return m_types.contains(type); });
        rows.append(QVariantMap {
            {"kinds", namesOf(offer.types).join(u", ")}, {"extensions", offer.extensions.join(u' ')}, {"bold", isAsked}});
    }
    return rows;
}

QVariantList ImportDialog::tips() const
{
    const auto tip = [](const char* label, const QString& text, bool warning) {
        return QVariantMap {{"label", Trans::tr(QString::fromLatin1(label))}, {"text", text}, {"warning", warning}};
    };
    QVariantList tips {tip("import_tips_ext", Trans::tr("import_tips_extTips"), false)};
    const bool hasLists = std::ranges::any_of(m_offers, [](const Offer& offer) { return offer.extensions.contains(u".json"); });
    if (hasLists) {
        // The tip names the kind only if exactly one was asked for; several, or none, get the
        // general wording.
        const QString text = m_types.size() == 1 ? Trans::tr("import_tips_itemTips", {{"m", nameOf(m_types.first())}})
                                                 : Trans::tr("import_tips_resourceTips");
        tips.append(tip("import_tips_resource", text, true));
    }
    if (m_types.contains(ImportType::rssSource))
        tips.append(tip("import_origin_network", Trans::tr("import_tips_feedTips"), false));
    return tips;
}

void ImportDialog::importLocal()
{
    // Copied before the dialog closes, so that nothing below has to read a member of this object.
    const QList<ImportType> types = m_types;
    close();
    // The kinds are a parameter and not a capture: a parameter is copied into the coroutine's
    // frame, while captures would go with the lambda when this method returns, perhaps before the
    // task has finished.
    const auto run = [](QList<ImportType> types) -> Task<> {
        // Only images on their own take the image route; images together with another kind are
        // picked as files by extension.
        if (types == QList {ImportType::image})
            co_await FileImport::localImportImages();
        else
            co_await FileImport::localImportFiles(extensionsOf(types));
    };
    startForUser(run(types), QStringLiteral("common_import"));
}

void ImportDialog::importNetwork()
{
    close();
    startForUser(importAddress(showUrlImportDialog(), true), QStringLiteral("common_import"));
}

void ImportDialog::importQr()
{
    close();
    startForUser(importAddress(scanQr(), false), QStringLiteral("common_import"));
}

Task<std::optional<QString>> ImportDialog::showUrlImportDialog()
{
    const QVariant address = co_await Navigator::shared().show(Route::Dialog, {QStringLiteral("Ui/UrlImportDialog.qml"), {}});
    // An invalid value stands for a dismissed dialog. An empty string would be a valid one and
    // come back as an address.
    co_return address.isValid() ? std::optional(address.toString()) : std::nullopt;
}

Task<> ImportDialog::showHelpDialog(QString text)
{
    co_await Screen::shared().ask({Trans::tr("common_prompt"), text, {{Trans::tr("common_iSee")}}});
}

void Imports::open(const QString& type)
{
    const auto known = enumFromName<ImportType>(type);
    // A name that matches no kind opens the dialog for everything.
    ImportDialog::open(known ? QList<ImportType> {*known} : QList<ImportType>());
}

QString Imports::errorOf(const QString& address) const
{
    // Checked first, so that an empty field gets its own message and not the one for a malformed
    // address.
    if (address.isEmpty())
        return Trans::tr("form_urlIsRequired");
    const bool isUsable = FileImport::isList(address) || RegExps::innerUrl().hasMatch(address);
    return isUsable ? QString() : Trans::tr("form_invalidUrl");
}

}
