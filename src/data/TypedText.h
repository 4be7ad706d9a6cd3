// Puts texts that the player has typed into messages.
#pragma once

#include "net/FixedText.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

inline void ShowTooLongTip() { UITips::ShowTips(MyLoc::Get("消息太长，无法发送")); }

// Returns false for a text that is too long for its field; the player is told so.
template <size_t N>
bool FillOrShowTip(FixedText<N>& field, const std::string& text) {
    if (text.size() <= N) field = text;
    if (field == text) return true;
    ShowTooLongTip();
    return false;
}

}  // namespace QEND
