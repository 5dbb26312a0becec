#include "ui/draw/overlay_layout.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/streams/stream_readers.h"
#include "database/track.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/shaders/shader.h"
#include "track/track_data.h"
#include "ui/draw/debug_printer.h"
#include "ui/draw/tv_colours.h"
#include "ui/fe_localised.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using platform::truncToInt;

constexpr f32 faintestFade = 0.01f;
constexpr f32 sponsorFrom = 2, sponsorUntil = 6;  // s
constexpr f32 textAlphaShare = 0.25f;

// Turns the numbers of a file into positions along one side of the screen.
struct LayoutAxis {
    void anchorAt(f32 edge, f32 direction) {
        base = adjust + edge;
        sign = direction;
    }
    f32 place(f32 value) const { return (value + offset) * sign + base; }

    f32 scale;
    f32 offset = 0, adjust = 0;
    f32 base = 0, sign = 1;
};

class LayoutReader {
public:
    LayoutReader(std::unique_ptr<Input> stream, OverlayLayout& target, f32 scaleX, f32 scaleY)
        : file(std::move(stream)), layout(target), across{scaleX}, down{scaleY} {}

    void read() {
        const std::pair<StringRef, f32&> numbers[] = {{"scalex", across.scale},   {"scaley", down.scale},
                                                      {"xoffset", across.offset}, {"yoffset", down.offset},
                                                      {"xadjust", across.adjust}, {"yadjust", down.adjust}};
        const f32 bottom = Display::outputMode == 2 ? 448 : 512;
        for (String key; nextKey(key);) {
            for (const auto& [name, value] : numbers)
                if (key == name)
                    value = number();
            if (key == "left")
                across.anchorAt(0, 1);
            else if (key == "right")
                across.anchorAt(512, -1);
            else if (key == "top")
                down.anchorAt(0, 1);
            else if (key == "bottom")
                down.anchorAt(bottom, -1);
            else if (key == "centrey")
                down.anchorAt(224, 1);
            else if (key == "digital")
                digital = true;
            else if (key == "quad")
                readQuad(layout.quads.emplace_back());
            else if (key == "text")
                layout.texts.push_back(readText());
        }
    }

private:
    String word() { return readToken(file, true); }
    f32 number() { return word().toFloat(0); }
    bool nextKey(String& key) {
        key = word();
        return key != "end" && (!key.empty() || file.remaining() > 0);
    }
    void readPlace(f32& x, f32& y) {
        x = across.place(number());
        y = down.place(number());
    }

    // The keys that both kinds of item have.
    template <class Item>
    void readSharedKey(StringRef key, Item& item) {
        if (key == "name") {
            item.name = lowerCase(word());
        } else if (key == "follows") {
            item.follows = layout.findTextItem(word());
        } else if (key == "col") {
            if (const String first = word(); !FindTVColour(first, item.colour))
                item.colour = readColourFractions(first, file);
        } else {
            FindTVColour(key, item.colour);
        }
    }

    static String texturePath(StringRef written) {
        if (written == "off")
            return "TVOverlays/textures/white.mip";
        String path = lowerCase(written), model = g_TrackData ? g_TrackData->track->model : String();
        model.replaceChar('/', '\\');
        path.replaceAll("<track>", model.beforeLast("\\"));
        path.replaceAll(".tga", ".mip");
        return path;
    }

    void readQuad(OverlayQuadItem& quad) {
        bool halvesAlpha = true, hasEnd = false;
        for (String key; nextKey(key);) {
            if (key == "texture") {
                quad.texture = SharedImage(texturePath(word()));
            } else if (key == "id") {
                quad.id = word().toInt(0);
            } else if (key == "alpha") {
                halvesAlpha = word().toInt(0) != 0;
            } else if (key == "xy1") {
                readPlace(quad.x1, quad.y1);
            } else if (key == "xy2") {
                readPlace(quad.x2, quad.y2);
                hasEnd = true;
            } else if (key == "uv1" || key == "uv2") {
                (key == "uv1" ? quad.uLeft : quad.uRight) = number();
                (key == "uv1" ? quad.vTop : quad.vBottom) = number();
            } else {
                readSharedKey(key, quad);
            }
        }
        if (quad.name == "sponsorpanel1")
            quad.panelKind = OverlayQuadItem::Panel::First;
        if (quad.name == "sponsorpanel2")
            quad.panelKind = OverlayQuadItem::Panel::Second;
        if (!hasEnd) {
            quad.x2 = quad.x1 + (quad.uRight - quad.uLeft);
            quad.y2 = quad.y1 + (quad.vBottom - quad.vTop);
        }
        if (quad.texture)
            halvesAlpha = quad.texture->desc.bpp == 32 || quad.texture->desc.clutBpp == 32;
        if (halvesAlpha)
            quad.colour = faded(quad.colour, 0.5f);
        quad.drawX1 = quad.x1 *= across.scale;
        quad.x2 *= across.scale;
        quad.y1 *= down.scale;
        quad.y2 *= down.scale;
    }

    // The text begins with the blank that ended the key.
    String readTextLine() {
        constexpr StringRef translated = "Text_";
        file.seek(-1, Seek::Relative);
        String line = readNonEmptyLine(file);
        line.removeChar('\t');
        if (line.startsWith(translated))
            line = localisedText(line.slice(translated.length, line.length));
        for (const OverlayTextItem& earlier : layout.texts)
            if (earlier.text == line)
                return earlier.text;  // in the spelling of the earlier item
        return line;
    }

    OverlayTextItem readText() {
        OverlayTextItem item;
        item.text = readTextLine();
        item.shadow = !digital;
        String font = "fonts/tvc_classic";
        for (String key; nextKey(key);) {
            if (key == "spacing") {
                number();
            } else if (key == "scaling" || key == "scale") {
                item.scaling = number();
            } else if (key == "shadow") {
                item.shadow = true;
            } else if (key == "font") {
                font = word();
            } else if (key == "xy1") {
                readPlace(item.x, item.y);
            } else if (key == "align") {
                const String side = word();
                item.align = side == "left"     ? Align::Left
                             : side == "centre" ? Align::Centre
                             : side == "right"  ? Align::Right
                                                : item.align;
            } else {
                readSharedKey(key, item);
            }
        }
        item.font = FontForDisplay(font);
        item.drawX = item.x *= across.scale;
        item.y *= down.scale;
        return item;
    }

    InputMem file;
    OverlayLayout& layout;
    LayoutAxis across, down;
    bool digital = false;  // texts have no shadow
};

TextPrinter printerOf(const OverlayTextItem& item) {
    return {.font = item.font, .horizontalAlign = item.align, .scaleX = item.scaling, .scaleY = item.scaling};
}

f32 followOffset(const OverlayTextItem* followed) {
    return followed ? followed->drawX + printerOf(*followed).measure(followed->shownText()) : 0;
}

void drawItem(OverlayQuadItem& quad, f32 fade) {
    const f32 offset = followOffset(quad.follows);
    if (quad.follows)
        quad.drawX1 = quad.x1 + offset;
    Texture::Bind(quad.texture);
    drawQuad(
        {truncToInt(quad.drawX1), truncToInt(quad.y1), truncToInt(quad.x2 + offset), truncToInt(quad.y2)},
        {truncToInt(quad.uLeft), truncToInt(quad.vTop), truncToInt(quad.uRight), truncToInt(quad.vBottom)},
        faded(quad.colour, fade));
}

void drawItem(OverlayTextItem& item, f32 fade) {
    item.drawX = item.x + followOffset(item.follows);
    const u32 colour = faded(item.colour, fade * textAlphaShare);
    const auto print = [&](f32 shift, u32 ink) {
        TextPrinter printer = printerOf(item);
        printer.x = truncToInt(std::trunc(item.drawX) + shift);
        printer.y = truncToInt(std::trunc(item.y) + shift);
        printer.colour = ink;
        printer.draw(item.shownText());
    };
    if (item.shadow)
        print(1, withAlpha(0, u8(colour >> 24)));
    print(0, colour);
}

}  // namespace

OverlayLayout::OverlayLayout(StringRef path, i32 value, f32 scaleX, f32 scaleY) : ownerValue(value) {
    if (std::unique_ptr<Input> stream = Input::open(path))
        LayoutReader(std::move(stream), *this, scaleX, scaleY).read();
    else
        std::printf("%.*s is missing\n", path.length, path.text);
}

void OverlayLayout::draw(f32 fade) {
    Shader::Use(GetDefaultShader());
    g_DebugPrinter->normalBlend.Emit();
    g_DebugPrinter->noDepthWrite.Emit();
    if (fade < faintestFade)
        return;
    Begin2D();
    for (OverlayQuadItem& quad : quads)
        if (isShown(quad))
            drawItem(quad, fade);
    Begin2D();  // quads leave a depth test behind that no letter passes
    for (OverlayTextItem& text : texts)
        if (text.visible)
            drawItem(text, fade);
    g_DebugPrinter->noDepthWrite.Emit();
}

bool OverlayLayout::isShown(const OverlayQuadItem& quad) const {
    using Panel = OverlayQuadItem::Panel;
    if (!quad.visible || quad.follows || quad.panelKind == Panel::None)
        return quad.visible;
    const f32 age = (SceneContext::current ? SceneContext::current->Time() : 0) - panelStamp;
    return (quad.panelKind == Panel::First || secondPanelEnabled) && age >= sponsorFrom && age < sponsorUntil;
}

OverlayQuadItem* OverlayLayout::findQuadById(i32 id) {
    const auto found = std::ranges::find(quads, id, &OverlayQuadItem::id);
    return found != quads.end() ? &*found : nullptr;
}

OverlayTextItem* OverlayLayout::findTextItem(StringRef name) {
    const auto found =
        std::ranges::find_if(texts, [=](const OverlayTextItem& text) { return name == text.name; });
    return found != texts.end() ? &*found : nullptr;
}

void OverlayLayout::clearTextOverrides() {
    for (OverlayTextItem& text : texts)
        text.override.reset();
}

}  // namespace corvanta
