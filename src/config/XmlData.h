// An XML document of the game's data, read from the content, or made, changed and saved as a file by scripts. Its top
// element is "root"; the rows are the elements below. Without a document every question has an empty answer.
#pragma once

#include "engine/text/XmlElement.h"
#include "engine/type/Type.h"

namespace QEND {

class XmlData : public engine::Record {
public:
    static void Describe(engine::Type<XmlData>& type);

    // By the path in the content, without extension. A missing or broken one is logged.
    [[nodiscard]] bool OpenXml(const std::string& filePath);
    // Throws ParseError.
    bool OpenString(std::string_view text);
    // "<application data>/ResData/<filePath>.xml". Throws FileError or ParseError.
    bool OpenXmlInEditor(const std::string& filePath);
    // Writes a document without rows, unless there is such a file. Opens nothing.
    bool CreateXml(const std::string& filePath) const;

    std::vector<engine::XmlElement> ReadAll() const { return Root().Children(); }
    // The first one at this path below the top element.
    engine::XmlElement ReadNode(std::string_view nodeName) const { return Root().Child(nodeName); }

    // A new element, to be inserted.
    engine::XmlElement GetEmptyElement(const std::string& name) const;
    void InsertElement(const engine::XmlElement& node) { InsertElement(Root(), node); }
    void InsertElement(engine::XmlElement parent, const engine::XmlElement& node);
    void RemoveAllChild();
    void RemoveElementsByAttrib(std::string_view attribName, std::string_view attribValue);
    // Takes all rows out of a file; false when there is no such file.
    bool RemoveAll(const std::string& filePath);
    // Into the folder of OpenXmlInEditor.
    void SaveXml() const;

private:
    engine::XmlElement Root() const;
    // An empty element would pass for one in a script.
    std::optional<engine::XmlElement> NodeForScripts(std::string_view nodeName) const;
    static std::string SourceFile(const std::string& filePath);

    std::string m_filePath;
    engine::XmlElement m_xmlDoc;
};

}  // namespace QEND
