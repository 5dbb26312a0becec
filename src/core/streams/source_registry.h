#pragma once

#include <memory>
#include <vector>

#include "core/semaphore.h"
#include "core/text/string.h"

namespace corvanta {

// The mounted sources of one kind of stream, in the order in which they are asked. Its lock is held
// until a source has answered, so that none disappears under a loading thread.
template <class Source, class Stream>
class SourceRegistry {
public:
    void addFirst(Source& source) {
        const ScopedLock hold(lock);
        sources.insert(sources.begin(), &source);
    }
    void addLast(Source& source) {
        const ScopedLock hold(lock);
        sources.push_back(&source);
    }
    void remove(Source& source) {
        const ScopedLock hold(lock);
        std::erase(sources, &source);
    }

    // If the path's prefix names a source, only that one is asked; otherwise all are, in order.
    std::unique_ptr<Stream> open(StringRef path) const {
        const ScopedLock hold(lock);
        const StringRef prefix = path.before(":");
        if (!prefix.empty()) {
            for (Source* source : sources) {
                if (source->name == prefix)
                    return source->open(path.after(":"));
            }
        }
        for (Source* source : sources) {
            if (std::unique_ptr<Stream> stream = source->open(path))
                return stream;
        }
        return nullptr;
    }

private:
    const Semaphore lock{Semaphore::Type::Mutex};
    std::vector<Source*> sources;
};

}  // namespace corvanta
