// For scripts: tables of tab-separated columns. The first line names the columns, the first field of each further line
// is its key. The host of the tables hands in how files are read:
//
//     FileReaderProxy::RegisterReadFileHandler(read);
//     DBC items;
//     if (items.Load("items.txt")) items.GetField("7", "name");
#pragma once

#include <istream>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Converter.h"
#include "core/HomePath.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/type/Callback.h"

namespace QEND {

class DBC;

class FileReaderProxy {
public:
    using Bytes = std::optional<std::vector<uint8_t>>;  // none when the file can't be read
    using delegateReadFile = engine::Callback<Bytes(const std::string& path)>;

    static void Describe(engine::Type<FileReaderProxy>& type);
    static void RegisterReadFileHandler(delegateReadFile handler);
    static Bytes ReadFileAsArray(const std::string& filePath);
    // The bytes as text to read from; none as above.
    static std::optional<std::string> ReadFileAsMemoryStream(const std::string& filePath);
    static bool Exists(const std::string& filePath);
};

class DBC_Row : public engine::Record {
public:
    explicit DBC_Row(const DBC* table = nullptr, std::vector<std::string> fields = {})
        : Data(std::move(fields)), m_DBC(table) {}

    static void Describe(engine::Type<DBC_Row>& type);

    std::vector<std::string> Data;
    int32_t RowIndex = -1;

    bool HasFields() const { return !Data.empty(); }
    // None without any field; empty beyond the last one.
    std::optional<std::string> SelectFieldByIndex(int32_t index) const;
    // None for a column that is not there.
    std::optional<std::string> SelectFieldByName(const std::string& name) const;
    // Of the columns whose names begin so; none without a header.
    std::optional<std::vector<std::string>> SelectFieldsByPrefix(const std::string& namePrefix) const;
    std::map<std::string, std::string> SelectAllFields() const;

private:
    friend class DBC;
    // Its header, cut to the fields that there are.
    size_t Columns() const;

    const DBC* m_DBC;  // none once that is gone
};

class DBC : public engine::Record {
public:
    static void Describe(engine::Type<DBC>& type);

    DBC() = default;
    DBC(const DBC&) = delete;
    ~DBC();

    // False for a file that can't be read or is empty. A second one takes the place of the first.
    bool Load(const std::string& str);
    // False when there is not even a header.
    bool LoadFromStream(std::istream& sr);

    int32_t RowNum() const { return m_RowNum; }
    int32_t ColumnNum() const { return m_ColumNum; }
    const std::vector<std::string>& Header() const { return m_Header; }
    const std::string& FileName() const { return m_FileName; }

    // Empty, and -1, for a column that is not there.
    std::string GetHeaderNameByIndex(int32_t index) const;
    int32_t GetHeaderIndexByName(const std::string& name) const;
    engine::Ptr<DBC_Row> GetRowByIndex(int32_t index) const;
    std::string GetField(int32_t rowIndex, int32_t colIndex) const;
    std::optional<std::string> GetField(const std::string& id, const std::string& headerName) const;

private:
    bool LoadText(const std::string& text);
    void Clear();
    void CreateIndex();

    std::vector<std::string> m_Header;
    std::vector<engine::Ptr<DBC_Row>> m_DataBuf;
    std::unordered_map<std::string, engine::Ptr<DBC_Row>> m_HashData;  // by the keys
    int32_t m_RowNum = 0;
    int32_t m_ColumNum = 0;
    std::string m_FileName;
    int64_t m_FileSize = 0;
};

// Fields as values; the default where there is no field, or none of that kind. Nobody reads the last argument.
class DBCUtil {
public:
    using Row = engine::Ptr<DBC_Row>;

    static void Describe(engine::Type<DBCUtil>& type);

    static std::string ExtractString(const Row& node, const std::string& nodeName, const std::string& defualtVal,
                                     bool isMust = false);
    static std::vector<std::string> ExtractStringList(const Row& node, const std::string& nodeName,
                                                      const std::string& defualtVal = "", bool isMust = false);
    static bool ExtractBool(const Row& node, const std::string& nodeName, bool defualtVal, bool isMust = false);
    template <class T>
    static T ExtractNumeric(const Row& node, const std::string& nodeName, T defualtVal, bool = false) {
        auto field = Field(node, nodeName);
        if (!field || field->empty()) return defualtVal;
        if (auto number = engine::TryParse<T>(*field)) return *number;
        LogBadNumber(*node, nodeName, *field);
        return defualtVal;
    }
    template <class T>
    static std::vector<T> ExtractNumericList(const Row& node, const std::string& nodeName, T = {}, bool = false) {
        auto field = Field(node, nodeName);
        return field ? Converter::ConvertNumericList<T>(*field) : std::vector<T>();
    }
    static std::optional<std::vector<std::string>> ExtractNodeByPrefix(const Row& node, const std::string& prefix);

private:
    static std::optional<std::string> Field(const Row& node, const std::string& nodeName);
    static void LogBadNumber(const DBC_Row& node, const std::string& nodeName, const std::string& field);
};

// What a record must offer to be filled from a row.
class IData : public engine::Record {
public:
    virtual bool CollectDataFromDBC(const engine::Ptr<DBC_Row>& node) = 0;  // false when the row is of no use
    virtual int32_t GetId() const = 0;
};

namespace detail {

// Hands each row's record to `keep`; false when there is no table or a row was of no use.
template <class T, class Keep>
bool CollectRows(const std::string& file, const char* failure, Keep&& keep) {
    DBC table;
    bool whole = table.Load(HomePath::GetAbsolutePath(file));
    for (int32_t i = 0; i < table.RowNum(); ++i) {
        auto data = engine::New<T>();
        if (data->CollectDataFromDBC(table.GetRowByIndex(i))) {
            keep(data);
        } else {
            log::Info(failure, i);
            whole = false;
        }
    }
    return whole;
}

}  // namespace detail

// The records of a table by their ids. Of two with one id the last counts.
template <std::derived_from<IData> T>
class DataDictionaryMgr {
public:
    bool CollectDataFromDBC(const std::string& file, const std::string& rootLabel = "") {
        (void)rootLabel;
        return detail::CollectRows<T>(file, "DataTempalteMgr.CollectDataFromDBC collectData Row:{0} failed!",
                                      [this](const engine::Ptr<T>& data) { m_DataContainer[data->GetId()] = data; });
    }
    engine::Ptr<T> GetDataById(int32_t id) const { return engine::Find(m_DataContainer, id); }
    int32_t GetDataCount() const { return static_cast<int32_t>(m_DataContainer.size()); }
    const std::map<int32_t, engine::Ptr<T>>& GetData() const { return m_DataContainer; }
    void Clear() { m_DataContainer.clear(); }

private:
    std::map<int32_t, engine::Ptr<T>> m_DataContainer;
};

// The same in the order of the file.
template <std::derived_from<IData> T>
class DataListMgr {
public:
    bool CollectDataFromDBC(const std::string& file, const std::string& rootLabel = "") {
        (void)rootLabel;
        return detail::CollectRows<T>(file, "DataTableMgr.CollectDataFromDBC collectData Row:{0} failed!",
                                      [this](const engine::Ptr<T>& data) { m_DataContainer.push_back(data); });
    }
    int32_t GetDataCount() const { return static_cast<int32_t>(m_DataContainer.size()); }
    const std::vector<engine::Ptr<T>>& GetData() const { return m_DataContainer; }
    void Clear() { m_DataContainer.clear(); }

private:
    std::vector<engine::Ptr<T>> m_DataContainer;
};

}  // namespace QEND
