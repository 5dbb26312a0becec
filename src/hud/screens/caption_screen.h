#pragma once

#include "cameras/overlay_screen.h"
#include "ui/captions/caption_icons.h"

namespace corvanta {

class CaptionWithNames;
class CarModel;

// The places of the boards' captions, in the overlays' pixels.
struct BoardLayout {
    static constexpr i32 left = 50, top = 60;                            // of the title
    static constexpr i32 headingsTop = top + 4 * TVMetrics::cellHeight;  // of the row over the table
    static constexpr i32 tableTop = headingsTop + TVMetrics::cellHeight;
    static constexpr i32 broadcasterLeft = 300;
    static constexpr i32 middle = 256;  // of the screen, both ways
};

// A screen that the player ends with confirm.
class ConfirmedScreen : public OverlayScreen {
public:
    using OverlayScreen::OverlayScreen;

    void Update(const MessageQueue::Sender& sender) override;

private:
    virtual bool IsConfirmed() const;
};

// The names of the car's driver and team. The car may be null.
void ShowCarNames(CaptionWithNames& caption, const CarModel* car);

}  // namespace corvanta
