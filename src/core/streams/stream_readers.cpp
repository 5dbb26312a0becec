#include "core/streams/stream_readers.h"

namespace corvanta {
namespace {

// False at the end of the stream.
bool readByte(Input& stream, char& c) { return stream.remaining() > 0 && stream.read(&c, 1) == 1; }

bool isLineEnd(char c) { return c == '\n' || c == '\r'; }
bool isWordCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

template <class Predicate>
String readUntil(Input& stream, Predicate isEnd) {
    String text;
    for (char c; readByte(stream, c) && !isEnd(c);)
        text += c;
    return text;
}

}  // namespace

String readLine(Input& stream) {
    return readUntil(stream, [](char c) { return isLineEnd(c) || c == 0; });
}

String readNonEmptyLine(Input& stream) {
    String line;
    for (char c; readByte(stream, c) && c != 0;) {
        if (!isLineEnd(c))
            line += c;
        else if (!line.empty())
            break;
    }
    return line;
}

String readZString(Input& stream) {
    return readUntil(stream, [](char c) { return c == 0; });
}

String readToken(Input& stream, bool anyChars) {
    char c;
    do {
        if (!readByte(stream, c))
            return {};
    } while (isBlank(c));

    if (c == '"')
        return readUntil(stream, [](char next) { return next == '"'; });

    String token(StringRef(&c, 1));
    if (!anyChars && !isWordCharacter(c))
        return token;  // a symbol
    while (readByte(stream, c)) {
        if (!anyChars && !isWordCharacter(c)) {
            stream.seek(-1, Seek::Relative);
            break;
        }
        if (isBlank(c))
            break;
        token += c;
    }
    return token;
}

}  // namespace corvanta
