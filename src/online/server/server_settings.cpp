#include "online/server/server_settings.h"

#include "online/protocol/messages.h"
#include "platform/settings.h"

namespace corvanta {

using SettingText = protocol::Bytes<1024>;

ServerSettings ServerSettings::fromPlatform() {
    using namespace platform::settings;
    return {text(Key::Listen), u16(number(Key::Port)), platform::net::Terms::fromSettings(protocol::version),
            std::string(text(Key::Data)) + "/server", text(Key::ServerPassword)};
}

void ServerSettings::write(protocol::FieldWriter& writer) const {
    writer(SettingText(address), port, terms.stepped, terms.timeoutMs, SettingText(directory),
           SettingText(password));
}

bool ServerSettings::read(std::span<const u8> bytes) {
    protocol::FieldReader reader(bytes);
    SettingText addressText, directoryText, passwordText;
    reader(addressText, port, terms.stepped, terms.timeoutMs, directoryText, passwordText);
    terms.version = protocol::version;
    address = addressText.view();
    directory = directoryText.view();
    password = passwordText.view();
    return reader.ok();
}

}  // namespace corvanta
