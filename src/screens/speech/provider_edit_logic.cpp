/*
 * Edits the fields of a speech account in a copy and saves them. The account that the page was
 * opened with stays in m_old and goes to the save beside the new fields.
 */
#include "screens/speech/provider_edit_logic.h"

#include "base/enum_names.h"
#include "base/string_ext.h"
#include "settings/trans.h"
#include "speech/tts_provider_ext.h"

namespace reader {

void ProviderEditLogic::onInit()
{
    m_old = argument<TtsProviderPtr>().value_or(nullptr);
    // Copies the fields by value, so that typing doesn't change the account that the opener holds.
    if (m_old)
        static_cast<TtsProviderFields&>(m_provider) = *m_old;
    else
        m_provider.api = TtsApi::openaiCompatible;
}

void ProviderEditLogic::setProvider(const EditedProvider& provider)
{
    m_provider = provider;
    emit providerChanged();
    touch();
}

QString ProviderEditLogic::tips() const { return Trans::tr(u"tts_provider_form_"_qs + enumName(m_provider.api)); }

Task<bool> ProviderEditLogic::save()
{
    TtsProviderFields fields = m_provider;
    for (QString* text : {&fields.region, &fields.apiUrl, &fields.appKey})
        *text = StringExt::trim(*text);
    co_return co_await TtsProviderExt::save(std::make_shared<TtsProvider>(fields), m_old);
}

}
