/*
 * Keeps one parsed document together with the path where it is saved. The functions that open fill
 * the document, those that read or change rows go through Root(), and SaveXml writes the whole
 * document back. Changes stay in memory until then, except in RemoveAll, which opens, empties and
 * writes a file in one call. SaveXml relies on a path set by OpenXml or OpenXmlInEditor.
 */
#include "config/XmlData.h"

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/ParseError.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::XmlElement;

void XmlData::Describe(engine::Type<XmlData>& type) {
    using Self = XmlData;
    // The casts choose between the two overloads of InsertElement, whose address alone would be
    // ambiguous.
    type.Constructor<>()
        .Methods<&Self::OpenXml, &Self::OpenString, &Self::ReadAll>()
        .Method("ReadNode", &Self::NodeForScripts)
        .Methods<&Self::GetEmptyElement>()
        .Method("InsertElement", static_cast<void (XmlData::*)(const XmlElement&)>(&Self::InsertElement))
        .Method("InsertElement", static_cast<void (XmlData::*)(XmlElement, const XmlElement&)>(&Self::InsertElement))
        .Methods<&Self::RemoveAllChild, &Self::RemoveElementsByAttrib>();
}

bool XmlData::OpenXml(const std::string& filePath) {
    // Cleared first, so that a failed load leaves an empty document and not the previous one.
    m_xmlDoc = {};
    auto asset = CoreEntry::gResLoader()->LoadTextAsset(filePath, ResourceLoader::AssetType::Xml, false);
    if (!asset) {
        log::Info("Error  加载XML 失败: " + filePath);
        return false;
    }
    try {
        OpenString(asset->Text());
    } catch (const engine::ParseError& failure) {
        log::Error("error!  load XML   path:{0}     \n{1}", filePath, failure.what());
        return false;
    }
    // Set only on success. After a failure the former path remains, but SaveXml writes nothing
    // because the document is empty.
    m_filePath = XmlPathInResData(filePath);
    return true;
}

bool XmlData::OpenString(std::string_view text) {
    m_xmlDoc = XmlElement::Parse(text);
    return true;
}

bool XmlData::OpenXmlInEditor(const std::string& filePath) {
    m_filePath = XmlPathInResData(filePath);
    return OpenString(engine::files::ReadText(m_filePath));
}

// Uses the path as given: unlike in OpenXmlInEditor, neither folder nor extension is added.
bool XmlData::CreateXml(const std::string& filePath) const {
    log::Info("filepath=" + filePath);
    if (engine::files::Exists(filePath)) {
        log::Info("filPath is exist!");
        return false;
    }
    engine::files::Write(filePath, "<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n<root />\n");
    return true;
}

// A document with another top element counts as having no rows, though SaveXml still writes it.
XmlElement XmlData::Root() const { return m_xmlDoc.Name() == "root" ? m_xmlDoc : XmlElement(); }

std::optional<XmlElement> XmlData::NodeForScripts(std::string_view nodeName) const {
    XmlElement node = ReadNode(nodeName);
    return node ? std::optional(node) : std::nullopt;
}

std::string XmlData::XmlPathInResData(const std::string& pathWithoutExtension) {
    return engine::Shared<engine::Folders>().applicationData + "/ResData/" + pathWithoutExtension + ".xml";
}

XmlElement XmlData::GetEmptyElement(const std::string& name) const {
    return m_xmlDoc ? m_xmlDoc.New(name) : XmlElement();
}

void XmlData::InsertElement(XmlElement parent, const XmlElement& node) {
    // An empty element on either side makes this a no-op, for example when Root() finds no "root".
    if (parent && node) parent.Append(node);
}

void XmlData::RemoveAllChild() {
    if (auto root = Root()) root.RemoveChildren();
}

void XmlData::RemoveElementsByAttrib(std::string_view attribName, std::string_view attribValue) {
    // ReadAll returns a list of its own, so removing rows doesn't disturb the loop.
    for (auto& row : ReadAll()) {
        if (row.Attribute(attribName) == attribValue) row.Remove();
    }
}

bool XmlData::RemoveAll(const std::string& filePath) {
    if (!engine::files::IsFile(filePath)) return false;
    // This replaces the document that the object held before, while m_filePath stays unchanged.
    OpenString(engine::files::ReadText(filePath));
    RemoveAllChild();
    engine::files::WriteAtomically(filePath, m_xmlDoc.Write());
    return true;
}

void XmlData::SaveXml() const {
    if (m_xmlDoc) engine::files::WriteAtomically(m_filePath, m_xmlDoc.Write());
}

}  // namespace QEND
