/*
 * Loads one XML file, keeps its root element and looks up elements below it. OpenXmlInEditor has
 * to come first, since the scene, actors and joints are all found from that root. The static
 * functions need no open file and work on whatever element they are given.
 */
#include "config/NxXmlData.h"

#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"

namespace QEND {

using engine::XmlElement;

bool NxXmlData::OpenXmlInEditor(const std::string& filePath) {
    // No separator is put between the folder and filePath. If reading or parsing throws, the
    // former document stays, though the path is already the new one.
    m_filePath = engine::Shared<engine::Folders>().applicationData + filePath + ".xml";
    m_xmlDoc = XmlElement::Parse(engine::files::ReadText(m_filePath));
    return true;
}

XmlElement NxXmlData::ReadSceneDesc() const {
    // A root of another name gives an empty element.
    return m_xmlDoc.Name() == "NXUSTREAM2" ? m_xmlDoc.Child("NxuPhysicsCollection/NxSceneDesc") : XmlElement();
}

std::optional<std::string> NxXmlData::GetChildNodeInnerText(const XmlElement& parentNode, std::string_view childName) {
    XmlElement child = GetSingleChildNode(parentNode, childName);
    return child ? std::optional(child.InnerText()) : std::nullopt;
}

std::optional<std::string> NxXmlData::GetChildElementAttribValue(const XmlElement& parentNode,
                                                                 std::string_view childElementName,
                                                                 std::string_view attribName) {
    return GetAttribValue(GetSingleChildNode(parentNode, childElementName), attribName);
}

std::optional<std::string> NxXmlData::GetAttribValue(const XmlElement& node, std::string_view attribName) {
    return node.Attribute(attribName);
}

XmlElement NxXmlData::GetSingleChildNode(const XmlElement& parentNode, std::string_view childName) {
    return parentNode.Child(childName);
}

XmlElement NxXmlData::GetChildNodeByNameAndAttrib(const XmlElement& parentNode, std::string_view nodeName,
                                                  std::string_view attribName, std::string_view attribValue) {
    for (const auto& child : parentNode.Children(nodeName)) {
        // An element without the attribute doesn't match, even when attribValue is empty. The
        // first match wins.
        if (child.Attribute(attribName) == attribValue) return child;
    }
    return {};
}

}  // namespace QEND
