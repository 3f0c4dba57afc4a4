// What a tile shows of a group of the shelf.
#pragma once

#include "model/book_group.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QVariant>

namespace reader {

class GroupFace : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant group READ group WRITE setGroup NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    // The group's own picture; empty when it has none.
    Q_PROPERTY(QString cover READ cover NOTIFY changed)
    // The books whose covers stand for the group.
    Q_PROPERTY(QVariantList books READ books NOTIFY changed)
    Q_PROPERTY(QString count READ count NOTIFY changed)
    // The user types a new name.
    Q_PROPERTY(bool editing READ isEditing WRITE setEditing NOTIFY editingChanged)

public:
    explicit GroupFace(QObject* parent = nullptr);

    QVariant group() const { return QVariant::fromValue(m_group); }
    void setGroup(const QVariant& group);

    QString name() const { return m_group->groupName; }
    QString cover() const;
    QVariantList books() const;
    QString count() const;
    bool isEditing() const { return m_group->flag.value(); }
    void setEditing(bool editing) { m_group->flag = editing; }

    // Shows what can be done with the group.
    Q_INVOKABLE void openPanel() const;

signals:
    void changed();
    void editingChanged();

private:
    // Never null.
    BookGroupPtr m_group;
    QPropertyNotifier m_editing;
};

}
