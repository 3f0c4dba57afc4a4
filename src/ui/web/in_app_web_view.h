// A web page inside the program: what it shows, and what it may reach. InAppWebView.qml draws it.
//
// Pages are made by strangers. They reach the web and what their own site has stored; all else after a question, after a
// click, or never.
#pragma once

#include "base/page_task.h"
#include "model/story.h"
#include "ui/web/page_cookies.h"
#include "ui/web/page_input.h"
#include "ui/web/page_questions.h"

#include <QPointer>
#include <QQuickItem>
#include <QSet>
#include <QTimer>
#include <qqmlregistration.h>

namespace reader {

class InAppWebView : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(InAppWebViewLogic)
    QML_UNCREATABLE("")
    // What all pages share in the engine; undefined until the engine is there.
    Q_PROPERTY(QObject* profile MEMBER m_profile NOTIFY engineChanged)
    // No page can be shown on this machine.
    Q_PROPERTY(bool missing MEMBER m_isMissing NOTIFY engineChanged)
    // The page's process has died.
    Q_PROPERTY(bool gone MEMBER m_isGone NOTIFY goneChanged)
    // The view has come to rest.
    Q_PROPERTY(bool stands READ stands WRITE setStands)
    Q_PROPERTY(reader::PageQuestions* questions READ questions CONSTANT)
    Q_PROPERTY(reader::PageInput* input READ input CONSTANT)
    Q_PROPERTY(double progress MEMBER m_progress NOTIFY progressChanged)

public:
    // What a page begins with: HTML that the program has, or an address.
    struct Start {
        QString url;
        QString title;
        QString html;
        QString baseUrl;
        // Instead of the engine's own.
        QString userAgent;
        // Looks for a book on each page.
        bool transcode = false;
        // Once the page is sent to an address that holds this text, it has done its work.
        QString callback;
        // The address ends like a file's, but leads to a page.
        bool isPage = false;
        PageCookies::Source source;
    };
    explicit InAppWebView(Start start);

    // Loads the engine, and then the page.
    void open();
    // Saves the cookies, and gives the engine its own user agent back.
    void close();

    // Of the page in view, or of the one that the user has asked for.
    QString url() const;
    // The page in view is still the one before that.
    bool isComing() const;
    // HTML that the program has. It may count as a page of any site.
    bool isOwnText() const;
    QString title() const;
    bool canGoBack() const { return viewState("canGoBack").toBool(); }
    bool canGoForward() const { return viewState("canGoForward").toBool(); }
    const Story& story() const { return m_story; }
    // The story as the page stands now: the user may have opened the rest of a list.
    PageTask<Story> currentStory();
    bool isBook() const { return m_isBook; }
    PageQuestions* questions() { return &m_questions; }
    PageInput* input() { return &m_input; }

    // Gives the jar what this page's sites have set: requests of book sources are then signed in, too.
    void saveCookies();

    // Opens what the user has typed, be it a file, or searches the web for it.
    PageTask<> loadUrl(QString text);
    void loadHtmlString(const QString& html, const QString& baseUrl = {});
    // Asks once more for what the user waits for.
    Q_INVOKABLE void reload();
    // Shows the address that the page began with in the desktop's browser.
    Q_INVOKABLE void openOutside();
    void goBack() { command("goBack"); }
    void goForward() { command("goForward"); }
    bool isFullScreen() const { return viewState("isFullScreen").toBool(); }
    void leaveFullScreen() { command("fullScreenCancelled"); }
    // Calls the input's `passEscape` once the page is ready for it.
    void offerEscape() { command("offerEscape"); }

    // What the engine tells.
    Q_INVOKABLE void onWebViewCreated(QQuickItem* view);
    Q_INVOKABLE void onLoadStart();
    Q_INVOKABLE void onLoadStop();
    // A load has come to its end, or has failed.
    Q_INVOKABLE void onLoadEnd();
    Q_INVOKABLE void onUpdateVisitedHistory() { emit pageChanged(); }
    // Pages may change without a load.
    Q_INVOKABLE void onUrlChanged();
    Q_INVOKABLE void onProcessGone() { setGone(true); }
    // True keeps the page where it is.
    Q_INVOKABLE bool shouldOverrideUrlLoading(const QUrl& url, bool isMainFrame, bool isNew);
    // A page that wants a window of its own gets this one, if the user has asked for it.
    Q_INVOKABLE void openWindow(const QUrl& url, bool isUserInitiated);
    // The engine can't show what came, and the site calls it a file of that name. Gives the folder where the engine is to
    // write what only the page has, or nothing.
    Q_INVOKABLE QString onDownload(const QUrl& url, const QString& fileName, qint64 size);
    Q_INVOKABLE void onMade(bool isWhole);
    Q_INVOKABLE void onStory(const QVariant& told);

signals:
    void engineChanged();
    void goneChanged();
    void progressChanged();
    // The page has another address, title or history.
    void pageChanged();
    void storyChanged();
    // The user scrolls the page up or down.
    void scrolled(bool down);
    void downloadBegan();
    void calledBack(const QString& address);
    // The page to which adverts lead goes on to this address.
    void leftAdvert(const QString& address);

private:
    struct MadeFile;
    PageTask<> loadEngine();
    // The view must not end inside its own signal.
    void tellLater(void (InAppWebView::*signal)(const QString&), const QString& address);
    // A file without a name is called as its address ends.
    PageTask<> askDownload(QUrl url, QString fileName = {});
    PageTask<> askImport(std::shared_ptr<MadeFile> file);
    void askStory();
    PageTask<> readStory(QVariant told);
    void load(const QUrl& url);
    // Where the page in view wants to go.
    void follow(const QUrl& url);
    // Where the page in view has really come from.
    QUrl origin() const;
    void command(const char* name);
    QVariant viewState(const char* name) const { return m_view ? m_view->property(name) : QVariant(); }
    bool isLoading() const { return viewState("loading").toBool(); }
    bool stands() const { return m_stands.isDone(); }
    void setStands(bool stands);
    void setGone(bool isGone);

    Start m_start;
    PageQuestions m_questions;
    PageInput m_input {*this};
    // Once the engine is there.
    std::optional<PageCookies> m_cookies;
    QObject* m_profile = nullptr;
    QString m_usualUserAgent;
    bool m_isMissing = false;
    bool m_isGone = false;
    Deferred<> m_stands;
    Deferred<> m_created;
    QPointer<QQuickItem> m_view;
    double m_progress = 0;

    // Files that the user has typed, a download that is to be shown as a page, and the last one that the user didn't want.
    QSet<QUrl> m_files;
    QUrl m_letThrough;
    QUrl m_declined;
    // A file that a page's script is writing, with its question.
    std::shared_ptr<MadeFile> m_made;

    Story m_story;
    bool m_isBook = false;
    PageTask<> m_reading;
    std::optional<Deferred<>> m_read;
    // Scripts may write the page after its load: the story is read again, these times at most.
    QTimer m_nextReading;
    int m_readingsLeft = 0;
};

}
