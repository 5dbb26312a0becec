// Graphs, screens, controls and input lists, with small files of their own.

#include <gtest/gtest.h>
#include <unistd.h>

#include "frontend/graph/fe_graph.h"
#include "frontend/graph/fe_graph_manager.h"
#include "frontend/graph/frontend_lua.h"
#include "game/j4_frontend.h"
#include "tests/support/console.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

using namespace sample_game;

std::string tagged(const std::string& tag, const std::string& content) {
    return '<' + tag + ">\n" + content + "\n</" + tag + ">\n";
}
std::string field(const std::string& tag, const std::string& text) {
    return '<' + tag + '>' + text + "</" + tag + ">\n";
}

std::string control(const std::string& name, std::initializer_list<const char*> events,
                    const std::string& children = "") {
    std::string list;
    for (const char* const event : events)
        list += tagged("event", field("type", event) + field("function", event));
    return tagged("child", field("name", name) + tagged("eventlist", list) + tagged("children", children));
}

std::string binding(const std::string& action, const std::string& function, const std::string& repeat = "",
                    const std::string& port = "Player1") {
    return tagged("input", field("type", action) + field("port", port) + field("function", function) +
                               field("autorepeat", repeat));
}

// Every screen notes its events, and in its next update runs what `_G.orders` holds under its name.
constexpr const char* noting = R"(
    _G.notes, _G.orders = notes or "", orders or {}
    function note(text) _G.notes = notes .. (notes == "" and "" or " ") .. text end
    function noting(name)
        local events = {}
        for _, event in ipairs { "init", "activate", "focus", "defocus", "deactivate", "terminate", "render" } do
            events[event] = function(self) assert(self == events) note(name .. "." .. event) end
        end
        function events.update()
            local order = orders[name]
            orders[name] = nil
            if order then setfenv(loadstring(order), getfenv())() end
        end
        return events
    end
    function fade() end
    function got(value) note("got " .. value) end
)";

// The graph "g" has the nodes one (a), two (b over a), three (c) and none; "sub" has one node (d).
class GraphTest : public ::testing::Test {
protected:
    GraphTest() {
        Start();
        files["noting.lua"] = noting;
        for (const char* const name : {"a", "b", "c", "d"})
            addScreen(name);
        addGraph("g", {{"one", "a"}, {"two", "ba"}, {"three", "c"}, {"none", ""}});
        addGraph("sub", {{"only", "d"}});
    }
    ~GraphTest() override {
        manager.unload("g");
        manager.unload("sub");
    }

    void addScreen(const std::string& name, const std::string& first = "", const std::string& script = "") {
        const auto way = [](const char* type) {
            return tagged("transition",
                          field("type", type) + field("function", "fade") + field("duration", "0.1"));
        };
        files[name + ".lua"] = "top = noting('" + name + "') " + script;
        files["screens/" + name + ".scr"] = tagged(
            "screen",
            first + field("scriptfile", name + ".lua") + field("depthposition", name == "a" ? "-5" : "10") +
                tagged("includelist", field("include", "noting.lua")) +
                tagged("children", control("top", {"activate", "focus", "defocus", "deactivate", "update"})) +
                tagged("transitionlist", way("in") + way("OUT")));
    }

    void addGraph(const std::string& name, const std::vector<std::pair<std::string, std::string>>& rows) {
        std::string nodes, ways, links;
        for (const auto& [node, screens] : rows) {
            std::string list;
            for (const char screen : screens)
                list += tagged("screen", field("path", std::string("..\\screens/") + screen + ".scr") +
                                             field("input", "1"));
            nodes += tagged("node", field("ID", node) + tagged("screenclass", list));
            ways += tagged("link", field("outcome", "to " + node) + field("goto", node));
        }
        for (const auto& [node, screens] : rows)
            links += tagged("node", field("ID", node) + tagged("linklist", ways));
        files["graphs/" + name + ".grf"] = tagged("graph", tagged("nodes", nodes) + tagged("links", links));
    }

    void open() {
        mounted.emplace(files);
        manager.load("graphs/g.grf");
        manager.load("graphs/sub.grf");
        manager.push("G");
    }

    static void order(const std::string& screen, const std::string& text) {
        ASSERT_FALSE(luaL_dostring(frontendLuaState(), ("orders." + screen + " = [[" + text + "]]").c_str()));
    }

    // The notes since the last call, after another `frames` frames.
    static std::string notes(int frames = 10) {
        MenuFrames(frames);
        lua_State* const L = frontendLuaState();
        (void)luaL_dostring(L, "local all = notes notes = '' return all");
        const std::string text = lua_tostring(L, -1);
        lua_pop(L, 1);
        return text;
    }

    FEGraphManager& manager = *FEGraphManager::get();
    std::map<std::string, std::string> files;
    std::optional<TextFiles> mounted;
};

TEST(ScreenPaths, BeginInTheGraphsFolder) {
    const char* const cases[][3] = {{"a/b/g", "s/t", "a/b/s/t"},
                                    {"a\\b/g", "..\\s/t", "a/s/t"},
                                    {"g", "../s/t", "../s/t"},
                                    {"a/g", "../../t", "../t"}};
    for (const auto& [graph, screen, resolved] : cases)
        EXPECT_STREQ(resolveScreenPath(graph, screen).text, resolved);
}

TEST_F(GraphTest, KeepsSharedScreensAndReadsAnIncludeOnce) {
    open();
    EXPECT_EQ(mounted->opened["noting.lua"], 2);  // for each graph
    EXPECT_EQ(notes(), "a.activate a.focus");
    order("a", "graph.outcome('TO TWO')");
    EXPECT_EQ(notes(), "a.defocus b.activate b.focus");
    order("b", "graph.outcome('to three')");
    EXPECT_EQ(notes(), "b.defocus c.activate a.deactivate b.deactivate c.focus");
    order("c", "graph.outcome('to none')");
    EXPECT_EQ(notes(), "c.defocus c.deactivate");
    EXPECT_FALSE(manager.update(true));
}

TEST_F(GraphTest, DropsOutcomesThatMeet) {
    open();
    notes();
    order("a", "graph.outcome('to two') graph.outcome('to three')");
    EXPECT_EQ(notes(), "");
    order("a", "graph.outcome('nowhere')");
    EXPECT_EQ(notes(), "");
    order("a", "graph.outcome('to two')");
    EXPECT_EQ(notes(), "");
    order("a", "graph.outcome('to two')");
    EXPECT_EQ(notes(), "a.defocus b.activate b.focus");
}

TEST_F(GraphTest, LetsEnteringScreensLeaveWhenItIsRedirected) {
    open();
    notes();
    manager.top()->gotoNode("two");
    EXPECT_EQ(notes(2), "a.defocus b.activate");
    manager.top()->gotoNode("three");
    EXPECT_EQ(notes(), "c.activate a.deactivate b.deactivate c.focus");
}

TEST_F(GraphTest, FinishesAfterTheRunningTransitionAndRestartsFromAScript) {
    open();
    order("a", "graph.init()");
    EXPECT_EQ(notes(), "a.activate a.activate a.focus");
    manager.top()->gotoNode("three");
    order("c", "graph.finish()");
    EXPECT_EQ(notes(20), "a.defocus c.activate a.deactivate c.focus c.deactivate");
    EXPECT_EQ(manager.top(), nullptr);
}

TEST_F(GraphTest, HandsResultsOfAPushedGraphBack) {
    open();
    notes();
    order("a", "graph.push('sub', 'got') graph.push('sub', 'got')");
    EXPECT_EQ(notes(1), "d.activate");
    notes();
    order("a", "note(tostring(graph.is_top()))");
    order("d", "graph.result(3) graph.result('x') graph.pop()");
    Console console;
    EXPECT_EQ(notes(), "false got 3 got x d.deactivate");
    EXPECT_EQ(console.text(), "screen g/one\n");

    manager.unload("g");
    manager.push("sub");
    order("d", "graph.result(4)");
    EXPECT_EQ(notes(), "d.activate d.focus");
}

TEST_F(GraphTest, SendsEventsThroughTheControlsInTheirOrder) {
    const auto events = {"init", "render"};
    addScreen("a", tagged("children", control("U", events, control("W", events)) + control("V", events)),
              "U, V = noting('U'), noting('V') U.W = noting('W')");
    open();
    EXPECT_EQ(notes(1), "W.init U.init V.init U.render W.render V.render");
}

TEST_F(GraphTest, ReportsPressesReleasesRepeatsAndKeys) {
    addScreen("a", tagged("inputlist", binding("OK", "got") + binding("digital up", "got", "0.1") +
                                           binding("start", "got", "", "player2") +
                                           binding("keyboard standard", "got") +
                                           binding("keyboard special", "got")));
    open();
    Act("pad1 plug analogue");
    notes(30);
    const auto during = [](const char* action, int frames = 13) {
        Act(action);
        return notes(frames);
    };
    EXPECT_EQ(during("pad0 press cross"), "got 1");
    EXPECT_EQ(during("pad0 release cross"), "got 0");
    EXPECT_EQ(during("pad0 press up", 15), "got 1 got 1 got 1");
    during("pad0 release up", 2);
    EXPECT_EQ(during("pad1 tap cross"), "");
    EXPECT_EQ(during("pad1 tap start"), "got 1 got 0");

    order("a", "graph.supercontroller(true)");
    EXPECT_EQ(during("pad1 tap cross"), "got 1 got 0");
    EXPECT_EQ(during("pad1 tap start"), "");

    during("keyboard plug", 30);
    EXPECT_EQ(during("keyboard down 4\n2 keyboard up 4"), "got 97");
    EXPECT_EQ(during("keyboard down 60\n2 keyboard up 60"), "got 60");
}

TEST_F(GraphTest, NamesWhatIsMissingOrUnknownAndGoesOn) {
    addScreen("a", tagged("inputlist", binding("dance", "got")));
    files.erase("screens/b.scr");
    files["c.lua"] = "top = (";
    files.erase("d.lua");
    Console console;
    open();
    manager.load("graphs/lost.grf");
    manager.push("unheard");
    manager.top()->gotoNode("seven");
    manager.push("lost");
    EXPECT_EQ(notes(), "a.activate a.focus");
    manager.unload("lost");
    const std::string text = console.text();
    for (const char* const line :
         {"screens/a.scr: there is no action \"dance\"\n", "screens/b.scr is missing\n",
          "c.lua: c.lua:1:", "d.lua is missing\n", "graphs/lost.grf is missing\n",
          "there is no loaded graph \"unheard\"\n", "g: there is no node \"seven\"\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
}

TEST_F(GraphTest, EndsTheProgramWhenAHandlerFails) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    open();
    order("a", "error('on purpose')");
    EXPECT_EXIT((dup2(STDERR_FILENO, STDOUT_FILENO), notes()), ::testing::ExitedWithCode(1),
                "on purpose\nstack traceback:.*noting.lua");
}

TEST_F(GraphTest, KeepsStoredTextsBeyondItsLuaState) {
    open();
    order("a",
          "globalDataStore.addString('Key', 1) globalDataStore.addString('KEY', 2) "
          "globalDataStore.addString('b', 3) "
          "globalDataStore.releaseString('B')");
    notes();
    manager.unload("g");
    manager.unload("sub");
    ASSERT_EQ(frontendLuaState(), nullptr);
    open();
    notes();
    order("a", "note(globalDataStore.getString('key') .. '/' .. globalDataStore.getString('b'))");
    EXPECT_EQ(notes(), "2/");
}

}  // namespace
}  // namespace corvanta
