/*
 * Turns the fields of a record into lists for QML and writes back what the user enters. Subclasses
 * fill m_tabs with fields made by line(), flag() and the like; each holds two functions bound to a
 * member. QML gets the layout from tabs() and uses the places in it as indexes for value() and
 * change().
 */
#include "screens/source/source_form_logic.h"

#include "base/screen.h"
#include "books/import/source_edits.h"
#include "settings/trans.h"

namespace reader {

QVariantList SourceFormLogic::tabs() const
{
    QVariantList tabs;
    for (const Tab& tab : m_tabs) {
        QVariantList fields;
        for (const Field& field : tab.fields)
            fields.append(QVariantMap {{"label", field.label}, {"kind", field.kind}, {"choices", field.choices}});
        tabs.append(QVariantMap {{"title", tab.title}, {"fields", fields}});
    }
    return tabs;
}

void SourceFormLogic::change(int tab, int field, const QVariant& value)
{
    m_tabs[tab].fields[field].write(value);
    touch();
}

SourceFormLogic::Field SourceFormLogic::line(const char* label, QString& member)
{
    // Both functions refer to the member itself, so the record must outlive the field.
    return {label, "line", [&member] { return member; }, [&member](const QVariant& value) { member = value.toString(); }};
}

SourceFormLogic::Field SourceFormLogic::text(const char* label, QString& member)
{
    Field field = line(label, member);
    field.kind = "text";
    return field;
}

SourceFormLogic::Field SourceFormLogic::flag(const char* label, bool& member)
{
    return {label, "flag", [&member] { return member; }, [&member](const QVariant& value) { member = value.toBool(); }};
}

SourceFormLogic::Field SourceFormLogic::choice(const char* label, qint64& member, const QStringList& choices)
{
    return {label, "choice", [&member] { return member; }, [&member](const QVariant& value) { member = value.toLongLong(); },
        choices};
}

SourceFormLogic::Field SourceFormLogic::number(const char* label, qint64& member)
{
    // Text that isn't a whole number gives 0: " 12 " is stored as 12, "12a" as 0.
    return {label, "line", [&member] { return QString::number(member); },
        [&member](const QVariant& value) { member = value.toString().trimmed().toLongLong(); }};
}

Task<bool> SourceFormLogic::tell(Task<> write)
{
    // Only a taken address is handled here; other exceptions pass on to the caller, and no success
    // is shown.
    try {
        co_await write;
    } catch (const SourceEdits::TakenError&) {
        Screen::shared().toast(Trans::tr("source_editor_other_urlDuplicated"), ToastKind::error);
        co_return false;
    }
    Screen::shared().toast(Trans::tr("common_saveSuccess"), ToastKind::success);
    co_return true;
}

bool SourceFormLogic::isGiven(const QString& value, const char* label)
{
    if (value.trimmed().isEmpty())
        Screen::shared().toast(Trans::tr("source_editor_other_fill") + Trans::tr(QString::fromLatin1(label)), ToastKind::error);
    return !value.trimmed().isEmpty();
}

}
