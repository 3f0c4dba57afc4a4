// What rules and scripts find on every record that they work on: a scratch store, a script engine and a cancel token.
#pragma once

#include "base/cancel_token.h"
#include "base/json.h"
#include "model/text_map.h"

#include <QString>

#include <memory>
#include <optional>

namespace reader {

class JsEngine;

class BaseSource {
public:
    virtual ~BaseSource() = default;

    // Made when the first script needs it. No two sources share one, since scripts can change all that others build on.
    std::shared_ptr<JsEngine> sourceJsEngine;
    // Goes with every request made for this record, so that one call cancels them all. None until a caller sets one.
    std::optional<CancelToken> cancelToken;
    // The user has opened this source by itself, and can be asked what it may do.
    bool isOpen = false;
    // Its last request was refused a server in the local network: how well the source works nobody knows.
    bool isBarred = false;

    // The text that names the record; for a source its address.
    virtual QString key() const = 0;
    // The request headers as JSON text, or a script that yields them. Only sources have one.
    virtual std::optional<QString> headerRule() const { return std::nullopt; }
    virtual bool usesCookieJar() const { return true; }

    virtual Json toJson() const { return Json::object(); }
    QString toString() const { return toText(toJson()); }

    // The engine that runs this record's scripts.
    JsEngine& engine();

    // The scratch store of "@put" and "@get". Lives only in memory. `put` gives the value now stored.
    QString put(const QString& key, const QString& value);
    std::optional<QString> get(const QString& key) const;
    // The scratch store, for jobs that work on a copy of the record.
    const TextMap& stored() const { return m_store; }
    void setStored(TextMap stored) { m_store = std::move(stored); }

    // The "User-Agent" where neither the source nor the user names another.
    static QString defaultUserAgent();
    // The request headers, always with a "User-Agent". Never fails.
    TextMap getHeaderMap(bool withLoginHeader = false) const;
    std::optional<QString> getLoginHeader() const;
    std::optional<TextMap> getLoginHeaderMap() const;

protected:
    BaseSource() = default;
    BaseSource(const BaseSource&) = default;
    BaseSource& operator=(const BaseSource&) = default;

private:
    TextMap m_store;
};

}
