// The list of records in an answer: {"list": […], "total": …}. Made on the pool: a library has thousands.
#pragma once

#include "server/router.h"

namespace reader {

template <typename R> Task<ServerReply> replyWith(QList<R> records, std::optional<qint64> total = {}, Json more = Json::object())
{
    co_return co_await runOnPool([records = std::move(records), total, more = std::move(more)] {
        Json list = Json::array();
        for (const R& record : records) {
            if constexpr (requires { record->toJson(); })
                list.push_back(record->toJson());
            else
                list.push_back(record.toJson());
        }
        Json data = Json::object();
        data["list"] = std::move(list);
        data["total"] = total.value_or(records.size());
        data.update(more);
        return ResponseExt::okJSON(data);
    });
}

}
