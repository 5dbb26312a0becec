#pragma once

#include <vector>

namespace corvanta {

template <class Record>
class Roster;

// The base of a record that one object owns and another draws, from its roster.
template <class Record>
class Listed {
public:
    Listed() = default;
    Listed(const Listed&) = delete;
    Listed& operator=(const Listed&) = delete;

    bool IsListed() const { return roster != nullptr; }

protected:
    ~Listed() {
        if (roster)
            std::erase(roster->entries, this);
    }

private:
    friend class Roster<Record>;
    Roster<Record>* roster = nullptr;
};

// Borrowed records, in the order in which they were added. A record that is destroyed leaves its roster;
// either may be destroyed first.
template <class Record>
class Roster {
public:
    explicit Roster(size_t mostRecords = size_t(-1)) : capacity(mostRecords) {}
    ~Roster() { Clear(); }
    Roster(const Roster&) = delete;
    Roster& operator=(const Roster&) = delete;

    // Does nothing when the roster is full, or the record is in one already.
    void Add(Listed<Record>& record) {
        if (entries.size() == capacity || record.roster)
            return;
        entries.push_back(&record);
        record.roster = this;
    }

    void Clear() {
        for (Listed<Record>* record : entries)
            record->roster = nullptr;
        entries.clear();
    }

    struct Iterator {
        Record& operator*() const { return static_cast<Record&>(**place); }
        void operator++() { ++place; }
        bool operator==(const Iterator&) const = default;

        Listed<Record>* const* place;
    };
    Iterator begin() const { return {entries.data()}; }
    Iterator end() const { return {entries.data() + entries.size()}; }
    size_t size() const { return entries.size(); }

private:
    friend class Listed<Record>;
    const size_t capacity;
    std::vector<Listed<Record>*> entries;
};

}  // namespace corvanta
