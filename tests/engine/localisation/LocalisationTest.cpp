// Translations by key and language: tables, the choice of the language, and assets that differ by language.
#include "engine/localisation/Localisation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/assets/TextAsset.h"
#include "engine/io/Preferences.h"
#include "engine/localisation/CsvReader.h"
#include "engine/localisation/LanguageCodes.h"
#include "engine/localisation/LocalizedAsset.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Image.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Mode = LanguageSource::ImportMode;

TEST(Csv, ReadsQuotedCells) {
    // Starts with a UTF-8 byte order mark, which must not become part of the first cell. The
    // quoted cell contains a comma, doubled quotes and a line break.
    CsvReader rows(
        "\xEF\xBB\xBF"
        "a,\"b, \"\"c\"\"\nd\",\r\n\r\n\n,x\n\"last\"");
    std::vector<std::string> cells;
    ASSERT_TRUE(rows.Next(cells));
    // The comma at the end of the row opens a third, empty cell.
    EXPECT_THAT(cells, ElementsAre("a", "b, \"c\"\nd", ""));
    ASSERT_TRUE(rows.Next(cells));
    EXPECT_THAT(cells, ElementsAre("", "x"));
    EXPECT_EQ(rows.Line(), 5u);
    // The last row needs no line break at its end.
    ASSERT_TRUE(rows.Next(cells));
    EXPECT_THAT(cells, ElementsAre("last"));
    EXPECT_FALSE(rows.Next(cells));
}

class Translations : public testing::Test {
protected:
    // Turns a missing translation, which is a null pointer, into "-", so that a test can compare
    // it like a text. Without a language the current one is used.
    std::string Text(std::string_view key, std::string_view language = {}) {
        const std::string* text = texts.Translate(key, language);
        return text ? *text : "-";
    }

    // Has to stay before texts: members are initialised in this order, and Shared is called for
    // the second one.
    Runtime runtime;
    Localisation& texts = Shared<Localisation>();
};

TEST_F(Translations, ImportReplacesOrMerges) {
    LanguageSource& source = *texts.Source(1);
    // Type and Desc aren't languages, so Chinese has index 0 and English (Canada) index 1. A code
    // in square brackets is taken as it stands, even if the language is unknown.
    EXPECT_EQ(source.Import("Key,Type,Desc,Chinese,English (Canada),Tongue [xx]\nhello,Text,greeting,你好,Hello,Hu\n"
                            "bye,,,再见,,\n",
                            Mode::Replace),
              "");
    EXPECT_EQ(source.Languages()[1].code, "en-CA");
    EXPECT_EQ(source.Languages()[2].code, "xx");
    EXPECT_EQ(Text("hello", "Chinese"), "你好");
    EXPECT_EQ(Text("hello", "English"), "Hello") << "another region will do";
    EXPECT_EQ(Text("bye", "English"), "-") << "an empty text is none";
    EXPECT_EQ(Text("bye", "French"), "-");

    // Merging finds columns by their names, not their positions. Texts in the table replace older
    // ones, keys that it lacks keep theirs, and the short last row just has no Chinese text.
    EXPECT_EQ(source.Import("Key;French;Chinese\nbye;Salut;拜拜\nnew;Neuf", Mode::Merge, ';'), "");
    EXPECT_EQ(Text("hello", "Chinese"), "你好");
    EXPECT_EQ(Text("bye", "Chinese"), "拜拜");
    EXPECT_EQ(Text("new", "French"), "Neuf");
    EXPECT_EQ(Text("hello", "French"), "-");

    // In turn: no header, no Key column, no language, a quote that is never closed, and a row with
    // more cells than the header.
    for (const char* wrong : {"", "Name,Chinese\n", "Key\na\n", "Key,Chinese\na,\"b\n", "Key,Chinese\na,b,c\n"})
        EXPECT_NE(source.Import(wrong, Mode::Replace), "") << wrong;
    EXPECT_EQ(Text("new", "French"), "Neuf") << "a wrong table changes nothing";

    EXPECT_EQ(source.Import("Key,English\nhello,Hi\n", Mode::Replace), "");
    // Replace drops the keys of the earlier imports, which leaves hello alone.
    EXPECT_EQ(source.KeyCount(), 1u);
    // Source 1 still says Hi for the same key, but source 0 is asked before it.
    EXPECT_EQ(texts.Source(0)->Import("Key,English\nhello,First\n", Mode::Merge), "");
    EXPECT_EQ(Text("hello", "English"), "First") << "in the order of the sources";
    EXPECT_EQ(texts.Source(Localisation::SourceCount), nullptr);
}

TEST_F(Translations, TheLanguageIsChosenAndRemembered) {
    // No table has this region, so plain German has to be found for it below.
    texts.deviceLanguage = "German (Austria)";
    texts.ChooseStartLanguage();
    EXPECT_EQ(texts.CurrentLanguage(), "") << "nothing to choose from";
    texts.Source(0)->Import("Key,Chinese,English,German\na,1,2,3\n", Mode::Replace);
    texts.Source(3)->Import("Key,English,Thai\nb,4,5\n", Mode::Replace);
    // Languages of all sources in the order they are met; English is in both tables but listed
    // once.
    EXPECT_THAT(texts.Languages(), ElementsAre("Chinese", "English", "German", "Thai"));
    texts.ChooseStartLanguage();
    EXPECT_EQ(Text("a"), "3");
    texts.ChooseLanguage("Thai");
    // No table has Latin, so the call changes nothing.
    texts.ChooseLanguage("Latin");
    EXPECT_EQ(texts.CurrentLanguage(), "Thai");

    // The next start: the tables have the device's language, but it is switched off.
    Localisation next;
    // Thai is remembered from above, but this object has only the first table, which lacks it, so
    // the device's language is tried next.
    next.deviceLanguage = "German";
    *next.Source(0) = *texts.Source(0);
    // Index 2 is German, the third language of the table.
    next.Source(0)->Languages()[2].enabled = false;
    next.ChooseStartLanguage();
    EXPECT_EQ(next.CurrentLanguage(), "English") << "more foreigners know it than the first one";
    Localisation silent;
    // Without a device language the choice is English too, although Chinese comes first in the
    // table.
    silent.deviceLanguage = "";
    *silent.Source(0) = *texts.Source(0);
    silent.ChooseStartLanguage();
    EXPECT_EQ(silent.CurrentLanguage(), "English");
    *next.Source(1) = *texts.Source(3);
    // This works only because the start with English above didn't overwrite the remembered Thai.
    next.ChooseStartLanguage();
    EXPECT_EQ(next.CurrentLanguage(), "Thai") << "what was chosen has come with an update";
    // With true, languages that are switched off are left out, here German.
    EXPECT_THAT(next.Languages(true), ElementsAre("Chinese", "English", "Thai"));
    EXPECT_EQ(Shared<Preferences>().GetText("Localisation.Language"), "Thai");
}

TEST_F(Translations, ProvidersLoadAssetsOfALanguage) {
    struct Loader : Component {
        static void Describe(Type<Loader>& type) { type.Base<Component>(); }
        // Notes each request and has an asset only for .png paths, so one loader shows both
        // success and failure.
        Ptr<Asset> Load(const std::string& path) {
            requestedPaths.push_back(path);
            return path.ends_with(".png") ? asset : nullptr;
        }
        std::vector<std::string> requestedPaths;
        Ptr<Asset> asset = New<TextAsset>("");
    };
    texts.Source(2)->Import("Key,English\nlogo,English:Logo.png\nfont,x.font\n", Mode::Replace);
    texts.ChooseLanguage("English");
    auto* loader = runtime.Create()->AddComponent<Loader>();
    Localisation::AssetProvider provider(loader, &Loader::Load);
    texts.AddAssetProvider(provider);
    // Adding the same provider again has no effect. Otherwise x.font, which isn't found, would be
    // requested twice, and one removal wouldn't be enough.
    texts.AddAssetProvider(provider);
    EXPECT_EQ(texts.FindAsset("logo"), loader->asset);
    EXPECT_EQ(texts.FindAsset("font"), nullptr);
    EXPECT_EQ(texts.FindAsset("none"), nullptr);
    // The translated text is passed on unchanged as the path. The key none has no text, so the
    // loader isn't asked for it.
    EXPECT_THAT(loader->requestedPaths, ElementsAre("English:Logo.png", "x.font"));
    texts.RemoveAssetProvider(provider);
    EXPECT_FALSE(texts.HasAssetProvider(provider));
    EXPECT_EQ(texts.FindAsset("logo"), nullptr);
}

TEST_F(Translations, ImageFollowsLanguage) {
    struct Loader : Component {
        static void Describe(Type<Loader>& type) { type.Base<Component>(); }
        Ptr<Asset> Load(const std::string& path) { return pictures[path]; }
        std::map<std::string, Ptr<Sprite>> pictures;
    };
    texts.Source(2)->Import("Key,English,Thai\nlogo,e,t\n", Mode::Replace);
    texts.ChooseLanguage("English");
    auto* loader = runtime.Create()->AddComponent<Loader>();
    for (const char* path : {"e", "t"}) loader->pictures[path] = New<Sprite>();
    texts.AddAssetProvider({loader, &Loader::Load});
    auto* object = runtime.Create();
    auto* image = object->AddComponent<Image>();
    auto* localized = object->AddComponent<LocalizedAsset>();
    localized->key = "logo";
    // Looks up the asset for the key in the current language and gives it to the Image on the same
    // object.
    localized->Show();
    EXPECT_EQ(image->GetSprite(), loader->pictures["e"]);
    // No call of Show follows: the component has to notice the new language by itself.
    texts.ChooseLanguage("Thai");
    EXPECT_EQ(image->GetSprite(), loader->pictures["t"]);
    localized->key = "none";
    localized->Show();
    // A key without an asset leaves the last picture in place rather than clearing it.
    EXPECT_EQ(image->GetSprite(), loader->pictures["t"]);
}

TEST(LanguageNames, NamesConvertToCodesAndBack) {
    EXPECT_EQ(LanguageCode("Chinese"), "zh");
    EXPECT_EQ(LanguageCode("Klingon"), "");
    // Locale names of the system work as well; the region and the encoding are dropped here, while
    // zh_TW has a name of its own.
    EXPECT_EQ(LanguageName("de_DE.UTF-8"), "German");
    EXPECT_EQ(LanguageName("zh_TW"), "Chinese (Traditional)");
    EXPECT_EQ(LanguageName("C"), "");
    // Chinese needs a region in this form, other languages lose theirs, and unknown codes pass
    // unchanged.
    EXPECT_EQ(GoogleLanguageCode("zh"), "zh-CN");
    EXPECT_EQ(GoogleLanguageCode("en-CA"), "en");
    EXPECT_EQ(GoogleLanguageCode("xx"), "xx");
}

}  // namespace
}  // namespace engine
