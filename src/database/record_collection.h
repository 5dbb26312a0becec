#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "core/records/record.h"

namespace corvanta {

// The records of one kind in the order in which they were added; a record's place is its index. Records stay
// where they are. Names are compared ignoring ASCII case; the first match counts.
template <class Record>
class RecordCollection {
public:
    // Adds the records of a list: "teams.teams2004" is the element teams2004 of the file "teams.xml".
    void Load(StringRef listPath) {
        Strings names;
        TypeManager::instance().ReadElement("", listPath, names);
        AddAll(names);
    }
    void AddAll(const Strings& names) {
        for (const StringRef name : names)
            Add(name);
    }
    virtual void Add(StringRef name) { records.push_back(std::make_unique<Record>(name)); }

    Record* Find(HString key) const { return at(GetIndex(key)); }  // null when there is none
    Record* FindByName(StringRef name) const {
        return at(indexWhere([&](const Record& record) { return record.name == name; }));
    }
    int GetIndex(HString key) const {  // -1 when there is none
        return indexWhere([&](const Record& record) { return record.name.hash() == key; });
    }

    Record& operator[](int index) const { return *records[index]; }
    int size() const { return int(records.size()); }
    auto begin() const { return records.begin(); }
    auto end() const { return records.end(); }

protected:
    template <class Predicate>
    int indexWhere(Predicate isIt) const {
        const auto found = std::ranges::find_if(records, [&](const auto& record) { return isIt(*record); });
        return found == records.end() ? -1 : int(found - records.begin());
    }
    Record* at(int index) const { return index < 0 ? nullptr : records[index].get(); }

private:
    std::vector<std::unique_ptr<Record>> records;
};

}  // namespace corvanta
