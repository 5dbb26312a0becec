#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Owned text on the string heap. Its StringRef part is always up to date and ends with a NUL.
class String : public StringRef {
public:
    constexpr String() noexcept : StringRef("", 0) {}
    String(const char* cString) : String(StringRef(cString)) {}
    String(StringRef source);
    String(const String& other) : String(static_cast<StringRef>(other)) {}
    String(String&& other) noexcept;
    String(StringRef a, StringRef b) : String(a, b, {}) {}
    String(StringRef a, StringRef b, StringRef c, StringRef d = {}, StringRef e = {});  // joined
    ~String();

    String& operator=(StringRef source);  // may be a view of this text
    String& operator=(const String& other) { return *this = static_cast<StringRef>(other); }
    String& operator=(const char* cString) { return *this = StringRef(cString); }
    String& operator=(String&& other) noexcept;
    String& operator+=(StringRef more);  // may be a view of this text
    String& operator+=(char c);

    char* data() { return const_cast<char*>(text); }  // writable, length bytes

    void reserve(int characters);  // makes room for that many; the text stays
    void resize(int bytes);        // counts the NUL: the text becomes one byte shorter
    void erase(int position, int count);
    void insert(int position, StringRef more);
    void removeChar(char c);  // exact
    void removeAll(StringRef needle);
    void replaceChar(char from, char to);
    void replaceCharExact(char from, char to);
    void replaceAll(StringRef from, StringRef to);
    void replaceLast(StringRef from, StringRef to);
    void makeLower();  // ASCII letters only
    void makeUpper();
    void makeUpperLatin1();  // also the accented letters of the game's languages
    void setDec(int value, int minDigits);
    void setDecUnsigned(unsigned value, int minDigits);

private:
    void splice(int position, int count, StringRef replacement);
    void setLength(int characters);
    void moveTo(int bytes);  // storage of another size

    int capacity = 0;  // bytes of storage; 0 while the text is a constant empty one
};

String dec(int value, int minDigits = 0);
String dec(unsigned value, int minDigits = 0);
String dec(float value, int decimals);
String hex(int value, int minDigits);  // upper case; 8 digits for negative values
String hash2String(unsigned value);    // "#" and eight digits
HString hashStrings(StringRef a, StringRef b, StringRef c = {}, StringRef d = {});  // of the joined text
String lowerCase(StringRef text);
String toUpperLatin1(StringRef text);

int printToConsole(const char* format, ...);  // cut at 1023 characters

// For formats that are data. A format in the source goes to std::printf, where the compiler checks it.
template <class... Arguments>
int printf(const String& format, Arguments... arguments) {
    return printToConsole(format.text, arguments...);
}

}  // namespace corvanta
