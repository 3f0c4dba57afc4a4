// The C++ side of a screen: what its page shows and does. Each open page has its own, made and ended by its route.
//
//   class ShelfLogic : public Logic {
//       Q_OBJECT
//       Q_PROPERTY(int count READ count NOTIFY countChanged)
//   protected:
//       void onReady() override { follow<ShelfEvent>([this](const ShelfEvent&) { reload(); }); }
//   };
//
// The page declares `required property ShelfLogic logic`. Other code finds a living one with Logic::find<ShelfLogic>().
#pragma once

#include "base/event_bus.h"
#include "base/subscription.h"

#include <QObject>
#include <QVariant>
#include <qqmlregistration.h>

#include <optional>
#include <vector>

namespace reader {

class Route;

class Logic : public QObject {
    Q_OBJECT
    QML_ELEMENT

public:
    Logic();
    ~Logic() override;

    // The newest living one of the type, also by an interface that it implements; with a tag, the one that has it.
    template <typename L> static L* find()
    {
        for (auto each = living().rbegin(); each != living().rend(); ++each) {
            if (auto* logic = dynamic_cast<L*>(*each))
                return logic;
        }
        return nullptr;
    }
    template <typename L> static L* find(const QString& tag)
    {
        for (auto each = living().rbegin(); each != living().rend(); ++each) {
            if (auto* logic = dynamic_cast<L*>(*each); logic && (*each)->tag() == tag)
                return logic;
        }
        return nullptr;
    }

    // Tells apart the logics of several open pages of a kind. Set it in onInit.
    const QString& tag() const { return m_tag; }
    void setTag(const QString& tag) { m_tag = tag; }

    // What the page was opened with: none when there is no argument or one of another type.
    template <typename T> std::optional<T> argument() const
    {
        const QVariant value = argumentValue();
        return value.metaType() == QMetaType::fromType<T>() ? std::optional<T>(value.value<T>()) : std::nullopt;
    }
    // A parameter of the route's name; none when it isn't there.
    std::optional<QString> parameter(const QString& name) const;
    Route* route() const { return m_route; }
    // The page was left, though its view may still take its leave.
    bool hasEnded() const { return m_hasEnded; }

    // Closes the page, whatever lies above it, and hands back the result.
    Q_INVOKABLE void close(const QVariant& result = {});

protected:
    // Before the page is made: its first look depends on it.
    virtual void onInit() { }
    // When the page stands: load and subscribe here.
    virtual void onReady() { }
    // When the page was left. Subscriptions and the object itself end afterwards by themselves.
    virtual void onClose() { }
    // The user wants to leave, by Escape, the back button or the title bar's arrow. True keeps the page open: it has
    // closed something of its own, or asks first and closes itself.
    virtual bool onBack() { return false; }

    // Ends with the page.
    void keep(Subscription subscription) { m_subscriptions.push_back(std::move(subscription)); }
    template <typename E> void follow(std::function<void(const E&)> listener) { keep(Event::bus().on<E>(std::move(listener))); }

private:
    friend class Route;
    static std::vector<Logic*>& living();
    QVariant argumentValue() const;
    void end();

    Route* m_route = nullptr;
    bool m_hasEnded = false;
    QString m_tag;
    std::vector<Subscription> m_subscriptions;
};

}
