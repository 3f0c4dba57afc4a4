// Runs account_service.cjs while it lives, and makes it the program's account service.
#pragma once

#include "net/account/casdoor_service.h"
#include "settings/prefs_account.h"
#include "source_dir.h"
#include "support/fake_screen.h"
#include "support/outcome.h"

#include <QCoreApplication>
#include <QProcess>

namespace reader {

class AccountService {
public:
    AccountService()
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("NODE_PATH", QCoreApplication::applicationDirPath() + "/../third_party/npm/node_modules");
        m_process.setProcessEnvironment(environment);
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start("node", {READER_SOURCE_DIR "/tests/support/account_service.cjs"});
        // The first line the script prints is its port. If nothing arrives in time, the address
        // stays empty, and so does the endpoint.
        if (m_process.waitForReadyRead())
            m_address = "http://127.0.0.1:" + QString::fromLatin1(m_process.readLine().trimmed());
        PrefsAccount::clientId.set(QStringLiteral("0123456789abcdef0123"));
        PrefsAccount::redirectUri.set(QStringLiteral("http://maker.test/callback?from=reader"));
        use(m_address);
    }
    ~AccountService()
    {
        // The end of its input is the only signal the script gets, so this has to come before the
        // wait.
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }

    const QString& address() const { return m_address; }
    // Static, so a test can point the program elsewhere and return with address().
    static void use(const QString& address) { PrefsAccount::endpoint.set(address); }

    // What the page hands back once the user has signed in there.
    static QString callback(FakeScreen& screen)
    {
        // A sign-in that is given up tells its address.
        screen.result = {};
        await(CasdoorService::instance().signIn());
        HttpRequest request;
        // Cuts out what stands between " url=" and " callback=" in the last question.
        request.url = screen.questions.takeLast().section(QLatin1String(" url="), 1).section(QLatin1String(" callback="), 0, 0);
        // The answer wanted is the redirect itself, whose location header carries the callback.
        request.followRedirects = false;
        return await(http::send(request)).header(QStringLiteral("location"));
    }

    static void signIn(FakeScreen& screen)
    {
        // callback() empties screen.result for its own attempt, so the result is set after it and
        // used by the second signIn.
        screen.result = callback(screen);
        await(CasdoorService::instance().signIn());
    }

private:
    QProcess m_process;
    QString m_address;
};

}
