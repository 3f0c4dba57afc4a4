// What the user is told of an import.
#include "books/import/file_import.h"

#include "base/enum_names.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "settings/trans.h"

#include <algorithm>

namespace reader {

using namespace std::chrono_literals;

namespace {

Task<> tellRulesAreOff()
{
    co_await Screen::shared().ask(
        {Trans::tr("common_prompt"), Trans::tr("mine_replaceRule_importTips"), {{Trans::tr("common_iSee")}}});
}

// Title and failures are taken by value, since the coroutine outlives the caller's strings while
// it sleeps.
Task<> showFailures(QString title, QStringList failures, std::chrono::seconds delay)
{
    // showReport passes 3 s when a summary toast goes first, and 0 s when failures are all there
    // is to tell.
    if (delay > 0s)
        co_await sleepFor(delay);
    Screen::shared().toast(title + '\n' + StringExt::firstLines(failures), ToastKind::error, 8s);
}

}

QString FileImport::messageOfResults(const QList<ImportResult>& results, bool isCancelled)
{
    const char* title = results.isEmpty() ? "import_cancelled" : "import_cancelledAfter";
    QStringList lines {Trans::tr(isCancelled ? title : "shelf_importSuccess")};
    using enum ImportType;
    // This order is the order of the lines, whatever order the results came in. A type missing
    // here would be left out of the message.
    for (const ImportType type :
        {book, source, rule, txtTocRule, rssSource, font, image, music, tts, role, onnx, theme, bookList, zip, other}) {
        // Results of one type are merged: two files with 3 and 4 sources give a single line with
        // 7.
        ImportResult sum {type};
        // Kept apart from the sum, so that a type whose count is 0 still gets its line.
        bool isPresent = false;
        for (const ImportResult& result : results) {
            if (result.type != type)
                continue;
            isPresent = true;
            sum.count += result.count;
            sum.off += result.off;
        }
        if (isPresent)
            lines += '[' + Trans::tr("import_type_" + enumName(type)) + u"]: "_qs + QString::number(sum.count);
        // Only a matching result can raise the sum above 0, so the last line is the one just added
        // for this type.
        if (sum.off > 0)
            lines.last() += Trans::tr("import_stillOff", {{"n", QString::number(sum.off)}});
    }
    return lines.join('\n');
}

void FileImport::showImportResults(const QList<ImportResult>& results, bool alert, bool toast)
{
    const bool hasRules = std::ranges::count(results, ImportType::rule, &ImportResult::type) > 0;
    if (alert && hasRules)
        start(tellRulesAreOff(), QStringLiteral("telling that rules are off"));
    if (toast && results.isEmpty())
        Screen::shared().toast(Trans::tr("error_import"), ToastKind::error);
    else if (toast)
        Screen::shared().toast(messageOfResults(results), ToastKind::success, 5s);
}

// Neither isDeclined nor isKept is looked at: a report with nothing else in it shows nothing.
void FileImport::showReport(const ImportReport& report, bool alert)
{
    if (report.isCancelled) {
        // The toast is held back because the cancelled summary follows; the notice about rules
        // still appears.
        showImportResults(report.results, alert, false);
        Screen::shared().toast(messageOfResults(report.results, true), ToastKind::info, 5s);
    } else if (!report.results.isEmpty()) {
        // Skipped for empty results, which would raise a general error toast besides the list of
        // failures.
        showImportResults(report.results, alert);
    }
    // The title of unknown files alone says what is wrong with them.
    const bool isUnknown = report.failures.isEmpty();
    const QString title
        = isUnknown ? Trans::tr("error_import") : Trans::joined({Trans::tr("common_import"), Trans::tr("common_failure")});
    // With failures present, an unknown file is listed with its reason; otherwise its bare name
    // stands under the error title.
    QStringList failures = report.failures;
    for (const QString& name : report.unknown)
        failures += isUnknown ? name : name + u": "_qs + Trans::tr("import_failure_unknown");
    // The summary is read first.
    if (!failures.isEmpty())
        start(showFailures(title, failures, report.results.isEmpty() && !report.isCancelled ? 0s : 3s),
            QStringLiteral("naming what wasn't imported"));
}

}
