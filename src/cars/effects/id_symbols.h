#pragma once

#include "core/maths/matrix.h"
#include "effects/roster.h"
#include "models/lod_model.h"
#include "render/scene/visibility.h"
#include "ui/draw/font.h"

namespace corvanta {

// The symbol over one car. The car writes the first group, IdSymbols the second.
struct IdSymbolSlot : Listed<IdSymbolSlot> {
    void SetLabel(StringRef name);  // its first 31 characters, in capitals

    bool active = false;
    bool hiddenForView = false;  // the view that is drawn follows this car
    v4f position;                // of the car
    f32 alpha = 0;               // 0 to 1
    String label;

    f32 spin = 0, bobPhase = 0;  // radians
    Matrix matrix;
    int visibility = culled;  // the verdict in the last view
};

// Turning symbols that float over some cars, each with a label.
class IdSymbols {
public:
    static IdSymbols& Instance();

    void Load();  // for one race; without the model only labels are drawn
    void Release();

    void Update();
    void Draw(const Viewport& viewport);  // the current one

    Roster<IdSymbolSlot> slots;

private:
    int Classify(const IdSymbolSlot& slot, const Viewport& viewport) const;
    void DrawSymbol(const IdSymbolSlot& slot) const;
    void DrawLabel(const IdSymbolSlot& slot, const Viewport& viewport) const;

    LodModel model;
    SharedFont font;
    bool loaded = false;
};

}  // namespace corvanta
