/*
 * Turns the texts and names that players send into rich text in which only a few kinds of markup
 * still work. PlayersMarkup reads a text from the front: each step keeps a whole tag or copies one
 * character, and adds to a shared result. Its stack of closing tags decides which tag may open,
 * which may close and what is added at the end. A ChatMessage made from a server's record does
 * this once, in its constructor, and writes the text back into the record; lines of the game
 * itself are taken as they are.
 */
#include "data/ChatMessage.h"

#include <algorithm>

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "data/ChatData.h"
#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"

namespace QEND {
namespace {

// The links that players can make by the game's own means.
constexpr ChatParamType allowedLinks[] = {CHAT_PARAM_ITEM, CHAT_PARAM_EQUIP,           CHAT_PARAM_MAP_POS,
                                          CHAT_PARAM_TEAM, CHAT_PARAM_SECERET_FB_TEAM, CHAT_PARAM_CROSS_TEAM_DUPL};
constexpr size_t maxTextBytes = 600;   // bytes that show; a tag counts as one
constexpr size_t maxLinkBytes = 8000;  // bytes of a link's tag

// Goes through a player's text and keeps the markup that he may use.
class PlayersMarkup {
public:
    std::string Filter(std::string_view text) {
        // The limit is checked before a step, not within it, so that no character or tag is cut in
        // two. At 599 bytes a character of three bytes is still copied whole, which makes 602.
        while (!text.empty() && shownBytes_ < maxTextBytes) {
            size_t length = text.front() == '<' ? ReadTag(text) : 0;
            if (length == 0) length = ReadCharacter(text);
            text.remove_prefix(length);
        }
        while (!closingTags_.empty()) Close();
        return std::move(result_);
    }

    size_t ReadCharacter(std::string_view text) {
        size_t end = 0;
        char32_t character = engine::NextCharacter(text, end);
        // A "<" begins a tag only if a letter or a slash follows.
        bool beginsTag =
            character == '<' && text.size() > 1 && (std::isalpha(static_cast<uint8_t>(text[1])) || text[1] == '/');
        // This is also reached with tags that ReadTag has refused: "<b>" becomes "‹b>", which
        // reads alike but opens nothing, while "1 < 2" stays as it is. Line breaks and other
        // control characters become spaces.
        engine::AppendCharacter(result_, beginsTag ? U'‹' : character < ' ' || character == 0x7F ? U' ' : character);
        shownBytes_ += end;
        return end;
    }

    std::string result_;

private:
    // Returns the length of the tag if it may stay, else 0.
    size_t ReadTag(std::string_view text) {
        // Only the innermost open tag can be closed. If a link was opened within a colour,
        // "</color>" before "</href>" matches nothing here or below, and is shown as text.
        if (!closingTags_.empty() && text.starts_with(closingTags_.back())) return Close();
        constexpr std::string_view link = "<href param=", color = "<color=#", image = "<image name=";
        constexpr std::string_view linkEnd = "</href>", colorEnd = "</color>", emojiEnd = ",2.9/";
        size_t end = text.substr(0, maxLinkBytes).find('>');
        if (end == text.npos) return 0;
        std::string_view tag = text.substr(0, end);
        if (tag.starts_with(link) && IsAllowedLink(tag.substr(link.size()))) return Open(text, end + 1, linkEnd);
        if (tag.starts_with(color) && IsColor(tag.substr(color.size()))) return Open(text, end + 1, colorEnd);
        // An emoji has no closing tag, so it doesn't go through Open. The two ends can't overlap,
        // since the first contains no comma, so both can be cut off to leave the bare name.
        if (tag.starts_with(image) && tag.ends_with(emojiEnd)) {
            tag.remove_prefix(image.size());
            tag.remove_suffix(emojiEnd.size());
            if (!ConfigManager::Instance().Common().IsEmoji(tag)) return 0;
            result_ += text.substr(0, end + 1);
            ++shownBytes_;
            return end + 1;
        }
        return 0;
    }

    // Tags of one kind do not lie in each other.
    size_t Open(std::string_view text, size_t size, std::string_view closingTag) {
        // With 0 the caller shows the tag as text. So the stack holds at most one link and one
        // colour.
        if (engine::Contains(closingTags_, closingTag)) return 0;
        // The stack keeps views, which outlive ReadTag because they point to string literals.
        closingTags_.push_back(closingTag);
        result_ += text.substr(0, size);
        ++shownBytes_;
        return size;
    }
    size_t Close() {
        size_t size = closingTags_.back().size();
        result_ += closingTags_.back();
        closingTags_.pop_back();
        return size;
    }

    static bool IsAllowedLink(std::string_view parameter) {
        auto type = engine::TryParse<int32_t>(parameter.substr(0, parameter.find(',')));
        // Where char is signed, the bytes of non-ASCII letters are negative; without `c >= 0` they
        // would pass for control characters.
        return type && engine::Contains(allowedLinks, *type) &&
               std::ranges::none_of(parameter, [](char c) { return c == '<' || (c >= 0 && c < ' '); });
    }
    static bool IsColor(std::string_view hex) {
        return hex.size() == 6 &&
               std::ranges::all_of(hex, [](char c) { return std::isxdigit(static_cast<uint8_t>(c)); });
    }

    std::vector<std::string_view> closingTags_;  // the closing tags of all open ones, the innermost last
    size_t shownBytes_ = 0;
};

}  // namespace

std::string EscapeForbiddenMarkup(std::string_view text) { return PlayersMarkup().Filter(text); }

std::string EscapeMarkup(std::string_view name) {
    // Calls ReadCharacter alone, so no tag survives, not even an allowed one, and the length isn't
    // limited.
    PlayersMarkup markup;
    while (!name.empty()) name.remove_prefix(markup.ReadCharacter(name));
    return std::move(markup.result_);
}

void ChatMessage::Describe(engine::Type<ChatMessage>& type) {
    using Self = ChatMessage;
    type.Constructor<const engine::Ptr<MsgData_sChat>&>()
        .Constructor<int32_t, int32_t, const std::string&>()
        .Properties<&Self::Content, &Self::ShowType, &Self::SenderID, &Self::ToID, &Self::SenderName, &Self::SenderVIP,
                    &Self::Text, &Self::Channel>()
        .ScriptOnlyFields<&Self::ShowHeight>();
}

// `content` must not be null. The record's own SenderName stays as it was received; only its text
// is replaced.
ChatMessage::ChatMessage(const engine::Ptr<MsgData_sChat>& content)
    : mContent(content),
      mShowType(content->SenderID == PlayerData::Instance().RoleID ? Own : Others),
      mSenderID(content->SenderID),
      mSenderName(EscapeMarkup(PlayerData::NameWithoutServer(content->SenderName))),
      mText(EscapeForbiddenMarkup(engine::DecodeUntilZero(engine::BytesOf(content->Text)))),
      mChannel(content->Channel) {
    // Scripts that read the record get the same text. The parts that are not shown needn't be kept.
    content->Text = mText;
    content->TextSize = static_cast<uint32_t>(mText.size());
}

// The text isn't filtered, so its markup works. Players' words have to be escaped before they are
// put into it.
ChatMessage::ChatMessage(int32_t showType, int32_t channel, const std::string& text)
    : mShowType(showType),
      mToID(channel == CHAT_CHANNEL_WHISPER ? ChatData::LastPrivateChatID() : 0),
      mText(text),
      mChannel(channel) {}

void RecentPrivateChatInfo::Describe(engine::Type<RecentPrivateChatInfo>& type) {
    type.Constructor()
        .ScriptOnlyFields<&RecentPrivateChatInfo::RoleID, &RecentPrivateChatInfo::Prof, &RecentPrivateChatInfo::Name,
                          &RecentPrivateChatInfo::AddTime, &RecentPrivateChatInfo::Level,
                          &RecentPrivateChatInfo::LastLoginTime>();
}

}  // namespace QEND
