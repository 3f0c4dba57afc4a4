// Signing in at the account service, and what goes wrong with it.
#include "net/account/casdoor_service.h"

#include "base/events.h"
#include "settings/folder.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "support/account_service.h"
#include "support/test_site.h"

#include <QTest>
#include <QUrl>

using namespace reader;

namespace {

CasdoorService& account() { return CasdoorService::instance(); }

// Three parts joined by dots, of which only the middle one is built here. "exp" counts seconds
// since 1970, so jwt(1) has expired by any clock. Nothing is signed, so this is of use only where
// the client reads the expiry for itself.
QString jwt(qint64 expiry)
{
    const QByteArray payload = toUtf8(Json {{"exp", expiry}}).toBase64(QByteArray::Base64UrlEncoding);
    return "e30." + QString::fromLatin1(payload) + ".e30";
}

TestSite::Answer json(const char* text) { return {QByteArray(text), "application/json"}; }

// What is stored of the user, as it lies on the disk.
QByteArray stored()
{
    // The flush is started first and the event loop then runs until it is done. Reading the files
    // earlier could show what they held before the last change. WaitForMoreEvents sleeps between
    // events instead of spinning.
    const Deferred<> written = Prefs::accountBox().flush();
    while (!written.isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    QByteArray text;
    // Both texts are joined, so a token that survives in just one of them is found as well. A file
    // that can't be opened adds nothing.
    for (const char* name : {"casdoor_auth.gs", "casdoor_auth.bak"}) {
        QFile file(FsEntities::supportPath() + u'/' + name);
        if (file.open(QIODevice::ReadOnly))
            text += file.readAll();
    }
    return text;
}

}

// Two kinds of counterpart are used: m_service, shared by the tests, carries a sign-in through to
// its end, while a TestSite made inside a test gives fixed answers for failures and delays. The
// login itself lies in PrefsSystem, which is global, so a test relies on init() having cleared it.
class AccountTest : public QObject {
    Q_OBJECT

    std::unique_ptr<AccountService> m_service;
    FakeScreen* m_screen = nullptr;
    // User ids in the order in which LoginSuccessEvent brought them. A second event for one
    // sign-in would show as a second entry.
    QStringList m_signedIn;
    Subscription m_following;

    // Without a service: somebody with tokens that have expired.
    static void pretendSignedIn(const QString& accessToken = jwt(1))
    {
        // Written straight to the settings, so no LoginSuccessEvent is expected and m_signedIn
        // stays empty. The fixed "refresh" is what later checks look for to see whether the login
        // was left alone.
        PrefsSystem::casdoorUser.set(Json {{"owner", "reader"}, {"name", "li"}, {"id", "7"}});
        PrefsSystem::accessToken.set(accessToken);
        PrefsSystem::refreshToken.set("refresh");
    }

private slots:
    void initTestCase()
    {
        // These tests erase and overwrite the stored login. If the path is not the one for tests,
        // a failure here makes Qt Test skip all test functions before a folder is touched.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        FsEntities::initDirs();
        await(Prefs::setup());
        m_service = std::make_unique<AccountService>();
        m_following = Event::bus().on<LoginSuccessEvent>([this](const auto& event) { m_signedIn += event.userId; });
    }
    void init()
    {
        m_screen = &FakeScreen::install();
        // Qt Test runs init() before each function and each data row. The address has to be set
        // again, because the test before may have left it empty or pointing to a TestSite that is
        // gone.
        AccountService::use(m_service->address());
        PrefsSystem::clearLoginInfo();
        m_signedIn.clear();
    }
    void cleanupTestCase() { m_service.reset(); }

    void needsItsSettings()
    {
        AccountService::use({});
        await(account().signIn());
        QCOMPARE(m_screen->toasts, QStringList(Trans::tr("common_unsupported")));
        QVERIFY(m_screen->questions.isEmpty());
        // Who comes from an older version can leave.
        pretendSignedIn();
        // There is still no address, so the stored user has to go without any word from a service.
        await(account().signOut());
        QVERIFY(!CasdoorService::user());
    }

    // A known pair pins down the exact form: SHA-256, then Base64 in the URL alphabet without "="
    // at the end.
    void challenge()
    {
        // RFC 7636, appendix B.
        QCOMPARE(Casdoor::generateCodeChallenge("dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk"),
            "E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM");
    }

    // One login is followed through renewal, change and sign-out, and each step builds on what the
    // one before left in the settings.
    void signsInAndOut()
    {
        AccountService::signIn(*m_screen);
        QCOMPARE(CasdoorService::nickname(), "小李");
        QTRY_COMPARE(m_signedIn, QStringList("7"));
        const QString refreshToken = PrefsSystem::refreshToken();
        // This also shows that stored() can find a token at all. Without it, finding none after
        // the sign-out would prove little.
        QVERIFY(stored().contains(refreshToken.toUtf8()));

        // An expired token is renewed unnoticed, once for all who ask.
        PrefsSystem::accessToken.set(jwt(1));
        // The renewal is held, not awaited, so that updateUser() meets the same expired token
        // while it is under way.
        const auto first = share(account().refreshAccount());
        QVERIFY(await(account().updateUser(Json {{"displayName", "李"}})));
        QTRY_VERIFY(first.isDone());
        QVERIFY(PrefsSystem::refreshToken() != refreshToken);
        QCOMPARE(CasdoorService::nickname(), "李");

        // Copied now, as signOut() removes it from the settings and the last check needs it again.
        const QByteArray token = PrefsSystem::accessToken().toUtf8();
        await(account().signOut());
        QVERIFY(!CasdoorService::user());
        const QByteArray left = stored();
        // One empty object from each of the two files. Any remainder, in the backup too, changes
        // the text, which is then printed.
        QVERIFY2(left == "{}{}", left);

        // The service has heard of it.
        pretendSignedIn(token);
        // The access token from before the sign-out is put back, so the refusal has to come from
        // elsewhere than an empty login.
        QVERIFY(!await(account().refreshAccount()));
    }

    void changes()
    {
        AccountService::signIn(*m_screen);
        // The part from "?" on is cut off before comparing, so the address may carry a query.
        QCOMPARE(await(account().updateAvatar("123")).section('?', 0, 0), m_service->address() + "/avatar/reader/li.jpg");
        QVERIFY(CasdoorService::user()->avatar->startsWith(m_service->address()));

        QVERIFY(await(account().sendVerificationCode("b@b.cn", "email")));
        // A wrong code gives false, not an exception, and doesn't use up the code that was sent:
        // "1234" still works afterwards.
        QVERIFY(!await(account().resetEmailOrPhone("b@b.cn", "email", "1")));
        QVERIFY(await(account().resetEmailOrPhone("b@b.cn", "email", "1234")));
        QCOMPARE(CasdoorService::user()->email, "b@b.cn");

        QVERIFY(!await(account().verifyIdentification("1", "张三")));
        QVERIFY(await(account().verifyIdentification("1", "李四")));
        QCOMPARE(CasdoorService::user()->realName, "李四");
        QVERIFY(!await(account().updateUser(Json::object())));
    }

    void signInFails_data()
    {
        QTest::addColumn<QString>("callback");
        QTest::addColumn<QByteArray>("tokens");
        QTest::addColumn<QByteArray>("user");
        const QString good = QStringLiteral("http://maker.test/callback?code=1&state=%1");
        const QByteArray tokens = R"({"access_token": "a", "refresh_token": "r"})";
        // arg() puts the real state in place of %1, so "x%1" differs from it whatever it is. The
        // next row keeps the right state, which leaves the missing code as the reason to fail.
        QTest::newRow("another state") << "http://maker.test/callback?code=1&state=x%1" << tokens << QByteArray();
        QTest::newRow("no code") << "http://maker.test/callback?error=denied&state=%1" << tokens << QByteArray();
        QTest::newRow("no token") << good << QByteArray(R"({"error": "invalid_grant"})") << QByteArray();
        QTest::newRow("a web page") << good << QByteArray("<html>") << QByteArray();
        QTest::newRow("no user") << good << tokens << QByteArray(R"({"status": "error", "msg": "login"})");
        QTest::newRow("nameless user") << good << tokens << QByteArray(R"({"status": "ok", "data": {}})");
    }
    void signInFails()
    {
        QFETCH(QString, callback);
        QFETCH(QByteArray, tokens);
        QFETCH(QByteArray, user);
        const QString state = QUrlQuery(QUrl(AccountService::callback(*m_screen))).queryItemValue("state");
        TestSite site;
        site.on("/api/login/oauth/access_token", {tokens, tokens.startsWith('<') ? "text/html" : "application/json"});
        site.on("/api/get-account", {user, "application/json"});
        AccountService::use(site.url());
        // Who was signed in stays so.
        pretendSignedIn();

        m_screen->result = callback.arg(state);
        QVERIFY_THROWS_EXCEPTION(Error, await(account().signIn()));
        // Lets an event that is still queued arrive. Otherwise the empty list could just mean that
        // it was read too early.
        QCoreApplication::processEvents();
        QCOMPARE(m_signedIn, QStringList());
        QCOMPARE(PrefsSystem::refreshToken(), "refresh");
    }

    void refusals_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("tokens");
        QTest::addColumn<QByteArray>("reply");
        QTest::addColumn<bool>("staysSignedIn");
        const QByteArray good = R"({"access_token": "a"})";
        QTest::newRow("the server is ill") << 500 << good << QByteArray() << true;
        QTest::newRow("a hotel's page") << 200 << QByteArray("<html>") << QByteArray() << true;
        QTest::newRow("refresh token refused") << 401 << good << QByteArray() << false;
        QTest::newRow("no new token") << 200 << QByteArray("{}") << QByteArray() << false;
        // This row and the next share status 200 and "error". Only the message differs, and it
        // decides whether the user is signed out.
        QTest::newRow("access token refused")
            << 200 << good << QByteArray(R"({"status": "error", "msg": "ACCESS TOKEN!"})") << false;
        QTest::newRow("another refusal") << 200 << good << QByteArray(R"({"status": "error", "msg": "wrong code"})") << true;
    }
    void refusals()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, tokens);
        QFETCH(QByteArray, reply);
        QFETCH(bool, staysSignedIn);
        TestSite site;
        TestSite::Answer answer(tokens, tokens.startsWith('<') ? "text/html" : "application/json");
        answer.status = status;
        site.on("/api/login/oauth/refresh_token", answer);
        site.on("/api/get-account", {reply, "application/json"});
        AccountService::use(site.url());
        pretendSignedIn();
        // False in every row, so the result alone doesn't tell whether the user is still signed
        // in.
        QVERIFY(!await(account().refreshAccount()));
        // An empty reply marks the rows where the renewal itself fails, and then the account must
        // not be asked for. In the others it is asked for once, without a second try.
        QCOMPARE(site.count("/api/get-account"), reply.isEmpty() ? 0 : 1);
        QCOMPARE(CasdoorService::user().has_value(), staysSignedIn);
        QCOMPARE(PrefsSystem::refreshToken(), staysSignedIn ? "refresh" : "");
    }

    void lateReplies()
    {
        TestSite site;
        site.on("/api/get-account",
            json(R"({"status": "ok", "data": {"owner": "reader", "name": "li", "id": "7"}})")
                .after(std::chrono::milliseconds(300)));
        site.on("/api/logout", json("{}"));
        AccountService::use(site.url());
        pretendSignedIn("token");
        const auto late = share(account().refreshAccount());
        // The request has to have arrived before signOut() starts, so that the sign-out falls into
        // the 300 ms before the answer.
        QTRY_COMPARE(site.count("/api/get-account"), 1);
        await(account().signOut());
        // The answer names a valid user. It is waited for, since the check below means something
        // only once it has come in.
        QTRY_VERIFY(late.isDone());
        QVERIFY(!CasdoorService::user());
    }
};

QTEST_GUILESS_MAIN(AccountTest)
#include "account_test.moc"
