#include "hud/screens/animation_screen.h"

#include "cameras/cinematic/cinematic_director.h"
#include "view/scene_context.h"

namespace corvanta {

void AnimationScreen::Enter() {
    started = Subscription<AnimationBlock>()->number;
    if (started == AnimationBlock::GridWalk)
        SceneContext::current->StartGridWalk();
    else if (started == AnimationBlock::Podium)
        SceneContext::current->StartPodium();
}

void AnimationScreen::Exit() {
    if (started == AnimationBlock::GridWalk)
        SceneContext::current->StopGridWalk();
    else if (started == AnimationBlock::Podium)
        SceneContext::current->StopPodium();
    started = AnimationBlock::None;
}

void AnimationScreen::Update(const MessageQueue::Sender& sender) {
    if (const CinematicDirector* const director = SceneContext::current->RunningCeremony();
        director && director->IsFinished())
        sender.Post(id, finished);
    ConfirmedScreen::Update(sender);
}

}  // namespace corvanta
