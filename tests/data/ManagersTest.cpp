// All managers of the player's data at once: whatever a server tells them, the next role finds nothing of it.
#include "core/EventNames.h"
#include "data/Hub.h"
#include "data/OtherPlayerData.h"
#include "engine/base/Find.h"
#include "engine/text/Text.h"
#include "session/Relay.h"

namespace QEND {
namespace {

using engine::ValueType;

// Fills a message or a part of it: numbers become 1 and lists get one item, so that the counts fit. A field "result"
// becomes 0, which means success.
void Fill(const engine::TypeInfo& type, void* record);
// Handles one value by its kind and calls the other overload for the fields of a record, so the
// two walk a message down to its last part together.
void Fill(const ValueType& type, void* place) {
    using Kind = ValueType::Kind;
    if (type.kind == Kind::List) {
        // Only an empty list grows. One that already has items, such as an array of fixed size,
        // keeps its size and has its items filled below.
        if (type.size(place) == 0)
            type.put(place, int64_t{0}, type.element().make ? type.element().make() : int64_t{1});
        for (size_t i = 0; i < type.size(place); ++i) Fill(type.element(), type.at(place, static_cast<int64_t>(i)));
    } else if (type.kind == Kind::Record) {
        // The new record is filled first and written afterwards, so a field that held no record
        // gets a complete one.
        engine::Value made = type.make();
        Fill(type.type(), made.RecordPtr().Get());
        type.write(place, made);
    } else {
        type.write(place, type.kind == Kind::Text ? engine::Value("1") : engine::Value(int64_t{1}));
    }
}
// Fills the fields of the base type before the type's own ones.
void Fill(const engine::TypeInfo& type, void* record) {
    if (type.Base()) Fill(*type.Base(), record);
    for (const auto& member : type.Members()) {
        if (member->kind != engine::Member::Kind::Field) continue;
        Fill(*member->type, member->Address(record));
        // This has to follow Fill, which has just written 1 here and would make the message a
        // refusal.
        if (engine::EqualIgnoringCase(member->name, "result")) member->Write(record, int64_t{0});
    }
}

// Returns as text everything that scripts can read of a manager.
std::string ToText(const ValueType& type, void* place);
// Walks a type as Fill does, but includes properties. The text is a copy of the values, so a later
// change in the manager can't alter an earlier reading.
std::string ToText(const engine::TypeInfo& type, void* record) {
    std::string text = type.Base() ? ToText(*type.Base(), record) : "";
    for (const auto& member : type.Members()) {
        void* place = nullptr;
        if (member->kind == engine::Member::Kind::Field) place = member->Address(record);
        // A property with an address is read in place, so that a list or map behind it is written
        // out item by item.
        if (member->kind == engine::Member::Kind::Property && member->callForAddress)
            place = member->CallForAddress(record, nullptr);
        if (place)
            text += std::string(member->name) + "=" + ToText(*member->type, place) + " ";
        else if (member->kind == engine::Member::Kind::Property)
            text += std::string(member->name) + "=" + member->Read(record).ToText() + " ";
    }
    return text;
}
std::string ToText(const ValueType& type, void* place) {
    using Kind = ValueType::Kind;
    std::string text;
    if (type.kind == Kind::List) {
        for (size_t i = 0; i < type.size(place); ++i)
            text += ToText(type.element(), type.at(place, static_cast<int64_t>(i))) + ",";
    } else if (type.kind == Kind::Map) {
        // The key goes into the text as well, so an entry that moves to another key counts as a
        // change.
        for (const auto& key : type.keys(place))
            text += key.ToText() + ":" + ToText(type.element(), type.at(place, key)) + ",";
    } else if (engine::Value value = type.read(place); type.kind == Kind::Record && !value.IsNone()) {
        // A field without a record falls through to the last branch and gives another text than a
        // record with fresh values. The nil check at the end of the test relies on this.
        text = "{" + ToText(type.type(), value.RecordPtr().Get()) + "}";
    } else {
        text = value.ToText();
    }
    return text;
}

// Reads the managers when fresh, after the messages and after each of two logouts. Comparing texts
// spares the test from knowing what a manager stores.
TEST_F(Hub, LogoutClearsAllManagers) {
    Begin();
    std::map<std::string, engine::Ptr<engine::Record>> managers;
    // Added by hand, because the loop below gathers just the record properties of PlayerData.
    managers["OtherPlayerData"] = engine::Ptr<engine::Record>(&OtherPlayerData::Instance());
    for (const auto& member : engine::TypeOf<PlayerData>().Members()) {
        if (member->kind != engine::Member::Kind::Property || member->type->kind != ValueType::Kind::Record) continue;
        auto manager = member->Read(static_cast<engine::Record*>(&data)).RecordPtr();
        if (member->name != "BaseAttr") managers[std::string(member->name)] = manager;
    }
    auto readManagers = [&] {
        std::map<std::string, std::string> shown;
        for (const auto& [name, manager] : managers) shown[name] = ToText(*manager->RuntimeType(), manager.Get());
        return shown;
    };
    const auto fresh = readManagers();

    size_t sentCount = 0;
    for (const MsgInfo& info : AllMsgInfos()) {
        const bool isWorldMessage = engine::Contains(WorldRelays(), info.cmd, &Relay::cmd);
        // Leaves out what the client itself sends, entries without a message type, and the
        // commands that the world relays handle.
        if (info.fromClient || !info.type || isWorldMessage) continue;
        auto msg = NewMsg(info.type());
        Fill(info.type(), static_cast<engine::Record*>(msg.Get()));
        Tell(MsgId<void>{info.cmd}, *msg);
        ++sentCount;
    }
    // Without this the test could pass with nearly no messages sent, as untouched managers equal
    // fresh ones.
    EXPECT_GT(sentCount, 200u);
    const auto full = readManagers();
    std::vector<std::string> unchanged;
    for (const auto& [name, text] : full) {
        if (text == fresh.at(name)) unchanged.push_back(name);
    }
    // Messages full of ones can't change each manager, for instance where an id has to be known.
    // Fewer than half may stay as they were: of 20 managers, 9 at most.
    EXPECT_LT(unchanged.size(), managers.size() / 2)
        << "they have heard it, but for " << testing::PrintToString(unchanged);

    // Scripts may keep the records that they have found in a manager, so each manager has to keep its records, too.
    auto records = [&] {
        // Maps "manager.field" to the record itself, so that the comparison below is about
        // identity and not about contents.
        std::map<std::string, engine::Ptr<engine::Record>> found;
        for (const auto& [name, manager] : managers) {
            for (const auto& member : manager->RuntimeType()->Members()) {
                if (member->kind != engine::Member::Kind::Field || member->type->kind != ValueType::Kind::Record)
                    continue;
                const engine::Value value = member->Read(manager.Get());
                if (!value.IsNone()) found[name + "." + std::string(member->name)] = value.RecordPtr();
            }
        }
        return found;
    };
    const auto before = records();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(readManagers(), fresh);
    // The record must be the same object as before the logout. A record that appears only after it
    // makes at() throw and fails the test, too.
    for (const auto& [name, record] : records()) EXPECT_EQ(record, before.at(name)) << name;

    // Scripts may also have set a member to nil.
    for (const auto& [name, manager] : managers) {
        for (const auto& member : manager->RuntimeType()->Members()) {
            if (member->kind == engine::Member::Kind::Field && member->type->kind == ValueType::Kind::Record)
                member->Write(manager.Get(), engine::Value());
        }
    }
    // The fields are empty now, so this logout has to create the records anew for the texts to
    // match.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(readManagers(), fresh);
}

}  // namespace
}  // namespace QEND
