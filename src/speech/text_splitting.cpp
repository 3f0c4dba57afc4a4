#include "speech/text_splitting.h"

#include "base/string_ext.h"
#include "books/simple_open_cc.h"

namespace reader {

namespace {

// A stretch of a paragraph: narration, or what somebody says.
struct Part {
    qsizetype start = 0;
    qsizetype end = 0;
    bool isTalk = false;
    TextFragment speaker = {};
};

struct Role {
    Regex pattern;
    RoleRule rule;
    bool isBroken = false;
};

const QString& stops()
{
    static const QString marks = u"。．.！!？?…—～~，,；;"_qs;
    return marks;
}

// In square marks stand notices, too: "【叮！系统升级完成。】" is nobody's, though people stand around it. Somebody says such
// words only where the narration tells so.
bool isTold(const QString& text, const Regex::Match& quotation)
{
    static const Regex announces(u"(?:[道说问答叫喊骂叹喝曰]|传音)[：:，,]$"_qs),
        tells(u"^[^，。．！？：:,.]{0,10}[道说问答叫喊骂叹喝曰](?=[，。．！？：:,.]|$)"_qs);
    return quotation.text()[1] != u'叮'
        && (announces.hasMatch(text.first(quotation.start())) || tells.hasMatch(text.sliced(quotation.end())));
}

// Names and words that are merely quoted stand within a sentence.
bool isSaid(const QString& text, const Regex::Match& quotation)
{
    if (u"【〖︻"_qs.contains(quotation.text().front()))
        return quotation.length() == text.size() || isTold(text, quotation);
    const bool isWhole = quotation.start() == 0 || text[quotation.start() - 1] == u'\n';
    const bool isAnnounced = !isWhole && u"：:，,"_qs.contains(text[quotation.start() - 1]);
    const QString words = quotation.text().chopped(1);
    return isWhole || isAnnounced || (!words.isEmpty() && stops().contains(words.back()));
}

QList<Part> partsOf(const QString& paragraph)
{
    // Some quotations close with straight marks, and speech of several paragraphs is closed only in its last.
    static const Regex quotation(u"[“\"][^“”\"]+(?:[”\"]|$)|「[^」]+(?:」|$)|『[^』]+(?:』|$)|﹃[^﹄]+(?:﹄|$)"
                                 "|[【〖︻][^“\"『【〖﹃︻︼﹄〗】』”]+[︼〗】]"_qs);
    QList<Part> parts;
    qsizetype end = 0;
    for (const Regex::Match& match : quotation.matchAll(paragraph)) {
        if (!isSaid(paragraph, match))
            continue;
        if (match.start() > end)
            parts.append({end, match.start()});
        parts.append({match.start(), match.end(), true});
        end = match.end();
    }
    if (end < paragraph.size())
        parts.append({end, paragraph.size()});
    return parts;
}

// Without the verbs that announce speech: patterns for names take them for a part of one. The places stay.
QString withoutVerbs(const QString& narration)
{
    static const Regex verbs(u"(?:[笑忙便又就也因都冷]|点头|点首)*[道说问答叫喊骂叹喝曰](?=[，。．！？：:,.]|$)"_qs);
    return verbs.replace(narration, [](const Regex::Match& match) { return QString(match.length(), u' '); });
}

// "向宝玉道", "拉着宝玉的手道": somebody else speaks to him.
bool isListener(const QString& narration, const Regex::Match& match)
{
    if (match.start() == 0)
        return false;
    const QChar before = narration[match.start() - 1];
    return u"向对跟朝冲指问劝命唤拦与给替"_qs.contains(before)
        || (u"着了拉握牵抓拍"_qs.contains(before) && QStringView(narration).sliced(match.end()).startsWith(u'的'));
}

// Whom the narration names closest to the dialogue, which stands behind or before it. The book's own roles come first.
std::optional<TextFragment> speakerIn(const QString& narration, QList<Role>& roles, bool isDialogueBehind)
{
    std::optional<TextFragment> speaker;
    std::pair<bool, qsizetype> best;
    for (Role& role : roles) {
        if (role.isBroken)
            continue;
        for (const Regex::Match& match : role.pattern.matchAll(narration, &role.isBroken)) {
            if (match.length() == 0 || isListener(narration, match))
                continue;
            const qsizetype distance = isDialogueBehind ? narration.size() - match.end() : match.start();
            const std::pair rank(role.rule.scope.isEmpty(), distance);
            if (speaker && best <= rank)
                continue;
            best = rank;
            speaker = TextFragment {.role = match.text(), .gender = role.rule.group, .roleId = role.rule.id};
        }
        if (role.isBroken)
            return speakerIn(narration, roles, isDialogueBehind);
    }
    return speaker;
}

// "晴雯道：" is a sentence of its own, and names the speaker, whether there is a role for him or not. Manners aren't names.
qsizetype startOfName(const QString& narration)
{
    static const Regex name(u"(?:^|[。．！？])([^ ，。．！？：:,、]{1,4}(?<![声地着然笑久晌])) +[：:，,]?$"_qs);
    const auto match = name.match(narration);
    return match ? match->start() : 0;
}

void findSpeakers(const QString& paragraph, QList<Part>& parts, QList<Role>& roles)
{
    // The one who spoke before speaks on, unless somebody is named for whom there is no role.
    static const Regex namesNobody(u"^[ 因便忙才方乃遂，：:,]+$"_qs),
        goesOn(u"^因?[向对]|(?:^|[，。．！？；])[又再]|接着|继续|说着|[说想][毕完]"_qs);
    const auto narrationAt = [&](qsizetype place) {
        const bool isThere = place >= 0 && place < parts.size() && !parts[place].isTalk;
        return isThere ? paragraph.sliced(parts[place].start, parts[place].end - parts[place].start) : QString();
    };
    for (qsizetype i = 0; i < parts.size(); ++i) {
        if (!parts[i].isTalk)
            continue;
        QString narration = narrationAt(i - 1), before = withoutVerbs(narration);
        const qsizetype start = startOfName(before);
        narration.remove(0, start);
        before.remove(0, start);
        auto speaker = speakerIn(before, roles, true);
        if (!speaker && i >= 2 && (namesNobody.hasMatch(before) || goesOn.hasMatch(narration)))
            speaker = parts[i - 2].speaker;
        // A colon says that the speaker was named already.
        else if (!speaker && !u"：:"_qs.contains(before.isEmpty() ? u' ' : before.back()))
            speaker = speakerIn(withoutVerbs(narrationAt(i + 1)), roles, false);
        parts[i].speaker = speaker.value_or(TextFragment());
    }
}

bool isSpeakable(const QString& text)
{
    const auto characters = text.toUcs4();
    return std::any_of(characters.begin(), characters.end(), [](uint character) { return QChar::isLetterOrNumber(character); });
}

// Those that are too long for one request are cut at their commas.
QStringList piecesOf(const QString& sentence)
{
    QStringList pieces = StringExt::splitIntoFragments(sentence);
    for (qsizetype i = 0; i + 1 < pieces.size(); ++i) {
        if (pieces[i].back().isHighSurrogate()) {
            pieces[i + 1].prepend(pieces[i].back());
            pieces[i].chop(1);
        }
    }
    return pieces;
}

void addPieces(QList<TextFragment>& fragments, const QString& text, qsizetype offset, const Part& part)
{
    // Old texts end their sentences with a full stop of full width.
    const QString plain = QString(text).replace(u'．', u'。');
    for (const ParagraphRange& sentence : StringExt::splitIntoSentences(plain)) {
        qsizetype start = offset + sentence.start;
        for (const QString& piece : piecesOf(text.sliced(sentence.start, sentence.length()))) {
            if (isSpeakable(piece)) {
                TextFragment fragment = part.speaker;
                fragment.text = piece;
                fragment.start = start;
                fragment.end = start + piece.size();
                fragment.isTalk = part.isTalk;
                fragments += fragment;
            }
            start += piece.size();
        }
    }
}

}

QList<TextFragment> TextSplitting::splitIntoRoleFragments(const QString& text, const QList<RoleRule>& rules, bool isCustom)
{
    // Roles are written in one script, mostly, and books in both.
    QList<Role> roles;
    for (const RoleRule& rule : rules) {
        if (const Regex pattern(SimpleOpenCC::inOneScript(rule.regex)); pattern.isValid() && !rule.regex.isEmpty())
            roles.append({pattern, rule});
    }
    const auto voiceOf = [&](const QString& roleId) {
        const auto rule = std::ranges::find(rules, roleId, &RoleRule::id);
        return rule == rules.end() ? QString() : isCustom ? rule->customSpeakerId : rule->speakerId;
    };

    QList<TextFragment> fragments;
    qsizetype start = 0;
    for (const QString& paragraph : text.split(u'\n')) {
        const QString read = SimpleOpenCC::inOneScript(paragraph);
        QList<Part> parts = roles.isEmpty() ? QList<Part> {{0, paragraph.size()}} : partsOf(read);
        findSpeakers(read, parts, roles);
        for (Part& part : parts) {
            if (!part.speaker.roleId.isEmpty())
                part.speaker.speakerId = voiceOf(part.speaker.roleId);
            addPieces(fragments, paragraph.sliced(part.start, part.end - part.start), start + part.start, part);
        }
        start += paragraph.size() + 1;
    }
    return fragments;
}

}
