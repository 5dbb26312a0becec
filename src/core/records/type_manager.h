#pragma once

#include <map>
#include <vector>

#include "core/records/value_types.h"
#include "core/records/xml_document.h"

namespace corvanta {

struct TypeField {
    HString name;
    HString type;
    i32 offset;  // in the record; -1 when the record keeps no such member
};

struct TypeRecord {
    HString name;
    std::vector<TypeField> fields;

    bool HasField(HString fieldName) const;
    bool AddField(HString fieldType, StringRef fieldName, i32 offset);  // false when it is there already
};

// Where an object came from.
struct TypeInstance {
    String name;
    HString type;
    String directory;  // of its data file, with the closing slash
    String elementPath;
};

// Knows the game's record types, the objects that were read from data files, and the data file that was read
// last. Not locked: records are read one after another.
class TypeManager {
public:
    static TypeManager& instance();

    TypeRecord* FindType(HString type);  // null when unknown
    bool HasType(HString type) { return FindType(type) != nullptr; }
    bool HasField(HString type, StringRef fieldName);
    void AddType(HString type);

    // An object is known by its address. Adding it twice keeps the first name and type.
    void AddObject(const void* object, StringRef name, HString type);
    void SetObjectSource(const void* object, StringRef directory, StringRef elementPath);
    void RemoveObject(const void* object);
    const TypeInstance* FindObject(const void* object) const;

    void DeclareField(const void* object, StringRef fieldName, StringRef typeName, i32 offset);

    // False when there is no such element; the member keeps its value.
    bool ReadField(const void* object, StringRef fieldName, ValueRef member);
    bool ReadElement(StringRef directory, StringRef elementPath, ValueRef value);

    void Clear();  // the document and all objects; types stay
    void ClearDocument() { document.Clear(); }

private:
    TypeManager();

    XMLDocument document;
    std::vector<TypeRecord> types;
    std::map<uintptr_t, TypeInstance> objects;
};

HString LookupTypeName(const void* object);  // the hash of the empty text when the object is unknown

}  // namespace corvanta
