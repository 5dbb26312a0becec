#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <string_view>
#include <type_traits>

#include "platform/types.h"

// What messages are made of, and how they are laid out in a packet: field by field, little-endian, without
// padding. A struct lists its fields with `void fields(auto& io) { io(name, size); }`; an enum ends with
// `Count`.
namespace corvanta::protocol {

// Text that is safe to show and print: cut to its field, with spaces in place of control characters. Latin-1
// has a second set of these, starting at 0x80.
template <size_t capacity>
class Text {
public:
    Text() = default;
    Text(std::string_view text) : length(std::min(text.size(), capacity)) {
        std::ranges::transform(text.substr(0, length), characters.begin(),
                               [](char c) { return (c & 0x7F) < ' ' || c == '\x7F' ? ' ' : c; });
    }
    Text(const char* text) : Text(std::string_view(text)) {}

    std::string_view view() const { return {characters.data(), length}; }
    const char* c_str() const { return characters.data(); }
    bool empty() const { return length == 0; }
    Text trimmed() const {  // without the blanks at its ends
        constexpr const char* blanks = " \xA0";
        const size_t first = view().find_first_not_of(blanks);
        return first == std::string_view::npos
                   ? Text()
                   : Text(view().substr(first, view().find_last_not_of(blanks) + 1 - first));
    }
    bool operator==(const Text&) const = default;

private:
    size_t length = 0;
    std::array<char, capacity + 1> characters = {};
};

// Borrowed: from the sender until the message is written, from the packet once it is read.
template <size_t capacity>
struct Bytes : std::span<const u8> {
    Bytes() = default;
    Bytes(const void* start, size_t count) : span(static_cast<const u8*>(start), count) {}
    Bytes(std::span<const u8> bytes) : span(bytes) {}
    explicit Bytes(std::string_view text) : Bytes(text.data(), text.size()) {}

    std::string_view view() const { return {reinterpret_cast<const char*>(data()), size()}; }
};

template <class Item, size_t capacity>
struct List {
    void add(const Item& item) {  // does nothing when the list is full
        if (count < capacity)
            items[count++] = item;
    }
    const Item* begin() const { return items.data(); }
    const Item* end() const { return items.data() + count; }

    std::array<Item, capacity> items = {};
    size_t count = 0;
};

// Fills a buffer. A field that is too long, or that doesn't fit, makes it fail for good.
class FieldWriter {
public:
    explicit FieldWriter(std::span<u8> space) : buffer(space) {}

    void operator()(const auto&... fields) { (write(fields), ...); }
    bool ok() const { return !failed; }
    size_t size() const { return used; }

private:
    void writeNumber(u64 value, size_t bytes);
    void writeLength(size_t length, size_t limit);
    void writeBytes(std::span<const u8> bytes, size_t limit);

    template <class T>
    void write(const T& field) {
        if constexpr (std::is_unsigned_v<T> || std::is_enum_v<T>)
            writeNumber(u64(field), sizeof field);
        else if constexpr (!std::is_empty_v<T>)
            const_cast<T&>(field).fields(*this);
    }
    template <size_t capacity>
    void write(const Text<capacity>& text) {
        writeBytes(Bytes<capacity>(text.view()), capacity);
    }
    template <size_t capacity>
    void write(const Bytes<capacity>& bytes) {
        writeBytes(bytes, capacity);
    }
    template <size_t size>
    void write(const std::array<u8, size>& bytes) {  // a key or the like, without a length
        for (const u8 byte : bytes)
            writeNumber(byte, 1);
    }
    template <class Item, size_t capacity>
    void write(const List<Item, capacity>& list) {
        writeLength(list.count, capacity);
        for (const Item& item : list)
            write(item);
    }

    std::span<u8> buffer;
    size_t used = 0;
    bool failed = false;
};

// The one reader of all that arrives. A length beyond its field or the packet, and a value beyond its enum,
// make it fail for good; from then on every field is zero or empty.
class FieldReader {
public:
    explicit FieldReader(std::span<const u8> bytes) : rest(bytes) {}

    void operator()(auto&... fields) { (read(fields), ...); }
    bool ok() const { return !failed; }
    bool atEnd() const { return rest.empty(); }
    void fail();

private:
    std::span<const u8> take(size_t count);
    u64 readNumber(size_t bytes, u64 highest);
    size_t readLength(size_t limit);

    template <class T>
    void read(T& field) {
        if constexpr (std::is_enum_v<T>)
            field = T(readNumber(sizeof field, u64(T::Count) - 1));
        else if constexpr (std::is_unsigned_v<T>)
            field = T(readNumber(sizeof field, T(-1)));
        else if constexpr (!std::is_empty_v<T>)
            field.fields(*this);
    }
    template <size_t capacity>
    void read(Text<capacity>& text) {
        text = Bytes<capacity>(take(readLength(capacity))).view();
    }
    template <size_t capacity>
    void read(Bytes<capacity>& bytes) {
        bytes = take(readLength(capacity));
    }
    template <size_t size>
    void read(std::array<u8, size>& bytes) {
        std::ranges::copy(take(size), bytes.begin());
    }
    template <class Item, size_t capacity>
    void read(List<Item, capacity>& list) {
        list.count = readLength(capacity);
        for (Item& item : std::span(list.items).first(list.count))
            read(item);
    }

    std::span<const u8> rest;
    bool failed = false;
};

}  // namespace corvanta::protocol
