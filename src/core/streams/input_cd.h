#pragma once

#include <atomic>

#include "core/streams/input.h"

namespace corvanta {

// The disc's files, asked after all archives. Their names reach the disc in its short upper-case form.
class InputCDSource : public InputSource {
public:
    InputCDSource(StringRef name, StringRef rootDirectory, StringRef detailText);
    ~InputCDSource() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override;
    String describe() const override;

private:
    const String root;  // with a backslash at its end
    const String detail;
};

extern std::atomic<u32> g_discBytesRead;  // by all disc files; scripts read and set it

}  // namespace corvanta
