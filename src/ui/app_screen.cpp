/*
 * Carries out requests from lower libraries with the interface's toasts, dialogs and navigator.
 * Arguments and results cross as Json on one side and QVariant on the other, and two helpers
 * convert between them.
 */
#include "ui/app_screen.h"

#include "ui/navigator.h"
#include "ui/open_reader.h"
#include "ui/toast.h"

namespace reader {

namespace {

// Keeps only plain values: {"id": 5, "tags": [], "name": null} gives just id, as "5". Nothing is
// lost to the route, since open passes the whole Json along as well.
RouteParameters parametersOf(const Json& arguments)
{
    RouteParameters parameters;
    if (!arguments.is_object())
        return parameters;
    for (const auto& [key, value] : arguments.items()) {
        if (value.is_primitive() && !value.is_null())
            parameters.append({QString::fromStdString(key), textOf(value).value_or(toText(value))});
    }
    return parameters;
}

Json jsonOf(const QVariant& value)
{
    // An invalid variant becomes a null Json and integers are widened to 64 bits. Types without a
    // case are turned into text, except a Json, which is returned as it is.
    switch (value.typeId()) {
    case QMetaType::UnknownType:
        return Json();
    case QMetaType::Bool:
        return Json(value.toBool());
    case QMetaType::Int:
    case QMetaType::LongLong:
        return Json(value.toLongLong());
    case QMetaType::Double:
        return Json(value.toDouble());
    default:
        return value.metaType() == QMetaType::fromType<Json>() ? value.value<Json>() : Json(value.toString());
    }
}

}

void AppScreen::toast(const QString& message) { Toast::show(message); }

Task<bool> AppScreen::confirm(QString title, QString text)
{
    const QVariant answer = co_await Navigator::shared().show(Route::Dialog,
        {QStringLiteral("Ui/ConfirmDialog.qml"), {{QStringLiteral("title"), title}, {QStringLiteral("message"), text}}});
    // An invalid variant converts to false, so no answer is no consent.
    co_return answer.toBool();
}

Task<Json> AppScreen::open(QString route, Json arguments)
{
    const QVariant result = co_await Navigator::shared().open(route, QVariant::fromValue(arguments), parametersOf(arguments));
    co_return jsonOf(result);
}

QString AppScreen::openBookUrl() const
{
    const auto* reader = Logic::find<OpenReader>();
    const BookPtr book = reader ? reader->book() : nullptr;
    return book ? book->bookUrl : QString();
}

}
