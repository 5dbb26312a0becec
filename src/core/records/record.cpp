#include "core/records/record.h"

namespace corvanta {

void ReadRecord(std::span<const std::byte> record, StringRef typeName, StringRef directory, StringRef name,
                std::span<const RecordElement> elements) {
    const void* const object = record.data();
    TypeManager& types = TypeManager::instance();
    types.AddType(typeName.hash());
    types.AddObject(object, name, typeName.hash());
    types.SetObjectSource(object, directory, XMLPath(typeName, name));

    for (const RecordElement& element : elements) {
        const uintptr_t offset = uintptr_t(element.member.Address()) - uintptr_t(object);
        types.DeclareField(object, element.name, element.member.Type(),
                           offset < record.size() ? i32(offset) : -1);
        types.ReadField(object, element.name, element.member);
    }
}

}  // namespace corvanta
