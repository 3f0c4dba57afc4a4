// The dialog in which the user adds or changes a search engine or a favourite.
#pragma once

#include "model/site.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedSite : Site {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString url MEMBER url)
    Q_PROPERTY(bool top MEMBER top)
};

class SiteEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    // The site can be pinned.
    Q_PROPERTY(bool showPin READ showsPin CONSTANT)
    Q_PROPERTY(reader::EditedSite site READ site WRITE setSite NOTIFY siteChanged)

public:
    enum class Kind { engine, favorite };

    // Edits the site, or without one a new one.
    static void open(Kind kind, const std::optional<Site>& site = std::nullopt);
    SiteEditLogic(Kind kind, const std::optional<Site>& site);

    QString title() const;
    bool showsPin() const { return m_kind == Kind::favorite; }
    const EditedSite& site() const { return m_site; }
    void setSite(const EditedSite& site);
    // What is wrong with an address; empty for nothing.
    Q_INVOKABLE QString problemOf(const QString& url) const;

signals:
    void siteChanged();

protected:
    Task<bool> save() override;

private:
    Kind m_kind;
    bool m_isNew;
    EditedSite m_site;
};

}
