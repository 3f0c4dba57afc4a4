// One step of a long job. Steps form a tree, whose root gives the fraction and the percentage that people see.
#pragma once

#include "base/json.h"

#include <QString>
#include <QTimer>

#include <functional>
#include <memory>
#include <vector>

namespace reader {

class MyProgress {
public:
    explicit MyProgress(QString name = {}, qint64 weight = 1) : m_name(std::move(name)), m_weight(weight) { }
    MyProgress(const MyProgress&) = delete;

    const QString& name() const { return m_name; }
    // The step's share of its parent.
    qint64 weight() const { return m_weight; }
    const std::vector<std::shared_ptr<MyProgress>>& children() const { return m_children; }

    // The step's own fraction done, 0 to 1. Counts only while the step has no children.
    double value() const { return m_value; }
    void setValue(double value);
    // The fraction done of the whole tree below this step.
    double progress() const;
    // The same as "12.34%".
    QString percentage() const;

    // Called after a value has changed. Reaches this step and its direct children, and those added later.
    void setOnChange(std::function<void()> onChange);
    // Gives the child back, so that the step's work can hold it.
    std::shared_ptr<MyProgress> addChild(std::shared_ptr<MyProgress> child);

    // Lets the value of a step without children rise to the target over ten seconds, for work that can't tell how far
    // it is. Ends when something else moves the value past the target, and with the step.
    void autoIncreaseTo(double target);

    Json toJson() const;
    QString toString() const { return toText(toJson()); }

private:
    QString m_name;
    qint64 m_weight;
    double m_value = 0;
    std::function<void()> m_onChange;
    std::vector<std::shared_ptr<MyProgress>> m_children;
    std::unique_ptr<QTimer> m_rise;
};

}
