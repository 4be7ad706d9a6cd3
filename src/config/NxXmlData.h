// An exported scene of the physics tools: its description, actors and joints. The game reads none.
#pragma once

#include "engine/text/XmlElement.h"

namespace QEND {

class NxXmlData {
public:
    // "<application data><filePath>.xml". Throws FileError or ParseError.
    bool OpenXmlInEditor(const std::string& filePath);

    engine::XmlElement ReadSceneDesc() const;
    std::vector<engine::XmlElement> ReadActorDescs() const { return ReadSceneDesc().Children("NxActorDesc"); }
    std::vector<engine::XmlElement> ReadJointDescs() const { return ReadSceneDesc().Children("NxD6JointDesc"); }

    // Of the first child at this path. Whatever is missing on the way gives none.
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
