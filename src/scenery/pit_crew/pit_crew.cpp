#include "scenery/pit_crew/pit_crew.h"

#include <algorithm>
#include <optional>

#include "cars/meshes/car_graphics_manager.h"
#include "core/maths/easing.h"
#include "database/team.h"
#include "platform/numbers.h"
#include "race/pit/pit_service.h"
#include "render/shaders/shader.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr f32 approachLength = 20;                     // m before the box, over which the crew gets ready
constexpr f32 arrivalRange = 2, arrivalSpeed2 = 0.1f;  // m, and the speed squared
constexpr f32 settleSeconds = 0.4f;                    // for moving up to where the car has stopped

f32 raceTime() { return SceneContext::current->Time(); }

// Empty for the kind that repeats the last stop, and for unknown ones.
std::optional<PitCrewSequence> sequenceOf(ServiceKind kind) {
    constexpr ServiceKind firstNoseSwap{2}, secondNoseSwap{3};
    PitCrewSequence full{.tyres = true, .visor = true, .sign = true, .fuel = true};
    if (kind >= firstNoseSwap && kind <= ServiceKind::PartsAndFuel) {
        full.choreography = &noseChoreography;
        full.noseChange = true;
        full.noseRemoved = kind <= secondNoseSwap;
        full.fuel = kind != ServiceKind::Parts;
        return full;
    }
    if (kind >= ServiceKind::Routine && kind <= ServiceKind::Repair)
        return full;
    if (kind == ServiceKind::StopAndGo)
        return PitCrewSequence{.sign = true};
    if (kind == ServiceKind::Garage || kind == ServiceKind::DriveThrough)
        return PitCrewSequence{.visor = true};
    return {};
}

// An animation waits at `hold` until it may go on; then it skips whatever it hasn't played before that point.
void playThroughHold(CrewModel& model, f32 time, f32 hold, bool goesOn) {
    model.SetAnimTime(goesOn ? std::max(time, hold) : std::min(time, hold));
}

}  // namespace

std::array<PitCrewGroup*, 6> PitCrew::Groups() {
    return {&fuelCar, &noseTeam, &wheelTeams[0], &wheelTeams[1], &wheelTeams[2], &wheelTeams[3]};
}

void PitCrew::Load(const Team* team) {
    loaded = true;
    markerModel.LoadFrame("carPositionMarkers");
    markerModel.EnsurePose();
    for (CrewModel* const man : {&frontJackMan, &rearJackMan, &visorMan})
        man->LoadCrewMember();
    frontJackMan.Dress(team ? StringRef(team->resourceDir) : "Teams\\Generic");
    frontJack.LoadTool("JackFront", "JackFront");
    rearJack.LoadTool("JackRear", "JackRear");
    frontJack.MirrorLettering(crew_texture::jack);
    rearJack.MirrorLettering(crew_texture::jack);
    LoadFuelTeam();
    LoadSignTeam();
    for (PitCrewGroup* const group : Groups())
        group->Load();
    stream.speed = 0;  // the crew sets its time
}

void PitCrew::LoadFuelTeam() {
    fuelMan.LoadCrewMember();
    fuelMan.LoadAnimation("pitguy", "fuelguy1");
    hoseMan.LoadCrewMember();
    hoseMan.LoadAnimation("pitguy", "fuelguy2");
    fuelRig.LoadTool("fuelrig", "fuelrig");
    hose.LoadTool("fuelhoseskel", "fuelhose");
    hose.LoadAnimation("fuelhoseskel", "fuelhoseskel");
    nozzle.LoadTool("fuelnossle", "fuelnossle");
    nozzle.LoadAnimation("fuelnossle", "fuelnossle");
}

void PitCrew::LoadSignTeam() {
    signMan.LoadCrewMember();
    signMan.LoadAnimation("pitguy", "signguy");
    signMan.LoadAnimation("pitguy", "nosesignguy");
    sign.LoadTool("sign", "sign");
    sign.LoadAnimation("sign", "fuelsign");
    sign.LoadAnimation("sign", "nosesign");
    sign.MirrorLettering(crew_texture::sign);
}

void PitCrew::StartStop(CarModel& car, const Matrix& boxFrame) {
    Hide();
    if (!loaded)
        return;
    ChooseSequence(*car.logic);
    stream.SetTime(0);
    stream.Load(stop.sequence.choreography->streamFile);
    if (stream.IsFinished())
        return;

    stop = {.car = &car, .sequence = stop.sequence, .lift = {}};
    box = boxFrame;
    lastTime = raceTime();
    record = ClientPitAnimState{.crewStarted = lastTime};
    BindStream();
    stream.Update();
    for (CrewModel* const model : {&signMan, &sign})
        model->PlayAnimation(stop.sequence.choreography->signAnimation);
    for (CrewModel* const model : FuelTeam())
        model->SetAnimTime(0);

    PlaceAtCar(box);
    drawSet.instances.clear();
    for (PitCrewGroup* const group : Groups())
        group->AttachToCar(drawSet);
    CarGraphicsManager::Get().AddDrawSet(&drawSet);
    overlays.Show();
}

void PitCrew::ChooseSequence(const CarLogicState& car) {
    stop.sequence = sequenceOf(car.IsBoundForPits() ? car.serviceKind : ServiceKind::DriveThrough)
                        .value_or(stop.sequence);
}

void PitCrew::BindStream() {
    const auto bindGroup = [this](PitCrewGroup& group) {
        for (CrewModel& model : group.models)
            BindStreamTrack(model);
    };
    streamModels.clear();
    if (stop.sequence.visor)
        BindStreamTrack(visorMan);
    if (stop.sequence.noseChange)
        bindGroup(noseTeam);
    if (!stop.sequence.tyres)
        return;
    for (CrewModel* const model : {&frontJackMan, &frontJack, &rearJackMan, &rearJack})
        BindStreamTrack(*model);
    for (PitCrewWheelTeam& team : wheelTeams)
        bindGroup(team);
    bindGroup(fuelCar);
}

void PitCrew::BindStreamTrack(CrewModel& model) {
    const int track = stream.FindTrack(model.track);
    if (track < 0)
        return;
    stream.BindTrack(track, model);
    streamModels.push_back(&model);
}

void PitCrew::CarArrived() {
    if (stop.car && !std::exchange(stop.carInBox, true))
        record.carAtRest = record.serviceStart = raceTime();
}

void PitCrew::FinishService() {
    if (!IsServiceDone())
        record.serviceDone = raceTime();
}

void PitCrew::Hide() {
    if (!stop.car)
        return;
    stop.holdsCar = false;
    for (PitCrewGroup* const group : Groups())
        group->UpdateVisibility();
    stop.car = nullptr;
    stream.Close();
    CarGraphicsManager::Get().RemoveDrawSet(&drawSet);
    overlays.Hide();
    record = ClientPitAnimState{.crewHidden = raceTime()};
    SceneContext::current->pitActivity = false;
    SceneContext::current->pitLift.reset();
}

// Places each group so that its marker is under or over its point of the car.
void PitCrew::PlaceAtCar(const Matrix& carFrame) {
    constexpr const char* axles[wheelCount] = {"AxelFrontLeft", "AxelFrontRight", "AxelRearRight",
                                               "AxelRearLeft"};
    for (int i = 0; i < wheelCount; i++)
        wheelTeams[i].SetTransform(AttachPoint(
            carFrame, axles[i], isFront(i) ? crew_marker::frontAxle : crew_marker::rearAxle, isLeft(i)));

    const bool mirrored = CrewModel::PitsAreOnLeft();
    Matrix front = AttachPoint(carFrame, "NoseAttach", crew_marker::nose, mirrored);
    noseTeam.SetTransform(front);
    frontJackMan.SetRootMatrix(front);
    frontJack.SetRootMatrix(front);
    front.r3 -= front.r2 * signSetBack;
    signMan.SetRootMatrix(front);
    sign.SetRootMatrix(front);

    const Matrix middle = AttachPoint(carFrame, "", crew_marker::body, mirrored);
    fuelCar.SetTransform(middle);
    for (CrewModel* const model :
         {&rearJackMan, &rearJack, &visorMan, &fuelMan, &hoseMan, &fuelRig, &hose, &nozzle})
        model->SetRootMatrix(middle);
}

Matrix PitCrew::AttachPoint(Matrix carFrame, StringRef locator, StringRef marker, bool mirrored) const {
    v4f node;
    if (!locator.empty())
        stop.car->GetBodyLocator(locator.hash(), node);
    if (mirrored) {
        carFrame.r0 = -carFrame.r0;
        node.x = -node.x;
    }
    const v4f way = node - markerModel.GetMarkerPosition(marker.hash());
    carFrame.r3 += carFrame.r0 * way.x + carFrame.r2 * way.z;
    return carFrame;
}

void PitCrew::Update(FrameContext*) {
    if (!stop.car)
        return;
    FollowCar();
    Animate(std::max(raceTime() - std::exchange(lastTime, raceTime()), 0.0f));
    overlays.Follow();
    if (record.releaseTime == 0 && IsReleasable())
        record.releaseTime = raceTime();
    UpdateCopies();
}

// The copies stay until the race releases the car, which only then has its new parts.
void PitCrew::FollowCar() {
    const RigidBodyState& body = stop.car->RigidBody();
    distance = lengthXZ(body.position - box.r3);
    if (distance < arrivalRange && dot(body.velocity, body.velocity) < arrivalSpeed2)
        CarArrived();
    const RaceState state = stop.car->logic->raceState;
    const bool stands = stop.carInBox && (state == RaceState::EnteringBox || state == RaceState::InBox);
    stop.holdsCar = stands && stop.sequence.tyres;
    if (!stands)
        return;

    stop.settled = smoothStep((raceTime() - record.carAtRest) / settleSeconds);
    const v4f heading = platform::safeNormalise(v4f{body.Forward().x, 0, body.Forward().z, 0});
    Matrix underCar = Matrix::FromDirections(heading, {0, 1, 0, 0});
    underCar.r3 = {body.position.x, box.r3.y, body.position.z, 1};
    PlaceAtCar(BlendFrames(box, underCar, stop.settled));
}

// The race decides how long a stop takes, and the crew is ready just before its end. Animations never run
// backwards, even if the car overshoots its box.
void PitCrew::Animate(f32 seconds) {
    constexpr f32 margin = 0.1f;  // s: a picture may come late
    const PitChoreography& plan = *stop.sequence.choreography;
    const bool isPlayers = overlays.IsPlayersStop(*stop.car->logic);
    const f32 pace =
        (plan.holdTime - plan.arriveTime) / (stopTime(isPlayers, stop.sequence.noseChange) - margin);
    const f32 approach = (approachLength - distance) / approachLength;
    const auto advanced = [&](f32 time, f32 arriveTime, f32 speed = 1) {
        return stop.carInBox ? std::max(time + speed * pace * seconds, arriveTime)
                             : std::max(time, approach * arriveTime);
    };
    stream.SetTime(advanced(stream.time, plan.arriveTime));
    stream.Update();
    for (CrewModel* const model : FuelTeam())
        playThroughHold(*model, advanced(model->player.time, fuelArriveTime), fuelHoldTime, IsServiceDone());
    for (CrewModel* const model : {&signMan, &sign})
        playThroughHold(*model, advanced(model->player.time, signArriveTime, signSpeed), plan.signReleaseTime,
                        IsReleasable());
}

void PitCrew::UpdateCopies() {
    for (PitCrewGroup* const group : Groups()) {
        group->UpdateNodes();
        group->UpdateVisibility();
    }
    for (CarMeshInstance* const copy : drawSet.instances)
        copy->lightLevel = stop.car->GetLightLevel();

    SceneContext& scene = *SceneContext::current;
    const v4f middle = stop.car->bodyInstanceMatrix.r3;
    scene.pitActivity = true;
    scene.pitLift = stop.holdsCar ? std::optional(middle * stop.lift - middle) : std::nullopt;
}

// The cars' layer draws the copies, after this one.
void PitCrew::Render(SceneView* view) {
    if (!stop.car)
        return;
    for (CarMeshInstance* const copy : drawSet.instances) {
        copy->ownCar = view->ownCar == stop.car;
        copy->viewerInside = copy->ownCar && stop.car->parts[CarModel::Body].instance.viewerInside;
    }

    g_SkinResourceManager->overrideTexture = CarGraphicsManager::Get().MirroredPicture();
    g_SkinResourceManager->normalBlendPacket.Emit();
    g_SkinResourceManager->alphaTestPacket.Emit();
    if (g_PitAnimStreams)
        for (CrewModel* const model : streamModels)
            model->Draw();
    if (g_PitFuelRig && stop.sequence.fuel) {
        fuelRig.Draw();
        for (CrewModel* const model : FuelTeam())
            model->Draw();
    }
    if (g_PitSignBoard && stop.sequence.sign) {
        signMan.Draw();
        sign.Draw();
    }
    g_SkinResourceManager->overrideTexture = nullptr;
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
