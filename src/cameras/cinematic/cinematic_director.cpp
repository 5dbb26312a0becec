#include "cameras/cinematic/cinematic_director.h"

#include <cstdio>

#include "cameras/replay_director.h"
#include "cars/car_model.h"
#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "database/track.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

template <class Reader>
void readCeremonyFile(StringRef path, Reader& reader) {
    std::unique_ptr<Input> stream = Input::open(path);
    if (!stream) {
        std::printf("%.*s is missing\n", path.length, path.text);
        return;
    }
    InputMem bytes(std::move(stream));
    ValueReader file(bytes);
    reader.Read(file);
    if (file.damaged)
        std::printf("%.*s is damaged\n", path.length, path.text);
}

}  // namespace

CinematicDirector::CinematicDirector(StringRef name, StringRef sequenceName, RenderLayer ownLayer)
    : SceneObject(ownLayer, renders | updates),
      sequence(name, sequenceName.hash()),
      startStamp(SceneContext::current->Time()) {
    sequence.Add(camera);
    if (ReplayDirector* const first = ReplayDirector::OfView(0))
        first->AddSequence(sequence);
}

CinematicDirector::~CinematicDirector() {
    if (ReplayDirector* const first = ReplayDirector::OfView(0))
        first->RemoveSequence(sequence);
}

void CinematicDirector::Load(StringRef trackPathsEnding, StringRef globalPaths, StringRef script) {
    if (const Track* const track = SceneContext::current->track)
        readCeremonyFile(String(track->model, trackPathsEnding), pathSets[0]);
    readCeremonyFile(globalPaths, pathSets[1]);
    readCeremonyFile(script, *camera);
}

void CinematicDirector::Render(SceneView* view) {
    if (view->followedCar)
        frame = view->followedCar->bodyMatrix;
}

void CinematicDirector::SetTime(f32 time) { startStamp = SceneContext::current->Time() - time; }

f32 CinematicDirector::GetTime() {
    const f32 elapsed = SceneContext::current->Time() - startStamp;
    if (elapsed <= GetDuration())
        return elapsed;
    SetTime(0);
    return 0;
}

}  // namespace corvanta
