#pragma once

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

// An object whose state belongs to the race. All of them are saved, captured and restored together, in the
// order in which they were made: a loaded race must make the same ones in the same order.
class Component {
public:
    Component();
    virtual ~Component();
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;

    // A holder keeps one captured state: GetStateSize() bytes of memory, aligned to 16 and zeroed before
    // MakeHolder.
    virtual void MakeHolder(void* /*holder*/) const {}
    virtual void FreeHolder(void* /*holder*/) const {}
    virtual u32 GetStateSize() const { return 0; }
    virtual void Capture(void* /*holder*/) const {}
    virtual void Restore(const void* /*holder*/) {}
    virtual void Copy(const void* /*from*/, void* /*to*/) const {}

    virtual void Save(Output&) const {}
    virtual bool Load(Input&) { return true; }  // false when the stream is short or makes no sense
    virtual u32 GetSaveSize() const { return GetStateSize(); }
    virtual void AfterLoad() {}  // when all are loaded: brings every number from the file into its range
};

// The component of one block of plain data that somebody else owns.
class DataComponent : public Component {
public:
    DataComponent(void* data, u32 dataSize) : blockStart(data), blockSize(dataSize) {}

    u32 GetStateSize() const override { return blockSize; }
    void Capture(void* holder) const override;
    void Restore(const void* holder) override;
    void Copy(const void* from, void* to) const override;
    void Save(Output& stream) const override;
    bool Load(Input& stream) override;

private:
    void* const blockStart;
    const u32 blockSize;
};

}  // namespace corvanta
