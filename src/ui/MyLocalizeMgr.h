// Reads the localisation tables: before the update only the few texts of the update window, after it all of them.
#pragma once

#include <string>

#include "engine/assets/TextAsset.h"
#include "engine/localisation/LanguageSource.h"

namespace QEND {

class MyLocalizeMgr {
public:
    // The sources of the engine's localisation, in the order in which they are searched.
    enum eLanguageSourceIndex : int32_t {
        Version = 0,
        UI = 1,
        IMG = 2,
        FONT = 3,
        TEXT = 4,
        CFG = 5,
        Code = 6,
        Effect = 7
    };
    using Source = engine::LanguageSource;

    // Returns the setting that says how the large tables are stored. True: each table has all languages. False: there
    // is a file for each language, and only that of the player's language is read.
    static bool& _bLoadAllLanguage();

    // Called before the update.
    static void InitEnableLanguage();
    static bool LoadLanguageBeforeVersionUpdate();
    // Called after the update.
    static void InitLocalize();
    static void LoadSingleLanguage(const std::string& language);

    // Enables the languages that the client settings list, or all when they list none.
    static void SetLanguageEnable();

    // Reads the table `fileName`, or its part for `language`, into `source`. Returns false, with a line in the log, if
    // that fails.
    static bool LoadLocalizeCsv(Source* source, const std::string& fileName, const std::string& language,
                                Source::ImportMode mode, bool fromBundle);
    // Reads a table directly from its bundle's file, for the time before there is a load module.
    static engine::Ptr<engine::TextAsset> LoadLocalizeCsvByFromBundle(const std::string& csvPath);
    // Reads a table from the player's folder, for translators: with the client setting "localize_test" such tables
    // replace the packed ones.
    static std::optional<std::string> LoadTextFormPersistentDataPath(const std::string& fileName);
    static std::string mstrWWWPersistentDataPath();

    static Source* GetLanguageSource(eLanguageSourceIndex idx);
};

}  // namespace QEND
