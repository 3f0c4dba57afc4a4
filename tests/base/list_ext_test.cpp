/*
 * Checks the helpers for JSON lists and maps and for files. The JSON cases show which input is
 * accepted, which is skipped and what an unfit text turns into; formAny supplies the list for most
 * of them. The file test runs its steps in a coroutine and polls a log for the outcome.
 */
#include "base/file_ext.h"
#include "base/list_ext.h"
#include "base/map_ext.h"

#include <QTemporaryDir>
#include <QTest>

using namespace reader;

class ListExtTest : public QObject {
    Q_OBJECT

private slots:
    void importedLists()
    {
        const struct {
            const char* text;
            // A single object is wrapped in a list. Numbers, null, broken JSON and empty text all
            // give an empty list instead of an error.
            const char* list;
        } cases[] = {{"{\"a\":1}", "[{\"a\":1}]"}, {"[]", "[]"}, {"[1,[2]]", "[1,[2]]"}, {"5", "[]"}, {"null", "[]"},
            {"[1", "[]"}, {"", "[]"}};
        for (const auto& [text, list] : cases)
            QCOMPARE(toText(ListExt::formAny(text)), list);
    }

    void sniffsTheFirstFive()
    {
        const auto has = [](const char* text) { return ListExt::hasFields(ListExt::formAny(text), {"a", "b"}); };
        // A match in the fifth entry counts, one in the sixth doesn't.
        QVERIFY(has(R"([1,2,3,4,{"a":0,"b":""}])"));
        QVERIFY(!has(R"([1,2,3,4,5,{"a":0,"b":""}])"));
        // One entry must have all the fields. A null counts as missing, while 0 and "" count as
        // present.
        QVERIFY(!has(R"([{"a":0},{"b":0},{"a":0,"b":null}])"));
        QVERIFY(!ListExt::hasFields(Json::array(), {}));
    }

    void typesAndTexts()
    {
        const Json list = ListExt::formAny(R"([1,"x",2.0,true,null,"y"])");
        // Entries of another type are skipped, not converted: 1 is only found as a qint64 and 2.0
        // only as a double.
        QCOMPARE(ListExt::castType<QString>(list), (QStringList {"x", "y"}));
        QCOMPARE(ListExt::castType<qint64>(list), (QList<qint64> {1}));
        QCOMPARE(ListExt::castType<double>(list), (QList<double> {2}));
        const auto texts = MapC::toStringMap(ListExt::formAny(R"({"a":null,"b":"x","c":2.0,"d":[1]})")[0]);
        QCOMPARE(texts, (QMap<QString, QString> {{"a", "null"}, {"b", "x"}, {"c", "2.0"}, {"d", "[1]"}}));
    }

    void files()
    {
        QTemporaryDir folder;
        const QString path = folder.filePath("x");
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly) && file.write("abc") == 3);
        // Closing writes out the buffered bytes; before that, the size on disk could still be 0.
        file.close();
        QStringList log;
        const auto run = [](QString path, QStringList& log) -> Task<> {
            log += QString::number(co_await FileExt::fileSize(path));
            log += co_await FileExt::deleteWithoutException(path) ? "deleted" : "failed";
            log += co_await FileExt::deleteWithoutException(path) ? "deleted" : "failed";
            log += QString::number(co_await FileExt::fileSize(path));
        };
        run(path, log);
        // The second deletion finds no file and reports failure without throwing, and the size of
        // a missing file is 0.
        QTRY_COMPARE(log.join(','), "3,deleted,failed,0");
    }
};

QTEST_GUILESS_MAIN(ListExtTest)
#include "list_ext_test.moc"
