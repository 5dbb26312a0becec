#include "hud/screens/caption_screen.h"

#include "cars/car_model.h"
#include "hud/screens/button_map.h"
#include "ui/captions/caption_facts.h"
#include "ui/captions/caption_items.h"

namespace corvanta {

void ConfirmedScreen::Update(const MessageQueue::Sender& sender) {
    if (IsConfirmed())
        sender.Post(id, finished);
}

bool ConfirmedScreen::IsConfirmed() const { return ConfirmPressed(); }

void ShowCarNames(CaptionWithNames& caption, const CarModel* car) {
    caption.SetTop(CaptionName(car ? car->driver : nullptr));
    caption.SetBottom(CaptionName(car ? car->team : nullptr));
}

}  // namespace corvanta
