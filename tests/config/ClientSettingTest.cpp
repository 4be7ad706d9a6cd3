// The layers of the client settings, their lines, and how values read.
#include "config/ClientSetting.h"

#include <gmock/gmock.h>

#include "LogLines.h"
#include "engine/assets/BundleMaker.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::HasSubstr;

// Checks how setting lines are parsed, how values convert and which source wins, with a temporary
// folder in place of the application's own. A test writes the packaged file before it first asks
// for the settings, and calls `ReLoadClientSettingData` to have later changes to files read. From
// weakest to strongest, the sources are the bundle, the packaged file, the text given to
// `ReloadClientBackstage` and the text given to `ReloadBackParam`.
class Settings : public testing::Test {
protected:
    Settings() {
        engine::Shared<engine::Folders>() = {
            .applicationData = folder.Path(), .packaged = folder / "packaged", .persistent = {}, .cache = {}};
        engine::files::CreateFolder(folder / "packaged/ConfigData");
    }
    void WritePackagedSettings(std::string_view text) {
        engine::files::Write(folder / "packaged/ConfigData/ClientSettingCfg.csv", text);
    }
    // "none" stands for a key without a value, which keeps it apart from a key whose value is an
    // empty text.
    static std::string ValueOf(const char* key) {
        return ClientSetting::Instance().GetStringValue(key).value_or("none");
    }

    // Declared first and therefore destroyed last, so the folder outlives the log and the runtime.
    engine::TempFolder folder;
    LogLines log;
    engine::Runtime runtime;
};

TEST_F(Settings, ParsesKeysValuesAndComments) {
    // Starts with a byte order mark, which must not become part of the key "first", and ends lines
    // with \r\n, \n and a lone \r.
    WritePackagedSettings(
        "\xEF\xBB\xBF"
        "first=1\r\n// second=2\n#third=3\n  spaced  =  a b  \ra==b\ntwice=x=y\nbreak=one\\ntwo\n\nempty=\nblank=  \n"
        "=nokey\nword\nagain=1\nagain=2");
    // Only // begins a comment, so "#third" is an ordinary key. The first = splits the line, which
    // leaves "x=y" for "twice", and the last of two equal keys counts. Nothing after the = means
    // no value, whereas spaces alone give an empty text.
    const std::pair<const char*, const char*> rows[] = {
        {"first", "1"}, {"// second", "none"}, {"second", "none"}, {"#third", "3"},       {"spaced", "a b"},
        {"a", "b"},     {"", "none"},          {"twice", "x=y"},   {"break", "one\ntwo"}, {"empty", "none"},
        {"blank", ""},  {"again", "2"},
    };
    for (auto [key, value] : rows) EXPECT_EQ(ValueOf(key), value) << key;
}

TEST_F(Settings, ConvertsValuesToFlagsAndNumbers) {
    WritePackagedSettings("one=1\nminus=-1\nzero=0\nword=true\nhalf=0.5\nblank= ");
    ClientSetting& settings = ClientSetting::Instance();
    struct Row {
        const char* key;
        bool flag;
        int32_t number;
        float fraction;
    };
    // A flag is true for whole numbers other than 0, so -1 counts but "true" and "0.5" do not. As
    // numbers, a value that cannot be read gives 0 and a missing key gives -1.
    for (const Row& row :
         {Row{"one", true, 1, 1}, Row{"minus", true, -1, -1}, Row{"zero", false, 0, 0}, Row{"word", false, 0, 0},
          Row{"half", false, 0, 0.5f}, Row{"blank", false, 0, 0}, Row{"absent", false, -1, -1}}) {
        EXPECT_EQ(settings.GetBoolValue(row.key), row.flag) << row.key;
        EXPECT_EQ(settings.GetIntValue(row.key), row.number) << row.key;
        EXPECT_EQ(settings.GetFloatValue(row.key), row.fraction) << row.key;
    }
}

TEST_F(Settings, LaterLayersWinAfterReload) {
    WritePackagedSettings("a=2\nb=2\nc=2\n");
    ClientSetting& settings = ClientSetting::Instance();
    settings.ReloadClientBackstage("b=3\nc=3");
    // Drops the earlier messages, so that the check below sees only those about the new
    // parameters.
    log.Take();
    settings.ReloadBackParam("c=4\nsecret=password");
    EXPECT_THAT(log.Take(), Not(Contains(HasSubstr("password"))));
    // Only `a` can vary, as it comes from the packaged file alone; `b` and `c` are covered by
    // later layers.
    auto expect = [&](const char* a) {
        EXPECT_EQ(ValueOf("a"), a);
        EXPECT_EQ(ValueOf("b"), "3");
        EXPECT_EQ(ValueOf("c"), "4");
    };
    expect("2");
    // `b` is gone from this file and `c` has changed in it, yet both must keep the values of the
    // layers above.
    WritePackagedSettings("a=new\nc=new\n");
    settings.ReLoadClientSettingData();
    expect("new");
    // Without a text the layer is removed. The packaged file no longer has `b` either, so no
    // source is left for it.
    settings.ReloadClientBackstage(std::nullopt);
    settings.ReLoadClientSettingData();
    EXPECT_EQ(ValueOf("b"), "none");
}

TEST_F(Settings, PackagedFileOverridesBundle) {
    WritePackagedSettings("b=2");
    engine::Value before = engine::ToValue(&ClientSetting::Instance().ConfigData());
    engine::files::CreateFolder(folder / "packaged/Lua_Bundles");
    engine::WriteBundle(folder / "packaged/Lua_Bundles/data.content",
                        {{"Data/ClientSetting.csv", "\t\n\ta=1\n\t//c=1\nb=1\nd=1"}});
    ClientSetting::Instance().ReLoadClientSettingData();
    // `a` comes from the bundle, `b` from the packaged file that overrides it, and `c` is a
    // comment even behind a tab: "1" + "2" + "none".
    EXPECT_EQ(ValueOf("a") + ValueOf("b") + ValueOf("c"), "12none");
    EXPECT_TRUE(engine::FromValue<engine::Ptr<SettingTable>>(before)->values.empty())
        << "a table taken before is left behind empty";
}

TEST_F(Settings, TestFlagSelectsBackEndAddress) {
    WritePackagedSettings("Domain=http://live\nIsTestDomain=1");
    ClientSetting& settings = ClientSetting::Instance();
    log.Take();
    // The flag selects `Domain_Test`, which is not set yet. The result is then empty and a message
    // is logged; the live address does not step in.
    EXPECT_EQ(settings.WebDonmain(), std::nullopt);
    EXPECT_THAT(log.Take(), Contains(HasSubstr("Domain")));
    settings.ReloadBackParam("Domain_Test=http://test");
    EXPECT_EQ(settings.WebDonmain(), "http://test");
    settings.ReloadBackParam("IsTestDomain=0");
    EXPECT_EQ(settings.WebDonmain(), "http://live");
}

TEST_F(Settings, ChangeWritesAllSettings) {
    WritePackagedSettings("text=one\\ntwo");
    // Changing one key writes the whole table, including what came from the packaged file. The
    // line break in `text` is written as \n again, so the file reads back to the same value.
    ClientSetting::Instance().SetValueByKeyAndValue("number", 5);
    EXPECT_EQ(engine::files::ReadText(folder / "ResData/Data/ClientSetting.csv"), "text=one\\ntwo\r\nnumber=5\r\n");
}

}  // namespace
}  // namespace QEND
