#pragma once

#include "database/record_collection.h"

namespace corvanta {

struct Country : TypedRecord {
    explicit Country(StringRef recordName);

    StringRef toString() const { return name; }

    String name;
    String nationality;
    String TLA;        // three letters
    String flagsmall;  // image
    String rndNames;   // resource with names of its people
    i32 tvFlagID = 0;  // flag in the captions
    bool oriental = false;
};

// Every country that a driver, a team or a track comes from, each of them once.
class Countries : public RecordCollection<Country> {
public:
    static Countries& instance();

    static Country* Find(StringRef name) { return instance().Find(name.hash()); }
    static void AddCountry(StringRef name) { instance().Add(name); }

    using RecordCollection::Find;
    void Add(StringRef name) override;
};

}  // namespace corvanta
