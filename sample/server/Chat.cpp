#include "server/Chat.h"

#include "engine/text/Encoding.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/World.h"

namespace sample {

void Say(World& world, const Role& speaker, std::string_view text) {
    QEND::MsgData_sChat line;
    line.SenderID = speaker.id;
    line.SenderName = speaker.name;
    line.SenderLevel = static_cast<int32_t>(speaker.Get(QEND::eaLevel));
    line.SenderIcon = static_cast<int8_t>(speaker.icon);
    line.SenderTime = World::ServerTime();
    line.Channel = 1;
    line.Text = text;
    line.TextSize = static_cast<uint32_t>(line.Text.size());
    for (const auto& [name, account] : world.accounts) {
        if (account.client && account.client->role) account.client->Send(QEND::NetMsgDef::S_CHAT_MESSAGE, line);
    }
}

void TakeChat(World& world, Client& client, const QEND::MsgData_cChat& request) {
    constexpr size_t longest = 120;  // characters
    constexpr double between = 1;    // seconds
    Role& speaker = *client.role;
    if (world.now < speaker.saidAt + between) return;
    std::string text(engine::Utf16Part(engine::DecodeField(engine::BytesOf(request.Text)), 0, longest));
    std::erase_if(text, [](unsigned char c) { return c < ' '; });
    if (text.empty()) return;
    speaker.saidAt = world.now;
    Say(world, speaker, text);
}

}  // namespace sample
