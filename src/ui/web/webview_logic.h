// A web page with an address field: to look things up, to sign in to sites, and to make a book of a novel.
//
// Route "/web". Parameters: url, title, readonly, transcode (a button makes a book of the page), compact (no bars), page
// (the address leads to one though it ends like a file's), callback (closes with the first address that holds this text,
// percent-encoded). The argument may be a map with HTML to show instead of the address: data, baseUrl, and in headers a
// User-Agent; and the source for which the page is opened (see `visitFor`).
#pragma once

#include "base/reload.h"
#include "ui/navigation/logic.h"
#include "ui/web/in_app_web_view.h"

#include <qqmlregistration.h>

namespace reader {

class WebviewLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::InAppWebView* page READ page CONSTANT)
    Q_PROPERTY(bool compact MEMBER m_isCompact CONSTANT)
    Q_PROPERTY(bool transcode MEMBER m_isTranscoding CONSTANT)
    Q_PROPERTY(bool readonly MEMBER m_isReadonly CONSTANT)
    // The view only waits for the page to be sent back.
    Q_PROPERTY(bool callback READ hasCallback CONSTANT)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(bool newAddress READ hasNewAddress NOTIFY changed)
    Q_PROPERTY(bool forward READ canGoForward NOTIFY changed)
    Q_PROPERTY(bool favourite MEMBER m_isFavourite NOTIFY changed)
    Q_PROPERTY(bool book READ isBook NOTIFY changed)
    Q_PROPERTY(bool reading READ isReading NOTIFY changed)
    Q_PROPERTY(bool fullScreen READ isFullScreen NOTIFY changed)
    // Scrolling hides the bar.
    Q_PROPERTY(bool bar MEMBER m_hasBar NOTIFY barChanged)

public:
    InAppWebView* page() const { return m_page.get(); }
    bool hasCallback() const { return m_hasCallback; }
    // What the field shows: what the user types; else the address while it has the focus, and site and title when it hasn't.
    QString text() const;
    bool hasNewAddress() const;
    bool canGoForward() const { return m_page->canGoForward(); }
    bool isBook() const { return m_page->isBook(); }
    bool isReading() const { return m_reading.isRunning(); }
    bool isFullScreen() const { return m_page->isFullScreen(); }

    Q_INVOKABLE void setFocused(bool isFocused);
    Q_INVOKABLE void onChanged(const QString& text);
    Q_INVOKABLE void loadUrl(const QString& text);
    // Opens the typed address, or loads the page again.
    Q_INVOKABLE void goBrowse();
    // Closes the view at the first page.
    Q_INVOKABLE void goBack();
    Q_INVOKABLE void goForward() { m_page->goForward(); }
    Q_INVOKABLE void toggleFav();
    Q_INVOKABLE static void toDownload();
    // Makes a book of the page and opens it.
    Q_INVOKABLE void read();

signals:
    void changed();
    void barChanged();

protected:
    void onInit() override;
    void onReady() override { m_page->open(); }
    void onClose() override;
    bool onBack() override;

private:
    void onPageChanged();
    PageTask<> checkFavourite();
    PageTask<> openBook();

    std::unique_ptr<InAppWebView> m_page;
    bool m_isCompact = false;
    bool m_isTranscoding = false;
    bool m_isReadonly = false;
    bool m_hasCallback = false;
    std::optional<QString> m_typed;
    bool m_isFocused = false;
    bool m_isFavourite = false;
    bool m_hasBar = true;
    QString m_checked;
    PageTask<> m_reading;
    QString m_readAddress;
    Reload m_check {this, &WebviewLogic::checkFavourite, QStringLiteral("looking for a favourite site")};
};

}
