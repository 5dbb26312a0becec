#include "core/streams/host_output.h"

#include <algorithm>
#include <cstdio>

#include "platform/hostfs.h"

namespace corvanta {
namespace {

namespace hostfs = platform::hostfs;

HostOutputSource hostFiles;

class OutputFile : public Output {
public:
    OutputFile(StringRef path, int openDescriptor) : name(path), descriptor(openDescriptor) {}
    ~OutputFile() override {
        if (hostfs::close(descriptor) < 0)
            reportLoss();
    }

    int write(const void* data, int count) override {
        const int stored = std::max(hostfs::write(descriptor, data, count), 0);
        total += stored;
        if (stored < count)
            reportLoss();
        return stored;
    }
    String describe() const override { return String("OutputFile '", name, "'"); }

private:
    void reportLoss() {
        if (!failure)
            std::printf("%s: not all data could be written\n", name.text);
        failure = 1;
    }

    const String name;  // without the device
    const int descriptor;
};

std::unique_ptr<Output> openFile(StringRef path, int flags) {
    const int descriptor = hostfs::open(String("host0:", path).text, flags);
    if (descriptor < 0)
        return nullptr;
    return std::make_unique<OutputFile>(path, descriptor);
}

}  // namespace

std::unique_ptr<Output> HostOutputSource::open(StringRef path) {
    return openFile(path, hostfs::writeOnly | hostfs::create | hostfs::truncate);
}

std::unique_ptr<Output> HostOutputSource::openExisting(StringRef path) {
    return openFile(path, hostfs::writeOnly | hostfs::truncate);
}

std::unique_ptr<Output> HostOutputSource::openAppend(StringRef path) {
    return openFile(path, hostfs::writeOnly | hostfs::append);
}

}  // namespace corvanta
