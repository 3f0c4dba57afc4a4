// Creates a book source, or changes the BookSourcePtr that it is opened with. It works on a copy: what the user drops reaches
// nobody.
#pragma once

#include "model/book_source.h"
#include "screens/source/source_form_logic.h"

#include <qqmlregistration.h>

namespace reader {

class SourceEditLogic : public SourceFormLogic {
    Q_OBJECT
    QML_ELEMENT

public:
    SourceEditLogic();
    QString name() const override;

protected:
    void onInit() override;
    Task<bool> save() override;
    QString leaveQuestion() const override;

private:
    static QList<Field> listFields(RuleSearch& rule);
    static Task<> write(QPointer<SourceEditLogic> self, BookSourceFields source, std::optional<BookSourceFields> saved);

    BookSourceFields m_source;
    // As it was read or last saved; none for a new one.
    std::optional<BookSourceFields> m_saved;
};

}
