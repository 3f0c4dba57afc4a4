/*
 * Keeps the list that Logic::find searches, newest last, and passes a page's questions to its
 * route, if it has one.
 */
#include "ui/navigation/logic.h"

#include "base/task.h"
#include "ui/navigation/route.h"

namespace reader {

Logic::Logic() { living().push_back(this); }

// Finds nothing to erase when end() ran before.
Logic::~Logic() { std::erase(living(), this); }

std::vector<Logic*>& Logic::living()
{
    static std::vector<Logic*> logics;
    return logics;
}

QVariant Logic::argumentValue() const { return m_route ? m_route->argument() : QVariant(); }

std::optional<QString> Logic::parameter(const QString& name) const { return m_route ? m_route->parameter(name) : std::nullopt; }

void Logic::close(const QVariant& result)
{
    if (m_route)
        m_route->close(result);
}

void Logic::end()
{
    // onClose runs first, while the logic can still be found and its subscriptions are alive.
    guarded("closing a page", [this] { onClose(); });
    m_hasEnded = true;
    std::erase(living(), this);
    m_subscriptions.clear();
}

}
