#include "script/loop_guard.h"

#include "base/regex.h"

namespace reader {

QString guardLoops(const QString& code)
{
    if (!code.contains(u"while"))
        return code;
    // As a `for` loop it has a place for the start values.
    static const Regex loop(QStringLiteral(R"(\bwhile\s*\(([^(]*)\)\s*\{)"));
    return loop.replace(code, [](const Regex::Match& match) {
        return "for(__whileLoopCount=0,__whileLoopStartTime=Date.now();(" + match.text(1)
            + "\n);){if(++__whileLoopCount>9999||(Date.now()-__whileLoopStartTime>30000))break;";
    });
}

}
