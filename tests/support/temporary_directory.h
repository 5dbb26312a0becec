#pragma once

#include <string>
#include <string_view>

namespace corvanta {

// A directory for one test, removed with all that is in it.
class TemporaryDirectory {
public:
    TemporaryDirectory();
    ~TemporaryDirectory();
    TemporaryDirectory(const TemporaryDirectory&) = delete;
    TemporaryDirectory& operator=(const TemporaryDirectory&) = delete;

    const std::string& path() const { return root; }
    void write(std::string_view name, std::string_view bytes) const;  // makes missing directories
    std::string read(std::string_view name) const;                    // empty when absent

private:
    std::string root;
};

}  // namespace corvanta
