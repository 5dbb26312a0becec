#include "saves/save_manager.h"

#include <algorithm>

#include "core/text/text_field.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

using Action = SaveJob::Action;

SaveKind seasonKind(i32 mode) {
    switch (GameKind(mode)) {
        case GameKind::Arcade1PSeason:
            return SaveKind::ArcadeSeason;
        case GameKind::RaceWeekend:
            return SaveKind::RaceWeekend;
        case GameKind::RaceWeekendSeason:
            return SaveKind::SimulationSeason;
        case GameKind::CareerLoad:
            return SaveKind::Career;
        default:
            return SaveKind::None;
    }
}

bool isUserContent(SaveKind kind, i32 slot) {
    if (kind == SaveKind::CarSetup || kind == SaveKind::InGame)
        return findSlot(kind, slot).has_value();
    return findDirectoryKind(kind);
}

bool mentions(const Catalogue& saves, StringRef text) {
    return std::ranges::any_of(
        saves, [&](const CatalogueEntry& save) { return save.directory == text || save.name == text; });
}

}  // namespace

// Never destroyed: its thread and its device would outlive the layers below.
SaveManager& SaveManager::get() {
    static SaveManager* const manager = new SaveManager;
    return *manager;
}

bool SaveManager::initSaveGame(i32 mode, StringRef slotText, StringRef name) {
    const SaveSubject subject{seasonKind(mode), mode, slotText.toInt(0), name};
    return initAction(findSlot(subject.kind, subject.slot).has_value(), Action::Save, subject);
}

bool SaveManager::initLoadGame(i32 mode, StringRef slotText) {
    const SaveSubject subject{seasonKind(mode), mode, slotText.toInt(0), ""};
    return initAction(findSlot(subject.kind, subject.slot).has_value(), Action::Load, subject);
}

bool SaveManager::initSaveUCC(i32 mode, SaveKind kind, StringRef name, i32 slot) {
    return initAction(isUserContent(kind, slot), Action::Save, {kind, mode, slot, name});
}

bool SaveManager::initLoadUCC(i32 mode, SaveKind kind, StringRef name, i32 slot) {
    return initAction(isUserContent(kind, slot), Action::Load, {kind, mode, slot, name});
}

bool SaveManager::initDeleteUCC(SaveKind kind, StringRef name, i32 slot) {
    return initAction(kind == SaveKind::Profile, Action::Delete, {kind, 0, slot, name});
}

bool SaveManager::initCheckCardSpace(SaveKind kind) {
    return initAction(findDirectoryKind(kind), Action::CheckSpace, {kind, 0, 0, ""});
}

bool SaveManager::initCreateDir(SaveKind kind) {
    return initAction(true, Action::CreateDirectory, {kind, 0, 0, ""});
}

bool SaveManager::initChangeDir(StringRef name) {
    return initAction(true, Action::ChangeDirectory, {.name = name});
}

bool SaveManager::initCardFormat() { return initAction(true, Action::Format); }

bool SaveManager::initRetrieveFiles() { return initAction(true, Action::RetrieveFiles); }

Catalogue SaveManager::fileTable(SaveKind kind, i32 extra) {
    constexpr i32 mostExtra = 1000;
    const DirectoryKind* const listed = findDirectoryKind(kind);
    Catalogue saves = listed ? contents().catalogues.of(*listed) : Catalogue();
    saves.resize(saves.size() + size_t(std::clamp(extra, 0, mostExtra)));
    return saves;
}

i32 SaveManager::damagedSaves(SaveKind kind) {
    const DirectoryKind* const listed = findDirectoryKind(kind);
    return listed ? contents().catalogues.damagedOf(*listed) : 0;
}

Strings SaveManager::slotNames(SaveKind kind) {
    Strings names;
    for (int index = 0; index < ProfileInfo::slotCount(kind); ++index)
        names.append(contents().profile.slotName(kind, index).data());
    return names;
}

bool SaveManager::isProfileOnCurrentCard() {
    const StringRef directory = contents().profileDirectory;
    return !directory.empty() && mentions(fileTable(SaveKind::Profile, 0), directory);
}

bool SaveManager::isDirectoryOnCard(StringRef name) {
    const CardCatalogues& found = contents().catalogues;
    if (name == networkConfigurationDirectory)
        return found.hasNetworkConfiguration;
    return std::ranges::any_of(found.saves, [&](const Catalogue& saves) { return mentions(saves, name); });
}

void SaveManager::setLoadedProfileAliasName(StringRef name) {
    setTextField(contents().profile.header.name, name);
}

}  // namespace corvanta
