// The texts that the player reads: tables, languages, dates and numbers.
#include "PanelWorld.h"
#include "engine/localisation/Localisation.h"
#include "engine/math/Color.h"
#include "engine/ui/Text.h"
#include "ui/LocalizeText.h"
#include "ui/MyLoc.h"
#include "ui/MyLocalizeMgr.h"
#include "ui/UiUtil.h"
#include "ui/uLocalization.h"
#include "ui/uUILocalize.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Checks how keys become the texts on screen, and how numbers, dates and colours are turned into
// text and back. The fixture holds a full set of small CSV tables, which a test hands to Begin and
// then loads with MyLocalizeMgr::InitLocalize or, for single files, LoadLocalizeCsv. After that,
// MyLoc answers lookups in the current language, and text components on panels take their words
// from it. The older uLocalization has a table of its own and other rules for gaps. Problems()
// returns what was logged and starts afresh, so the place where it is called decides what a later
// check sees. The UiUtil tests need no panels.
class Texts : public PanelWorld {
protected:
    // The header line is added here, so rows holds data only, and each row has to bring its own
    // line end.
    static Text Table(const std::string& name, const std::string& rows) {
        return {"Data/Localization/Localization_" + name + ".csv", "Key,Chinese,English\n" + rows};
    }
    // Some rows are faulty or incomplete on purpose: 'base' has an empty English column, and 'bad'
    // has the placeholder {3}, which a call with one argument can't fill.
    std::vector<Text> tables = {Table("version", "v,版本,version\n"),
                                Table("img", ""),
                                Table("font", ""),
                                Table("effect", ""),
                                Table("cfg", "LOC:sword,剑,sword\n"),
                                Table("cs", "old,旧,old\nhi,你好 {0},hi {0}\n"),
                                Table("lua", "base,只有中文,\nbad,坏 {3},bad {3}\n"),
                                Table("text", ""),
                                Table("ui", "ok,好,fine\n")};
};

TEST_F(Texts, LookupFallsBackToBaseLanguageThenKey) {
    Begin("", tables);
    MyLocalizeMgr::InitLocalize();
    // Besides proving a clean start, this empties the list, so the count at the end of the test
    // covers only the lookups.
    EXPECT_THAT(Problems(), IsEmpty());
    EXPECT_THAT(MyLoc::GetAllLanguages(false), ElementsAre("Chinese", "English"));
    MyLoc::SetCurrentLanguage("Chinese");
    EXPECT_EQ(MyLoc::Get("ok"), "好");
    MyLoc::SetCurrentLanguage("English");
    EXPECT_EQ(MyLoc::Get("ok"), "fine");
    // The English column of this row is empty, so the Chinese text steps in. Only a key without
    // any row comes back as itself.
    EXPECT_EQ(MyLoc::Get("base"), "只有中文");
    EXPECT_EQ(MyLoc::Get("nowhere"), "nowhere");
    EXPECT_EQ(MyLoc::Get("old"), "old") << "two tables share this source";
    // The prefix is part of the key in the table and its case matters: 'loc:sword' isn't found and
    // comes back unchanged.
    EXPECT_EQ(MyLoc::Cfg("LOC:sword"), "sword");
    EXPECT_EQ(MyLoc::Cfg("loc:sword"), "loc:sword");
    EXPECT_EQ(MyLoc::Format("hi", "Anna"), "hi Anna");
    EXPECT_EQ(MyLoc::Format("nowhere", 1), "nowhere");
    EXPECT_EQ(MyLoc::CurrentLanguageGoogleCode(), "en");
    // Arguments may come one by one or in a table. A boolean is written 'True', not 'true' as
    // Lua's tostring would.
    LuaMgr::Instance()->DoString(
        "local L = Native.QEND.MyLoc heard = {L.Format('hi', 5), L.Format('hi', {true}), L.Get('ok')}");
    EXPECT_THAT(Heard(), ElementsAre("hi 5", "hi True", "fine"));

    // A fault in a table or a name spoils one text only.
    EXPECT_EQ(MyLoc::Format("bad", 1), "bad {3}");
    EXPECT_EQ(MyLoc::Get(""), "");
    // Counts everything logged since the check after InitLocalize, so a new message from any
    // lookup above would change the number too.
    EXPECT_THAT(Problems(), testing::SizeIs(2));
}

TEST_F(Texts, SettingsLimitAvailableLanguages) {
    Begin("", tables);
    struct Case {
        const char* setting;
        std::vector<std::string> enabled;
    };
    // An empty setting allows all languages. Names are compared together with their blanks:
    // 'Chinese, English' yields 'Chinese' and ' English', and the second matches no language.
    const Case cases[] = {
        {"", {"Chinese", "English"}}, {"Chinese, English", {"Chinese"}}, {"Chinese,English", {"Chinese", "English"}}};
    for (const Case& testCase : cases) {
        ClientSetting::Instance().ReloadBackParam("languages=" + std::string(testCase.setting));
        // The tables are set up again after each change, so that the new setting takes effect.
        MyLocalizeMgr::InitLocalize();
        EXPECT_EQ(MyLoc::GetAllLanguages(true), testCase.enabled) << testCase.setting;
    }
}

TEST_F(Texts, LocalTablesLoadOnlyInTestMode) {
    engine::Shared<engine::Folders>().persistent = folder.Path();
    engine::files::Write(folder / "Localization_ui.csv", "Key,Chinese,English\nok,试,try\n");
    // Only the version table is packed. The text of 'ok' can therefore come from nowhere but the
    // file in the persistent folder.
    Begin("", {Table("version", "v,版本,version\n")});
    // Whatever the file is called, its rows are merged into the UI source, which is why 'v' from
    // the version table can be looked up afterwards.
    auto load = [](const std::string& name, bool fromBundle) {
        return MyLocalizeMgr::LoadLocalizeCsv(MyLocalizeMgr::GetLanguageSource(MyLocalizeMgr::UI), name, "",
                                              engine::LanguageSource::ImportMode::Merge, fromBundle);
    };
    // Without localize_test the file in the folder is ignored, and the message names the packed
    // path that was tried.
    EXPECT_FALSE(load("Localization_ui", false));
    EXPECT_THAT(Problems(), Contains(HasSubstr("本地化文件不存在:Data/Localization/Localization_ui")));
    ClientSetting::Instance().ReloadBackParam("localize_test=1");
    EXPECT_TRUE(load("Localization_ui", false));
    MyLoc::SetCurrentLanguage("English");
    EXPECT_EQ(MyLoc::Get("ok"), "try");
    EXPECT_TRUE(load("Localization_version", true)) << "packed, straight from its file";
    EXPECT_EQ(MyLoc::Get("v"), "version");
    engine::files::Write(folder / "Localization_bad.csv", "Key,Chinese\n\"open");
    // Drops the older messages, so that the next check sees only what the import of the file with
    // the unclosed quote reports.
    Problems();
    EXPECT_FALSE(load("Localization_bad", false));
    EXPECT_THAT(Problems(), Contains(HasSubstr("LoadLocalizeCsv import error:Localization_bad.csv error:")));
}

TEST_F(Texts, PanelTextsAreTranslatedWhenShown) {
    // The two children show both ways to translate: LocalizeText is a text component that
    // translates its own key, while uUILocalize sits beside a plain Text and replaces what that
    // one shows.
    tables.push_back(Panel("Sword", "", R"(, "children": [
        {"name": "Key", "rect": {}, "components": [{"class": "LocalizeText", "text": "LOC:sword"}]},
        {"name": "Own", "rect": {}, "components": [{"class": "Text", "text": "ok"}, {"class": "uUILocalize"}]}])"));
    Begin("panel 'UIMain' {prefabPath = 'UI/Prefabs/Sword'}", tables);
    MyLocalizeMgr::InitLocalize();
    for (const char* language : {"English", "Chinese"}) {
        MyLoc::SetCurrentLanguage(language);
        // The panel is thrown away and built anew, so its texts start from their keys again in the
        // language just set.
        panels->Release(true);
        panels->Init();
        Step(0);
        engine::Transform& panel = panels->getCurPanelObj()->GetTransform();
        auto* text = panel.FindChild("Key")->GetComponent<LocalizeText>();
        EXPECT_EQ(text->GetText(), MyLoc::Get("LOC:sword"));
        // A raw text goes past the translation, so the key itself is shown.
        text->SetRawText("LOC:sword");
        EXPECT_EQ(text->GetText(), "LOC:sword");
        engine::Transform* localizedText = panel.FindChild("Own");
        EXPECT_EQ(localizedText->GetComponent<engine::Text>()->GetText(), MyLoc::Get("ok"));
        // A text is translated again each time it appears.
        MyLoc::SetCurrentLanguage("English");
        // The round that starts in Chinese gives this its worth: the text goes from '好' to 'fine'.
        // That works only if the key 'ok' was kept, since '好' is no key.
        localizedText->Owner().SetActive(false);
        localizedText->Owner().SetActive(true);
        EXPECT_EQ(localizedText->GetComponent<engine::Text>()->GetText(), "fine");
    }
}

TEST_F(Texts, ScriptsReadAndExtendOldTextTable) {
    // The row 'short' has no English column. Here the key is returned for such a gap, not the
    // Chinese text as MyLoc would do.
    Begin("", {{"Data/Localization.csv", "id,Chinese,English\nok,好,fine\nshort,短\n"}});
    LuaMgr::Instance()->DoString(R"(
        local L = Native.QEND.uLocalization
        local function Note(...) for _, text in ipairs {...} do heard[#heard + 1] = tostring(text) end end
        Note(L.Get("ok"), L.Get("short"), L.Get("none"), L.Exists("none"), #L.knownLanguages, L.language)
        L.language = "Chinese"
        Note(L.Get("ok"))
        L.Set("Elvish", {ok = "mae"})
        Note(L.Get("ok"), L.language)
    )");
    // The last two values show that Set also switches the current language to the one it was
    // given.
    EXPECT_THAT(Heard(), ElementsAre("fine", "short", "none", "false", "2", "English", "好", "mae", "Elvish"));
}

TEST(UiUtil, FormatsTimesAndDates) {
    engine::Runtime runtime;
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds. Without hours, the minutes run on past 59:
    // 62 and 5. Negative times count as zero.
    EXPECT_EQ(UiUtil::GetTimeString(3725, true), "01:02:05");
    EXPECT_EQ(UiUtil::GetTimeString(3725, false), "62:05");
    EXPECT_EQ(UiUtil::GetTimeString(-5, true), "00:00:00");
    engine::DateTime date = engine::DateTime::LocalFromUnix(1'620'000'000);
    // Seconds go in and milliseconds come out.
    EXPECT_EQ(UiUtil::ConvertDateTimeToUnix(date), 1'620'000'000'000);
    // The moment is midnight UTC on 3 May 2021, so the local day is the 2nd west of Greenwich.
    // Only year and month are compared as fixed text.
    EXPECT_EQ(UiUtil::GetDateTimeStrigYMD(1'620'000'000).substr(0, 8), "2021:05:");
    EXPECT_EQ(UiUtil::GetDateTimeString(1'620'000'000),
              engine::Format("2021.05.{0:D2} {1}", date.Day(), UiUtil::GetDateTimeStringSimple(1'620'000'000)));
    UiUtil::SetCSTimeOffset(1000);
    const std::time_t before = std::time(nullptr);
    // The offset is in seconds and is added to the device's time. The slack of one second on both
    // sides allows for the clock ticking between the calls.
    const int64_t deviceTime = UiUtil::GetNowTimeStamp() - 1000;
    EXPECT_GE(deviceTime, before - 1);
    EXPECT_LE(deviceTime, std::time(nullptr) + 1);
}

TEST(UiUtil, ConvertsNumbersTextsAndColors) {
    struct Case {
        int32_t number, step, min, result;
    };
    // Numbers go up to the next multiple of step and then to at least min: 10 with step 4 gives
    // 12, and with min 20 gives 20. A negative number stays as it is, even below min, and a step
    // of 0 must not lead to a division.
    for (auto [number, step, min, result] :
         {Case{10, 4, 0, 12}, {12, 4, 0, 12}, {10, 4, 20, 20}, {-3, 4, 0, -3}, {5, 0, 0, 0}})
        EXPECT_EQ(UiUtil::AlignNumber(number, step, min), result) << number;
    // Parts that are empty or no number are left out instead of becoming 0.
    EXPECT_THAT(UiUtil::SplitNumber("10,x,,20", ","), ElementsAre(10, 20));
    EXPECT_EQ(UiUtil::NumberToString(3.5, 6), "   3.5");
    const uint8_t name[] = {'a', 'b', 0, 'c'};
    // Reading stops at the first zero byte, so 'c' is lost, and a span that starts with the zero
    // gives an empty text.
    EXPECT_EQ(UiUtil::GetNetString(name), "ab");
    EXPECT_EQ(UiUtil::GetNetString(std::span(name).subspan(2)), "");
    // Counts UTF-16 units: one for the Chinese character and two for the emoji.
    EXPECT_EQ(UiUtil::GetCharLength("好😀"), 3);

    EXPECT_EQ(UiUtil::ToColor("FF000080", {}), (engine::Color{1, 0, 0, 128 / 255.0f}));
    for (const char* bad : {"#ff0000", "ff00zz", ""})
        EXPECT_EQ(UiUtil::ToColor(bad, engine::color::Green), engine::color::Green) << bad;
    // Channels are cut off, not rounded: 0.5 * 255 is 127.5 and becomes 7F.
    EXPECT_EQ(UiUtil::ToHexString({1, 0.5f, 0, 1}), "FF7F00FF");
    // Red sits in the highest byte, so the FF in the second one is green.
    engine::Color green = UiUtil::IntToColor(0x00FF00FF);
    EXPECT_NEAR(green.g, 1, 1e-6);
    EXPECT_NEAR(green.r + green.b, 0, 1e-6);
    EXPECT_EQ(UiUtil::GetQualitycolor(3), "ff7109");
    EXPECT_EQ(UiUtil::GetQualitycolor(-1), "ffffff");
}

}  // namespace
}  // namespace QEND
