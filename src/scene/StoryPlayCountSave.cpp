/*
 * Keeps the number of plays in the device's preferences, where TryCountPlay looks it up.
 */
#include "scene/StoryPlayCountSave.h"

#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"
#include "session/Account.h"

namespace QEND {

void StoryPlayCountSave::Describe(engine::Type<StoryPlayCountSave>& type) {
    type.Base<engine::PlayLimit>()
        .Fields<&StoryPlayCountSave::KeyTag, &StoryPlayCountSave::StoryName>()
        .Methods<&StoryPlayCountSave::GetKeyName, &StoryPlayCountSave::Get, &StoryPlayCountSave::Set>();
}

std::string StoryPlayCountSave::GetKeyName() const {
    // KeyTag isn't part of the key, so sequences with the same StoryName share one count for an
    // account.
    return std::to_string(Account::Instance().GUID()) + "-StoryPlayCount-" + StoryName;
}

int32_t StoryPlayCountSave::Get() const { return engine::Shared<engine::Preferences>().GetInt(GetKeyName(), 0); }

void StoryPlayCountSave::Set(int32_t count) {
    auto& stored = engine::Shared<engine::Preferences>();
    stored.SetInt(GetKeyName(), count);
    stored.Save();
}

bool StoryPlayCountSave::TryCountPlay() {
    const int32_t count = Get();
    if (count > 0) return false;
    // From -1 the count goes to 0, then to 1, and then plays are refused. A missing key reads as 0
    // and goes straight to 1.
    Set(count == -1 ? 0 : 1);
    return true;
}

}  // namespace QEND
