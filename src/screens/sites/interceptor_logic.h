// The rules for links that the user follows in the browser. They are kept; nothing applies them yet.
#pragma once

#include "base/reload.h"
#include "model/interceptor.h"
#include "ui/forms/form_logic.h"
#include "ui/lists/record_list.h"

#include <qqmlregistration.h>

namespace reader {

class InterceptorLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* rules READ rules CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    RecordList<Interceptor, &Interceptor::regex>* rules() { return &m_rules; }
    Reload* reload() { return &m_reload; }

    // No set of rules comes with the program: shows what is stored.
    Q_INVOKABLE void loadDefaults() { m_reload.now(); }
    Q_INVOKABLE void add();
    // These take the pattern of a rule.
    Q_INVOKABLE void edit(const QString& pattern);
    Q_INVOKABLE void toggle(const QString& pattern);
    Q_INVOKABLE void remove(const QString& pattern);

protected:
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();
    PageTask<> openDialog(std::optional<Interceptor> rule);
    PageTask<> write(Task<qint64> task);

    RecordList<Interceptor, &Interceptor::regex> m_rules {
        {"pattern", &Interceptor::regex}, {"active", [](const Interceptor& rule) { return rule.enabled > 0; }}};
    Reload m_reload {this, &InterceptorLogic::load, QStringLiteral("loading the rules for links")};
};

// The dialog in which the user adds or changes one.
class InterceptorEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString pattern READ pattern WRITE setPattern NOTIFY changed)
    Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY changed)

public:
    explicit InterceptorEditLogic(std::optional<Interceptor> rule);

    QString title() const;
    const QString& pattern() const { return m_rule.regex; }
    void setPattern(const QString& pattern);
    bool isActive() const { return m_rule.enabled > 0; }
    void setActive(bool active);
    // What is wrong with a pattern; empty for nothing.
    Q_INVOKABLE static QString problemOf(const QString& pattern);

signals:
    void changed();

protected:
    Task<bool> save() override;

private:
    const std::optional<Interceptor> m_before;
    Interceptor m_rule;
};

}
