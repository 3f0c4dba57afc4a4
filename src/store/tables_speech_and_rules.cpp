/*
 * Lays out the tables for speech engines and voices, text rules, servers, sites, display records
 * and downloads. Database classes pass these constants to their queries, and also name some of the
 * columns in SQL written by hand, which must be changed together with the strings here. A voice
 * belongs to an account through matching values, its api and url against the account's api and
 * api_url; no column entry declares that link, and TtsProviderDbm maintains it. Where several
 * tables have the same shape, a function builds them from the name alone.
 */
#include "store/tables.h"

#include "model/column_converters.h"
#include "model/dialog_record.h"
#include "model/dict_rule.h"
#include "model/down_task.h"
#include "model/http_tts.h"
#include "model/interceptor.h"
#include "model/keyboard_assist.h"
#include "model/replace_rule.h"
#include "model/role_rule.h"
#include "model/room_master_table.h"
#include "model/server.h"
#include "model/site.h"
#include "model/speech_record.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "model/txt_toc_rule.h"
#include "model/web_dav_item.h"

namespace reader::store::tables {

// The kind and the address together identify an account. In SQL a comparison with = never matches
// NULL, and TtsProviderDbm looks accounts up by api_url = ?, so the address must hold a value even
// for kinds that need none. Mind that the fields appKey and appSecret are stored as api_key and
// api_secret.
const Table<TtsProviderFields> ttsProvider("tts_provider", key("api", "api_url"),
    {
        col<&TtsProviderFields::api, TtsApiConverter>("api"),
        col<&TtsProviderFields::appId>("app_id"),
        col<&TtsProviderFields::appKey>("api_key").secret(),
        col<&TtsProviderFields::appSecret>("api_secret").secret(),
        col<&TtsProviderFields::region>("region"),
        col<&TtsProviderFields::apiUrl>("api_url").def(""),
        col<&TtsProviderFields::reserved>("reserved"),
    });

// The queries in TtsVoiceDbm compare api with enumName(), so TtsApiConverter has to store the same
// text that enumName() gives, here and in tts_provider. The columns id, api, url and custom_order
// are also spelled out in raw SQL there, and renaming one here alone would break those statements.
const Table<TtsVoice> voice("voice", key("id"),
    {
        col<&TtsVoice::id>("id"),
        col<&TtsVoice::name>("name"),
        col<&TtsVoice::api, TtsApiConverter>("api"),
        col<&TtsVoice::url>("url"),
        col<&TtsVoice::customOrder>("custom_order"),
        col<&TtsVoice::contentType>("content_type"),
        col<&TtsVoice::concurrentRate>("concurrent_rate"),
        col<&TtsVoice::loginUrl>("login_url"),
        col<&TtsVoice::loginUi>("login_ui"),
        col<&TtsVoice::header>("header"),
        col<&TtsVoice::jsLib>("js_lib"),
        col<&TtsVoice::enabledCookieJar>("enabled_cookie_jar"),
        col<&TtsVoice::loginCheckJs>("login_check_js"),
        col<&TtsVoice::lastUpdateTime>("last_update_time"),
        col<&TtsVoice::quality>("quality"),
        col<&TtsVoice::identifier>("identifier"),
        col<&TtsVoice::displayName>("display_name"),
        col<&TtsVoice::localName>("local_name"),
        col<&TtsVoice::shortName>("short_name"),
        col<&TtsVoice::gender>("gender"),
        col<&TtsVoice::locale>("locale"),
        col<&TtsVoice::sampleRateHertz>("sample_rate_hertz"),
        col<&TtsVoice::voiceType>("voice_type"),
        col<&TtsVoice::status>("status"),
    });

// All of these columns also exist in voice, but this is a table of its own, without api or
// custom_order. TtsVoiceDbm::count() counts the HTTP voices in voice and does not look here.
const Table<HttpTts> httpTTS("httpTTS", key("id"),
    {
        col<&HttpTts::id>("id"),
        col<&HttpTts::name>("name"),
        col<&HttpTts::url>("url"),
        col<&HttpTts::contentType>("content_type"),
        col<&HttpTts::concurrentRate>("concurrent_rate"),
        col<&HttpTts::loginUrl>("login_url"),
        col<&HttpTts::loginUi>("login_ui"),
        col<&HttpTts::header>("header"),
        col<&HttpTts::jsLib>("js_lib"),
        col<&HttpTts::enabledCookieJar>("enabled_cookie_jar"),
        col<&HttpTts::loginCheckJs>("login_check_js"),
        col<&HttpTts::lastUpdateTime>("last_update_time"),
    });

// Ids and names of speakers are stored side by side, once for the plain and once for the custom
// speaker, so code that changes an id has to write the matching name as well. The column name
// group is a reserved word in SQL.
const Table<RoleRule> roleRules("role_rules", key("id"),
    {
        col<&RoleRule::id>("id"),
        col<&RoleRule::activate>("activate"),
        col<&RoleRule::group>("group"),
        col<&RoleRule::isAbstract>("is_abstract"),
        col<&RoleRule::matchAfter>("match_after"),
        col<&RoleRule::matchBefore>("match_before"),
        col<&RoleRule::message>("message"),
        col<&RoleRule::name>("name"),
        col<&RoleRule::regex>("regex"),
        col<&RoleRule::speakerId>("speaker_id"),
        col<&RoleRule::speakerName>("speaker_name"),
        col<&RoleRule::customSpeakerId>("custom_speaker_id"),
        col<&RoleRule::customSpeakerName>("custom_speaker_name"),
        col<&RoleRule::scope>("scope"),
        col<&RoleRule::reversed>("reversed"),
    });

// A book has one record, found by its address. The position consists of chapter_idx and progress,
// so the two should be written together.
const Table<SpeechRecord> speechRecord("speech_record", key("book_url"),
    {
        col<&SpeechRecord::bookUrl>("book_url"),
        col<&SpeechRecord::bookName>("book_name"),
        col<&SpeechRecord::chapterIdx>("chapter_idx"),
        col<&SpeechRecord::progress>("progress"),
        col<&SpeechRecord::firstRead>("first_read"),
        col<&SpeechRecord::lastRead>("last_read"),
        col<&SpeechRecord::duration>("duration"),
    });

// The id is marked both autoIncrement() and assigned(), as in webdavItems, while txtTocRules has
// only the second mark and most ids here have neither. Take care when copying an id line from one
// table to another. The column name group needs quotes in SQL written by hand.
const Table<ReplaceRule> replaceRules("replace_rules", key("id"),
    {
        col<&ReplaceRule::id>("id").autoIncrement().assigned(),
        col<&ReplaceRule::name>("name"),
        col<&ReplaceRule::group>("group"),
        col<&ReplaceRule::pattern>("pattern"),
        col<&ReplaceRule::replacement>("replacement"),
        col<&ReplaceRule::scope>("scope"),
        col<&ReplaceRule::scopeTitle>("scope_title"),
        col<&ReplaceRule::scopeContent>("scope_content"),
        col<&ReplaceRule::excludeScope>("exclude_scope"),
        col<&ReplaceRule::isEnabled>("is_enabled"),
        col<&ReplaceRule::isRegex>("is_regex"),
        col<&ReplaceRule::timeoutMillisecond>("timeout_millisecond"),
        col<&ReplaceRule::sortOrder>("sort_order"),
    });

// The order of the rules is kept in serial_number, apart from the id, so rules can be moved
// without touching their key.
const Table<TxtTocRule> txtTocRules("txtTocRules", key("id"),
    {
        col<&TxtTocRule::id>("id").assigned(),
        col<&TxtTocRule::name>("name"),
        col<&TxtTocRule::rule>("rule"),
        col<&TxtTocRule::example>("example"),
        col<&TxtTocRule::serialNumber>("serial_number"),
        col<&TxtTocRule::enable>("enable"),
    });

// The name is the key. Saving a rule under a new name therefore does not reach the old row, which
// has to be removed or renamed separately.
const Table<DictRule> dictRules("dictRules", key("name"),
    {
        col<&DictRule::name>("name"),
        col<&DictRule::urlRule>("url_rule"),
        col<&DictRule::showRule>("show_rule"),
        col<&DictRule::enabled>("enabled"),
        col<&DictRule::sortNumber>("sort_number"),
    });

// The same key may appear once for each type: ("a", 0) and ("a", 1) would be two rows, while a
// second ("a", 0) meets the first. Both parts are needed to pick out one row.
const Table<KeyboardAssist> keyboardAssists("keyboardAssists", key("key", "type"),
    {
        col<&KeyboardAssist::type>("type"),
        col<&KeyboardAssist::key>("key"),
        col<&KeyboardAssist::value>("value"),
        col<&KeyboardAssist::serialNo>("serial_no"),
    });

// The expression itself is the key, so an edited expression counts as a new interceptor and the
// row with the former text stays until it is deleted.
const Table<Interceptor> interceptors("interceptors", key("regex"),
    {
        col<&Interceptor::regex>("regex"),
        col<&Interceptor::enabled>("enabled"),
    });

// Only password is marked secret(); url and username are ordinary columns.
const Table<WebDavItem> webdavItems("webdavItems", key("id"),
    {
        col<&WebDavItem::id>("id").autoIncrement().assigned(),
        col<&WebDavItem::url>("url"),
        col<&WebDavItem::name>("name"),
        col<&WebDavItem::username>("username"),
        col<&WebDavItem::password>("password").secret(),
        col<&WebDavItem::extra>("extra"),
        col<&WebDavItem::reserved>("reserved"),
        col<&WebDavItem::enable>("enable"),
    });

// The settings of a server share the single column config, which has no converter, so this table
// leaves their format to the code that uses it.
const Table<Server> servers("servers", key("id"),
    {
        col<&Server::id>("id"),
        col<&Server::name>("name"),
        col<&Server::type>("type"),
        col<&Server::config>("config"),
        col<&Server::sortNumber>("sort_number"),
    });

// Builds the definition for each table of sites. A column added or renamed here changes all the
// tables made from it, so the stored schema of each has to follow.
static Table<Site> siteTable(const char* name)
{
    // The braces build the Table directly in the caller's object, without a copy or a move. This
    // form needs a constructor that is not explicit.
    return {name, key("id"),
        {
            col<&Site::id>("id"),
            col<&Site::name>("name"),
            col<&Site::url>("url"),
            col<&Site::icon>("icon"),
            col<&Site::top>("top"),
            col<&Site::reserved>("reserved"),
            col<&Site::createAt>("create_at"),
            col<&Site::updateAt>("update_at"),
        }};
}

// Three separate tables of one shape: the same id may occur in each of them, and deleting a site
// from one leaves the others alone. As all have the type Table<Site>, the compiler will not notice
// when the wrong one is passed.
const Table<Site> favorites = siteTable("favorites");
const Table<Site> histories = siteTable("histories");
const Table<Site> engines = siteTable("engines");

// Does for display records what siteTable() does for sites: the tables differ in name only, and a
// change to the columns reaches both.
static Table<DialogRecord> displayRecordTable(const char* name)
{
    return {name, key("id"),
        {
            col<&DialogRecord::id>("id"),
            col<&DialogRecord::firstDisplayTime>("first_display_time"),
            col<&DialogRecord::lastDisplayTime>("last_display_time"),
            col<&DialogRecord::totalDisplayTime>("total_display_time"),
            col<&DialogRecord::maxDisplayDuration>("max_display_duration"),
            col<&DialogRecord::displayTimes>("display_times"),
        }};
}

// Dialogs and notices are counted apart, so an id used for both has two independent rows.
const Table<DialogRecord> dialogRecords = displayRecordTable("dialogRecords");
const Table<DialogRecord> noticeRecords = displayRecordTable("noticeRecords");

// Progress is stored as two counts and not as a fraction, so a reader has to handle a total of
// zero before dividing. The status goes through DownStatusConverter, and SQL that compares it must
// use the converter's stored form.
const Table<DownTaskFields> downTask("down_task", key("id"),
    {
        col<&DownTaskFields::id>("id"),
        col<&DownTaskFields::url>("url"),
        col<&DownTaskFields::folder>("folder"),
        col<&DownTaskFields::fileName>("file_name"),
        col<&DownTaskFields::bookUrl>("book_url"),
        col<&DownTaskFields::totalUnitCount>("total_unit_count"),
        col<&DownTaskFields::completedUnitCount>("completed_unit_count"),
        col<&DownTaskFields::status, DownStatusConverter>("status"),
        col<&DownTaskFields::resumeData>("resume_data"),
        col<&DownTaskFields::createAt>("create_at"),
        col<&DownTaskFields::updateAt>("update_at"),
        col<&DownTaskFields::completeAt>("complete_at"),
    });

// The name and columns are those of the bookkeeping table of Android's Room library, which keeps a
// hash of the database schema in it.
const Table<RoomMasterTable> roomMasterTable("room_master_table", key("id"),
    {
        col<&RoomMasterTable::id>("id"),
        col<&RoomMasterTable::identityHash>("identity_hash"),
    });

}
