// Prints the pairs of simplified and traditional characters that ICU knows, for the program's conversion table.
// Built and run with the program: opencc_table FILE
#include <unicode/translit.h>

#include <fstream>
#include <iostream>

namespace {

// The text forms of one character in the other script, when they are one character as well.
void writePairs(std::ofstream& file, const char* id, bool simplifiedFirst)
{
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::Transliterator> convert(icu::Transliterator::createInstance(id, UTRANS_FORWARD, error));
    if (U_FAILURE(error))
        throw std::runtime_error(u_errorName(error));
    for (int unit = 0x2E80; unit <= 0xFFFF; ++unit) {
        if (U16_IS_SURROGATE(unit))
            continue;
        const icu::UnicodeString from {UChar(unit)};
        icu::UnicodeString to = from;
        convert->transliterate(to);
        if (to == from || to.length() != 1)
            continue;
        std::string line;
        (simplifiedFirst ? from + to : to + from).toUTF8String(line);
        file << line << '\n';
    }
}

}

int main(int, char** arguments)
{
    try {
        std::ofstream file(arguments[1]);
        file << "# Simplified, traditional. Later lines win.\n";
        writePairs(file, "Traditional-Simplified", false);
        writePairs(file, "Simplified-Traditional", true);
        return file.flush() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
