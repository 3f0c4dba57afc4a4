/*
 * Lists the voices of one speech service at a time, by language, to choose the narrator's voice
 * or, when opened with a role, that role's. A load picks the service to show, finds out what it
 * needs, fetches its voices and ends in showVoices; another service or a saved edit starts it
 * again, while another language only calls showVoices. The position in m_providers decides what is
 * shown, so load works it out anew whenever the list changes.
 */
#include "screens/speech/voices_logic.h"

#include "base/events.h"
#include "base/user_action.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/speech_voices.h"
#include "speech/tts_provider_ext.h"
#include "speech/tts_service.h"
#include "store/dbm.h"
#include "store/tts_provider_dbm.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

const auto voicePage = QStringLiteral("/speech/voice/edit");
const auto accountPage = QStringLiteral("/speech/provider");

bool isSame(const TtsProviderPtr& one, const TtsProviderPtr& other)
{
    // Several accounts may share a compatible api, and their address tells them apart. Two with
    // the same api but another apiUrl are two services; a change of name leaves it the same one.
    return one->api == other->api && (!one->isCompatible() || one->apiUrl == other->apiUrl);
}

}

// With a role the choice is handed back to the opener; without one it becomes the narrator's
// voice.
void VoicesLogic::onInit() { m_role = argument<RoleRule>(); }

void VoicesLogic::onReady()
{
    follow<VoiceEvent>([this](const VoiceEvent&) { m_reload.soon(); });
    m_reload.now();
}

void VoicesLogic::onClose() { TtsService::shared().stopTrial(); }

PageTask<> VoicesLogic::load()
{
    co_await SpeechVoices::refresh();
    // The desktop's voices may hang: nothing here waits for them but their own list.
    const auto reading = TtsVoice::fromJson(Json(PrefsReadControl::speechVoice()));
    QList<TtsProviderPtr> all = co_await TtsProviderExt::offered();
    all.removeIf([this](const TtsProviderPtr& provider) { return !isOffered(provider); });
    const QList<TtsProviderPtr> offered = all;
    // Taken from the old list, before m_providers is replaced.
    const TtsProviderPtr before = shown();
    const auto isNew = [known = m_providers](const TtsProviderPtr& provider) {
        return std::ranges::none_of(known, [&](const TtsProviderPtr& each) { return isSame(provider, each); });
    };
    // Keeps to the service that is shown, which is also how a change by setProvider gets here. On
    // the first load it is the service of the voice that reads aloud.
    const auto isWanted = [&](const TtsProviderPtr& provider) {
        if (before)
            return isSame(provider, before);
        return provider->api == reading.api && (!provider->isCompatible() || provider->apiUrl == reading.url);
    };
    // An account that was added or moved is shown.
    auto wanted = m_providers.isEmpty() ? offered.end() : std::ranges::find_if(offered, isNew);
    // First comes a new service, then the wanted one, then the first. If two were known and a
    // third is offered, none matches the third among the known ones, and the index becomes 2.
    if (wanted == offered.end())
        wanted = std::ranges::find_if(offered, isWanted);
    m_providers = offered;
    m_provider = wanted == offered.end() ? 0 : int(wanted - offered.begin());
    // The narrator's choice is read again with every load, and a stored voice without a name
    // counts as none. The role's is looked up only until one is found.
    if (!m_role)
        m_chosen = reading.name.isEmpty() ? QString() : reading.id;
    else if (m_chosen.isEmpty())
        m_chosen = shown()->api == TtsApi::system ? m_role->speakerId : m_role->customSpeakerId;
    m_need = co_await TtsProviderExt::needOf(shown());
    // Lets the page show the service and its tips before the voices are there.
    emit changed();
    const TtsProviderPtr provider = shown();
    // Voices of the service shown before must not stand under this one during the wait.
    m_voices.setRecords({});
    // The system's never change, and listing them takes long. Others may have come while another page was open.
    co_await TtsProviderExt::loadVoices(provider, provider->api != TtsApi::system);
    if (!m_role && m_chosen.isEmpty() && provider->api == TtsApi::system)
        m_chosen = (co_await SpeechVoices::chosen()).id;
    // Voices without a language make a group without a name.
    if (provider->reserved.isEmpty())
        provider->reserved = QStringLiteral("zh-CN");
    showVoices();
}

// If 3 voices have the language and the group without a name holds 5, of which 2 have no locale,
// those 2 are added and 5 are listed. When that group itself is shown, the sizes are equal and
// nothing is added twice.
void VoicesLogic::showVoices()
{
    QList<TtsVoice> voices = shown()->groupVoices.value(shown()->showGroup());
    // Those without a language may speak any. Their group has everyone in it. The desktop's speak one that isn't known.
    if (const QList<TtsVoice> all = shown()->groupVoices.value(QString()); !isSystem() && voices.size() < all.size())
        std::ranges::copy_if(all, std::back_inserter(voices), [](const TtsVoice& voice) { return voice.locale.isEmpty(); });
    m_voices.setRecords(voices);
    emit changed();
}

QStringList VoicesLogic::providers() const
{
    QStringList names;
    std::ranges::transform(m_providers, std::back_inserter(names), [](const auto& provider) { return provider->showName(); });
    return names;
}

void VoicesLogic::setProvider(int provider)
{
    if (provider == m_provider)
        return;
    m_provider = provider;
    // The selection belongs to the voices of the service that is being left.
    m_editor.setActive(false);
    m_reload.now();
}

QStringList VoicesLogic::languages() const
{
    // Positions in group and setGroup count in this list, without the nameless group: of "",
    // "zh-CN" and "en-US", position 1 is "en-US".
    QStringList languages = shown() ? shown()->groups : QStringList();
    languages.removeAll(QString());
    return languages;
}

QStringList VoicesLogic::groups() const
{
    QStringList names = languages();
    for (QString& name : names)
        name = languageName(name);
    return names;
}

// Gives -1 without a service, or when its group isn't among the languages.
int VoicesLogic::group() const { return shown() ? int(languages().indexOf(shown()->showGroup())) : -1; }

void VoicesLogic::setGroup(int group)
{
    shown()->reserved = languages().value(group);
    // Shows the new group at once; the write that keeps it for later follows.
    showVoices();
    start(Dbm::ttsProvider().keepGroup(*shown()), QStringLiteral("keeping the group of voices"));
}

const TtsVoice* VoicesLogic::voice(const QString& id) const
{
    const int row = m_voices.rowOf(id);
    // Points into the records of the list, so it must not be kept beyond the next setRecords.
    return row < 0 ? nullptr : &m_voices.records()[row];
}

void VoicesLogic::choose(const QString& id)
{
    const TtsVoice* const chosen = voice(id);
    if (!chosen)
        return;
    // What the service lacks comes first: a voice that can't speak yet leads to the account or to
    // a message, and isn't chosen.
    if (m_need == TtsProviderExt::Need::account)
        return editAccount();
    if (m_need == TtsProviderExt::Need::support)
        return Screen::shared().toast(tips(), ToastKind::error);
    if (m_role)
        return close(QVariant::fromValue(*chosen));
    // Marked before the write, so that the page answers at once.
    m_chosen = id;
    emit changed();
    startForUser(SpeechVoices::choose(*chosen), u"tts_title"_qs);
}

void VoicesLogic::tryVoice(const QString& id)
{
    TtsService& speech = TtsService::shared();
    // A second call for the same voice ends its trial.
    if (speech.triedVoice() == id)
        speech.stopTrial();
    else if (const TtsVoice* const tried = voice(id))
        startForUser(speech.tryVoice(*tried), u"tts_play"_qs);
}

Actions VoicesLogic::actions(const QString& id)
{
    const TtsVoice* const found = voice(id);
    if (!found || !found->canEdit())
        return {};
    // The actions hold a copy of the voice or its id, as the list may be loaded again before one
    // is run.
    return {
        {"common_edit", "edit",
            [this, voice = *found] { start(edit(voicePage, QVariant::fromValue(voice)), u"editing a voice"_qs); }},
        {"common_export", "upload", [voice = *found] { return exportVoices({voice}); }},
        {"common_delete", "delete", [this, id] { return remove({id}); }},
    };
}

bool VoicesLogic::isOffered(const TtsProviderPtr& provider) const
{
    const auto speaker = parameter(u"speaker"_qs);
    // Without the parameter every service is offered. With "system" only the system's passes, and
    // with another value, such as "other", only the rest.
    return !speaker || (*speaker == u"system") == (provider->api == TtsApi::system);
}

QString VoicesLogic::tips() const
{
    if (m_need == TtsProviderExt::Need::account)
        return Trans::tr(u"tts_provider_needsAccount"_qs, {{"name", shown()->showName()}});
    if (m_need == TtsProviderExt::Need::support)
        return Trans::tr(u"tts_provider_unsupported"_qs, {{"name", shown()->showName()}});
    return isSystem() && !m_role ? Trans::tr(u"tts_engineTips"_qs) : QString();
}

Actions VoicesLogic::remedy()
{
    // Goes with the tips: the form of the account where one is needed, and beside the system's
    // voices a way to add another.
    if (m_need == TtsProviderExt::Need::account)
        return {{"tts_provider_config", "settings", [this] { editAccount(); }}};
    if (isSystem() && !m_role)
        return {{"tts_provider_addVoice", "add_circle", [this] { addVoice(); }}};
    return {};
}

void VoicesLogic::editAccount() { start(edit(accountPage, QVariant::fromValue(shown())), u"editing a speech service"_qs); }

Task<> VoicesLogic::removeAccount(TtsProviderPtr account)
{
    // The account is removed even if the page closes during the question; only the reload needs
    // the page.
    const QPointer self(this);
    const QString question = Trans::tr(u"tts_provider_removeTips"_qs, {{"name", account->showName()}});
    if (!co_await Screen::shared().confirm(Trans::tr(u"tts_provider_remove"_qs), question))
        co_return;
    co_await TtsProviderExt::remove(account);
    if (self)
        self->m_reload.now();
}

Actions VoicesLogic::menu()
{
    // The desktop brings its own voices.
    if (m_role && isSystem())
        return {};
    Actions actions {
        {"tts_provider_addVoice", "add_circle", [this] { addVoice(); }},
        {"tts_provider_add", "cloud", [this] { start(edit(accountPage, {}), u"adding a speech service"_qs); }},
        {"common_import", "download", [] { ImportDialog::open({ImportType::tts}); }},
    };
    const TtsProviderPtr account = shown();
    // The system's and the plain http voices have no account to configure or remove.
    if (!account || account->api == TtsApi::system || account->api == TtsApi::http)
        return actions;
    // Both are inserted at 1, the later one in front: a compatible account gives add voice,
    // configure, remove, add service, import.
    actions.insert(1, {"tts_provider_remove", "delete", [=, this] { return removeAccount(account); }});
    if (account->isCompatible())
        actions.insert(1, {"tts_provider_config", "settings", [this] { editAccount(); }});
    return actions;
}

// Adds a voice to the service that is shown; the system's can't be added to.
void VoicesLogic::addVoice()
{
    TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
    // A compatible account passes on its api and address, by which the voice belongs to it. Beside
    // any other service a plain http voice is made.
    if (const TtsProviderPtr account = shown(); account && account->isCompatible()) {
        voice = TtsVoice::ofApi(account->api);
        voice.url = account->apiUrl;
    }
    // The empty id tells the edit page that the voice is new.
    voice.id.clear();
    start(edit(voicePage, QVariant::fromValue(voice)), u"adding a voice"_qs);
}

// The page hands back what it was about: a voice, or an account.
PageTask<> VoicesLogic::edit(QString route, QVariant argument)
{
    const QVariant saved = co_await Navigator::shared().open(route, argument);
    // Closed without saving, the page leaves the list as it is.
    if (!saved.toBool())
        co_return;
    // A voice saved while the system's are shown belongs elsewhere, so the page moves to the
    // service at position 1.
    if (argument.metaType() == QMetaType::fromType<TtsVoice>() && isSystem())
        m_provider = 1;
    m_reload.now();
}

Task<> VoicesLogic::remove(QStringList ids)
{
    const QPointer self(this);
    if (!co_await askToDelete(ids.size()))
        co_return;
    co_await SpeechVoices::remove(ids);
    if (!self)
        co_return;
    // Deleted voices must not stay selected, or the next bulk action would still count them.
    m_voices.deselect(ids);
    m_reload.now();
}

Task<> VoicesLogic::exportVoices(QList<TtsVoice> voices)
{
    const auto records = [voices] {
        Json list = Json::array();
        for (const TtsVoice& voice : voices)
            list.push_back(voice.toJson());
        return list;
    };
    co_await exportRecords(records, QStringLiteral("import_type_tts"), QStringLiteral("tts_title"));
}

}
