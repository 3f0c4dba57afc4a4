// The open book's bookmarks, and those of them that lie on the page in view. Their page numbers mean one layout only: what
// they go by is the text that they hold.
#pragma once

#include "base/reload.h"
#include "model/bookmark.h"
#include "reader/pages/page_data.h"
#include "reader/panels/place_list.h"

#include <qqmlregistration.h>

namespace reader {

class Bookmark3rdLogic : public PlaceList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit Bookmark3rdLogic(Reader3rdLogic& reader) : PlaceList(reader) { }

    RecordModel* list() override { return &m_list; }
    // Loads the bookmarks from the library, whenever they have changed there.
    void reload() { m_load.now(); }
    PageTask<> load();
    // Tells the reader whether one lies on the page in view.
    void mark();

    Q_INVOKABLE void toBookmark(const QString& id);
    Q_INVOKABLE void remove(const QString& id);
    // On the page in view: takes away the first that lies there, or adds one.
    void toggle();

    qint64 pageOf(const Bookmark& bookmark, const ReaderPages& pages) const;

protected:
    void show() override;

private:
    std::optional<Bookmark> inView() const;
    void write(Task<> task, const QString& action);

    RecordList<Bookmark, &Bookmark::id> m_list {{"markId", &Bookmark::id}, {"chapterName", &Bookmark::chapterName},
        {"words", &Bookmark::content}, {"ago", &Bookmark::ago}};
    Reload m_load {this, &Bookmark3rdLogic::load, QStringLiteral("loading bookmarks")};
};

}
