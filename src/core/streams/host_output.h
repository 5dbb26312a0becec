#pragma once

#include "core/streams/output.h"

namespace corvanta {

// Writes files on the host. One is mounted before main, ahead of every other output source.
class HostOutputSource : public OutputSource {
public:
    HostOutputSource() : OutputSource("host") { mount(); }
    ~HostOutputSource() override { unmount(); }

    std::unique_ptr<Output> open(StringRef path) override;
    std::unique_ptr<Output> openExisting(StringRef path) override;
    std::unique_ptr<Output> openAppend(StringRef path) override;
};

}  // namespace corvanta
