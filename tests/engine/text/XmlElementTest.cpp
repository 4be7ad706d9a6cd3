/*
 * Checks an XML tree that is read, changed and written through XmlElement handles. A handle keeps
 * its element usable even when the root handle is gone or the element has been removed. Looking
 * for something missing gives an empty handle, on which reading gives defaults, so lookups can be
 * chained without checks. Malformed text throws ParseError with a line and column.
 */
#include "engine/text/XmlElement.h"

#include <gtest/gtest.h>

#include "engine/text/ParseError.h"

namespace engine {
namespace {

TEST(XmlElement, ReadsRowsInOrder) {
    XmlElement root = XmlElement::Parse(R"(<?xml version="1.0" encoding="utf-8"?>
        <!-- monsters -->
        <Root>
          <row id="12" x="1.5" name="" on="True" off="0">a<b>&lt;c&gt;</b><![CDATA[d]]></row>
          <!-- <row id="13"/> --> text
          <other/>
          <row id="x"><in><deep v="1"/></in></row>
        </Root>)");
    EXPECT_EQ(root.Name(), "Root");
    // Only the two rows and <other> count; the comments and the loose text between them do not.
    ASSERT_EQ(root.Children().size(), 3u);
    ASSERT_EQ(root.Children("row").size(), 2u);

    XmlElement row = root.Children()[0];
    EXPECT_EQ(row.Number("id", 0), 12);
    EXPECT_EQ(row.Number("x", 0.0f), 1.5f);
    EXPECT_EQ(row.Attribute("name"), "");
    // Attribute tells a missing attribute (nullopt) from an empty one (""), which the readers with
    // a default can't.
    EXPECT_EQ(row.Attribute("none"), std::nullopt);
    EXPECT_EQ(row.Text("none", "d"), "d");
    EXPECT_TRUE(row.Bool("on", false));
    EXPECT_FALSE(row.Bool("off", true));
    EXPECT_TRUE(row.Bool("none", true));
    // An empty value counts as no answer, so the default is used.
    EXPECT_TRUE(row.Bool("name", true));
    // Joins the text of nested elements and CDATA in document order, with the entities resolved.
    EXPECT_EQ(row.InnerText(), "a<c>d");

    // "x" is no number, so the default is returned and nothing is thrown.
    EXPECT_EQ(root.Children()[2].Number("id", -1), -1);
    EXPECT_EQ(root.Child("other").Name(), "other");
    // Each step of a path takes the first child of that name and does not go back, so the second
    // row, which has in/deep, is not tried.
    EXPECT_EQ(root.Child("row/in/deep"), XmlElement());  // the first row has none
    EXPECT_EQ(root.Child(""), XmlElement()) << "texts and comments are no elements";
    EXPECT_EQ(root.Children()[2].Child("in/deep").Number("v", 0), 1);
}

TEST(XmlElement, MissingElementGivesDefaults) {
    XmlElement none = XmlElement::Parse("<a/>").Child("b").Child("c");
    EXPECT_FALSE(none);
    EXPECT_EQ(none.Name() + none.InnerText() + none.Text("x"), "");
    EXPECT_EQ(none.Number("x", 3), 3);
    EXPECT_TRUE(none.Children().empty());
    none.Remove();
    EXPECT_FALSE(none.New("d")) << "it belongs to no document";
}

TEST(XmlElement, ElementsOutliveTheirParentsAndTheirRemoval) {
    // The root is a temporary that is gone after this statement; the row alone must keep its data
    // alive.
    XmlElement row = XmlElement::Parse("<a><b id='a text that does not fit in place'/></a>").Child("b");
    EXPECT_EQ(row.Text("id"), "a text that does not fit in place");

    XmlElement root = XmlElement::Parse("<a><b id='1'/><b id='2'/><c/></a>");
    XmlElement first = root.Child("b");
    // The loop runs over the list that Children returned, so removing elements does not disturb
    // it.
    for (XmlElement& element : root.Children("b")) element.Remove();
    EXPECT_EQ(root.Children().size(), 1u);
    EXPECT_EQ(first.Number("id", 0), 1);
    // A removed element can be put back and then stands last, behind <c>.
    root.Append(first);
    EXPECT_EQ(root.Children().back(), first);
}

TEST(XmlElement, WrittenTextReadsBackUnchanged) {
    XmlElement root = XmlElement::Create("Root");
    // New only creates the element for this document; it joins the tree with Append, as the next
    // check shows.
    XmlElement row = root.New("bundle");
    EXPECT_TRUE(root.Children().empty());
    root.Append(row);
    row.SetAttribute("Name", "a<\"&中");
    row.SetAttribute("Size", "1");
    row.SetAttribute("Size", "2");
    // Append returns the element in its new place, so the text goes into <text> and not into the
    // root.
    root.Append(root.New("text")).SetInnerText("x > y");
    const char* expected =
        "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
        "<Root>\n"
        "  <bundle Name=\"a&lt;&quot;&amp;中\" Size=\"2\" />\n"
        "  <text>x &gt; y</text>\n"
        "</Root>\n";
    EXPECT_EQ(root.Write(), expected);
    EXPECT_EQ(XmlElement::Parse(expected).Write(), expected);

    // Appending to another document makes a copy there: the change to 3 leaves the copy at 2.
    XmlElement copy = XmlElement::Create("Copy").Append(row);
    row.SetAttribute("Size", "3");
    EXPECT_EQ(copy.Number("Size", 0), 2);
    // The root contains the row, so this would make a cycle.
    EXPECT_THROW(row.Append(root), std::invalid_argument);
    root.RemoveChildren();
    EXPECT_TRUE(root.Children().empty());
}

TEST(XmlElement, MalformedTextThrows) {
    for (const char* text : {"", "no xml", "<a>", "<a></b>", "<a/><b/>", "<a/>junk", "<a x=1/>", "<!-- a -->"}) {
        EXPECT_THROW(XmlElement::Parse(text), ParseError) << text;
    }
    // The element that is still open may begin far above the tag that doesn't fit.
    const std::pair<const char*, std::string> rows[] = {
        {"<a>\n<b></c>\n</a>", "line 2, column 6: there is no <c> to close"},
        {"<a>\n<b>\n<c/>\n<b></b>\n</a>", "line 5, column 3: the <b> of line 2 is not closed"},
        {"<a>\n<b/>\n", "line 2, column 5: the <a> of line 1 is not closed"},
    };
    for (const auto& [text, problem] : rows) {
        try {
            XmlElement::Parse(text);
            // Reached only if Parse accepts the text; without it such a case would pass unnoticed.
            ADD_FAILURE() << text;
        } catch (const ParseError& failure) {
            EXPECT_EQ(failure.what(), problem);
        }
    }
    EXPECT_EQ(XmlElement::Parse("\uFEFF<a/>").Name(), "a");
}

}  // namespace
}  // namespace engine
