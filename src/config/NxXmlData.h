// Reads a scene that the physics tools have exported: its description, actors and joints. The game reads no such file.
#pragma once

#include "engine/text/XmlElement.h"

namespace QEND {

class NxXmlData {
public:
    // Opens "<application data><filePath>.xml". Throws FileError or ParseError.
    bool OpenXmlInEditor(const std::string& filePath);

    engine::XmlElement ReadSceneDesc() const;
    std::vector<engine::XmlElement> ReadActorDescs() const { return ReadSceneDesc().Children("NxActorDesc"); }
    std::vector<engine::XmlElement> ReadJointDescs() const { return ReadSceneDesc().Children("NxD6JointDesc"); }

    // Returns the text of the first child at this path; nothing when there is none.
    static std::optional<std::string> GetChildNodeInnerText(const engine::XmlElement& parentNode,
                                                            std::string_view childName);
    static std::optional<std::string> GetChildElementAttribValue(const engine::XmlElement& parentNode,
                                                                 std::string_view childElementName,
                                                                 std::string_view attribName);
    static std::optional<std::string> GetAttribValue(const engine::XmlElement& node, std::string_view attribName);
    static engine::XmlElement GetSingleChildNode(const engine::XmlElement& parentNode, std::string_view childName);
    static engine::XmlElement GetChildNodeByNameAndAttrib(const engine::XmlElement& parentNode,
                                                          std::string_view nodeName, std::string_view attribName,
                                                          std::string_view attribValue);

private:
    std::string m_filePath;
    engine::XmlElement m_xmlDoc;
};

}  // namespace QEND
