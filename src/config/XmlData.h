// An XML document of the game's data. It is read from the content, or created, changed and saved as a file by scripts.
// Its top element is "root"; the rows are the elements below. Without a document, all functions return empty results.
#pragma once

#include "engine/text/XmlElement.h"
#include "engine/type/Type.h"

namespace QEND {

class XmlData : public engine::Record {
public:
    static void Describe(engine::Type<XmlData>& type);

    // Opens a document of the content by its path, without extension. Returns false, with a line in the log, when it is
    // missing or broken.
    [[nodiscard]] bool OpenXml(const std::string& filePath);
    // Opens a document from its text. Throws ParseError.
    bool OpenString(std::string_view text);
    // Opens the file "<application data>/ResData/<filePath>.xml". Throws FileError or ParseError.
    bool OpenXmlInEditor(const std::string& filePath);
    // Writes a document without rows. Returns false when there is such a file already. Doesn't open it.
    bool CreateXml(const std::string& filePath) const;

    // Returns all rows.
    std::vector<engine::XmlElement> ReadAll() const { return Root().Children(); }
    // Returns the first element at this path below the top element.
    engine::XmlElement ReadNode(std::string_view nodeName) const { return Root().Child(nodeName); }

    // Returns a new element, which has to be inserted yet.
    engine::XmlElement GetEmptyElement(const std::string& name) const;
    // Adds a row at the end.
    void InsertElement(const engine::XmlElement& node) { InsertElement(Root(), node); }
    // Adds an element at the end of `parent`.
    void InsertElement(engine::XmlElement parent, const engine::XmlElement& node);
    // Removes all rows.
    void RemoveAllChild();
    // Removes the rows in which an attribute has this value.
    void RemoveElementsByAttrib(std::string_view attribName, std::string_view attribValue);
    // Removes all rows of a file. Returns false when there is no such file.
    bool RemoveAll(const std::string& filePath);
    // Writes the document to its file, in the folder of OpenXmlInEditor.
    void SaveXml() const;

private:
    engine::XmlElement Root() const;
    // Gives scripts nil when there is no such element: an empty XmlElement would count as true in a script's `if`.
    std::optional<engine::XmlElement> NodeForScripts(std::string_view nodeName) const;
    static std::string XmlPathInResData(const std::string& pathWithoutExtension);

    std::string m_filePath;
    engine::XmlElement m_xmlDoc;
};

}  // namespace QEND
