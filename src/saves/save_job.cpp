#include "saves/save_job.h"

#include <algorithm>
#include <cstdio>
#include <functional>

#include "core/text/text_field.h"
#include "core/time.h"
#include "database/game_config.h"

namespace corvanta {
namespace {

using enum SaveOutcome;

constexpr StringRef gameTitle = "Corvanta2004";
constexpr int directoryNameLength = 20;
constexpr int longestName = sizeof(SaveHeader::name) - 1;
constexpr const DirectoryKind& profileKind = directoryKinds[0];

std::span<char> storageOf(auto& record) { return {reinterpret_cast<char*>(&record), sizeof record}; }

SaveOutcome outcomeOf(bool succeeded) { return succeeded ? Succeeded : Failed; }

StringRef cut(StringRef text, int length) { return text.slice(0, std::min(text.length, length)); }

}  // namespace

bool SaveJob::initAction(Action chosen, SaveSubject of) {
    if (progress != State::New)
        return false;
    action = chosen;
    subject = std::move(of);
    if (findDirectoryKind(subject.kind))
        subject.name = cut(subject.name, longestName);
    progress = State::Initialised;
    return true;
}

void SaveJob::execute() {
    stamp = std::max<Stamp>({1, Now(), contents.newestStamp + 1});
    letters.seed(u32(stamp));
    if (const GameConfig* const game = GameConfig::current)
        conditions = {game->options.climate, game->getTrackIndex()};
    if (action == Action::Save) {
        if (subject.kind == SaveKind::Replay || subject.kind == SaveKind::Ghost)
            subject.name = numberedName(*findDirectoryKind(subject.kind));
        packing = packPayload(subject, stamp, contents.profile.header.name, payload);
    }
    progress = State::Running;
    Start();
}

void SaveJob::finish() {
    Join();
    if (action == Action::Load && result == Succeeded) {
        result = applyPayload(subject, payload);
        if (result == Corrupted)
            reportDamage(payloadDirectory);
    }
    payload = {};
}

void SaveJob::Run() {
    waitStep();
    if (observedState() == CardSlot::State::Absent) {
        cardTrouble = CardTrouble::Absent;
    } else {
        if (platform::cards::beginJob(cardSlot))
            result = perform();
        if (!platform::cards::endJob(cardSlot, result == Succeeded) && result == Succeeded)
            result = Failed;

        const CardSlot::State atTheEnd = examineCardAgain();
        if (result != Succeeded)
            removeCreatedDirectory();
        if (atTheEnd != CardSlot::State::Ready) {
            result = Failed;
            cardTrouble =
                atTheEnd == CardSlot::State::Absent ? CardTrouble::Removed : CardTrouble::Unformatted;
        }
    }
    progress = State::Finished;
}

SaveOutcome SaveJob::perform() {
    constexpr int cluster = platform::cards::clusterBytes;
    const DirectoryKind* const kind = findDirectoryKind(subject.kind);
    switch (action) {
        case Action::None:
            break;
        case Action::Load:
            return kind ? readSave(*kind) : readSlot();
        case Action::Save:
            if (packing != Succeeded)
                return packing;
            contents.newestStamp = stamp;
            return kind == &profileKind ? writeProfile() : kind ? writeSave(*kind) : writeSlot();
        case Action::Delete:
            return deleteSave();
        case Action::Format:
            return outcomeOf(formatCard());
        case Action::ChangeDirectory:
            return outcomeOf(changeDirectory(subject.name));
        case Action::CreateDirectory:
            return kind ? makeSaveDirectory(*kind, subject.name) : Failed;
        case Action::RetrieveFiles:
            return retrieveFiles();
        case Action::CheckSpace:
            return outcomeOf(kind && !isCardSpaceShort((kind->fileSize + cluster - 1) / cluster));
    }
    return Failed;
}

// ---- Directories

SaveOutcome SaveJob::retrieveFiles() {
    Strings directories;
    if (!listDirectories(&directories))
        return Failed;
    contents.catalogues = {};
    contents.catalogues.hasNetworkConfiguration = directories.contains(networkConfigurationDirectory);
    for (const DirectoryKind& kind : directoryKinds) {
        const String start(saveDirectoryPrefix(), {&kind.letter, 1});
        for (const String& directory : directories) {
            if (directory.startsWith(start) && list(kind, directory) == Failed)
                return Failed;
        }
        std::ranges::stable_sort(contents.catalogues.of(kind), std::greater(), &CatalogueEntry::stamp);
    }
    if (contents.profile.isLoaded())
        readSlotNamesAnew();
    return Succeeded;
}

SaveOutcome SaveJob::list(const DirectoryKind& kind, StringRef directory) {
    struct {
        SaveHeader header;
        GhostConditions conditions;
    } head;
    const SaveOutcome found = readData(kind, directory, {{0, storageOf(head)}});
    if (found == NotFound)
        return removeUnfinished(directory);
    if (found == Succeeded)
        contents.newestStamp = std::max(contents.newestStamp, head.header.stamp);
    if (found == Corrupted)
        contents.catalogues.damagedOf(kind)++;
    if (found == Succeeded && (kind.kind != SaveKind::Ghost || head.conditions == conditions))
        contents.catalogues.of(kind).push_back({directory, head.header.name, head.header.stamp});
    return found;
}

// Removes the remains of a save that was being made when the program ended.
SaveOutcome SaveJob::removeUnfinished(StringRef directory) {
    deleteSaveDirectory(directory, Deletion::Unfinished);
    return outcomeOf(waitStep());
}

SaveOutcome SaveJob::deleteSave() {
    const DirectoryKind* const kind = findDirectoryKind(subject.kind);
    const CatalogueEntry* const save = kind ? findByName(*kind) : nullptr;
    if (!save)
        return NotFound;
    if (!deleteSaveDirectory(save->directory))
        return Failed;

    if (save->directory == contents.profileDirectory)
        contents.profile = {};
    Catalogue& saves = contents.catalogues.of(*kind);
    saves.erase(saves.begin() + (save - saves.data()));
    return Succeeded;
}

SaveOutcome SaveJob::makeSaveDirectory(const DirectoryKind& kind, String& directory) {
    const String title(gameTitle, kind.title, subject.name);
    Strings taken;
    if (!listDirectories(&taken))
        return Failed;
    do {
        directory = String(saveDirectoryPrefix(), {&kind.letter, 1});
        while (directory.length < directoryNameLength)
            directory += char('a' + letters() % 25);
    } while (taken.contains(directory));
    return outcomeOf(
        createSaveDirectory(directory, {title, 2 * gameTitle.length, "icon1.ico", kind.iconSource, 0}));
}

// ---- Loading

SaveOutcome SaveJob::readSave(const DirectoryKind& kind) {
    const CatalogueEntry* const save = findByName(kind);
    if (!save)
        return NotFound;
    payloadDirectory = save->directory;
    if (&kind != &profileKind) {
        payload.resize(size_t(kind.fileSize));
        return readData(kind, save->directory, {{0, payload}});
    }
    contents.profileDirectory = save->directory;
    payload.resize(sizeof(ProfileRecord));
    const SaveOutcome head = readProfileInfo(save->directory, contents.profile);
    return head == Succeeded ? readData(kind, save->directory, {{sizeof(ProfileInfo), payload}}) : head;
}

SaveOutcome SaveJob::readSlot() {
    const std::optional<SlotPlace> place = findSlot(subject.kind, subject.slot);
    if (!place || !contents.profile.isLoaded())
        return NotFound;
    payloadDirectory = contents.profileDirectory;
    payload.resize(size_t(place->size));
    return readData(profileKind, contents.profileDirectory, {{place->offset, payload}});
}

// Reads only from a file whose size, version, name and stamps are right.
SaveOutcome SaveJob::readData(const DirectoryKind& kind, StringRef directory,
                              std::initializer_list<Stretch> stretches) {
    const std::unique_ptr<Input> file = openDataFileForRead(directory);
    if (!file)
        return examineCardAgain() == CardSlot::State::Ready ? NotFound : Failed;
    const auto read = [&](const Stretch& stretch) {
        return seekStream(*file, stretch.offset, Seek::Absolute) &&
               readStream(*file, stretch.bytes.data(), int(stretch.bytes.size()));
    };
    if (file->status() == 0 && file->remaining() != kind.fileSize)
        return reportDamage(directory);
    SaveHeader header;
    Stamp closingStamp = 0;
    if (!read({0, storageOf(header)}) || !read({kind.closingStampAt, storageOf(closingStamp)}))
        return Failed;
    if (header.version != SaveHeader::currentVersion || header.stamp == 0 || header.stamp != closingStamp ||
        !textFieldEnds(header.name))
        return reportDamage(directory);
    return outcomeOf(std::ranges::all_of(stretches, read));
}

SaveOutcome SaveJob::readProfileInfo(StringRef directory, ProfileInfo& info) {
    const SaveOutcome read = readData(profileKind, directory, {{0, storageOf(info)}});
    return read == Succeeded && !info.textsEnd() ? reportDamage(directory) : read;
}

// Another running game may have saved in the loaded profile.
SaveOutcome SaveJob::readSlotNamesAnew() {
    ProfileInfo now;
    const SaveOutcome read = readProfileInfo(contents.profileDirectory, now);
    if (read != Succeeded)
        return read;
    now.header = contents.profile.header;
    now.closingStamp = contents.profile.closingStamp;
    contents.profile = now;
    return Succeeded;
}

SaveOutcome SaveJob::reportDamage(StringRef directory) {
    std::printf("The save in %.*s is damaged\n", directory.length, directory.text);
    return Corrupted;
}

// ---- Saving

SaveOutcome SaveJob::writeSave(const DirectoryKind& kind) {
    CatalogueEntry* save = findBySlot(kind);
    if (!save) {
        save = &contents.catalogues.of(kind).emplace_back();
        if (makeSaveDirectory(kind, save->directory) != Succeeded)
            return Failed;
    }
    save->name = subject.name;
    return outcomeOf(replaceData(save->directory, payload));
}

// A profile that replaces one of the same name keeps its slots. In a slot of the catalogue, or under a new
// name, it begins without any.
SaveOutcome SaveJob::writeProfile() {
    CatalogueEntry* save = subject.slot ? findBySlot(profileKind) : findByName(profileKind);
    const bool keepsSlots = save && !subject.slot;
    ProfileInfo& info = contents.profile = {};
    if (keepsSlots) {
        if (const SaveOutcome old = readProfileInfo(save->directory, info); old != Succeeded)
            return old;
    } else if (!save) {
        if (subject.slot)
            return NotFound;
        save = &contents.catalogues.of(profileKind).emplace_back();
        if (makeSaveDirectory(profileKind, save->directory) != Succeeded)
            return Failed;
    }
    save->name = subject.name;
    contents.profileDirectory = save->directory;
    setTextField(info.header.name, subject.name);
    info.header.stamp = info.closingStamp = stamp;

    payload.insert(0, storageOf(info).data(), sizeof info);
    if (keepsSlots)
        return outcomeOf(writeData(save->directory, {{0, payload}}));
    payload.resize(profileFileSize);
    return outcomeOf(replaceData(save->directory, payload));
}

SaveOutcome SaveJob::writeSlot() {
    const std::optional<SlotPlace> place = findSlot(subject.kind, subject.slot);
    if (!place || !contents.profile.isLoaded())
        return NotFound;
    if (const SaveOutcome old = readSlotNamesAnew(); old != Succeeded)
        return old;
    setTextField(contents.profile.slotName(subject.kind, subject.slot - 1), subject.name);
    contents.profile.header.stamp = contents.profile.closingStamp = stamp;
    return outcomeOf(
        writeData(contents.profileDirectory, {{0, storageOf(contents.profile)}, {place->offset, payload}}));
}

bool SaveJob::writeData(StringRef directory, std::initializer_list<Stretch> stretches) {
    return std::ranges::all_of(stretches, [&](const Stretch& stretch) {
        const std::unique_ptr<Output> file = openDataFileForUpdate(directory, stretch.offset);
        return file && writeStream(*file, stretch.bytes.data(), int(stretch.bytes.size()));
    });
}

bool SaveJob::replaceData(StringRef directory, std::string_view data) {
    const std::unique_ptr<Output> file = openDataFileForWrite(directory);
    return file && writeStream(*file, data.data(), int(data.size()));
}

// ---- The catalogue

CatalogueEntry* SaveJob::findByName(const DirectoryKind& kind) {
    Catalogue& saves = contents.catalogues.of(kind);
    const auto save = std::ranges::find(saves, subject.name, &CatalogueEntry::name);
    return save != saves.end() ? &*save : nullptr;
}

CatalogueEntry* SaveJob::findBySlot(const DirectoryKind& kind) {
    Catalogue& saves = contents.catalogues.of(kind);
    return subject.slot >= 1 && subject.slot <= std::ssize(saves) ? &saves[size_t(subject.slot - 1)]
                                                                  : nullptr;
}

String SaveJob::numberedName(const DirectoryKind& kind) {
    const Catalogue& saves = contents.catalogues.of(kind);
    for (int number = 1;; ++number) {
        const String digits = dec(number);
        const String numbered(cut(subject.name, longestName - digits.length), digits);
        if (std::ranges::find(saves, numbered, &CatalogueEntry::name) == saves.end())
            return numbered;
    }
}

}  // namespace corvanta
