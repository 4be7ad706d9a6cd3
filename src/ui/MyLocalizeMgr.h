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

    // True: every table holds all languages. False: the large ones are files for one language each, and only that of
    // the player is read.
    static bool& _bLoadAllLanguage();

    // Before the update.
    static void InitEnableLanguage();
    static bool LoadLanguageBeforeVersionUpdate();
    // After it.
    static void InitLocalize();
    static void LoadSingleLanguage(const std::string& language);

    // Enables the languages that the client settings list, or all when they list none.
    static void SetLanguageEnable();

    // The table `fileName`, or its part for the language `lan`, goes into `source`. False, with a line in the log, when
    // it cannot be had or read.
    static bool LoadLocalizeCsv(Source* source, const std::string& fileName, const std::string& lan,
                                Source::Update UpdateMode, bool bFromBundle);
    // Straight out of the bundle's file, for the time before there is a load module.
    static engine::Ptr<engine::TextAsset> LoadLocalizeCsvByFromBundle(const std::string& csvPath);
    // For translators: tables in the player's folder go before the packed ones when the client settings ask for it.
    static std::optional<std::string> LoadTextFormPersistentDataPath(const std::string& fileName);
    static std::string mstrWWWPersistentDataPath();

    static Source* GetLanguageSource(eLanguageSourceIndex idx);
};

}  // namespace QEND
