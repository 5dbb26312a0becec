#include "core/streams/memory_streams.h"

#include <algorithm>

namespace corvanta {
namespace {

String addressText(const void* address) { return hex(int(reinterpret_cast<intptr_t>(address)), 8); }

}  // namespace

InputMem::InputMem(const void* data, int length)
    : base(static_cast<const char*>(data)), position(base), end(base + length) {}

InputMem::InputMem(std::unique_ptr<char[]> data, int length) : InputMem(data.get(), length) {
    owned = std::move(data);
}

InputMem::InputMem(std::unique_ptr<Input> source)
    : InputMem(std::make_unique_for_overwrite<char[]>(source->remaining()), source->remaining()) {
    end = base + source->read(owned.get(), remaining());
    failure = source->status();
}

int InputMem::read(void* buffer, int count) {
    const int delivered = std::clamp(count, 0, remaining());
    if (delivered != count)
        failure = 1;
    std::copy_n(position, delivered, static_cast<char*>(buffer));
    position += delivered;
    return delivered;
}

int InputMem::seek(int offset, Seek mode) {
    const int target = boundedSeek(offset, mode, int(position - base), int(end - base));
    position = base + target;
    return target;
}

String InputMem::describe() const { return String("InputMem(", addressText(base), "-", addressText(end)); }

InputMemSource::InputMemSource(StringRef file, const void* fileData, int length, StringRef sourceName)
    : InputSource(sourceName), fileName(file), data(fileData), dataLength(length) {
    mount(Order::First);
}

std::unique_ptr<Input> InputMemSource::open(StringRef path) {
    if (path != fileName)
        return nullptr;
    return std::make_unique<InputMem>(data, dataLength);
}

String InputMemSource::describe() const {
    return String("InputMemSource (@ ", addressText(data), ", length ", dec(dataLength), ")");
}

InputSection::InputSection(Input& parentStream, int length) : parent(parentStream), sectionLength(length) {}

InputSection::~InputSection() {
    if (remaining() != 0)
        parent.seek(remaining(), Seek::Relative);
}

int InputSection::read(void* buffer, int count) {
    const int delivered = parent.read(buffer, std::clamp(count, 0, remaining()));
    if (delivered != count)
        failure = 1;
    sectionPosition += delivered;
    return delivered;
}

int InputSection::seek(int offset, Seek mode) {
    const int target = boundedSeek(offset, mode, sectionPosition, sectionLength);
    const int parentPosition = parent.seek(target - sectionPosition, Seek::Relative);
    sectionPosition = target;
    return parentPosition;
}

String InputSection::describe() const { return String("InputSection of ", parent.describe()); }

int OutputMem::write(const void* data, int count) {
    const int stored = std::clamp(count, 0, capacity - total);
    if (stored != count)
        failure = 1;
    std::copy_n(static_cast<const char*>(data), stored, base + total);
    total += stored;
    return stored;
}

String OutputMem::describe() const {
    return String("OutputMem (", addressText(base), "-", addressText(base + capacity), ")");
}

}  // namespace corvanta
