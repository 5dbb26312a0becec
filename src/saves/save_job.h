#pragma once

#include <atomic>
#include <random>

#include "saves/card/card_job.h"
#include "saves/card_contents.h"
#include "saves/save_payloads.h"

namespace corvanta {

// One action of the save manager. Its thread only moves bytes: what is saved is packed before it starts, and
// what was loaded is applied after it has ended. All that it writes appears on the card together, or not at
// all.
class SaveJob : public CardJob {
public:
    enum class Action {
        None,
        Load,
        Save,
        Delete,
        Format,
        ChangeDirectory,
        CreateDirectory,
        RetrieveFiles,
        CheckSpace
    };
    enum class State { New, Initialised, Running, Finished };
    enum class CardTrouble { None, Absent, Removed, Unformatted };

    SaveJob(MemoryCard& device, const CardContents& known) : CardJob(device), contents(known) {}

    bool initAction(Action chosen, SaveSubject of);  // once; a job without an action fails
    void execute();
    void finish();  // once its state is Finished

    State state() const { return progress; }
    // After finish:
    SaveOutcome outcome() const { return result; }
    CardTrouble trouble() const { return cardTrouble; }
    const CardContents& results() const { return contents; }

private:
    void Run() override;
    SaveOutcome perform();

    SaveOutcome retrieveFiles();
    SaveOutcome list(const DirectoryKind& kind, StringRef directory);
    SaveOutcome removeUnfinished(StringRef directory);
    SaveOutcome deleteSave();
    SaveOutcome makeSaveDirectory(const DirectoryKind& kind, String& directory);

    SaveOutcome readSave(const DirectoryKind& kind);
    SaveOutcome readSlot();
    SaveOutcome writeSave(const DirectoryKind& kind);
    SaveOutcome writeProfile();
    SaveOutcome writeSlot();

    struct Stretch {
        int offset;
        std::span<char> bytes;
    };
    SaveOutcome readData(const DirectoryKind& kind, StringRef directory,
                         std::initializer_list<Stretch> stretches);
    // Overwrites only these stretches of the file.
    bool writeData(StringRef directory, std::initializer_list<Stretch> stretches);
    bool replaceData(StringRef directory, std::string_view data);
    SaveOutcome readProfileInfo(StringRef directory, ProfileInfo& info);
    SaveOutcome readSlotNamesAnew();
    SaveOutcome reportDamage(StringRef directory);

    CatalogueEntry* findByName(const DirectoryKind& kind);
    CatalogueEntry* findBySlot(const DirectoryKind& kind);
    String numberedName(const DirectoryKind& kind);

    CardContents contents;
    Action action = Action::None;
    SaveSubject subject;
    Stamp stamp = 0;
    GhostConditions conditions;  // of the ghosts that are listed
    std::string payload;
    SaveOutcome packing = SaveOutcome::Failed;
    String payloadDirectory;  // where the payload was read
    std::minstd_rand letters;

    std::atomic<State> progress = State::New;
    SaveOutcome result = SaveOutcome::Failed;
    CardTrouble cardTrouble = CardTrouble::None;
};

}  // namespace corvanta
