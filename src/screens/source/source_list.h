// The book sources that a page lists, as SourceTile shows them.
#pragma once

#include "model/source_face.h"
#include "ui/lists/record_list.h"

namespace reader {

class SourceList : public RecordList<SourceFace, &SourceFace::url> {
    Q_OBJECT

public:
    // With further roles.
    explicit SourceList(const QList<Role>& more = {});

    // Switches the source on or off. The list shows it once it is stored.
    void toggle(const QString& url, bool enabled);
    using RecordList::toggle;
};

}
