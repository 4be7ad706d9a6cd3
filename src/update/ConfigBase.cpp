#include "update/ConfigBase.h"

#include <cmath>

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Json.h"

namespace QEND {
namespace {

using engine::Json;
using engine::Value;
using Kind = Value::Kind;

Value FromJson(const Json& json) {
    if (json.Is(Json::Kind::Bool)) return json.Bool();
    if (json.Is(Json::Kind::Text)) return json.Text();
    if (json.Is(Json::Kind::Number)) return json.Number();
    if (json.Is(Json::Kind::Int) && json.Int() == static_cast<int32_t>(json.Int()))
        return static_cast<int32_t>(json.Int());
    log::Info("未知的类型:" + json.Write());
    return {};
}

Json ToJson(const Value& value) {
    switch (value.GetKind()) {
        case Kind::Bool:
            return value.Bool();
        case Kind::Int:
            // Longer numbers are written as text: load() would skip them.
            if (value.Int() == static_cast<int32_t>(value.Int())) return value.Int();
            break;
        case Kind::Number:
            // JSON has no infinity and no NaN. Such a value is written as text, so that the others can be saved.
            if (auto number = engine::FromValue<double>(value); std::isfinite(number)) return number;
            break;
        case Kind::Text:
            return value.Text();
        default:
            break;
    }
    log::Info("未知的类型:" + value.ToText());
    return value.ToText();
}

}  // namespace

void ConfigBase::Describe(engine::Type<ConfigBase>& type) {
    using Self = ConfigBase;
    type.Constructor<const std::string&>()
        .Methods<&Self::init, &Self::load, &Self::save>()
        .Method("saveToFile", &Self::SaveToCheckedPath)
        .Methods<&Self::makeJsonString>()
        .Method("GetData", static_cast<Value (ConfigBase::*)(const std::string&)>(&Self::GetData))
        .Method("GetData", &Self::GetData<Value>)
        .Methods<&Self::setData, &Self::Flush, &Self::resetGame>();
}
void ConfigMgr::Describe(engine::Type<ConfigMgr>& type) {
    type.Base<ConfigBase>().StaticProperties<&ConfigMgr::Instance>();
}
void ConfigDownLoads::Describe(engine::Type<ConfigDownLoads>& type) {
    type.Base<ConfigBase>().Constructor<const std::string&>();
}

ConfigMgr& ConfigMgr::Instance() { return engine::Shared<ConfigMgr>(); }

ConfigBase::ConfigBase(const std::string& fileName)
    : m_file(engine::files::SafeJoin(engine::Shared<engine::Folders>().persistent, fileName)) {}

void ConfigBase::load() {
    if (!engine::files::IsFile(m_file)) return log::Warning("文件不存在" + m_file);
    std::string text;
    try {
        text = engine::files::ReadText(m_file);
    } catch (const engine::FileError& failure) {
        return log::Error(failure.what());
    }
    const Json json = Json::Parse(text);
    std::lock_guard lock(m_lock);
    for (const auto& [key, member] : json.Members()) {
        if (Value value = FromJson(member); !value.IsNone()) m_config[key] = std::move(value);
    }
}

void ConfigBase::save() { saveToFile(m_file); }

void ConfigBase::saveToFile(const std::string& path) {
    std::lock_guard lock(m_lock);
    engine::files::WriteAtomically(path, makeJsonString());
}

void ConfigBase::SaveToCheckedPath(GameFile path) { saveToFile(path); }

std::string ConfigBase::makeJsonString() {
    std::lock_guard lock(m_lock);
    Json json = Json::Object();
    for (const auto& [key, value] : m_config) json.Set(key, ToJson(value));
    return json.Write();
}

Value ConfigBase::GetData(const std::string& key) {
    std::lock_guard lock(m_lock);
    return engine::Lookup(m_config, key, Value());
}

void ConfigBase::setData(const std::string& key, const Value& value) {
    std::lock_guard lock(m_lock);
    if (!value.IsNone()) {
        m_config[key] = value;
        return;
    }
    log::Warning("保存了空对象:" + key);
    m_config.erase(key);
}

void ConfigBase::resetGame() {
    std::lock_guard lock(m_lock);
    m_config = {};
    save();
}

}  // namespace QEND
