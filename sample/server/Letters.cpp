/*
 * Keeps each role's box of letters: lists, opens, empties and deletes them for the game, and saves
 * and loads them with the role. The box is a vector in the role's feature data, created on first
 * use. New letters from the server and from players both enter through SendLetter, which gives
 * them their id and time. Items leave a letter only when the bag accepts them, and old letters are
 * dropped when the list is sent.
 */
#include "server/Letters.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/NetMsgDef.h"
#include "net/msg/Connection.h"
#include "net/msg/Social.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Friends.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Holds only for letters between players, as SendLetter itself doesn't look at the size of the
// box.
constexpr size_t maxLetters = 100;
constexpr size_t maxTextBytes = 500;  // bytes, as the game lets somebody write
constexpr int64_t keepSeconds = 30 * 24 * 3600;
constexpr double guestLetterAnswerDelay = 4;  // seconds that a guest takes to answer

// How the game shows a letter's items.
enum AttachmentState : int8_t { NOTHING = 0, WAITS = 1, TAKEN = 2, REFUSED = -1 };

using Letters = std::vector<Letter>;

// The pointer leads into the vector of letters, so it is good only until a letter is added or
// erased.
Letter* FindLetter(Role& role, int64_t id) {
    auto& letters = role.featureData.GetOrAdd<Letters>();
    return engine::Find(letters, id, &Letter::id);
}

// Also runs on connecting, with null as its message, so it must not read that parameter.
void SendLetterList(World&, Client& client, const QEND::MsgData*) {
    auto& letters = client.role->featureData.GetOrAdd<Letters>();
    const int64_t now = World::UnixTime();
    // The age alone decides here, even if items still wait. A letter that is exactly 2592000
    // seconds old is still listed with 0 seconds left, and one second later it is gone. Erasing
    // first keeps leftTime below from becoming negative.
    std::erase_if(letters, [&](const Letter& letter) { return now > letter.sentAt + keepSeconds; });
    QEND::MsgData_sGetMailResult list;
    for (const Letter& letter : letters) {
        auto record = list.items.emplace_back(engine::New<QEND::MsgData_sMailVo>());
        record->id = letter.id;
        record->read = letter.read;
        record->item = letter.items.empty() ? NOTHING : WAITS;
        record->sendTime = letter.sentAt;
        record->leftTime = letter.sentAt + keepSeconds - now;
        record->mailtitle = letter.title;
        record->mailTxtId = letter.textId;
    }
    list.count = static_cast<uint32_t>(list.items.size());
    client.Send(NetMsgDef::S_GetMailResult, list);
}

void OpenLetter(World&, Client& client, const QEND::MsgData_cOpenMail& request) {
    Letter* letter = FindLetter(*client.role, request.id);
    if (!letter) return;
    letter->read = true;
    QEND::MsgData_sOpenMailResult opened;
    opened.id = letter->id;
    opened.item = letter->items.empty() ? NOTHING : WAITS;
    opened.contnet = letter->text;
    // Each slot of the message gets an object, also those past the letter's last item, which keep
    // their default values. Items that are set aside don't show.
    for (size_t i = 0; i < opened.items.size(); ++i) {
        opened.items[i] = engine::New<QEND::MsgData_sMailItemVo>();
        if (i >= letter->items.size()) continue;
        opened.items[i]->itemid = letter->items[i].id;
        opened.items[i]->itemcount = letter->items[i].count;
    }
    client.Send(NetMsgDef::S_OpenMailResult, opened);
}

// Items that find no room in the bag stay in the letter.
void TakeLetterItems(World& world, Client& client, const QEND::MsgData_cGetMailItem& request) {
    QEND::MsgData_sGetMailItemResult reply;
    for (const auto& asked : request.items) {
        auto record = reply.items.emplace_back(engine::New<QEND::MsgData_sMailRespItemVo>());
        record->id = asked->id;
        // Stands for an unknown letter, for an empty one and for one that keeps some of its items.
        // A letter asked for twice is thus TAKEN first and REFUSED the second time.
        record->result = REFUSED;
        Letter* letter = FindLetter(*client.role, asked->id);
        if (!letter || letter->items.empty()) continue;
        // The condition does the work: Give is called once for each item, and those that it
        // accepts leave the letter. Of three items with room for two, one stays and the result is
        // REFUSED, though two are in the bag.
        std::erase_if(letter->items, [&](const auto& item) {
            return Give(world, *client.role, item.id, item.count, item.refinePoints);
        });
        if (letter->items.empty()) record->result = TAKEN;
    }
    reply.count = static_cast<uint32_t>(reply.items.size());
    client.Send(NetMsgDef::S_GetMailItemResult, reply);
}

// Deletes letters, but for those that still have something in them.
void DeleteLetters(World&, Client& client, const QEND::MsgData_cDelMail& request) {
    QEND::MsgData_sDelMail reply;
    for (const auto& asked : request.items) {
        Letter* letter = FindLetter(*client.role, asked->id);
        // Items set aside make a letter look empty to the player, but it must stay, or they would
        // be lost before the tables have their rows again.
        if (!letter || !letter->items.empty() || !letter->itemsSetAside.empty()) continue;
        // Compares with the id from the request, because `letter` points into the vector that is
        // being changed here.
        std::erase_if(client.role->featureData.GetOrAdd<Letters>(),
                      [&](const Letter& one) { return one.id == asked->id; });
        reply.items.emplace_back(engine::New<QEND::MsgData_sRespMailDelVo>())->id = asked->id;
    }
    reply.count = static_cast<uint32_t>(reply.items.size());
    client.Send(NetMsgDef::S_DelMail, reply);
}

// Sends nothing to a role that is offline or has read everything.
void SendUnreadCount(const Role& role, const Letters& letters) {
    QEND::MsgData_sNotifyMail notice;
    notice.count = static_cast<int32_t>(std::ranges::count(letters, false, &Letter::read));
    if (role.client && notice.count > 0) role.client->Send(NetMsgDef::S_NotifyMail, notice);
}

void SendLettersOnConnect(World& world, Role& role) { SendLetterList(world, *role.client, nullptr); }

engine::Json SaveLetters(const Role& role) {
    engine::Json list = engine::Json::Array();
    if (const auto* letters = role.featureData.Find<Letters>()) {
        for (const Letter& letter : *letters) {
            engine::Json items = engine::Json::Array();
            // Both kinds of items are saved as one list. Loading sorts them again by the tables of
            // that day, so an item set aside returns once its row does.
            for (const auto* list : {&letter.items, &letter.itemsSetAside}) {
                for (const LetterItem& item : *list)
                    items.Add(engine::Json::Array({item.id, item.count, item.refinePoints}));
            }
            list.Add(engine::Json::Object({{"id", letter.id},
                                           {"title", letter.title},
                                           {"text", letter.text},
                                           {"items", items},
                                           {"sent", letter.sentAt},
                                           {"read", letter.read},
                                           {"textId", letter.textId}}));
        }
    }
    return list;
}

void LoadLetters(World& world, Role& role, const engine::Json& json) {
    for (const engine::Json& entry : json.Items()) {
        Letter letter{entry.At("id").Int(), entry.At("title").Text(), entry.At("text").Text()};
        for (const engine::Json& item : entry.At("items").Items()) {
            const auto& numbers = item.Items();
            // The order is id, count, refine points, as SaveLetters writes them. The third number
            // may be absent and then stays 0.
            LetterItem attached{ReadInt(numbers.at(0)), ReadInt(numbers.at(1))};
            if (numbers.size() > 2) attached.refinePoints = ReadInt(numbers[2]);
            (world.data.items.contains(attached.id) ? letter.items : letter.itemsSetAside).push_back(attached);
        }
        letter.sentAt = entry.At("sent").Int();
        letter.read = entry.At("read").Bool();
        if (entry.Has("textId")) letter.textId = ReadRequiredInt(entry, "textId");
        // Keeps new ids clear of the loaded ones: after a letter with id 57, the next id is at
        // least 58.
        world.nextObjectId = std::max(world.nextObjectId, letter.id + 1);
        role.featureData.GetOrAdd<Letters>().push_back(std::move(letter));
    }
}

// The handlers use client.role without a check, so each entry has to ask for a role.
constexpr Handler letterHandlers[] = {{NetMsgDef::C_GetMailList, Needs::Role, SendLetterList},
                                      {NetMsgDef::C_OpenMail, Needs::Role, Call<OpenLetter>},
                                      {NetMsgDef::C_GetMailItem, Needs::Role, Call<TakeLetterItems>},
                                      {NetMsgDef::C_DelMail, Needs::Role, Call<DeleteLetters>}};

}  // namespace

const Feature letters{.name = "letters",
                      .handlers = letterHandlers,
                      .onConnected = SendLettersOnConnect,
                      .write = SaveLetters,
                      .read = LoadLetters};

void SendLetter(World& world, Role& to, Letter letter) {
    auto& box = to.featureData.GetOrAdd<Letters>();
    // Overwrites whatever id and time the caller has set. The counter is the one that LoadLetters
    // moves past the saved ids.
    letter.id = world.nextObjectId++;
    letter.sentAt = World::UnixTime();
    box.push_back(std::move(letter));
    SendUnreadCount(to, box);
}

void SendPlayerLetter(World& world, Client& client, const QEND::MsgData_GMCommand& request) {
    Role& role = *client.role;
    const std::string command = engine::DecodeUntilZero(engine::BytesOf(request.command));
    auto words = engine::Split(std::string_view(command), ' ');
    // There may be more than six words, as the text can contain spaces.
    if (words.size() < 6 || words[0] != "letter") return;
    auto number = [&](size_t i) { return engine::ParseOr<int64_t>(words[i], -1); };
    // Runs from the sixth word to the end of the command, which keeps the spaces: "letter 7 0 3 1
    // see you soon" gives "see you soon". The words point into `command`, so it has to outlive
    // them.
    const std::string text(words[5].data(), command.data() + command.size());
    Role* to = world.FindRole(number(1));
    // Clamped before the cast, so that a huge number can't wrap around: 12000 becomes 9999.
    // Negative numbers and words that are no number end as -1, which the next check refuses.
    const auto count = static_cast<int32_t>(std::clamp<int64_t>(number(4), -1, 9999));
    if (!to || to == &role || count < 0 || text.size() > maxTextBytes)
        return InformAndRestoreTypedText(role, NOTICE_LETTER_NOT_SENT);
    if (Ignores(*to, role)) return InformAndRestoreTypedText(role, NOTICE_REFUSES, NameForNotice(*to));
    if (to->featureData.GetOrAdd<Letters>().size() >= maxLetters)
        return InformAndRestoreTypedText(role, NOTICE_LETTER_NOT_SENT);
    Letter letter{.title = role.name, .text = text};
    if (count > 0) {
        // Comes after all other checks, because from here on the item is out of the bag and a
        // refusal would have to put it back.
        const auto item =
            TakeUnwornItemAt(role, static_cast<int32_t>(number(2)), static_cast<int32_t>(number(3)), count);
        if (!item) return InformAndRestoreTypedText(role, NOTICE_LETTER_NOT_SENT);
        letter.items = {{item->id, item->count, item->refinePoints}};
    }
    SendLetter(world, *to, std::move(letter));
    Inform(role, NOTICE_LETTER_SENT, NameForNotice(*to));
    // Only a guest who got an item answers. His name is copied into the function, which runs after
    // this call has ended.
    if (to->isGuest && count > 0) {
        world.RunAfter(guestLetterAnswerDelay, [&world, &role, guest = to->name] {
            SendLetter(world, role, {.title = guest, .text = "Thank you!"});
        });
    }
}

}  // namespace sample
