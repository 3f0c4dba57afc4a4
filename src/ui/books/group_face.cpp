/*
 * Gives QML a group's name, picture, first books and count, read from the group on each request.
 * The editing state is the group's own flag, which the tile and the group's sheet both write, and
 * a notifier passes its changes on.
 */
#include "ui/books/group_face.h"

#include "model/book.h"
#include "settings/trans.h"
#include "ui/books/book_group_panel.h"
#include "ui/pictures/pictures.h"
#include "ui/text/translator.h"

namespace reader {

GroupFace::GroupFace(QObject* parent) : QObject(parent), m_group(BookGroup::empty())
{
    connect(&Translator::shared(), &Translator::languageChanged, this, &GroupFace::changed);
}

void GroupFace::setGroup(const QVariant& group)
{
    const auto given = group.value<BookGroupPtr>();
    m_group = given ? given : BookGroup::empty();
    // Replacing the notifier ends the watch on the former group.
    m_editing = m_group->flag.addNotifier([this] { emit editingChanged(); });
    emit changed();
    emit editingChanged();
}

QString GroupFace::cover() const { return Pictures::localFile(m_group->cover); }

QVariantList GroupFace::books() const
{
    // A smaller group gives fewer; the count below covers the whole group.
    constexpr int shown = 4;
    QVariantList books;
    for (const BookPtr& book : m_group->books().mid(0, shown))
        books.append(QVariant::fromValue(book));
    return books;
}

QString GroupFace::count() const
{
    return Trans::tr(QStringLiteral("group_count"), {{QStringLiteral("m"), QString::number(m_group->books().size())}});
}

void GroupFace::openPanel() const { BookGroupPanel::open(m_group); }

}
