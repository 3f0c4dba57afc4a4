#include "script/loop_guard.h"

#include "base/regex.h"

namespace reader {

namespace {

// What is passed over, so that the text in it stays as it is, and the head of a loop with its condition as the group.
const char* const kTokens[] = {
    R"("[^"\\\n]*(?:\\[\s\S][^"\\\n]*)*")",
    R"('[^'\\\n]*(?:\\[\s\S][^'\\\n]*)*')",
    R"(`[^`\\]*(?:\\[\s\S][^`\\]*)*`)",
    R"(//.*)",
    R"(/\*[\s\S]*?\*/)",
    // A pattern, told from a division by what stands around its first slash.
    R"((?<=[\s(,=:[!&|?{};])/(?!\s)(?:[^/\\\n[]|\\.|\[(?:[^\]\\\n]|\\.)*\])+/)",
    R"(\bwhile\s*\(([^(]*)\)\s*\{)",
};

}

QString guardLoops(const QString& code)
{
    if (!code.contains(u"while"))
        return code;
    static const Regex tokens = [] {
        QStringList alternatives;
        for (const char* token : kTokens)
            alternatives << QString::fromLatin1(token);
        return Regex(alternatives.join('|'));
    }();
    return tokens.replace(code, [](const Regex::Match& match) {
        if (!match.hasGroup(1))
            return match.text();
        // A `for` loop has a place for the start values. The line break ends a comment within the condition.
        return "for(__whileLoopCount=0,__whileLoopStartTime=Date.now();(" + match.text(1)
            + "\n);){if(++__whileLoopCount>9999||(Date.now()-__whileLoopStartTime>30000))break;";
    });
}

}
