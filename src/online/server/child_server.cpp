#include "online/server/child_server.h"

#include "online/server/server_settings.h"
#include "platform/child_process.h"

namespace corvanta {
namespace {

constinit platform::ChildProcess childServer;
constinit platform::HostVector<u8> childSettings;  // with which it was started

}  // namespace

bool startChildServer(std::optional<bool> openToNetwork, std::string_view password) {
    ServerSettings settings = ServerSettings::fromPlatform();
    settings.password = password;
    if (openToNetwork)
        settings.address = *openToNetwork ? "0.0.0.0" : "127.0.0.1";
    std::array<u8, ServerSettings::maxBytes> buffer;
    protocol::FieldWriter writer(buffer);
    settings.write(writer);
    const std::span<const u8> bytes(buffer.data(), writer.size());

    if (childServer.isRunning() && std::ranges::equal(bytes, childSettings))
        return true;
    childSettings.assign(bytes.begin(), bytes.end());
    return writer.ok() && childServer.start("corvanta_server", ServerSettings::childArgument, bytes);
}

void stopChildServer() { childServer.stop(); }

}  // namespace corvanta
