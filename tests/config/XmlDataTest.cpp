// XML documents from the content and on disk.
#include "config/XmlData.h"

#include "config/NxXmlData.h"
#include "engine/text/ParseError.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

// Opens XML documents from the packed content and from disk, changes and saves them, and reads the
// parts of a physics scene. Pack serves OpenXml, and Write puts files into the test's folder for
// OpenXmlInEditor. The checks also cover documents that are not open, don't parse or don't exist.
class Xml : public PackedContent {
protected:
    static std::string Names(const XmlData& data) {
        std::string names;
        // Joins the names of the root's children, so one string shows both which are there and
        // their order.
        for (const auto& row : data.ReadAll()) names += row.Name();
        return names;
    }
    void Write(const std::string& path, const std::string& text) {
        std::string file = folder / path;
        engine::files::CreateFolder(file.substr(0, file.rfind('/')));
        engine::files::Write(file, text);
    }
};

TEST_F(Xml, ReadsDocumentsFromContent) {
    // The first document starts with a UTF-8 byte order mark, which must not disturb the parser.
    Pack({{"Data/a.xml", "\xEF\xBB\xBF<root><one/><!-- --><two/></root>"}, {"Data/bad.xml", "<root>"}});
    XmlData data;
    EXPECT_THAT(data.ReadAll(), IsEmpty());
    EXPECT_TRUE(data.OpenXml("Data/a"));
    EXPECT_EQ(Names(data), "onetwo");
    EXPECT_TRUE(data.ReadNode("two"));
    EXPECT_FALSE(data.ReadNode("three"));
    log.Take();
    EXPECT_FALSE(data.OpenXml("Data/bad"));
    EXPECT_THAT(Problems(), Contains(HasSubstr("Data/bad")));
    EXPECT_EQ(Names(data), "") << "no longer the one before";
    EXPECT_FALSE(data.OpenXml("Data/none"));
    EXPECT_THAT(log.Take(), Contains("L Error  加载XML 失败: Data/none"));
}

TEST_F(Xml, SavesChangedDocuments) {
    Write("ResData/a.xml", "<root><a id='1'/><a id='1'/><b/><a id='2'/></root>");
    XmlData data;
    // Nothing is open yet, so this and the insert below must pass without effect.
    data.SaveXml();
    data.InsertElement(data.GetEmptyElement("none"));
    EXPECT_TRUE(data.OpenXmlInEditor("a"));
    // Removes both elements with id 1, not just the first, and leaves b and the a with id 2.
    data.RemoveElementsByAttrib("id", "1");
    EXPECT_EQ(Names(data), "ba");
    data.InsertElement(data.GetEmptyElement("c"));
    data.InsertElement(data.ReadNode("b"), data.GetEmptyElement("inner"));
    data.SaveXml();
    XmlData saved;
    EXPECT_TRUE(saved.OpenXmlInEditor("a"));
    EXPECT_EQ(Names(saved), "bac");
    EXPECT_TRUE(saved.ReadNode("b/inner"));
    // Changes the document in memory; nothing is saved after it, so the file keeps its elements
    // until RemoveAll below.
    data.RemoveAllChild();
    EXPECT_EQ(Names(data), "");

    std::string file = folder / "ResData/a.xml", fresh = folder / "ResData/new.xml";
    // CreateXml refuses a file that exists, and RemoveAll one that does not, so neither can stand
    // in for the other.
    EXPECT_FALSE(data.CreateXml(file));
    EXPECT_TRUE(data.RemoveAll(file));
    EXPECT_TRUE(saved.OpenXmlInEditor("a"));
    EXPECT_EQ(Names(saved), "");
    EXPECT_FALSE(data.RemoveAll(fresh));
    EXPECT_TRUE(data.CreateXml(fresh));
    EXPECT_TRUE(saved.OpenXmlInEditor("new"));
    EXPECT_THROW(data.OpenString("<root>"), engine::ParseError);
}

TEST_F(Xml, ReadsPhysicsScenes) {
    Write("scene.xml",
          R"(<NXUSTREAM2><NxuPhysicsCollection><NxSceneDesc><NxActorDesc id="1"><name>box</name></NxActorDesc>
        <NxActorDesc id="2"/><NxD6JointDesc/></NxSceneDesc></NxuPhysicsCollection></NXUSTREAM2>)");
    NxXmlData data;
    EXPECT_FALSE(data.ReadSceneDesc());
    // The leading slash leads to the folder itself; a bare name such as "a" is looked for under
    // ResData.
    data.OpenXmlInEditor("/scene");
    EXPECT_EQ(data.ReadActorDescs().size(), 2u);
    EXPECT_EQ(data.ReadJointDescs().size(), 1u);
    auto scene = data.ReadSceneDesc();
    EXPECT_EQ(NxXmlData::GetChildNodeInnerText(data.ReadActorDescs()[0], "name"), "box");
    EXPECT_EQ(NxXmlData::GetChildNodeInnerText(scene, "none"), std::nullopt);
    // Of the two actors, the first decides the value.
    EXPECT_EQ(NxXmlData::GetChildElementAttribValue(scene, "NxActorDesc", "id"), "1");
    EXPECT_EQ(NxXmlData::GetChildNodeByNameAndAttrib(scene, "NxActorDesc", "id", "2"), data.ReadActorDescs()[1]);
    // An empty parent node gives an empty result, so lookups can be chained without a check
    // between them.
    EXPECT_FALSE(NxXmlData::GetChildNodeByNameAndAttrib({}, "NxActorDesc", "id", "2"));
}

}  // namespace
}  // namespace QEND
