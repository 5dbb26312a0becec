#include "core/records/type_manager.h"

#include <algorithm>

namespace corvanta {
namespace {

constexpr const char* basicTypes[] = {"bool",   "int",    "u_int",   "short",   "u_short", "char",
                                      "u_char", "float",  "int[]",   "float[]", "v4f",     "v4i",
                                      "v8i",    "String", "Strings", "v4f[]"};

}  // namespace

bool TypeRecord::HasField(HString fieldName) const {
    return std::ranges::find(fields, fieldName, &TypeField::name) != fields.end();
}

bool TypeRecord::AddField(HString fieldType, StringRef fieldName, i32 offset) {
    const HString hash = fieldName.hash();
    if (HasField(hash))
        return false;
    fields.push_back({hash, fieldType, offset});
    return true;
}

TypeManager::TypeManager() {
    for (const StringRef type : basicTypes)
        AddType(type.hash());
}

TypeManager& TypeManager::instance() {
    static TypeManager* manager;  // never destroyed: static objects hold records to the very end
    if (!manager)
        manager = new TypeManager;
    return *manager;
}

TypeRecord* TypeManager::FindType(HString type) {
    const auto found = std::ranges::find(types, type, &TypeRecord::name);
    return found == types.end() ? nullptr : &*found;
}

bool TypeManager::HasField(HString type, StringRef fieldName) {
    const TypeRecord* const record = FindType(type);
    return record && record->HasField(fieldName.hash());
}

void TypeManager::AddType(HString type) {
    if (!HasType(type))
        types.push_back({type, {}});
}

void TypeManager::AddObject(const void* object, StringRef name, HString type) {
    if (HasType(type))
        objects.try_emplace(uintptr_t(object), TypeInstance{name, type, {}, {}});
}

void TypeManager::SetObjectSource(const void* object, StringRef directory, StringRef elementPath) {
    const auto found = objects.find(uintptr_t(object));
    if (found == objects.end())
        return;
    found->second.directory = directory;
    found->second.elementPath = elementPath;
}

void TypeManager::RemoveObject(const void* object) { objects.erase(uintptr_t(object)); }

const TypeInstance* TypeManager::FindObject(const void* object) const {
    const auto found = objects.find(uintptr_t(object));
    return found == objects.end() ? nullptr : &found->second;
}

void TypeManager::DeclareField(const void* object, StringRef fieldName, StringRef typeName, i32 offset) {
    if (TypeRecord* const type = FindType(LookupTypeName(object)))
        type->AddField(typeName.hash(), fieldName, offset);
}

bool TypeManager::ReadField(const void* object, StringRef fieldName, ValueRef member) {
    const TypeInstance* const known = FindObject(object);
    if (!known)
        return false;
    const StringRef dot = fieldName.empty() ? "" : ".";  // without a name, the object's own text
    return ReadElement(known->directory, String(known->elementPath, dot, fieldName), member);
}

bool TypeManager::ReadElement(StringRef directory, StringRef elementPath, ValueRef value) {
    const StringRef first = elementPath.before(".");
    const StringRef file = first.slice(first.findChar(':') + 1, first.length);
    document.Load(String(directory, file, ".xml"));

    String text;
    if (!XMLElement(document, text, elementPath))
        return false;
    value.Read(text);
    return true;
}

void TypeManager::Clear() {
    document.Clear();
    objects.clear();
}

HString LookupTypeName(const void* object) {
    const TypeInstance* const known = TypeManager::instance().FindObject(object);
    return known ? known->type : StringRef().hash();
}

}  // namespace corvanta
