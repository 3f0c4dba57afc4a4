#include "model/tts_api.h"

#include "base/enum_names.h"

namespace reader {

bool hasPresetVoices(TtsApi api)
{
    switch (api) {
    case TtsApi::baidu:
    case TtsApi::xunfei:
    case TtsApi::seed:
    case TtsApi::tencent:
    case TtsApi::qwen3:
    case TtsApi::minimax:
    case TtsApi::mimo:
        return true;
    default:
        return false;
    }
}

bool canEdit(TtsApi api)
{
    switch (api) {
    case TtsApi::system:
    case TtsApi::google:
    case TtsApi::amazon:
    case TtsApi::azure:
    case TtsApi::onnx:
        return false;
    default:
        return true;
    }
}

QString toText(TtsApi api) { return QStringLiteral("TtsApi.") + enumName(api); }

}
