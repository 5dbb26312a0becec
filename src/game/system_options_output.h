#pragma once

#include "database/options_output.h"

namespace corvanta {

// Leads the player's options to the mixer, the texts and the display of this machine.
class SystemOptionsOutput : public OptionsOutput {
public:
    void setMasterVolume(f32 level) override;
    void setGroupVolumes(const GroupVolumes& levels) override;
    void setLanguage(i32 language) override;
    Position picturePosition() override;
    void setPicturePosition(Position position) override;
};

}  // namespace corvanta
