#pragma once

#include <initializer_list>
#include <span>

#include "core/records/type_manager.h"

namespace corvanta {

// One line of a record's table: the element of the data file and the member that takes its value.
struct RecordElement {
    StringRef name;
    ValueRef member;
};

// Reads a record called "ashdene" from the file "ashdene.xml" in its directory, and one called "cars.v10"
// from "cars.xml". Members whose element is missing keep their values. From then on the type manager knows
// the record: derive it from TypedRecord, or call RemoveObject at once if nothing looks it up.
void ReadRecord(std::span<const std::byte> record, StringRef typeName, StringRef directory, StringRef name,
                std::span<const RecordElement> elements);

template <class Record>
void ReadRecord(Record& record, StringRef typeName, StringRef directory, StringRef name,
                std::initializer_list<RecordElement> elements) {
    ReadRecord(std::as_bytes(std::span(&record, 1)), typeName, directory, name,
               std::span(elements.begin(), elements.size()));
}

// Base of records that the type manager knows for as long as they live.
struct TypedRecord {
protected:
    ~TypedRecord() { TypeManager::instance().RemoveObject(this); }
};

}  // namespace corvanta
