// What the player has typed, on its way into a message.
#pragma once

#include "net/FixedText.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

inline void TellTooLong() { UITips::ShowTips(MyLoc::Get("消息太长，无法发送")); }

// False for a text that is too long for its field: the player has been told.
template <size_t N>
bool Fill(FixedText<N>& field, const std::string& text) {
    if (text.size() <= N) field = text;
    if (field == text) return true;
    TellTooLong();
    return false;
}

}  // namespace QEND
