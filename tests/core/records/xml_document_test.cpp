#include "core/records/xml_document.h"

#include <gtest/gtest.h>

#include <string>

#include "core/streams/memory_streams.h"

namespace corvanta {
namespace {

XMLDocument documentOf(const char* text) {
    XMLDocument document;
    InputMem stream(text, StringRef::strlen(text));
    document.lines.loadFrom(&stream, true);
    return document;
}

TEST(XMLDocument, FindsTheTextOfAnElementByItsPath) {
    const XMLDocument document = documentOf(
        "<?xml version=\"1.0\"?>\n"
        "<tracks>\n"
        "  <track name=\"ashdene\">\n"
        "    <laps>57</laps><race>Ashdene\r\n"
        "\r\n"
        "      Grand Prix </race>\n"
        "    <open>never closed\n"
        "    </late><late>behind</late>\n"
        "    <unit kind=\"km\">4.9</unit>\n"
        "  </track>\n"
        "  <track name=\"Holm\">\n"
        "    <laps>61</laps>\n"
        "    <only>here</only>\n"
        "  </track>\n"
        "</tracks>\n");
    struct Case {
        const char *path, *text;
    };
    const Case cases[] = {
        {"track:ashdene.laps", "57"},
        {"TRACKS.Track:ASHDENE.Laps", "57"},
        {"track:holm.laps", "61"},
        {"track:ashdene.race", "Ashdene      Grand Prix "},  // lines are joined as they are
        {"track:ashdene.late", "behind"},
        {"track:ashdene.only", "here"},  // what a record lacks is found in a later one
        {"track:ashdene.open", "(none)"},
        {"track:ashdene.unit", "(none)"},
        {"track:nowhere.laps", "(none)"},
        {"", "(none)"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.path);
        String text = "(none)";
        EXPECT_EQ(XMLElement(document, text, c.path), StringRef(c.text) != "(none)");
        EXPECT_STREQ(text.text, c.text);
    }
}

TEST(XMLDocument, ReadsAFileOnceUntilAnotherIsAskedFor) {
    XMLDocument document;
    document.Load("a.xml");  // there is none yet
    const char first[] = "first", second[] = "second";
    const InputMemSource a("a.xml", first, 5, "a"), b("b.xml", second, 6, "b");
    document.Load("A.XML");
    EXPECT_TRUE(document.lines.empty());
    document.Load("b.xml");
    document.Load("a.xml");
    EXPECT_EQ(document.lines.join('|'), "first");
    document.Clear();
    document.Load("a.xml");
    EXPECT_EQ(document.lines.join('|'), "first");
}

TEST(XMLDocument, PathsOfRecordsNameTheirTypeBeforeTheLastPart) {
    EXPECT_STREQ(XMLPath("track", "alpha").text, "track:alpha");
    EXPECT_STREQ(XMLPath("country", "alpha.beta").text, "alpha.country:beta");
}

}  // namespace
}  // namespace corvanta
