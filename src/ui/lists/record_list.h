// The records that a page lists, and which of them are selected:
//
//   RecordList<ReplaceRule, &ReplaceRule::id> m_rules {{"name", &ReplaceRule::name}, {"applies", [this](const ReplaceRule& rule)
//   { … }}}; m_rules.setRecords(co_await Dbm::replaceRule().gets(m_keyword));
//
//   Q_PROPERTY(reader::RecordModel* rules READ rules CONSTANT)
//   delegate: ListCell { required property string name; required property bool selected; … }
//
// Loaded again, the list keeps its place: records that are known by their key move and change where they are.
#pragma once

#include <QAbstractListModel>
#include <QSet>
#include <QThreadPool>
#include <qqmlregistration.h>

#include <algorithm>
#include <functional>
#include <optional>

namespace reader {

// What QML sees of a RecordList: the roles and `selected`.
class RecordModel : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(int count READ count NOTIFY countChanged)
    Q_PROPERTY(int selectedCount READ selectedCount NOTIFY selectionChanged)

public:
    int count() const { return rowCount(); }
    // Of those that are listed.
    virtual int selectedCount() const = 0;
    bool areAllSelected() const { return count() > 0 && selectedCount() >= count(); }
    Q_INVOKABLE virtual void toggle(int row) = 0;
    // All that are listed, or none of them.
    virtual void toggleAll() = 0;
    // Takes the selection away, also of what is hidden.
    virtual void clearSelection() = 0;

    QHash<int, QByteArray> roleNames() const override;

signals:
    void countChanged();
    void selectionChanged();

protected:
    static constexpr int selectedRole = Qt::UserRole;
    explicit RecordModel(QList<QByteArray> roles) : m_roles(std::move(roles)) { }
    // Another record may stand in a row now: that it is selected, or isn't, changes with it.
    void announce(int first, int last) { emit dataChanged(index(first), index(last)); }
    void announceSelection();

private:
    QList<QByteArray> m_roles;
};

// What becomes of a selected record that a search or a filter hides. Nothing is done to it before it is listed again.
enum class Hidden { staysSelected, isDropped };

template <typename R, auto key> class RecordList : public RecordModel {
public:
    using Key = std::decay_t<std::invoke_result_t<decltype(key), const R&>>;
    struct Role {
        // Read by a member or a function.
        template <typename F>
        Role(const char* name, F read) : name(name)
                                       , read([read](const R& record) { return value(std::invoke(read, record)); })
        {
        }
        QByteArray name;
        std::function<QVariant(const R&)> read;
    };

    RecordList(std::initializer_list<Role> roles, Hidden hidden = Hidden::staysSelected) : RecordList(QList<Role>(roles), hidden)
    {
    }
    RecordList(const QList<Role>& roles, Hidden hidden) : RecordModel(names(roles)), m_roles(roles), m_hidden(hidden) { }

    const QList<R>& records() const { return m_records; }
    // `inPlace`: however much has changed, rows and views stay where they are, and show others. It isn't another list, but the
    // same one in motion.
    void setRecords(const QList<R>& records, bool inPlace = false);
    // Records that aren't listed yet. Takes no longer for a long list.
    void append(const QList<R>& records)
    {
        if (records.isEmpty())
            return;
        beginInsertRows({}, count(), count() + int(records.size()) - 1);
        m_records.append(records);
        endInsertRows();
        emit countChanged();
        if (countSelected())
            emit selectionChanged();
    }
    // Of the first record with the key; -1 for none.
    int rowOf(const Key& wanted) const
    {
        const auto found = std::ranges::find(m_records, wanted, key);
        return found == m_records.end() ? -1 : int(found - m_records.begin());
    }
    // Changes the record where it is; nothing when it has gone meanwhile.
    void change(const Key& wanted, const std::function<void(R&)>& change)
    {
        if (const int row = rowOf(wanted); row >= 0) {
            change(m_records[row]);
            announce(row, row);
        }
    }

    // Of those that are listed, as they were selected: what a bulk action is about.
    QList<Key> selectedKeys() const
    {
        const QSet<Key> listed = m_selected.isEmpty() ? QSet<Key>() : keySet(m_records);
        QList<Key> selected = m_selected;
        selected.removeIf([&](const Key& each) { return !listed.contains(each); });
        return selected;
    }
    // With those that are hidden: what somebody chose in several searches.
    const QList<Key>& chosenKeys() const { return m_selected; }
    // Of those that are listed, in their order.
    QList<R> selected() const
    {
        QList<R> records;
        std::ranges::copy_if(m_records, std::back_inserter(records), [this](const R& record) { return isSelected(record); });
        return records;
    }
    int selectedCount() const override { return m_selectedCount; }
    bool isSelected(const R& record) const { return m_isSelected.contains(std::invoke(key, record)); }
    void toggle(int row) override
    {
        if (row < 0 || row >= count())
            return;
        const Key toggled = std::invoke(key, m_records[row]);
        QList<Key> selected = m_selected;
        if (selected.removeAll(toggled) == 0)
            selected.append(toggled);
        select(selected);
    }
    // Selects these in place of others; also what is still to be listed.
    void select(const QList<Key>& selected);
    void deselect(const QList<Key>& dropped)
    {
        const QSet<Key> isDropped(dropped.begin(), dropped.end());
        QList<Key> selected = m_selected;
        selected.removeIf([&](const Key& each) { return isDropped.contains(each); });
        select(selected);
    }
    void deselectUnlisted() { select(selectedKeys()); }
    void selectAll()
    {
        const QSet<Key> listed = keySet(m_records);
        QList<Key> hidden = m_selected;
        hidden.removeIf([&](const Key& each) { return listed.contains(each); });
        select(hidden + keys(m_records));
    }
    void toggleAll() override { areAllSelected() ? deselect(keys(m_records)) : selectAll(); }
    void clearSelection() override { select({}); }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_records.size()); }
    QVariant data(const QModelIndex& index, int role) const override
    {
        if (!index.isValid() || index.row() >= count())
            return {};
        const R& record = m_records[index.row()];
        if (role == selectedRole)
            return isSelected(record);
        const int place = role - selectedRole - 1;
        return place >= 0 && place < m_roles.size() ? m_roles[place].read(record) : QVariant();
    }

protected:
    // The one to show after a reload, where records are shared objects.
    virtual R renewed(const R& shown, const R& loaded) const { return loaded; }

private:
    // Single moves cost views more than a new start, and that more than other contents.
    static constexpr int mostStepsAnew = 32;
    static constexpr int mostStepsInPlace = 4;

    template <typename T> static QVariant value(const T& value) { return QVariant::fromValue(value); }
    template <typename T> static QVariant value(const std::optional<T>& value)
    {
        return QVariant::fromValue(value.value_or(T()));
    }
    static QList<QByteArray> names(const QList<Role>& roles)
    {
        QList<QByteArray> names;
        std::ranges::transform(roles, std::back_inserter(names), &Role::name);
        return names;
    }
    static QList<Key> keys(const QList<R>& records)
    {
        QList<Key> keys;
        keys.reserve(records.size());
        std::ranges::transform(records, std::back_inserter(keys), key);
        return keys;
    }
    static QSet<Key> keySet(const QList<R>& records)
    {
        const QList<Key> all = keys(records);
        return {all.begin(), all.end()};
    }

    // A change of single rows; new ones come from the first to the last.
    struct Step {
        enum Kind { remove, move, insert } kind;
        int first;
        int last;
    };
    // The steps that lead to these records. None when they are too many: views pay for each, also when all begins anew after
    // it.
    std::optional<QList<Step>> stepsTo(const QList<R>& records, int most) const;
    // For records with the keys of those that are listed.
    void replaceAll(const QList<R>& records);
    // False when too much has changed.
    bool adapt(const QList<R>& records, bool inPlace);
    void showInPlace(const QList<R>& records);
    // True when there are more or fewer than before.
    bool countSelected();

    QList<Role> m_roles;
    Hidden m_hidden;
    QList<R> m_records;
    QList<Key> m_selected;
    QSet<Key> m_isSelected;
    int m_selectedCount = 0;
};

template <typename R, auto key> void RecordList<R, key>::setRecords(const QList<R>& records, bool inPlace)
{
    const int before = count();
    auto old = m_records;
    if (std::ranges::equal(records, m_records, {}, key, key)) {
        replaceAll(records);
    } else if (!adapt(records, inPlace)) {
        if (inPlace && !m_records.isEmpty()) {
            showInPlace(records);
        } else {
            beginResetModel();
            m_records = records;
            endResetModel();
        }
    }
    if (m_hidden == Hidden::isDropped)
        deselectUnlisted();
    if (before != count())
        emit countChanged();
    if (countSelected())
        emit selectionChanged();
    // Thousands of records take longer to free than a frame. Those that somebody still watches are freed here.
    if constexpr (requires(const R& record) { record.use_count(); })
        old.removeIf([](const R& record) { return record.use_count() > 1; });
    QThreadPool::globalInstance()->start([old = std::move(old)] { });
}

template <typename R, auto key> void RecordList<R, key>::replaceAll(const QList<R>& records)
{
    const QList<R> old = std::exchange(m_records, records);
    // Values have nothing to keep, and copying thousands of them takes as long as a frame.
    if constexpr (requires(const R& record) { record.use_count(); }) {
        for (qsizetype i = 0; i < old.size(); ++i)
            m_records[i] = renewed(old[i], records[i]);
    }
    if (!records.isEmpty())
        announce(0, count() - 1);
}

template <typename R, auto key> void RecordList<R, key>::showInPlace(const QList<R>& records)
{
    const int now = int(records.size());
    const int before = count();
    const int staying = std::min(now, before);
    if (staying < before) {
        beginRemoveRows({}, staying, before - 1);
        m_records = m_records.mid(0, staying);
        endRemoveRows();
    }
    m_records = records.mid(0, staying);
    if (staying > 0)
        announce(0, staying - 1);
    if (staying < now) {
        beginInsertRows({}, staying, now - 1);
        m_records = records;
        endInsertRows();
    }
}

template <typename R, auto key>
auto RecordList<R, key>::stepsTo(const QList<R>& records, int most) const -> std::optional<QList<Step>>
{
    QList<Step> steps;
    QList<Key> listed = keys(m_records);
    const QList<Key> wanted = keys(records);
    const QSet<Key> kept(wanted.begin(), wanted.end());
    for (int row = int(listed.size()) - 1; row >= 0; --row) {
        if (kept.contains(listed[row]))
            continue;
        if (steps.size() == most)
            return {};
        steps.append({Step::remove, row, row});
        listed.removeAt(row);
    }
    const QSet<Key> known(listed.begin(), listed.end());
    for (int row = 0; row < wanted.size(); ++row) {
        if (row < listed.size() && listed[row] == wanted[row])
            continue;
        if (steps.size() == most)
            return {};
        if (known.contains(wanted[row])) {
            const auto from = listed.indexOf(wanted[row], row);
            if (from < 0) // Two have one key.
                return {};
            steps.append({Step::move, int(from), row});
            listed.move(from, row);
        } else {
            // Those that come together go in together.
            const int first = row;
            while (row + 1 < wanted.size() && !known.contains(wanted[row + 1]))
                ++row;
            steps.append({Step::insert, first, row});
            // At once: each moves all that follow.
            listed.insert(first, row - first + 1, wanted[first]);
        }
    }
    return listed.size() == wanted.size() ? std::optional(steps) : std::nullopt;
}

template <typename R, auto key> bool RecordList<R, key>::adapt(const QList<R>& records, bool inPlace)
{
    const int mostSteps = inPlace ? mostStepsInPlace : mostStepsAnew;
    if (m_records.isEmpty())
        return records.isEmpty();
    // Each new row needs a view of its own.
    if (inPlace && std::abs(records.size() - m_records.size()) > mostSteps)
        return false;
    const auto steps = stepsTo(records, mostSteps);
    if (!steps)
        return false;
    for (const auto& [kind, first, last] : *steps) {
        if (kind == Step::remove) {
            beginRemoveRows({}, first, last);
            m_records.removeAt(first);
            endRemoveRows();
        } else if (kind == Step::move) {
            beginMoveRows({}, first, first, {}, last);
            m_records.move(first, last);
            endMoveRows();
        } else {
            beginInsertRows({}, first, last);
            m_records.insert(first, last - first + 1, records[first]);
            std::copy(records.begin() + first, records.begin() + last + 1, m_records.begin() + first);
            endInsertRows();
        }
    }
    replaceAll(records);
    return true;
}

template <typename R, auto key> void RecordList<R, key>::select(const QList<Key>& selected)
{
    if (selected == m_selected)
        return;
    m_selected = selected;
    m_isSelected = {selected.begin(), selected.end()};
    countSelected();
    announceSelection();
}

template <typename R, auto key> bool RecordList<R, key>::countSelected()
{
    const auto isSelected = [this](const R& record) { return this->isSelected(record); };
    const int count = m_isSelected.isEmpty() ? 0 : int(std::ranges::count_if(m_records, isSelected));
    return std::exchange(m_selectedCount, count) != count;
}

}
