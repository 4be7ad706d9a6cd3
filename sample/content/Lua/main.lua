-- The first script of the game. The program calls InitGame until it answers true, and shows how far GetInitProgress says
-- that things have come.

require "Lua/Config/Tables"

function InitGame()
    return true
end

function GetInitProgress()
    return 1
end
