// A collection of book sources as people pass it on.
#pragma once

#include "model/book_source.h"

namespace reader {

// 5,000 sources with rules of the length that published ones have.
inline const QByteArray& sourceList()
{
    static const QByteArray text = [] {
        Json list = Json::array();
        for (int i = 0; i < 5000; ++i) {
            Json source = BookSourceFields().toJson();
            const auto fill = [&](auto&& fill, Json& map) -> void {
                for (auto& [key, value] : map.items()) {
                    if (value.is_object())
                        fill(fill, value);
                    else if (value.is_string())
                        value = "class.item." + std::to_string(i) + "@tag.a.0@text##第.*章|\\s" + key;
                }
            };
            fill(fill, source);
            list.push_back(std::move(source));
        }
        return toUtf8(list);
    }();
    return text;
}

}
