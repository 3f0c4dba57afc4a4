// Shows one view offscreen and saves a picture of it; tools/shot says how.
#include "base/get_ext.h"
#include "books/import/file_import.h"
#include "model/book.h"
#include "model/book_group.h"
#include "model/taobaoke_goods.h"
#include "settings/date_time_ext.h"
#include "settings/hot_key.h"
#include "settings/trans.h"
#include "support/program.h"
#include "support/sample_library.h"
#include "support/sample_sites.h"
#include "support/sample_user.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/qml_module.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/fonts.h"
#include "ui/theme/theme.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QPainter>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QTemporaryDir>
#include <QTimer>

using namespace reader;

namespace {

// Records for the samples: Samples.book({name: "…", author: "…"}), with the keys that stored books have.
class Samples : public QObject {
    Q_OBJECT

public:
    // Keys that are left out count as not loading and a weight of 0. These two are set on the
    // finished book, apart from what fromJson() reads.
    Q_INVOKABLE static QVariant book(const QVariantMap& fields)
    {
        const BookPtr book = Book::fromJson(toJson(fields));
        book->chaptersLoading = fields.value(QStringLiteral("loading")).toBool();
        book->sourceWeight = fields.value(QStringLiteral("sourceWeight")).toLongLong();
        return QVariant::fromValue(book);
    }
    Q_INVOKABLE static QVariant advert() { return QVariant::fromValue(TaobaokeGoodsPresets::goods_1().toAdBook()); }
    // `state` may name a "cover" and say whether the group is in "editing"; both may be left out.
    Q_INVOKABLE static QVariant group(const QString& name, const QVariantList& books, const QVariantMap& state = {})
    {
        const auto group
            = std::make_shared<BookGroup>(BookGroupFields {1, name, state.value(QStringLiteral("cover")).toString()});
        group->flag = state.value(QStringLiteral("editing")).toBool();
        QList<BookPtr> list;
        // An entry that isn't a book becomes a null pointer in the list, so `books` should come
        // from book() or advert().
        for (const QVariant& book : books)
            list.append(book.value<BookPtr>());
        group->setBooks(list);
        return QVariant::fromValue(group);
    }
    // The name of a new file in the picture folder.
    Q_INVOKABLE static QString picture(const QString& name)
    {
        QImage picture(600, 400, QImage::Format_RGB32);
        QPainter painter(&picture);
        // A new QImage holds arbitrary pixels, so the whole area is painted first.
        painter.fillRect(picture.rect(), QGradient(QGradient::SunnyMorning));
        painter.setBrush(QColor(0x33, 0x66, 0x55));
        // The centre lies 20 below the lower edge: of the ellipse only the part from y = 260 to
        // 400 shows, like a hill.
        painter.drawEllipse(QPointF(300, 420), 320, 160);
        picture.save(Folder::image().filePath(name));
        return name;
    }
    Q_INVOKABLE static QVariant hotKey()
    {
        constexpr qint64 q = 0x70014;
        return QVariant::fromValue(
            HotKey {QStringLiteral("boss"), std::nullopt, q, {HotKeyModifier::alt, HotKeyModifier::control}});
    }

private:
    // Strings stay strings and all else becomes an integer: true turns into 1, and a list, which
    // has no number, into 0.
    static Json toJson(const QVariantMap& fields)
    {
        Json json = Json::object();
        for (auto field = fields.cbegin(); field != fields.cend(); ++field)
            json[field.key().toStdString()]
                = field->typeId() == QMetaType::QString ? Json(field->toString()) : Json(field->toLongLong());
        return json;
    }
};

// Runs from the settings to the saved picture and then ends the program. The order matters:
// preferences, language and theme are set and the samples filled in before the view loads, so that
// it shows them from its first frame; taps, keys and drag follow, and the picture comes last. As a
// coroutine it goes on after main() has entered the event loop, so `options` and `view` have to
// outlive it.
Task<> run(QCommandLineParser& options, QQuickView& view)
{
    startProgram();

    for (const QString& preference : options.values(QStringLiteral("set"))) {
        // Only the first "=" parts name and value: "a=b=c" sets a to "b=c".
        const QString value = preference.section('=', 1);
        // Parses without exceptions. What isn't valid JSON is stored as plain text, so 20 becomes
        // a number and kai a string without needing quotes.
        const Json json = Json::parse(value.toStdString(), nullptr, false);
        Prefs::box().write(preference.section('=', 0, 0), json.is_discarded() ? Json(value.toStdString()) : json);
    }

    const Locale locale = Stored<Locale>::read(Json(options.value(QStringLiteral("locale")))).value();
    // Texts, dates and fonts each keep a language of their own, so all three have to be told.
    Trans::setLocale(locale);
    DateTimeExt::setLocale(locale.language);
    Fonts::setLanguage(locale.language, locale.country.value_or(QString()));
    const bool dark = options.isSet(QStringLiteral("dark"));
    GetExt::setThemeMode(dark ? ThemeMode::dark : ThemeMode::light);
    const QColor seed(options.value(QStringLiteral("seed")));
    Theme::setApplication(AlgorithmThemeData(PksAlgorithm::chroma, dark ? Brightness::dark : Brightness::light,
        QStringLiteral("system"), Color::fromArgb(seed.rgba())));

    ui::setupQml(*view.engine());
    // Has to be registered before a view that imports Reader.Samples is loaded. The engine takes
    // ownership of the object.
    qmlRegisterSingletonType<Samples>("Reader.Samples", 1, 0, "Samples", [](QQmlEngine*, QJSEngine*) { return new Samples; });
    if (const int count = options.value(QStringLiteral("books")).toInt(); count > 0)
        co_await fillSampleLibrary(count);
    if (const int count = options.value(QStringLiteral("sites")).toInt(); count > 0)
        co_await fillSampleSites(7, count);
    if (const int days = options.value(QStringLiteral("read")).toInt(); days > 0)
        co_await fillSampleReading(days);
    if (options.isSet(QStringLiteral("user")))
        signInSampleUser();
    if (const QStringList files = options.values(QStringLiteral("import")); !files.isEmpty())
        co_await FileImport::dealFiles(files, false, false);

    const QString what = options.positionalArguments().value(0);
    // Both a route and an absolute path begin with a slash; it is a route only if no such file
    // exists.
    if (what.startsWith(QLatin1Char('/')) && !QFileInfo(what).isFile()) {
        // Opened before RootView loads, so that the view finds the route already there.
        Navigator::shared().open(what);
        view.setSource(routes::viewUrl(QStringLiteral("Ui/RootView.qml")));
    } else if (QFile::exists(what)) {
        // A relative path is made absolute first, because the URL of a local file needs it.
        view.setSource(QUrl::fromLocalFile(QFileInfo(what).absoluteFilePath()));
    } else {
        view.setSource(routes::viewUrl(what));
    }
    view.setColor(Theme::application().surface);
    view.show();

    // Gives the view time to load and come to rest before the first input.
    co_await sleepFor(std::chrono::milliseconds(options.value(QStringLiteral("wait")).toInt()));
    for (const QString& place : options.values(QStringLiteral("tap"))) {
        const QPointF point(place.section(',', 0, 0).toDouble(), place.section(',', 1).toDouble());
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            // The buttons still down once the event has happened: the left one at the press, none
            // at the release.
            const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
            QMouseEvent event(type, point, point, Qt::LeftButton, held, {});
            // An event made by hand has the time 0, which would leave several taps in a row
            // indistinguishable by time.
            event.setTimestamp(quint64(QDateTime::currentMSecsSinceEpoch()));
            QCoreApplication::sendEvent(&view, &event);
        }
        // Questions take no press before.
        co_await sleepFor(std::chrono::milliseconds(700));
    }
    for (const QString& name : options.values(QStringLiteral("key"))) {
        // Takes names as key sequences have them, such as "Ctrl+A" or "Return"; of a longer
        // sequence only the first combination counts.
        const QKeyCombination key = QKeySequence(name)[0];
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            // Only a single character brings text along: "a" types an a, while "Return" arrives as
            // a bare key.
            QKeyEvent event(type, key.key(), key.keyboardModifiers(), name.size() == 1 ? name : QString());
            QCoreApplication::sendEvent(&view, &event);
        }
        co_await sleepFor(std::chrono::milliseconds(100));
    }
    // Anything but four numbers means no drag, including the option left out, which splits into a
    // single empty part.
    if (const QStringList way = options.value(QStringLiteral("drag")).split(','); way.size() == 4) {
        const QPointF from(way[0].toDouble(), way[1].toDouble()), to(way[2].toDouble(), way[3].toDouble());
        constexpr int steps = 10;
        // Eleven events: the press at the start, then ten moves. From x = 100 to 200 they go to
        // 110, 120 and so on up to 200. There is no release, so the picture shows the drag while
        // it is still held.
        for (int i = 0; i <= steps; ++i) {
            const QPointF point = from + (to - from) * i / steps;
            const auto type = i == 0 ? QEvent::MouseButtonPress : QEvent::MouseMove;
            QMouseEvent event(type, point, point, i == 0 ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton, {});
            QCoreApplication::sendEvent(&view, &event);
            // Returns to the event loop, so that the view can react to each step instead of seeing
            // one jump.
            co_await sleepFor(std::chrono::milliseconds(20));
        }
    } else {
        // Outside the window, if not elsewhere: whatever lies in the corner would count as hovered.
        const QString place = options.value(QStringLiteral("hover"));
        const QPointF point(place.section(',', 0, 0).toDouble(), place.section(',', 1).toDouble());
        QMouseEvent move(QEvent::MouseMove, point, point, Qt::NoButton, Qt::NoButton, {});
        QCoreApplication::sendEvent(&view, &move);
    }
    // Leaves time for the effects of the last input to be drawn.
    co_await sleepFor(std::chrono::milliseconds(150));
    const QString file = options.positionalArguments().value(1, QStringLiteral("shot.png"));
    // The picture is saved even if the view has errors, so that one can look at it; the exit code
    // tells the difference.
    const bool saved = view.grabWindow().save(file);
    qInfo().noquote() << (saved ? "saved" : "can't save") << file;
    // 0 only if the file was written and the QML loaded without errors. exit() works only once
    // exec() is running, which the sleeps above have seen to.
    QCoreApplication::exit(saved && view.status() == QQuickView::Ready ? 0 : 1);
}

}

int main(int argc, char** argv)
{
    // An empty home that is deleted when main() ends, so that no run finds data from another. The
    // variables have to be set before the application or the library asks for a folder.
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    // With xcb asked for, the picture is drawn through OpenGL on a real display. Any other value
    // is replaced by the offscreen platform and the software renderer, which need neither display
    // nor graphics card.
    if (qgetenv("QT_QPA_PLATFORM") == "xcb") {
        QQuickWindow::setGraphicsApi(QSGRendererInterface::OpenGL);
    } else {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qputenv("QT_QUICK_BACKEND", "software");
    }
    // Qt heeds this attribute only if it is set before the application object exists.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    QCoreApplication::setApplicationName(QStringLiteral("reader"));

    QCommandLineParser options;
    options.addOptions({
        {QStringLiteral("size"), {}, QStringLiteral("WIDTHxHEIGHT"), QStringLiteral("1024x768")},
        {QStringLiteral("dark"), {}},
        {QStringLiteral("seed"), {}, QStringLiteral("COLOUR"), QStringLiteral("#674F55")},
        {QStringLiteral("locale"), {}, QStringLiteral("LOCALE"), QStringLiteral("zh_CN")},
        {QStringLiteral("books"), {}, QStringLiteral("COUNT"), QStringLiteral("0")},
        {QStringLiteral("sites"), {}, QStringLiteral("COUNT"), QStringLiteral("0")},
        {QStringLiteral("read"), {}, QStringLiteral("DAYS"), QStringLiteral("0")},
        {QStringLiteral("user"), {}},
        {QStringLiteral("import"), {}, QStringLiteral("FILE")},
        {QStringLiteral("set"), {}, QStringLiteral("PREFERENCE=VALUE")},
        {QStringLiteral("tap"), {}, QStringLiteral("X,Y")},
        {QStringLiteral("hover"), {}, QStringLiteral("X,Y"), QStringLiteral("-9,-9")},
        {QStringLiteral("drag"), {}, QStringLiteral("X,Y,X,Y")},
        {QStringLiteral("key"), {}, QStringLiteral("KEY")},
        {QStringLiteral("wait"), {}, QStringLiteral("MILLISECONDS"), QStringLiteral("600")},
    });
    // Ends the program here with a message if an option is unknown or lacks its value.
    options.process(application);

    // On the heap, so that it can be destroyed at a chosen moment below, while the application
    // still exists.
    auto window = std::make_unique<QQuickView>();
    QQuickView& view = *window;
    const QStringList size = options.value(QStringLiteral("size")).split(QLatin1Char('x'));
    // The root item follows the window, so a view of any size of its own fills the picture.
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.resize(size.value(0).toInt(), size.value(1).toInt());
    // Runs up to its first wait and returns; the rest happens within exec().
    start(run(options, view), QStringLiteral("taking a picture"));
    const int code = application.exec();
    // Its lists leave their rows to be deleted later, which ask for their fonts once more.
    window.reset();
    // The event loop has ended and no longer carries out deleteLater(), so it is done by hand
    // while the application and the temporary home are still there.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return code;
}

#include "shot.moc"
