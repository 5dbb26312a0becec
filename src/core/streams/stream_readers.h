#pragma once

#include "core/streams/input.h"

namespace corvanta {

// Byte-by-byte readers for small text files.
String readLine(Input& stream);                  // up to a line feed, carriage return or NUL
String readNonEmptyLine(Input& stream);          // skips line ends in front of the text
String readZString(Input& stream);               // up to a NUL
String readToken(Input& stream, bool anyChars);  // next word, symbol or quoted text; anyChars: up to a blank

}  // namespace corvanta
