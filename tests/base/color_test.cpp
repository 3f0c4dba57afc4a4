/*
 * Turns CSS colour texts into ARGB values and compares them with a table whose rows also say
 * whether the text must be reported as unreadable. The other tests pin down that channels are kept
 * as real numbers, how stress moves black and white, and how many colour names are known.
 */
#include "base/color_ext.h"

#include <QTest>

using namespace reader;

class ColorTest : public QObject {
    Q_OBJECT

private slots:
    void readsCss_data()
    {
        QTest::addColumn<QString>("css");
        QTest::addColumn<QString>("argb"); // empty: none
        QTest::addColumn<bool>("reported");
        // Numbers out of range keep their low eight bits: in rgb(300, 0, -1), 300 becomes 0x2c and
        // -1 becomes 0xff. An empty argb without a report means that the text gives no colour and
        // no warning either.
        const struct {
            const char* css;
            const char* argb;
            bool reported = false;
        } cases[] = {
            {"#FF0000", "ffff0000"},
            {"  #ff0000 ", "ffff0000"},
            {"#80ff0000", "80ff0000"},
            {"#f00", "00000f00"},
            {"#", "", true},
            {"#0xff00", "", true},
            {"#-ff0000", "", true},
            {"##ff0000", "", true},
            {"rgb(300, 0, -1)", "ff2c00ff"},
            {"RGBA(0,0,0,0.5)", "80000000"},
            {"rgba(0,0,0)", "ff000000"},
            {"rgb(1,2)", ""},
            {"rgb(50%, 0, 0)", "", true},
            {"rgb(1.0, 0, 0)", "", true},
            {"rgba(0,0,0,x)", "", true},
            {"hsla(120, 100%, 50%, 0.5)", "8000ff00"},
            {"hsl(0, 0%, 100%)", "ffffffff"},
            {"hsl(-120, 100%, 50%)", "ff0000ff"},
            {"hsl(210, 50%, 40%)", "ff336699"},
            {"hsl(0.5turn, 0, 0)", "", true},
            {"hsl(inf, 0, 0)", "", true},
            {"hsl(1 2 3)", ""},
            {"Navy", "ff0d47a1"},
            {"lightslategrey", "ffbdbdbd"},
            {"fuchsia", "ffe040fb"},
            {"transparent", ""},
            {" ", ""},
        };
        for (const auto& [css, argb, reported] : cases)
            QTest::newRow(css) << css << argb << reported;
    }
    void readsCss()
    {
        QFETCH(QString, css);
        QFETCH(QString, argb);
        QFETCH(bool, reported);
        // Must be set up before fromCss runs. The row fails if an expected warning doesn't come,
        // or if an unexpected one does.
        if (reported)
            QTest::ignoreMessage(QtWarningMsg, qPrintable("无法解析的颜色字符串: " + css));
        else
            QTest::failOnWarning(QRegularExpression("."));
        const auto color = ColorExt::fromCss(css);
        // QString::number leaves out leading zeros, so 0xf00 is padded from "f00" to "00000f00".
        QCOMPARE(color ? QString::number(color->toArgb(), 16).rightJustified(8, u'0') : QString(), argb);
    }

    void channelsStayReal()
    {
        // Rounded to eight bits, 0.123 would come back as 31 / 255, about 0.1216.
        QCOMPARE(ColorExt::fromCss("rgba(0,0,0,0.123)")->alpha, 0.123);
        QVERIFY(!ColorExt::fromCss(std::nullopt));
        const Color grey = ColorExt::stress(Color::fromArgb(0x80000000));
        QCOMPARE(grey, (Color {128 / 255.0, 0.3, 0.3, 0.3}));
        // 0.3 * 255 is 76.5, which is rounded up to 77, or 0x4d.
        QCOMPARE(grey.toArgb(), 0x804d4d4du);
        QCOMPARE(ColorExt::stress(Color::fromArgb(0xffffffff)).toArgb(), 0xffb3b3b3u);
        for (const quint32 argb : {0u, 0x12345678u, 0xffffffffu})
            QCOMPARE(Color::fromArgb(argb).toArgb(), argb);
    }

    void everyCssNameHasAColor() { QCOMPARE(ColorExt::cssNamedColors().size(), 148); }
};

QTEST_GUILESS_MAIN(ColorTest)
#include "color_test.moc"
