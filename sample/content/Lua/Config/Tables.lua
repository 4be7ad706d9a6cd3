-- The tables of the game, for the program and the sample server. Each reads what it needs of a row; docs/tables.md tells more.

ConfigData = {}

require "Lua/Config/Actors"
require "Lua/Config/Maps"
require "Lua/Config/Skills"
require "Lua/Config/Items"
require "Lua/Config/Quests"
require "Lua/Config/Fights"
require "Lua/Config/Guests"
require "Lua/Config/Dungeons"
require "Lua/Config/Common"
require "Lua/Config/Growth"
require "Lua/Config/Sounds"
