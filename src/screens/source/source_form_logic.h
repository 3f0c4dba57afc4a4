// The editor of a book source or a feed: the fields of one record in tabs. Each field changes the record in place.
//
//   m_tabs = {{"source_editor_base_title", {line("…", m_feed.sourceName), flag("…", m_feed.enabled)}}, …};
#pragma once

#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

class SourceFormLogic : public reader::FormLogic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString name READ name NOTIFY stateChanged)
    // {title, fields} each; a field is {label, kind}, of kind "line", "text", "flag" or "choice", then with its `choices`.
    Q_PROPERTY(QVariantList tabs READ tabs CONSTANT)

public:
    virtual QString name() const = 0;
    QVariantList tabs() const;
    Q_INVOKABLE QVariant value(int tab, int field) const { return m_tabs[tab].fields[field].read(); }
    Q_INVOKABLE void change(int tab, int field, const QVariant& value);

protected:
    struct Field {
        const char* label;
        const char* kind;
        std::function<QVariant()> read;
        std::function<void(const QVariant&)> write;
        QStringList choices = {};
    };
    struct Tab {
        const char* title;
        QList<Field> fields;
    };

    // A text of one line, of several, a switch, a choice by its place, and a whole number.
    static Field line(const char* label, QString& member);
    static Field text(const char* label, QString& member);
    static Field flag(const char* label, bool& member);
    static Field choice(const char* label, qint64& member, const QStringList& choices);
    static Field number(const char* label, qint64& member);

    // Waits until the source is written, and says how it went. What is missing is named.
    static Task<bool> tell(Task<> write);
    static bool isGiven(const QString& value, const char* label);

    // Set when it is made.
    QList<Tab> m_tabs;
};

}
