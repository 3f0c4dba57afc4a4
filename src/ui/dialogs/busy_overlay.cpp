/*
 * Keeps a list of veils, one for each Busy alive, and derives from it what covers the window. A
 * Busy appends its veil and takes the same one out at its end; BusyPause only raises a counter on
 * the veils, which hides them while the work goes on. Message and progress belong to the newest
 * veil in view, whereas cancelling reaches all those in view.
 */
#include "ui/dialogs/busy_overlay.h"

#include <algorithm>

namespace reader {

BusyOverlay& BusyOverlay::shared()
{
    static BusyOverlay overlay;
    return overlay;
}

std::shared_ptr<BusyOverlay::Veil> BusyOverlay::top() const
{
    const auto veil = std::find_if(m_veils.rbegin(), m_veils.rend(), [](const auto& each) { return each->questions == 0; });
    return veil == m_veils.rend() ? nullptr : *veil;
}

QList<CancelToken> BusyOverlay::tokens() const
{
    QList<CancelToken> tokens;
    for (const auto& veil : m_veils) {
        if (veil->questions == 0 && veil->cancel)
            tokens.append(*veil->cancel);
    }
    return tokens;
}

QString BusyOverlay::message() const
{
    const auto veil = top();
    return veil ? veil->message : QString();
}

double BusyOverlay::progress() const
{
    const auto veil = top();
    return veil ? veil->progress : -1;
}

bool BusyOverlay::isCancellable() const { return !tokens().isEmpty(); }

bool BusyOverlay::isCancelled() const { return std::ranges::all_of(tokens(), &CancelToken::isCancelled); }

void BusyOverlay::setProgress(double progress, const QString& message)
{
    if (const auto veil = top())
        veil->message = message;
    setProgress(progress);
}

void BusyOverlay::setProgress(double progress)
{
    if (const auto veil = top())
        veil->progress = progress;
    emit changed();
}

void BusyOverlay::cancel()
{
    // This only signals the tokens; a veil stays until its Busy is destroyed.
    for (const CancelToken& token : tokens())
        token.cancel();
    emit changed();
}

void BusyOverlay::update()
{
    const bool shown = top() != nullptr;
    emit changed();
    // shownChanged goes out only when the first veil comes into view or the last one leaves it.
    if (std::exchange(m_shown, shown) != shown)
        emit shownChanged();
}

Busy::Busy(const QString& message, std::optional<CancelToken> cancel)
    : m_veil(std::make_shared<BusyOverlay::Veil>(message, std::move(cancel)))
{
    BusyOverlay::shared().m_veils.append(m_veil);
    BusyOverlay::shared().update();
}

Busy::~Busy()
{
    BusyOverlay::shared().m_veils.removeOne(m_veil);
    BusyOverlay::shared().update();
}

// The copied list shares its veils, so the destructor lowers exactly the counters raised here,
// even if work has ended or begun meanwhile. Work begun during the pause starts at 0 and does
// cover the window.
BusyPause::BusyPause() : m_veils(BusyOverlay::shared().m_veils)
{
    for (const auto& veil : m_veils)
        ++veil->questions;
    BusyOverlay::shared().update();
}

BusyPause::~BusyPause()
{
    for (const auto& veil : m_veils)
        --veil->questions;
    BusyOverlay::shared().update();
}

}
