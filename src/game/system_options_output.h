#pragma once

#include "database/options_output.h"

namespace corvanta {

// Passes the player's options on to the mixer, the texts and the display.
class SystemOptionsOutput : public OptionsOutput {
public:
    void setMasterVolume(f32 level) override;
    void setGroupVolumes(const GroupVolumes& levels) override;
    void setLanguage(i32 language) override;
    Position picturePosition() override;
    void setPicturePosition(Position position) override;
};

}  // namespace corvanta
