#include "ui/navigation/logic.h"

#include "ui/navigation/route.h"
#include "ui/text/failure.h"

#include <QPointer>

namespace reader {

Logic::Logic() { living().push_back(this); }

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

void Logic::setFailure(const std::exception_ptr& error)
{
    const QString failure = error ? reasonOf(error) : QString();
    if (failure == m_failure)
        return;
    m_failure = failure;
    emit failureChanged();
}

void Logic::runLoad(Task<> task, QString operation)
{
    setFailure(nullptr);
    start(
        [](QPointer<Logic> self, Task<> task) -> Task<> {
            std::exception_ptr error;
            try {
                co_await task;
            } catch (...) {
                error = std::current_exception();
            }
            if (self)
                self->setFailure(error);
            if (error)
                std::rethrow_exception(error);
        }(this, std::move(task)),
        operation);
}

void Logic::end()
{
    guarded("closing a page", [this] { onClose(); });
    m_hasEnded = true;
    std::erase(living(), this);
    m_subscriptions.clear();
}

}
