/*
 * Checks tables of tab separated text, the records filled from their rows, lists packed into one
 * field, and the copying of action voices. `SetFileText` registers a reader that returns the same
 * bytes for any path, so it has to run before `Load`, and the file names there are mere labels.
 * The first line of a table names its columns, and the first field of a row is its key.
 * `DataDictionaryMgr` and `DataListMgr` pass each row to the record's `CollectDataFromDBC`, whose
 * result decides whether the record is kept.
 */
#include "config/DBC.h"

#include <gmock/gmock.h>

#include "config/ActionDescs.h"
#include "engine/assets/TextAsset.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptEnvironment.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::Optional;

struct Sword : IData {
    bool CollectDataFromDBC(const engine::Ptr<DBC_Row>& node) override {
        // Text that is no number falls back to 0, which the test below refuses. A row with the id
        // "x" thus yields no record.
        id = DBCUtil::ExtractNumeric<int32_t>(node, "id", 0);
        name = DBCUtil::ExtractString(node, "name", "nameless");
        return id > 0;
    }
    int32_t GetId() const override { return id; }
    int32_t id = 0;
    std::string name;
};

class DbcTables : public testing::Test {
protected:
    void SetFileText(std::string text) {
        // The handler keeps its own copy of the text, because it is called after this method has
        // returned.
        FileReaderProxy::RegisterReadFileHandler([text](const std::string&) {
            return FileReaderProxy::Bytes({text.begin(), text.end()});
        });
    }
    engine::Runtime runtime;
};

TEST_F(DbcTables, LoadOnlyRowsWithKeys) {
    // Three rows count: 7, 7 and 9. The line with # is a comment, the one that starts with a tab
    // has no key, and the empty one is skipped. \r\n, \n and a lone \r all end a line.
    SetFileText("id\tname\tlevel\r\n7\tSword\n#8\tShield\t1\n\tNobody\t2\n\n7\tAxe\t3\t\tmore\r9\tBow\t TRUE ");
    DBC table;
    ASSERT_TRUE(table.Load("swords.txt"));
    EXPECT_EQ(table.RowNum(), 3);
    // The row has two fields and is filled up with an empty one to the three columns of the
    // header.
    EXPECT_THAT(table.GetRowByIndex(0)->Data, ElementsAre("7", "Sword", ""));
    EXPECT_THAT(table.GetField("7", "name"), Optional(std::string("Sword")));  // the first of two rows with this key
    // An unknown column gives no value at all, while an unknown key, such as the commented 8
    // below, gives an empty text.
    EXPECT_EQ(table.GetField("7", "colour"), std::nullopt);
    EXPECT_THAT(table.GetField("8", "name"), Optional(std::string()));
    EXPECT_EQ(table.GetField(1, 4), "");  // beyond the header, though the row is longer
    EXPECT_THAT(table.GetRowByIndex(2)->SelectFieldsByPrefix("n"), Optional(ElementsAre("Bow")));
    // " TRUE " counts despite its capitals and spaces. On the next line "Sword" is no number, so
    // the default 5 comes back.
    EXPECT_TRUE(DBCUtil::ExtractBool(table.GetRowByIndex(2), "level", false));
    EXPECT_EQ(DBCUtil::ExtractNumeric<int32_t>(table.GetRowByIndex(0), "name", 5), 5);

    SetFileText("id\tname\n9\tSling");
    ASSERT_TRUE(table.Load("slings.txt"));
    EXPECT_EQ(table.GetField(0, 1), "Sling") << "the second takes the place of the first";
    EXPECT_THAT(table.GetField("7", "name"), Optional(std::string()));
}

TEST_F(DbcTables, ScriptsCanReadTables) {
    AddGameTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    // Scripts index `Header` and `Data` from 1, but `GetField` and `GetRowByIndex` still count
    // from 0: `Header[2]` and column 1 are both "name". The handler puts the path into the row,
    // which is why the name reads "Sword".
    scripts.Run(R"(
        local QEND = Native.QEND
        QEND.FileReaderProxy.RegisterReadFileHandler(function(path) return "id\tname\tat\n7\t" .. path .. "\t1,2" end)
        local swords = QEND.DBC()
        assert(swords:Load("Sword") and swords.RowNum == 1 and swords.Header[2] == "name")
        assert(swords:GetField("7", "name") == "Sword" and swords:GetField(0, 1) == "Sword")
        local row = swords:GetRowByIndex(0)
        assert(QEND.DBCUtil.ExtractNumeric(row, "id", 0) == 7 and QEND.DBCUtil.ExtractString(row, "none", "x") == "x")
        assert(QEND.Converter.ConvertVector2D(row.Data[3]).y == 2)
        assert(QEND.ProfilerData.GetMemByType(Native.engine.TextAsset).count == 0)
        QEND.ProfilerData.csvDict.swords = 2
        assert(QEND.ProfilerData.GetCSVResMem().MB == 2)
    )");
}

TEST_F(DbcTables, FillRecords) {
    SetFileText("id\tname\n3\tSabre\nx\tRust\n4\t\n");
    DataDictionaryMgr<Sword> swords;
    // False reports that a row was refused, here the one with "x". The two good rows are kept all
    // the same.
    EXPECT_FALSE(swords.CollectDataFromDBC("swords.txt"));
    EXPECT_EQ(swords.GetDataCount(), 2);
    // An empty field yields the default, just as a missing one does.
    EXPECT_EQ(swords.GetDataById(4)->name, "nameless");
    DataListMgr<Sword> list;
    EXPECT_FALSE(list.CollectDataFromDBC("swords.txt"));
    EXPECT_EQ(list.GetData().front()->name, "Sabre");
}

TEST_F(DbcTables, UnreadableFilesFailToLoad) {
    DBC table;
    // Comes before this test registers a reader, so there is nothing to read the file with.
    EXPECT_FALSE(table.Load("nobody reads.txt"));
    // An exception from the reader must end as a failed load and not reach the caller.
    FileReaderProxy::RegisterReadFileHandler(
        [](const std::string&) -> FileReaderProxy::Bytes { throw std::runtime_error("torn"); });
    EXPECT_FALSE(table.Load("torn.txt"));
    SetFileText("");
    EXPECT_FALSE(table.Load("empty.txt"));
    EXPECT_EQ(table.RowNum(), 0);
}

TEST(Converter, ParsesListsWithinFields) {
    // Comma and space each separate, so there is an empty piece between them. In a list of numbers
    // that one unreadable piece empties the whole list.
    EXPECT_THAT(Converter::ConvertStringList("1, 2"), ElementsAre("1", "", "2"));
    EXPECT_TRUE(Converter::ConvertNumericList<int32_t>("1, 2").empty());
    EXPECT_THAT(Converter::ConvertNumericList<int32_t>("1,2|3"), ElementsAre(1, 2, 3));
    EXPECT_THAT(Converter::ConvertVector3DList("1,2,3|4,5,6"),
                ElementsAre(engine::Vec3{1, 2, 3}, engine::Vec3{4, 5, 6}));
    EXPECT_ANY_THROW(Converter::ConvertVector2D("1"));
}

TEST(ActionVoiceDesc, DeepCopySharesNothing) {
    ActionVoiceDesc wolf{1, {{"howl", {{0.5f, "wolf.ogg", "", engine::New<engine::TextAsset>("howl")}}}}};
    ActionVoiceDesc copy = wolf.DeepCopy();
    // Changes the innermost list, which would show in `wolf` if the two shared any level.
    copy.actionVoiceInfoList[0].voiceInfoList[0].assetPath = "dog.ogg";
    EXPECT_EQ(wolf.actionVoiceInfoList[0].voiceInfoList[0].assetPath, "wolf.ogg");
    EXPECT_FALSE(copy.actionVoiceInfoList[0].voiceInfoList[0].voiceObj) << "it loads its own sounds";
}

}  // namespace
}  // namespace QEND
