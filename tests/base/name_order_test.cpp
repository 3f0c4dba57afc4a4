/*
 * Sorts names that are listed in the expected order and checks that the order comes out again. The
 * rows cover digits, Chinese numerals, both mixed, letters of either case and pinyin.
 */
#include "base/name_order.h"

#include <QTest>

using namespace reader;

class NameOrderTest : public QObject {
    Q_OBJECT

private slots:
    void asPeopleCount_data()
    {
        QTest::addColumn<QStringList>("names");
        QTest::newRow("digits") << QStringList {"三体2", "三体10", "三体100"};
        // The numbers are 2, 9, 10, 12, 20, 105 and 206, the last one written digit by digit.
        QTest::newRow("ordinals") << QStringList {
            "第二部", "第九部", "第十部", "第十二部", "第二十部", "第一百零五部", "第二〇六部"};
        QTest::newRow("both") << QStringList {"第3卷", "第四卷", "第12卷"};
        // By character code "Beta" would come before "alpha".
        QTest::newRow("letters") << QStringList {"alpha", "Beta", "gamma"};
        QTest::newRow("pinyin") << QStringList {"白鹿原", "红楼梦", "三国演义", "西游记"};
        QTest::newRow("alike") << QStringList {"第1部", "第一部"};
    }
    void asPeopleCount()
    {
        QFETCH(QStringList, names);
        const NameOrder order;
        // Starting from the reverse keeps a comparison that finds all names equal from passing by
        // leaving them as they were.
        QStringList sorted(names.rbegin(), names.rend());
        std::ranges::sort(sorted, [&](const QString& a, const QString& b) { return order.compare(a, b) < 0; });
        QCOMPARE(sorted, names);
        QCOMPARE(order.compare(names[0], names[0]), 0);
    }
};

QTEST_APPLESS_MAIN(NameOrderTest)
#include "name_order_test.moc"
