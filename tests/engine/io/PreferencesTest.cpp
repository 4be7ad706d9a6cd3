/*
 * Writes preferences to a file in a temporary folder and reads them back through a second
 * Preferences object on the same path, so that only what reached the file counts. The fixture
 * collects all log lines meanwhile, and the tests check them to see that a problem is reported,
 * and how often. Damaged files, a full disk and invalid numbers must not cost values that were
 * good before.
 */
#include "engine/io/Preferences.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/FullDisk.h"
#include "engine/io/TempFolder.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class PreferencesTest : public testing::Test {
protected:
    // The sink keeps a pointer to this fixture, so the destructor has to take it away before lines
    // is gone.
    PreferencesTest() {
        log::SetSink([this](Severity, std::string_view line) { lines.emplace_back(line); });
    }
    ~PreferencesTest() override { log::SetSink({}); }

    TempFolder folder;
    const std::string path = folder / "preferences.json";
    std::vector<std::string> lines;
};

TEST_F(PreferencesTest, AllValueTypesAreSavedAndLoaded) {
    // Values that suffer first when written as text: 0.1 has no exact binary form, and the others
    // are the smallest and the largest positive float.
    constexpr float odd = 0.1f, tiny = std::numeric_limits<float>::denorm_min(),
                    big = std::numeric_limits<float>::max();
    {
        // Nothing calls Save here: the values must be in the file once this object is destroyed at
        // the end of the block.
        Preferences preferences(path);
        preferences.SetInt("17_AUTO", std::numeric_limits<int32_t>::min());
        preferences.SetFloat("volume", odd);
        preferences.SetFloat("tiny", tiny);
        preferences.SetFloat("big", -big);
        preferences.SetFloat("whole", 3);
        preferences.SetText("quick \"phrase\"", "你好\n\\n\t\"");
        preferences.SetText("empty", "");
        preferences.SetInt("gone", 1);
        preferences.Delete("gone");
        EXPECT_EQ(preferences.GetFloat("volume"), odd);
    }
    Preferences preferences(path);
    EXPECT_EQ(preferences.GetInt("17_AUTO"), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(preferences.GetFloat("volume"), odd);
    EXPECT_EQ(preferences.GetFloat("tiny"), tiny);
    EXPECT_EQ(preferences.GetFloat("big"), -big);
    EXPECT_EQ(preferences.GetFloat("whole"), 3);
    EXPECT_EQ(preferences.GetText("quick \"phrase\""), "你好\n\\n\t\"");
    EXPECT_EQ(preferences.GetText("empty", "other"), "");
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_THAT(lines, ElementsAre());
}

TEST_F(PreferencesTest, DefaultsAreNotStored) {
    {
        Preferences preferences(path);
        EXPECT_EQ(preferences.GetInt("a", 5), 5);
        EXPECT_EQ(preferences.GetText("b", "text"), "text");
        EXPECT_FALSE(preferences.Has("a"));
        EXPECT_EQ(preferences.GetInt("a", 6), 6);
        preferences.SetText("a", "7");
        // The text "7" isn't converted to a number; a value of another type counts as missing, so
        // the default comes back.
        EXPECT_EQ(preferences.GetInt("a", 6), 6) << "of another kind";
        preferences.Delete("a");
    }
    EXPECT_FALSE(Preferences(path).Has("a"));
}

TEST_F(PreferencesTest, FullDiskLosesNothing) {
    Preferences preferences(path);
    preferences.SetInt("kept", 1);
    EXPECT_TRUE(preferences.Save());
    // Ten times the limit set below, so the write has to fail.
    preferences.SetText("long", std::string(100'000, 'x'));
    {
        FullDisk disk(10'000);
        EXPECT_FALSE(preferences.Save());
    }
    // FullDisk ignores SIGXFSZ, so the write returns an error with this text instead of ending the
    // process.
    EXPECT_THAT(lines, ElementsAre(HasSubstr("File too large")));
    // Read from the file, which still has the content of the first Save.
    EXPECT_EQ(Preferences(path).GetInt("kept"), 1);
    // The failed Save kept the long text in memory, so another try without the limit writes it.
    EXPECT_TRUE(preferences.Save());
    EXPECT_EQ(Preferences(path).GetText("long").size(), 100'000u);
}

TEST_F(PreferencesTest, BrokenFileIsReportedOnceAndKept) {
    // Cut off in the middle, an array instead of an object, empty, and a number too large for 32
    // bits.
    for (const char* content : {"{\"a\": 1, \"b\"", "[]", "", "{\"a\": 1, \"b\": 5000000000, \"c\": \"text\"}"}) {
        lines.clear();
        files::Write(path, content);
        Preferences preferences(path);
        EXPECT_THAT(lines, ElementsAre(HasSubstr(path + "."))) << content;
        preferences.SetInt("new", 2);
        EXPECT_TRUE(preferences.Save());
        // The last content could be read, except for one value.
        EXPECT_EQ(Preferences(path).Has("c"), std::string_view(content).ends_with("}"));
        // Saving and loading again added no message, as the file at path is whole again.
        EXPECT_EQ(lines.size(), 1u);
    }
    // Four damaged files were set aside, and the current one makes five. The first keeps the plain
    // .broken name and its content, so later ones must get other names.
    EXPECT_EQ(files::List(folder.Path()).size(), 5u);
    EXPECT_EQ(files::ReadText(path + ".broken"), "{\"a\": 1, \"b\"");
}

TEST_F(PreferencesTest, InvalidNumbersKeepPreviousValue) {
    Preferences preferences(path);
    preferences.SetFloat("speed", 2);
    preferences.SetFloat("speed", std::nanf(""));
    preferences.SetFloat("speed", std::numeric_limits<float>::infinity());
    // One message for each refused value, NaN and infinity.
    EXPECT_EQ(lines.size(), 2u);
    EXPECT_TRUE(preferences.Save());
    EXPECT_EQ(Preferences(path).GetFloat("speed"), 2);
}

}  // namespace
}  // namespace engine
