#include "core/text/short_text.h"

#include <cstdarg>
#include <cstdio>

namespace corvanta {

ShortText::ShortText(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
}

}  // namespace corvanta
