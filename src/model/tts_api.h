// The kinds of speech engine, stored by name and chosen by position.
#pragma once

#include <QString>

namespace reader {

enum class TtsApi {
    system,
    http,
    google,
    amazon,
    azure,
    baidu,
    xunfei,
    seed,
    tencent,
    qwen3,
    minimax,
    mimo,
    onnx,
    openaiCompatible,
    anthropicCompatible,
};

bool hasPresetVoices(TtsApi api);
// Whether users may add and change voices.
bool canEdit(TtsApi api);
QString toText(TtsApi api);

}
