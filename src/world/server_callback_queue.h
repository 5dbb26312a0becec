#pragma once

#include <array>
#include <functional>
#include <type_traits>
#include <vector>

#include "world/component.h"
#include "world/game_clock.h"

namespace corvanta {

// A function to be called later. It is known by its address: one static object stands for each function.
class Callback {
public:
    virtual void Invoke(void* target) const = 0;
    Callback(const Callback&) = delete;
    Callback& operator=(const Callback&) = delete;

protected:
    constexpr Callback() = default;
    ~Callback() = default;
};

// A member function, on any object of its class: static constexpr BoundCallback finish(&Server::Finish);
template <class Target>
class BoundCallback : public Callback {
public:
    explicit constexpr BoundCallback(void (Target::*memberFunction)()) : function(memberFunction) {}
    void Invoke(void* target) const override { (static_cast<Target*>(target)->*function)(); }

private:
    void (Target::*const function)();
};

// Calls that wait for their time on the game's clock. They are part of the race's state.
class ServerCallbackQueue : public Component {
public:
    // A pending call is saved as the number of its kind and an index that stands for its target. The kinds'
    // order is therefore part of every saved race. For an index from a damaged file targetAt gives null.
    template <class Target>
    void AddKind(const BoundCallback<Target>& callback,
                 std::type_identity_t<std::function<Target*(i32 index)>> targetAt,
                 std::type_identity_t<std::function<i32(const Target*)>> indexOf) {
        kinds.push_back({&callback, targetAt, [indexOf](const void* target) {
                             return indexOf(static_cast<const Target*>(target));
                         }});
    }

    // Makes the call in `delay` seconds, after calls that are already due at the same time.
    template <class Target>
    void Schedule(const BoundCallback<Target>& callback, std::type_identity_t<Target>* target, f32 delay) {
        Insert({GameClock::Time() + delay, 0, &callback, target});
    }
    // The callback's pending calls won't be made: those on this target, or all.
    void Suppress(const Callback& callback, const void* target = nullptr);

    void FireDue(f32 now);  // ends early when a call has moved the clock back
    void DropDue(f32 now);  // forgets the calls that are due
    void DropAll() { pending.count = 0; }

    u32 GetStateSize() const override { return sizeof pending; }
    void Capture(void* holder) const override;
    void Restore(const void* holder) override;
    void Copy(const void* from, void* to) const override;
    void Save(Output& stream) const override;
    bool Load(Input& stream) override;
    u32 GetSaveSize() const override;

private:
    struct Kind {
        const Callback* callback;
        std::function<void*(i32 index)> targetAt;
        std::function<i32(const void* target)> indexOf;
    };
    struct Call {
        f32 due;
        u32 suppressed;
        const Callback* callback;
        void* target;
    };
    // The earliest is first.
    struct Calls {
        u32 count = 0;
        std::array<Call, 256> list{};

        auto begin() { return list.begin(); }
        auto end() { return list.begin() + count; }
        auto begin() const { return list.begin(); }
        auto end() const { return list.begin() + count; }
    };

    void Insert(const Call& call);
    void RemoveFirst(u32 calls);

    std::vector<Kind> kinds;
    Calls pending;
};

}  // namespace corvanta
