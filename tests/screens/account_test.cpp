// The pages of the account, over a service that answers.
#include "screens/account/avatar_logic.h"
#include "screens/account/deactivate_logic.h"
#include "screens/account/image_cropper_logic.h"
#include "screens/account/real_name_logic.h"
#include "screens/account/user_logic.h"
#include "screens/mine/my_logic.h"

#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "support/account_service.h"
#include "support/program.h"
#include "ui/dialogs/verification_code_dialog.h"
#include "ui/navigation/navigator.h"
#include "ui/pictures/picture_cache.h"

#include <QApplication>
#include <QImageWriter>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;

// Drives the logic of the account pages through the real navigator, with a local service and a
// fake screen that supplies answers and records what is said. Service, program and root page last
// for the whole run, while the screen is new for each test.
class AccountTest : public QObject {
    Q_OBJECT

    std::unique_ptr<AccountService> m_service;
    // Not owned; init() points it at a newly installed screen before every test.
    FakeScreen* m_screen = nullptr;

    // The logic has to be registered by the time open() returns, as the result of find() is
    // dereferenced at once. Don't use the reference after the page has closed.
    template <typename L> static L& openPage(const char* route, const QVariant& argument = {})
    {
        Navigator::shared().open(QString::fromLatin1(route), argument);
        return *Logic::find<L>();
    }
    // The next thing that is said.
    bool says(const char* text)
    {
        // Takes the oldest message off the list, so successive calls must follow the order in
        // which messages appear. If none comes within 30 seconds, the && stops before takeFirst()
        // can touch an empty list.
        return QTest::qWaitFor([this] { return !m_screen->toasts.isEmpty(); }, 30'000)
            && m_screen->toasts.takeFirst().endsWith(Trans::tr(text));
    }

private slots:
    void initTestCase()
    {
        // Comes before the program starts: the tests sign in, clear login data and write the
        // avatar file, which must happen in the test home.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        m_service = std::make_unique<AccountService>();
        Navigator::shared().open(QStringLiteral("/"));
    }
    void init()
    {
        m_screen = &FakeScreen::install();
        m_screen->answer = 1;
    }
    void cleanup()
    {
        // Closes whatever a test left open, down to the root page opened in initTestCase().
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
    }
    void cleanupTestCase() { m_service.reset(); }

    void masks_data()
    {
        QTest::addColumn<QString>("phone");
        QTest::addColumn<QString>("email");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("idCard");
        QTest::addColumn<QStringList>("shown");
        // A phone number keeps three digits in front and four behind. Of the mail name "lisi" two
        // letters stay, of a real name the first character, with one star for each other. An
        // identity number keeps four characters at both ends.
        QTest::newRow("usual") << "13812345678" << "lisi@a.cn" << "李小四" << "11010119900307123X"
                               << QStringList {"138****5678", "li***@a.cn", "李**", "1101**********123X"};
        // Six digits of a phone number are shown whole, while seven, in the next row, are masked.
        // A mail name of two letters keeps one.
        QTest::newRow("short") << "123456" << "ab@a.cn" << "李" << "1234567"
                               << QStringList {"123456", "a***@a.cn", "李", "1234567"};
        // The first character of this name takes two UTF-16 units, so the mask must count
        // characters, not units. An address with nothing before the @ stays as it is.
        QTest::newRow("odd") << "1234567" << "@a" << "𠮷田" << "12345678" << QStringList {"123****4567", "@a", "𠮷*", "12345678"};
        // Missing phone and mail show the "unbound" text, whereas a missing name or identity
        // number stays empty.
        const QString none = Trans::tr("account_unbound");
        QTest::newRow("nothing") << "" << "" << "" << "" << QStringList {none, none, "", ""};
    }
    void masks()
    {
        QFETCH(QString, phone);
        QFETCH(QString, email);
        QFETCH(QString, name);
        QFETCH(QString, idCard);
        // The four getters are static and read the stored user, so no page has to be open.
        PrefsSystem::casdoorUser.set(
            Json {{"owner", "reader"}, {"id", "1"}, {"phone", phone}, {"email", email}, {"realName", name}, {"idCard", idCard}});
        const QStringList shown {
            UserLogic::phone(), UserLogic::email(), RealNameLogic::knownName(), RealNameLogic::knownIdCard()};
        QTEST(shown, "shown");
    }

    void accountTile()
    {
        // masks() leaves a user in the preferences, which would hide the sign-in label.
        PrefsSystem::clearLoginInfo();
        auto& mine = openPage<MyLogic>("/mine");
        QCOMPARE(mine.nickname(), Trans::tr("mine_signIn"));
        // Must be in place before the click, which starts the sign-in that uses it.
        m_screen->result = AccountService::callback(*m_screen);
        mine.clickUser();
        QTRY_COMPARE(mine.nickname(), "小李");

        // Empties the record, so that the comparison below sees the next click alone.
        m_screen->take(m_screen->questions);
        mine.clickUser();
        QTRY_COMPARE(m_screen->questions, QStringList("/mine/user"));

        // Without the service the account still shows.
        PrefsSystem::accessToken.set("e30.eyJleHAiOjF9.e30");
        AccountService::use("http://127.0.0.1:1");
        m_screen->take(m_screen->questions);
        mine.clickUser();
        QTRY_COMPARE(m_screen->questions, QStringList("/mine/user"));
        // The address is shared by all tests, so the working one is put back.
        AccountService::use(m_service->address());
    }

    void changes()
    {
        AccountService::signIn(*m_screen);
        auto& user = openPage<UserLogic>("/mine/user");
        user.changeNickname();
        // Closes the dialog with the new nickname as its result, as if the user had entered it.
        Navigator::shared().close(QStringLiteral("四"));
        QTRY_COMPARE(user.nickname(), "四");
        QVERIFY(says("account_updateSuccess"));

        user.changeEmail();
        auto* dialog = Logic::find<VerificationCodeDialog>();
        dialog->send("new@b.cn");
        // Waits for both: the code has been sent and the request is over, so that the dialog can
        // take a confirmation.
        QTRY_VERIFY(dialog->isSent() && !dialog->isBusy());
        dialog->confirm("new@b.cn", "1");
        QTRY_VERIFY(!dialog->isBusy());
        QVERIFY(says("account_verifyCodeFailed"));
        // A refused code leaves the dialog open, and the same one accepts the second try.
        dialog->confirm("new@b.cn", "1234");
        QTRY_COMPARE(user.email(), "ne***@b.cn");
        QVERIFY(says("account_updateSuccess"));

        auto& name = openPage<RealNameLogic>("/mine/user/realname");
        // An empty string means valid, anything else is the key of a message. A small x and a
        // space at the end are accepted, an X before the last place is not.
        QCOMPARE(name.checkIdCard("11010119900307123x "), "");
        QCOMPARE(name.checkIdCard("1101011990030712X3"), "account_invalidIdCard");
        // The spaces are trimmed on the way: the user ends up with the bare name.
        name.setProperty("name", " 李四 ");
        name.setProperty("idCard", "11010119900307123x");
        name.commit();
        QTRY_COMPARE(Navigator::shared().current(), "/mine/user");
        QVERIFY(says("account_verifySuccess"));
        QCOMPARE(CasdoorService::user()->realName, "李四");
    }

    void avatar()
    {
        AccountService::signIn(*m_screen);
        QTemporaryDir folder;
        QImage picture(1000, 400, QImage::Format_RGB32);
        picture.fill(Qt::red);
        m_screen->pictures = {folder.filePath("a.png")};
        m_screen->result = m_screen->pictures.first();
        QVERIFY(picture.save(m_screen->pictures.first()));
        auto& page = openPage<AvatarLogic>("/mine/avatar");
        // Both rounds use the same file and the same avatar address. Were the cache to keep the
        // first picture, the second round would find red instead of blue.
        for (const QColor color : {Qt::red, Qt::blue}) {
            picture.fill(color);
            QVERIFY(picture.save(m_screen->pictures.first()));
            page.pickImage();
            QVERIFY(says("common_uploadSuccess"));
            // At the same address lies the new one, smaller; nothing has to load it.
            QVERIFY(page.avatar().startsWith(m_service->address() + "/avatar/reader/li.jpg"));
            const QImage shown(await(PictureCache::fetch(page.avatar(), {}, {})));
            // The picture was 1000 pixels wide, so it has been scaled down.
            QCOMPARE(shown.width(), 512);
            // Leaves room for small colour shifts from JPEG compression.
            QVERIFY(qAbs(shown.pixelColor(9, 9).hue() - color.hue()) < 3);
        }
        AccountService::use("http://127.0.0.1:1");
        page.pickImage();
        QVERIFY(says("common_uploadFailure"));
        AccountService::use(m_service->address());
    }

    void cropping()
    {
        // Held sideways: the left half is black once it is turned.
        QTemporaryDir folder;
        // Stored upright with the lower half black. The quarter turn clockwise makes it 1200 by
        // 800, the size given to begin(), and brings the lower half to the left.
        QImage picture(800, 1200, QImage::Format_RGB32);
        picture.fill(Qt::white);
        // The temporary painter is gone at the end of the statement, so painting is finished
        // before the picture is written.
        QPainter(&picture).fillRect(0, 600, 800, 600, Qt::black);
        const QString path = folder.filePath("a.jpg");
        QImageWriter writer(path);
        writer.setTransformation(QImageIOHandler::TransformationRotate90);
        QVERIFY(writer.write(picture));
        auto& cropper = openPage<ImageCropperLogic>("/mine/imageCropper", path);
        cropper.begin(1200, 800);
        const QRectF square = cropper.part();
        // The part is measured in fractions of the picture, so a square in pixels has unequal
        // fractions: a width of 0.4 and a height of 0.6 are both 480 pixels.
        QCOMPARE(square.width() * 1200, square.height() * 800);

        // The right edge to the middle, then all of it beyond the left one.
        cropper.press({square.right(), 0.5}, {0.02, 0.02});
        cropper.drag({0.5, 0.9});
        cropper.release();
        QCOMPARE(cropper.part(), QRectF(QPointF(square.left(), square.top()), QPointF(0.5, square.bottom())));
        // Away from the edges a press takes hold of the whole part, and the drag to -3 stops at 0.
        cropper.press({0.4, 0.5}, {0.02, 0.02});
        cropper.drag({-3, 0.5});
        cropper.release();
        QCOMPARE(cropper.part().left(), 0.0);
        // Each release made one step, so two undos restore the square. The single redo then brings
        // back the narrowed part, not the move.
        cropper.undo();
        cropper.undo();
        QCOMPARE(cropper.part(), square);
        QVERIFY(!cropper.canUndo());
        cropper.redo();

        cropper.crop();
        QTRY_COMPARE(Navigator::shared().current(), "/");
        const QImage part(kAvatarFile());
        // Half the square's width at its full height gives 1 to 2, saved as 320 by 640.
        QCOMPARE(part.size(), QSize(320, 640));
        // The part ends at the middle, where black meets white, so the second sample keeps a few
        // pixels away from that edge.
        QVERIFY(part.pixelColor(0, 0).lightness() < 9 && part.pixelColor(310, 639).lightness() < 9);

        QFile broken(path);
        QVERIFY(broken.open(QIODevice::WriteOnly) && broken.write("none") == 4);
        broken.close();
        openPage<ImageCropperLogic>("/mine/imageCropper", path).crop();
        // One message in all: the successful crop said nothing, and the unreadable file is
        // reported. The avatar saved before is still there.
        QTRY_COMPARE(m_screen->toasts.size(), 1);
        QCOMPARE(QImage(kAvatarFile()).width(), 320);
    }

    void leaving()
    {
        AccountService::signIn(*m_screen);
        openPage<UserLogic>("/mine/user");
        UserLogic::logout();
        QTRY_COMPARE(Navigator::shared().current(), "/");
        QVERIFY(says("account_logoutSuccess"));

        // Logging out ended the session, so deactivating needs a new one.
        AccountService::signIn(*m_screen);
        openPage<UserLogic>("/mine/user");
        auto& page = openPage<DeactivateLogic>("/mine/user/deactivate");
        // The typed name is trimmed but compared with regard to case.
        QVERIFY(!page.canConfirm("Li") && page.canConfirm(" li "));
        // submit() checks the name itself and does not rely on canConfirm(). After the refusal the
        // page is still open for the second try.
        page.submit("Li");
        QVERIFY(says("account_deactivateInputError"));
        page.submit("li");
        QTRY_COMPARE(Navigator::shared().current(), "/");
        QVERIFY(says("account_deactivateSuccess"));
        QVERIFY(!CasdoorService::user());
    }
};

// Unlike the guiless form, this creates a GUI application before the tests run.
QTEST_MAIN(AccountTest)
#include "account_test.moc"
