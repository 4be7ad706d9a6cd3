// Every class of the engine that scripts, scenes and templates can name, and every kind of file that it reads.
#pragma once

namespace engine {

class AssetReaders;
class TypeList;
void AddEngineTypes(TypeList& types);
void AddEngineAssetReaders(AssetReaders& readers);

}  // namespace engine
