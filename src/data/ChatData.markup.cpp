// Turns what a player types into rich text with pictures and links, and puts together the texts of notices.
#include "data/ChatData.h"
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/GuildConfig.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "core/CallScriptForText.h"
#include "core/CurrentMap.h"
#include "data/BagData.h"
#include "data/EquipDataMgr.h"
#include "data/EquipTipInfo.h"
#include "data/PlayerData.h"
#include "engine/text/Numbers.h"
#include "engine/text/Pattern.h"
#include "engine/text/Text.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

using engine::Format;
using engine::PatternMatch;
using engine::TryParse;

// An item without a row shows as its number, such as "2001". If the script gives no coloured text,
// the plain name is used.
std::string GetItemName(int32_t id) {
    const ConfigRow& item = ConfigManager::Instance().BagItem().GetItemConfig(id);
    if (!item) return std::to_string(id);
    auto name = item->Get<std::string>("name");
    return CallScriptForText("Common.GetQualityColor", name, item->Get<int32_t>("quality")).value_or(name);
}

std::string GetNameFromTable(const char* table, int32_t id, const char* column = "name") {
    return Column<std::string>(RawLuaConfig::Instance().GetRowData(table, id), column);
}

// Returns whether parameters of this type are names that a player has chosen.
bool IsNameType(int32_t type) {
    return type == CHAT_PARAM_SENDER_NAME || type == CHAT_PARAM_ROLE_NAME || type == CHAT_PARAM_GUILD;
}

// Reads the number before the first comma. A parameter without a comma has no type, even if it is
// a number: "5" gives none, "5,12" gives 5.
std::optional<int32_t> ParseType(std::string_view parameter) {
    size_t comma = parameter.find(',');
    return comma == parameter.npos ? std::nullopt : TryParse<int32_t>(parameter.substr(0, comma));
}

}  // namespace

// --- Text that the player types

std::string ChatData::GetSendMessage(const std::string& text) { return ParsePosition(ParseItem(ParseEmoji(text))); }

// Replaces each "{3}" by the picture with that number. It runs first in `GetSendMessage`, so
// braces that item links bring in later are not taken for pictures.
std::string ChatData::ParseEmoji(const std::string& text) {
    static const engine::Pattern emojiPattern(EmojiRegex, engine::Pattern::SingleLine);
    return emojiPattern.Replace(text, [](const PatternMatch& match) {
        auto number = TryParse<int32_t>(match[1]);
        auto name = number ? ConfigManager::Instance().Common().GetEmoji(*number) : std::nullopt;
        // A number without a picture stays as the player typed it.
        return name && !name->empty() ? Format("<image name={0},2.9/>", *name) : std::string(match.Text());
    });
}

// Replaces "<0-12>" by a link to the item in bag 0, slot 12. The image tags from `ParseEmoji` do
// not have this form and pass through unchanged.
std::string ChatData::ParseItem(const std::string& text) {
    static const engine::Pattern itemPattern(ItemRegex, engine::Pattern::SingleLine);
    return itemPattern.Replace(text, [](const PatternMatch& match) -> std::string {
        auto bag = TryParse<int32_t>(match[1]), pos = TryParse<int32_t>(match[2]);
        auto item = bag && pos ? BagData::Instance().GetItemInfo(*bag, *pos) : nullptr;
        const BagItemConfig& items = ConfigManager::Instance().BagItem();
        const ConfigRow& row = items.GetItemConfig(item ? item->ID : 0);
        // Unlike an unknown picture, a tag for an empty slot or an item without a row vanishes
        // from the line.
        if (!item || !row) return "";
        return Format("<href param={2}><color=#{0}>[{1}]</color></href>",
                      items.GetQualityColor(row->Get<int32_t>("quality")), row->Get<std::string>("name"),
                      GetClickParam(*item));
    });
}

std::string ChatData::GetClickParam(ItemInfo& item) {
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(item.ID);
    if (!row) return "";
    // An item gets the long form if it is worn or if its row is equipment; for anything else its
    // ID is enough to show it.
    if (item.Bag != ITEM_BAG_TYPE_EQUIP && !IsEquipment(row))
        return Format("{0},{1}", int32_t{CHAT_PARAM_ITEM}, item.ID);
    // The link has all that the item's tip shows, so that others see the item as its owner does.
    return Format("{0},{1},{2}", int32_t{CHAT_PARAM_EQUIP}, item.ID,
                  EquipDataMgr::Instance().GetMyTipInfo(item)->Serialize());
}

// Turns "(Village,10,20)" into two links with the same target: the place, shown as
// "Village(10,20)", and a second text after it. Their parameters differ only in the last number, 0
// or 1. The line is that of the player when he sends the text.
std::string ChatData::ParsePosition(const std::string& text) {
    static const engine::Pattern positionPattern(PositionRegex, engine::Pattern::SingleLine);
    const int32_t line = CurrentMap::Instance().Line;
    return positionPattern.Replace(text, [line](const PatternMatch& match) {
        // An earlier bracket in the text is not part of the place.
        size_t bracket = match[1].rfind('(');
        // The pattern starts at the first bracket it can. For "(hi (Village,10,20)", `match[1]` is
        // "hi (Village" with a bracket at 3, and the prefix is the first 4 characters of the
        // match, "(hi ". As `match[1]` lacks the opening bracket, skipping 4 characters there also
        // skips the inner bracket and leaves "Village".
        std::string_view prefix = bracket == match[1].npos ? "" : match.Text().substr(0, bracket + 1);
        std::string_view name = engine::Trim(match[1].substr(prefix.size()));
        auto x = TryParse<int32_t>(match[2]), y = TryParse<int32_t>(match[3]);
        // Without a name, or with a number too large for `int32_t`, the text stays as typed.
        if (name.empty() || !x || !y) return std::string(match.Text());
        const int32_t map = ConfigManager::Instance().Map().GetMapID(std::string(name));
        const std::string linkParameter = Format("{0},{1},{2},{3},{4}", int32_t{CHAT_PARAM_MAP_POS}, map, line, *x, *y);
        return std::string(prefix) +
               Format("<href param={3},0><color=#00FF00>{0}({1},{2})</color></href>", name, *x, *y, linkParameter) +
               Format("<href param={0},1><color=#00FF00>[{1}]</color></href>", linkParameter,
                      MyLoc::Get("CS.ChatData.1166.0"));
    });
}

// --- Notices

std::string ChatData::ParseNotice(const ConfigRow& notice, const std::string& parameters) {
    // Holds the finished values in the order of the parameters, so "{1}" in the text of the notice
    // stands for `values[0]`.
    std::vector<std::string> values;
    if (!parameters.empty()) {
        for (std::string_view parameter : engine::Split(std::string_view(parameters), '#')) {
            std::string value = GetParamValue(std::string(parameter));
            // Names chosen by players go in as they are; every other value passes through
            // `MyLoc::Cfg`.
            values.push_back(IsNameType(ParseType(parameter).value_or(-1)) ? value : MyLoc::Cfg(value));
        }
    }
    // All places are filled in one pass: a value that itself contains "{2}" stays as it is.
    static const engine::Pattern placeholder("{([0-9]+)}");
    std::string text = placeholder.Replace(Column<std::string>(notice, "text"), [&](const PatternMatch& match) {
        auto number = TryParse<size_t>(match[1]);
        // With two values, "{1}" and "{2}" are filled, while "{0}" and "{3}" stay in the text as
        // they are.
        return number && *number >= 1 && *number <= values.size() ? values[*number - 1] : std::string(match.Text());
    });
    // Prefix and link are added after the places are filled, so a "{1}" in them is not replaced.
    text = Column<std::string>(notice, "prefix") + text;
    const auto link = Column<std::string>(notice, "link");
    if (link.empty()) return text;
    return text + Format("<href param={1},{2},{3}>{0}</href>", link, int32_t{CHAT_PARAM_NOTICE},
                         Column<std::string>(notice, "linkScript"), Column<std::string>(notice, "linkParam"));
}

// Copies the text and replaces each pair of braces by the value of what is inside. For "{1,5,Anna}
// is here", `open` is 0 and `close` is 9, so "1,5,Anna" goes to `GetParamValue`; the search goes
// on at 10, finds no more braces and adds " is here". Values are not searched again.
std::string ChatData::ParseSpecialNotice(const std::string& text) {
    std::string result;
    size_t at = 0;
    for (;;) {
        size_t open = text.find('{', at), close = text.find('}', open);
        // An opening brace that is never closed ends the search, and the rest is copied with it.
        if (open == text.npos || close == text.npos) return result + text.substr(at);
        result += text.substr(at, open - at);
        // Empty braces "{}" leave nothing in the text.
        if (close > open + 1) result += GetParamValue(text.substr(open + 1, close - open - 1));
        at = close + 1;
    }
}

// Turns one parameter into the text to show. Its first field is the type, which decides how the
// others are read. What cannot be read comes back unchanged, so the raw parameter appears in the
// notice instead of a gap.
std::string ChatData::GetParamValue(const std::string& parameter) {
    const auto fields = engine::Split(std::string_view(parameter), ',');
    const auto type = ParseType(parameter);
    if (!type) return parameter;
    // Counts fields from 1, so the type is field 1. A field beyond the last one is empty.
    auto field = [&](size_t number) { return number <= fields.size() ? fields[number - 1] : std::string_view(); };
    const auto id = TryParse<int32_t>(field(2));
    ConfigManager& tables = ConfigManager::Instance();

    // The name is in field 3. It loses its server part and is escaped, because the result becomes
    // part of rich text.
    if (IsNameType(*type))
        return fields.size() < 3 ? parameter : EscapeMarkup(PlayerData::NameWithoutServer(std::string(field(3))));
    switch (*type) {
        case CHAT_PARAM_VALUE:
            return std::string(field(2));
        case CHAT_PARAM_POS:
            return "";
        case CHAT_PARAM_MAP_POS: {
            const auto map = TryParse<int32_t>(field(3));
            // The map is in field 3 and the coordinates in fields 4 and 5, so at least five fields
            // are needed.
            return map && fields.size() >= 5 ? Format("{0}({1},{2})", tables.Map().GetMapName(*map), field(4), field(5))
                                             : parameter;
        }
        case CHAT_PARAM_ATTR: {
            std::string names;
            // Starts after the type. The names of all attributes are joined without a separator,
            // and fields that are not numbers are skipped.
            for (size_t i = 1; i < fields.size(); ++i) {
                if (auto attribute = TryParse<int32_t>(fields[i]))
                    names += Column<std::string>(tables.Actor().GetEquipEnumConfig(*attribute), "nameCh");
            }
            return names;
        }
        case CHAT_PARAM_ITEM:
        case CHAT_PARAM_EQUIP:
            return id ? GetItemName(*id) : parameter;
        case CHAT_PARAM_MONSTER:
            return id ? Column<std::string>(tables.Actor().GetMonsterConfig(*id), "name") : parameter;
        case CHAT_PARAM_WORLD_BOSS:
            return id ? tables.Actor().GetWorldBossName(*id) : parameter;
        case CHAT_PARAM_MAP_ID:
            return id ? tables.Map().GetMapName(*id) : parameter;
        case CHAT_PARAM_SHENBING:
            return id ? Column<std::string>(tables.BagItem().GetShenBingConfig(*id), "name") : parameter;
        case CHAT_PARAM_HORSE:
            return id ? tables.Ride().GetRideName(*id) : parameter;
        case CHAT_PARAM_GUILD_POS:
            return id ? tables.Guild().GetTitleName(*id) : parameter;
        case CHAT_PARAM_ACTIVITY:
            return id ? tables.Common().GetActivityName(*id) : parameter;
        case CHAT_PARAM_NEIGON:
            return id ? GetNameFromTable("t_neigong", *id, "Name") : parameter;
        case CHAT_PARAM_EQUIP_POS:
            return id ? BagData::Instance().GetEquipName(*id) : parameter;
        case CHAT_PARAM_PIFENG:
            return id ? Column<std::string>(tables.BagItem().GetShieldConfig(*id), "name") : parameter;
        case CHAT_PARAM_MAGICGARDEN:
            return id ? tables.Actor().GetMagicGardenName(*id) : parameter;
        case CHAT_PARAM_NEW_GROUP:
            if (!id) return parameter;
            // A group without a row leaves the switch, so the script below gets a chance to name
            // it.
            if (const ConfigRow& group = tables.BagItem().GetEquipGroupConfig(*id))
                return group->Get<std::string>("name");
            break;
        default:
            break;
    }
    // Types without a case above are left to the script; if it has no answer either, the raw
    // parameter is shown.
    return CallScriptForText("Common.GetChatParamValue", parameter).value_or(parameter);
}

}  // namespace QEND
