// The page on which a book is heard. The voice itself is TtsService, in QML `Speech`.
#pragma once

#include "base/reload.h"
#include "model/tts_voice.h"
#include "ui/books/toc_logic.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class TtsLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // Until the book is there with which the page was opened.
    Q_PROPERTY(bool opening READ isOpening NOTIFY openingChanged)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::TocLogic* toc READ toc CONSTANT)
    Q_PROPERTY(QString voiceName READ voiceName NOTIFY voiceChanged)
    // The system's voice tells nobody how loud it is.
    Q_PROPERTY(bool hasLoudness READ hasLoudness NOTIFY voiceChanged)
    // The chapter comes from a site, and may be asked for again.
    Q_PROPERTY(bool canRefresh READ canRefresh NOTIFY bookChanged)
    // Seconds that this book's chapters begin later and end earlier; 0 for what holds for all.
    Q_PROPERTY(int skipBeginning READ skipBeginning WRITE setSkipBeginning NOTIFY skipsChanged)
    Q_PROPERTY(int skipEnding READ skipEnding WRITE setSkipEnding NOTIFY skipsChanged)

public:
    bool isOpening() const { return m_isOpening; }
    Reload* reload() { return &m_reload; }
    TocLogic* toc() { return &m_toc; }
    QString voiceName() const { return m_voice.showName(); }
    bool hasLoudness() const;
    static bool canRefresh();
    static int skipBeginning();
    void setSkipBeginning(int seconds);
    static int skipEnding();
    void setSkipEnding(int seconds);

    // The list of chapters begins at the one that is heard.
    Q_INVOKABLE void prepareToc();
    // Shows the words that are heard in their book.
    Q_INVOKABLE void toWords();
    Q_INVOKABLE void refreshChapter();

signals:
    void openingChanged();
    void voiceChanged();
    void bookChanged();
    void skipsChanged();

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> open();
    PageTask<> loadVoice();
    PageTask<> showWords();

    bool m_isOpening = false;
    TtsVoice m_voice;
    TocLogic m_toc;
    Reload m_reload {this, &TtsLogic::open, QStringLiteral("opening a book to listen to")};
    Reload m_voiceLoad {this, &TtsLogic::loadVoice, QStringLiteral("looking up the voice")};
};

}
