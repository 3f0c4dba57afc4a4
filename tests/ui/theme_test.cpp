/*
 * Measures whether colour schemes computed from a seed are readable, whether font files of one
 * family stay apart, and how theme data passes down a tree of items. Schemes are built by a helper
 * and judged by contrast ratio; fonts are judged by the ink they leave on an image. The folders
 * and the QML engine are set up once before the first test, and the font test copies its files
 * into one of those folders. The application theme is global, and the last test leaves it changed.
 */
#include "settings/folder.h"
#include "settings/prefs_system.h"
#include "support/outcome.h"
#include "ui/qml_module.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/fonts.h"
#include "ui/theme/theme.h"

#include <QPainter>
#include <QQmlEngine>
#include <QQuickItem>
#include <QTest>

#include <cmath>
#include <numeric>

using namespace reader;

namespace {

// Undoes the sRGB curve of each channel, which is a straight line near black and a power above it,
// then weighs the channels as the eye does. The weights add up to 1, so black gives 0 and white 1.
// Alpha is ignored.
double luminance(const QColor& color)
{
    const auto part = [](double value) { return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4); };
    return 0.2126 * part(color.redF()) + 0.7152 * part(color.greenF()) + 0.0722 * part(color.blueF());
}

// As the accessibility guidelines measure it: 1 to 21, and from 4.5 on text is easy to read.
double contrast(const QColor& a, const QColor& b)
{
    const auto [dark, light] = std::minmax(luminance(a), luminance(b));
    return (light + 0.05) / (dark + 0.05);
}

// The seed is ARGB, so it needs FF in front to be opaque.
ThemeData theme(PksAlgorithm algorithm, Brightness brightness, quint32 seed = 0xFF674F55)
{
    return AlgorithmThemeData(algorithm, brightness, QStringLiteral("system"), Color::fromArgb(seed));
}

// Wraps the Deferred that a font loader returns in a Task, the form handed to await() below.
Task<> waitFor(Deferred<> loaded) { co_await loaded; }

}

class ThemeTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        FsEntities::initDirs();
        ui::setupQml(m_engine);
    }

    void textIsReadable_data()
    {
        QTest::addColumn<PksAlgorithm>("algorithm");
        // The rows come from the list of supported algorithms, so one added there is tested
        // without a change here.
        for (const PksAlgorithm algorithm : PksAlgorithmExt::supports())
            QTest::newRow(qPrintable(enumName(algorithm))) << algorithm;
    }
    void textIsReadable()
    {
        QFETCH(PksAlgorithm, algorithm);
        for (const Brightness brightness : {Brightness::light, Brightness::dark}) {
            // Besides an ordinary colour these are extremes: full yellow and blue, and white and
            // black, which have no hue to build on.
            for (const quint32 seed : {0xFF674F55, 0xFFFFFF00, 0xFF0000FF, 0xFFFFFFFF, 0xFF000000}) {
                const ThemeData t = theme(algorithm, brightness, seed);
                QCOMPARE(t.dark, brightness == Brightness::dark);
                // What is drawn comes first, its ground second. A failure names the pair by its
                // place from 0, so pair 7 is onSurface on surface.
                const std::pair<QColor, QColor> pairs[] = {{t.onPrimary, t.primary}, {t.onPrimaryContainer, t.primaryContainer},
                    {t.onSecondary, t.secondary}, {t.onSecondaryContainer, t.secondaryContainer}, {t.onError, t.error},
                    {t.onErrorContainer, t.errorContainer}, {t.onTertiaryContainer, t.tertiaryContainer},
                    {t.onSurface, t.surface}, {t.onSurface, t.surfaceContainerHighest},
                    {t.onSurfaceVariant, t.surfaceContainerHigh}, {t.primary, t.surface}, {t.error, t.surfaceContainerHigh},
                    {t.inverseOnSurface, t.inverseSurface}};
                for (qsizetype i = 0; i < qsizetype(std::size(pairs)); ++i) {
                    const double ratio = contrast(pairs[i].first, pairs[i].second);
                    // The limit lies a little under 4.5: a ratio of 4.45 still passes. The first
                    // pair that fails ends the row.
                    QVERIFY2(ratio >= 4.4,
                        qPrintable(QStringLiteral("pair %1 of seed %2, %3: %4")
                                .arg(i)
                                .arg(seed, 0, 16)
                                .arg(t.dark ? "dark" : "light")
                                .arg(ratio)));
                }
            }
        }
    }

    // Two files of one family are two fonts.
    void facesOfAFamily()
    {
        const auto inkOf = [](const QString& weight) {
            const QString name = QStringLiteral("NotoSansCJK-%1.ttc").arg(weight);
            // QFile::copy doesn't overwrite, so a file left by an earlier run is used as it is.
            QFile::copy(QStringLiteral("/usr/share/fonts/opentype/noto/") + name, Folder::font().filePath(name));
            // The font has to be registered before its family is asked for and drawn with.
            await(waitFor(fontLoaderFor(name).load()));
            // One byte per pixel. Lines of a QImage are padded to multiples of four bytes, and 200
            // is one, so the 12000 bytes summed below are all pixels.
            QImage page(200, 60, QImage::Format_Grayscale8);
            page.fill(Qt::white);
            QPainter painter(&page);
            QFont font(Fonts::family(name));
            font.setPixelSize(40);
            painter.setFont(font);
            painter.drawText(page.rect(), QStringLiteral("从前有座"));
            // Drawing has to be finished before the bytes are read.
            painter.end();
            // White adds 0 and black 255. Starting from 0.0 makes the sum a double.
            return std::accumulate(page.constBits(), page.constBits() + page.sizeInBytes(), 0.0,
                [](double ink, uchar light) { return ink + 255 - light; });
        };
        const double regular = inkOf("Regular");
        QVERIFY(regular > 0);
        // If both names led to the same face, the ink would be equal and the factor 1, well below
        // 1.2.
        QVERIFY(inkOf("Bold") > 1.2 * regular);
    }

    void algorithmsThatAreNotOffered()
    {
        QCOMPARE(theme(PksAlgorithm::material, Brightness::dark), theme(PksAlgorithm::chroma, Brightness::dark));
        // Shows that the algorithm does make a difference, so the equality above isn't true of
        // just any two.
        QVERIFY(theme(PksAlgorithm::vibrant, Brightness::light) != theme(PksAlgorithm::chroma, Brightness::light));
    }

    // A theme counts for everything below its item, wherever that moves.
    void inheritance()
    {
        const ThemeData light = theme(PksAlgorithm::chroma, Brightness::light);
        const ThemeData dark = theme(PksAlgorithm::chroma, Brightness::dark);
        Theme::setApplication(light);

        QQuickItem page;
        auto* panel = new QQuickItem(&page);
        auto* text = new QQuickItem(panel);
        QCOMPARE(Theme::of(text)->surface(), light.surface);
        Theme::of(panel)->setData(dark);
        QCOMPARE(Theme::of(text)->surface(), dark.surface);
        QCOMPARE(Theme::of(&page)->surface(), light.surface);
        // Moves the item in the scene only: as a QObject it still belongs to the panel, and the
        // page on the stack frees both.
        text->setParentItem(&page);
        QCOMPARE(Theme::of(text)->surface(), light.surface);
        text->setParentItem(panel);
        // The text is back below a dark panel here, so it turns light through the reset, not
        // through the move.
        Theme::of(panel)->resetData();
        QCOMPARE(Theme::of(text)->surface(), light.surface);
        // Items that already have their Theme object must hear of a new application theme as well.
        Theme::setApplication(dark);
        QCOMPARE(Theme::of(text)->surface(), dark.surface);
    }

private:
    QQmlEngine m_engine;
};

QTEST_MAIN(ThemeTest)
#include "theme_test.moc"
