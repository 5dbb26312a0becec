#include "saves/save_payloads.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "career/career_image.h"
#include "career/career_mode_game.h"
#include "core/streams/memory_streams.h"
#include "core/text/text_field.h"
#include "database/game_config.h"
#include "frontend/objects/garage.h"
#include "modes/server.h"
#include "platform/secrets.h"
#include "saves/record_checks.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

struct Packing {
    const SaveSubject& subject;
    Stamp stamp;
    StringRef profileName;
    GameConfig& game;
};

// Has the running mode write itself in one of its forms. Returns the number of bytes; 0 when it fails.
int writeMode(std::span<char> field, auto write, auto... arguments) {
    OutputMem stream(field.data(), int(field.size()));
    const bool whole =
        Server::current && (Server::current->*write)(stream, arguments...) && stream.status() == 0;
    return whole ? stream.written() : 0;
}

// The logon password and the game password are stored sealed; their seals take the first of the unused bytes.
void sealPasswords(NetworkGameConfig& network) {
    platform::secrets::Seal seals[2] = {};
    if (network.logonPassword[0])
        platform::secrets::seal(network.logonPassword, seals[0]);
    if (network.gamePassword[0])
        platform::secrets::seal(network.gamePassword, seals[1]);
    std::memcpy(network.unused, seals, sizeof seals);
}

void unsealPasswords(NetworkGameConfig& network) {
    platform::secrets::Seal seals[2];
    std::memcpy(seals, network.unused, sizeof seals);
    platform::secrets::unseal(network.logonPassword, seals[0]);
    platform::secrets::unseal(network.gamePassword, seals[1]);
    std::ranges::fill(network.unused, 0);
}

// The language stays the one that was chosen last, and the picture keeps the window's shape.
void takeOptions(GameConfig& game, const GameOptions& options) {
    const i32 language = game.options.language, widescreen = game.options.widescreen;
    game.options = options;
    game.options.language = language;
    game.options.widescreen = widescreen;
    game.options.applyAll();
}

void bufferGame(GameConfig& game, std::span<const char> state, i32 mode, bool isReplay = false) {
    GameConfig::clearBufferedGame();
    GameConfig::setBufferedGame(state.data(), int(state.size()), mode, isReplay);
    game.loadedGame = 1;
}

// ---- For each record: how it is filled, checked (before it is saved, too) and applied

template <class Record>
bool isSound(const Record&) {
    return true;
}

bool pack(ProfileRecord& record, const Packing& packing) {
    record.stamp = record.closingStamp = packing.stamp + ProfileContents::stampLead;
    record.contents = {packing.game.options, packing.game.profile};
    sealPasswords(record.contents.profile.networkConfig);
    return true;
}

UserProfile unsealed(const ProfileRecord& record) {
    UserProfile profile = record.contents.profile;
    unsealPasswords(profile.networkConfig);
    return profile;
}

bool isSound(const ProfileRecord& record) {
    return isValid(record.contents.options) && isValid(unsealed(record));
}

bool apply(ProfileRecord& record, const SaveSubject&, GameConfig& game) {
    takeOptions(game, record.contents.options);
    game.profile = unsealed(record);
    return true;
}

bool pack(ArcadeSeasonRecord& record, const Packing& packing) {
    record.contents = packing.game.arcadeSeason;
    return true;
}

bool isSound(const ArcadeSeasonRecord& record) {
    InputMem image(&record.contents, sizeof record.contents);
    return ArcadeSeasonInfo().ReadImage(image);
}

bool apply(ArcadeSeasonRecord& record, const SaveSubject&, GameConfig& game) {
    game.arcadeSeason = record.contents;
    GameConfig::clearBufferedGame();
    game.arcadeSeason.NextRound(game);
    game.loadedGame = 1;
    return true;
}

bool pack(RaceWeekendRecord& record, const Packing&) { return writeMode(record.contents, &Server::SaveGame); }

bool apply(RaceWeekendRecord& record, const SaveSubject&, GameConfig& game) {
    bufferGame(game, record.contents, i32(GameKind::RaceWeekend));
    return true;
}

bool pack(SimulationSeasonRecord& record, const Packing& packing) {
    const GameConfig& game = packing.game;
    auto& [stamp, player, closingStamp] = record.contents.player;
    stamp = closingStamp = packing.stamp;
    player.track = game.getTrackIndex();
    player.gridSlot = game.findPlayerGridSlot(0);
    setTextField(player.team, game.players[0].team);
    setTextField(player.driver, game.players[0].driver);
    player.options = game.options;
    return writeMode(record.contents.state, &Server::SaveGame);
}

bool isSound(const SimulationSeasonRecord& record) {
    const auto& [stamp, player, closingStamp] = record.contents.player;
    return stamp != closingStamp || isValid(player);
}

bool apply(SimulationSeasonRecord& record, const SaveSubject&, GameConfig& game) {
    const auto& [stamp, player, closingStamp] = record.contents.player;
    if (stamp == closingStamp) {
        takeOptions(game, player.options);
        game.setTrackIndex(player.track);
        game.players[player.player] = {player.driver, player.team};
        game.arcadeSeason.SetPlayerDriver(player.driver);
        game.setGridEntry(player.gridSlot, player.driver, player.team);
    }
    bufferGame(game, record.contents.state, i32(GameKind::RaceWeekendSeason));
    return true;
}

bool pack(CareerRecord& record, const Packing&) {
    OutputMem image(record.contents, sizeof record.contents);
    if (CareerModeGame* const career = CareerModeGame::get())
        career->save(&image);
    return image.written() > 0 && image.status() == 0;
}

bool isSound(const CareerRecord& record) {
    InputMem image(record.contents, sizeof record.contents);
    return CareerImage::Read(image) != nullptr;
}

bool apply(CareerRecord& record, const SaveSubject&, GameConfig& game) {
    bufferGame(game, record.contents, i32(GameKind::CareerLoad));
    return true;
}

bool pack(CarSetupRecord& record, const Packing&) {
    const Garage* const garage = Garage::get();
    if (garage)
        record.contents = {garage->setup.gearCount, garage->setup};
    return garage;
}

bool isSound(const CarSetupRecord& record) { return isValid(record.contents); }

bool apply(CarSetupRecord& record, const SaveSubject&, GameConfig& game) {
    Garage* const garage = Garage::get();
    if (!garage)
        return false;
    garage->setup = record.contents.setup;
    garage->setup.gearCount = record.contents.gearCount;
    game.loadedGame = 1;
    return true;
}

bool pack(InGameRecord& record, const Packing& packing) {
    record.mode = packing.subject.mode;
    record.track = packing.game.getTrackIndex();
    return writeMode(record.state, &Server::SaveGame);
}

bool isSound(const InGameRecord& record) { return isModeOfARace(record.mode) && isTrackIndex(record.track); }

bool apply(InGameRecord& record, const SaveSubject&, GameConfig& game) {
    bufferGame(game, record.state, record.mode);
    game.gameMode = record.mode;
    game.setTrackIndex(record.track);
    return true;
}

bool pack(ReplayFile& file, const Packing& packing) {
    setTextField(file.header.name, packing.subject.name);
    std::ranges::fill(file.commits, packing.stamp);
    file.mode = packing.subject.mode;
    file.size = u32(writeMode(file.replay, &Server::SaveReplay));
    return file.size > 0;
}

bool isSound(const ReplayFile& file) {
    return file.commits[0] == file.commits[1] && file.size > 0 && file.size <= sizeof file.replay &&
           isModeOfARace(file.mode);
}

bool apply(ReplayFile& file, const SaveSubject&, GameConfig& game) {
    bufferGame(game, {file.replay, file.size}, file.mode, true);
    game.gameMode = file.mode;
    return true;
}

bool pack(GhostFile& file, const Packing& packing) {
    setTextField(file.header.name, packing.subject.name);
    file.conditions = {packing.game.options.climate, packing.game.getTrackIndex()};
    return Server::current && writeMode(file.ghost, &Server::WriteGhostSlot, packing.profileName,
                                        StringRef(packing.subject.name), Server::current->PlayersGhostSlot());
}

bool apply(GhostFile& file, const SaveSubject& subject, GameConfig&) {
    InputMem stream(file.ghost, sizeof file.ghost);
    return Server::current && Server::current->LoadGhostSlot(stream, u8(subject.slot));
}

// ---- What all records share

template <class Record>
Stamp& openingStamp(Record& record) {
    if constexpr (requires { record.header; })
        return record.header.stamp;
    else
        return record.stamp;
}

template <class Record>
SaveOutcome packAs(const Packing& packing, std::string& bytes) {
    const auto record = std::make_unique<Record>();
    openingStamp(*record) = record->closingStamp = packing.stamp;
    if (!pack(*record, packing))
        return SaveOutcome::Failed;
    bytes.assign(reinterpret_cast<const char*>(record.get()), sizeof(Record));
    return isSound(*record) ? SaveOutcome::Succeeded : SaveOutcome::Corrupted;
}

template <class Record>
SaveOutcome applyAs(const SaveSubject& subject, std::string_view bytes) {
    const auto record = std::make_unique<Record>();
    bytes.copy(reinterpret_cast<char*>(record.get()), sizeof(Record));
    if (openingStamp(*record) == 0)
        return SaveOutcome::NotFound;
    const bool whole = openingStamp(*record) == record->closingStamp;
    return whole && isSound(*record) && apply(*record, subject, *GameConfig::current)
               ? SaveOutcome::Succeeded
               : SaveOutcome::Corrupted;
}

struct PayloadRow {
    SaveKind kind;
    SaveOutcome (*pack)(const Packing&, std::string& bytes);
    SaveOutcome (*apply)(const SaveSubject&, std::string_view);
};

template <class Record>
constexpr PayloadRow payloadRow(SaveKind kind) {
    return {kind, packAs<Record>, applyAs<Record>};
}

constexpr PayloadRow payloadRows[] = {
    payloadRow<ProfileRecord>(SaveKind::Profile),
    payloadRow<ArcadeSeasonRecord>(SaveKind::ArcadeSeason),
    payloadRow<RaceWeekendRecord>(SaveKind::RaceWeekend),
    payloadRow<SimulationSeasonRecord>(SaveKind::SimulationSeason),
    payloadRow<CareerRecord>(SaveKind::Career),
    payloadRow<CarSetupRecord>(SaveKind::CarSetup),
    payloadRow<InGameRecord>(SaveKind::InGame),
    payloadRow<ReplayFile>(SaveKind::Replay),
    payloadRow<GhostFile>(SaveKind::Ghost),
};

const PayloadRow* findPayloadRow(SaveKind kind) {
    const auto row = std::ranges::find(payloadRows, kind, &PayloadRow::kind);
    return row != std::end(payloadRows) && GameConfig::current ? row : nullptr;
}

}  // namespace

SaveOutcome packPayload(const SaveSubject& subject, Stamp stamp, StringRef profileName, std::string& bytes) {
    const PayloadRow* const row = findPayloadRow(subject.kind);
    return row ? row->pack({subject, stamp, profileName, *GameConfig::current}, bytes) : SaveOutcome::Failed;
}

SaveOutcome applyPayload(const SaveSubject& subject, std::string_view bytes) {
    const PayloadRow* const row = findPayloadRow(subject.kind);
    return row ? row->apply(subject, bytes) : SaveOutcome::Failed;
}

}  // namespace corvanta
