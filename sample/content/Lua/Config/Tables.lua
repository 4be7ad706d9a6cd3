-- The tables of the game. The program reads each of them once, when it first needs one of its kind; what it looks for in
-- them stands in docs/tables.md.

ConfigData = {}

require "Lua/Config/Actors"
require "Lua/Config/Maps"
require "Lua/Config/Skills"
require "Lua/Config/Items"
require "Lua/Config/Quests"
require "Lua/Config/Dungeons"
require "Lua/Config/Common"
require "Lua/Config/Growth"
require "Lua/Config/Sounds"
