// Sounds by their ids: which clip, from where, and what is said about those that cannot be heard.
#include "actor/PlayerObj.h"
#include "core/GameSwitches.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/OneShotSounds.h"
#include "engine/localisation/Localisation.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "fx/AudioMgr.h"
#include "fx/SoundEffectManager.h"
#include "motion/ActorState.h"
#include "start/GameContent.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Starts the game with a small sound table written in Lua and plays its entries through AudioMgr,
// UIClickSound, SoundEffectManager and PlayerObj. What was heard is read from the audio sources or
// from the one-shot sounds, and what was complained about is read from the log. SetUp empties the
// log at its end, so a test sees only the messages it caused.
class Sounds : public GameContent {
protected:
    void SetUp() override {
        // Every clip has the same content. The tests tell clips apart by name alone.
        std::string click = engine::files::ReadText("sample/content/Sound/ui/click.ogg");
        // The gong has a plain, a French and an English file, while the bell has only the English
        // one.
        for (const char* name : {"gong", "gong_French", "gong_English", "bell_English"})
            files["Sound/ui/" + std::string(name) + ".ogg"] = click;
        // Sound 1 has blanks around its path, 3 has no path, and 4 has a chance below zero. No
        // entry exists for 5.
        files["Lua/main.lua"] = R"(
            local function Sound(path, chance) return {fileName_0 = path, triggerRatio = chance} end
            ConfigData = {CommonConfig = {AudioDesc = {
                [1] = Sound(" Sound/ui/gong ", 100), [2] = Sound("Sound/ui/" .. "bell", 100), [3] = Sound("", 100),
                [4] = Sound("Sound/ui/gong", -1)}}}
            function InitGame() return true end function GetInitProgress() return 1 end)";
        Start();
        StepInto("LoginUI");
        // Adds a French column to the texts, so that the tests can switch to that language.
        engine::Shared<engine::Localisation>().Source(0)->Import("Key,Chinese,French\nA,a,b\n",
                                                                 engine::LanguageSource::ImportMode::Merge);
        log.Take();
    }
    // Returns the name of the clip that the object has played last; an empty text without one.
    static std::string LastClipName(const engine::SceneObject& object) {
        auto* source = object.GetComponent<engine::AudioSource>();
        return source && !source->RecentClips().empty() ? source->RecentClips().back()->Name() : "";
    }
    // Taking the lines empties the log, so a second call returns only what was reported since the
    // first. Lines without the word for sound effect are dropped.
    std::vector<std::string> Problems() {
        std::vector<std::string> problems;
        for (std::string& line : log.Take()) {
            if (line.find("音效") != line.npos) problems.push_back(std::move(line));
        }
        return problems;
    }
};

TEST_F(Sounds, SelectedLanguageDeterminesPlayedClip) {
    auto& speech = engine::Shared<engine::Localisation>();
    struct Row {
        const char* language;
        int32_t sound;
        bool localized;
        const char* clip;
        size_t problems;
    };
    // A localized sound takes the file of the chosen language. Chinese has none and uses the plain
    // gong without complaint, whereas the missing French bell falls back to English and is
    // reported. Sounds 3, 4 and 5 stay silent with one message each. Id 0 means no sound and is no
    // problem.
    for (const Row& row : {Row{"Chinese", 1, true, "gong", 0}, Row{"French", 1, true, "gong_French", 0},
                           Row{"French", 1, false, "gong", 0}, Row{"French", 2, true, "bell_English", 1},
                           Row{"Chinese", 3, false, "", 1}, Row{"Chinese", 4, false, "", 1},
                           Row{"Chinese", 5, false, "", 1}, Row{"Chinese", 0, false, "", 0}}) {
        SCOPED_TRACE(std::string(row.language) + " " + std::to_string(row.sound));
        speech.ChooseLanguage(row.language);
        // A new speaker for each row, or the clip of the row before would still be its last one.
        engine::SceneObject* object = runtime.Create("speaker");
        CoreEntry::gAudioMgr()->PlayUISound(row.sound, object, row.localized);
        EXPECT_EQ(LastClipName(*object), row.clip);
        EXPECT_EQ(Problems().size(), row.problems);
        EXPECT_EQ(CoreEntry::gAudioMgr()->IsPlaying(object), *row.clip != 0);
    }
    // A script gets nil for the sound that is never triggered.
    Run("silent = Native.QEND.AudioMgr.GetAudioPath(4) == nil");
    EXPECT_TRUE(Scripts()->Get<bool>("silent"));
    // With this switch off, even sound 1, which played above, stays silent.
    CoreEntry::Switches().cfg_bEaxToggle = false;
    engine::SceneObject* object = runtime.Create("speaker");
    CoreEntry::gAudioMgr()->PlayUISound(1, object);
    EXPECT_EQ(LastClipName(*object), "");
}

TEST_F(Sounds, ClicksDoNotCutEachOtherOff) {
    auto button = [&](int32_t sound) {
        auto* object = runtime.Create("button", engine::TypeOf<engine::RectTransform>());
        auto* button = object->AddComponent<engine::Button>();
        object->AddComponent<UIClickSound>()->soundID = sound;
        return button;
    };
    engine::Button *gong = button(1), *silent = button(0), *missing = button(5);
    auto& oneShots = engine::Shared<engine::OneShotSounds>();
    gong->onClick->Invoke();
    gong->onClick->Invoke();
    silent->onClick->Invoke();
    // No time has passed between the clicks, so both gongs still sound. The button with id 0 added
    // nothing.
    EXPECT_EQ(oneShots.PlayingSounds().size(), 2u);
    EXPECT_THAT(Problems(), IsEmpty());
    missing->onClick->Invoke();
    EXPECT_THAT(Problems(), ElementsAre("E 无效音效ID:5"));
    CoreEntry::Switches().cfg_bEaxToggle = false;
    gong->onClick->Invoke();
    // The count stays at the two earlier sounds: the switch keeps new ones from starting and
    // doesn't end those.
    EXPECT_EQ(oneShots.PlayingSounds().size(), 2u);
}

TEST_F(Sounds, SingleSampleModeUsesSingleSource) {
    auto& sounds = *CoreEntry::SoundEffectMgr();
    engine::AudioSource* sources[2];
    for (auto*& source : sources) source = runtime.Create("body")->AddComponent<engine::AudioSource>();
    // The counts add up over the whole test, so each expectation below includes all earlier plays.
    auto playOnBoth = [&] {
        for (auto* source : sources) sounds.PlaySoundEffect(source, "Sound/ui/gong");
        return std::pair(sources[0]->PlayCount(), sources[1]->PlayCount());
    };
    EXPECT_EQ(playOnBoth(), std::pair(1u, 1u));
    sounds.OnlyPlayOneSample = true;
    // Sounds begun before the mode was switched on don't block the first source. Its new one then
    // blocks the second source.
    EXPECT_EQ(playOnBoth(), std::pair(2u, 1u));
    // Stopping the source that sounds makes room, and the other one may play.
    sources[0]->Stop();
    sounds.PlaySoundEffect(sources[1], "Sound/ui/gong");
    EXPECT_EQ(sources[1]->PlayCount(), 2u);
    // Neither count rises: while the second source sounds, the clip starts neither on the first
    // nor again on the second.
    EXPECT_EQ(playOnBoth(), std::pair(2u, 2u)) << "while it sounds there";
}

TEST_F(Sounds, StepSoundsStopWhenRunEnds) {
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    // Looping is set after PlaySound, because PlaySound itself clears it, as the end of this test
    // shows.
    auto walk = [&] {
        player->PlaySound("Sound/ui/gong");
        player->AudioSource1->loops = true;
    };
    walk();
    // He never entered the running state here, and leaving it stops the sound all the same.
    player->OnExitState(AS_RUN);
    EXPECT_FALSE(player->IsPlayingSound()) << "also when he does something else by now";
    walk();
    player->PlaySound("Sound/ui/gong_French");
    EXPECT_FALSE(player->AudioSource1->loops) << "a blow is heard once";
}

}  // namespace
}  // namespace QEND
