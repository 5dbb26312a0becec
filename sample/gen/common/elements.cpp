#include "sample/gen/common/elements.h"

#include <charconv>

namespace corvanta::samplegen {

std::string numberText(f32 value) {
    char text[32];
    return std::string(text, std::to_chars(text, std::end(text), value).ptr);
}

std::string elementLines(const std::vector<Element>& elements) {
    std::string lines;
    for (const Element& element : elements)
        lines += "    <" + element.name + ">" + element.text + "</" + element.name + ">\n";
    return lines;
}

std::string record(const std::string& type, const std::string& name, const std::vector<Element>& elements) {
    return "<" + type + " name=\"" + name + "\">\n" + elementLines(elements) + "</" + type + ">\n";
}

std::string enclose(const std::string& tag, const std::string& lines) {
    return "<" + tag + ">\n" + lines + "</" + tag + ">\n";
}

}  // namespace corvanta::samplegen
