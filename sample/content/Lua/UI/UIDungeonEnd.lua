-- Shows how a dungeon has ended. Where another layer follows, the player may go on at once. If he stays for what lies
-- there, the button "Leave" on the dungeon's bar opens this panel again.
local Dungeons = require "Lua/Model/Dungeons"
local Equipment = require "Lua/UI/Equipment"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local MyLoc = Native.QEND.MyLoc

function OnShow()
    local run = Dungeons.run
    if not run or not run.stars then return end  -- no run has ended
    local isWon = run.stars > 0
    Widgets.SetText(Heading, MyLoc.Get(isWon and "UI.Dungeon.Won" or "UI.Dungeon.Lost"))
    for star = 1, 3 do
        Stars.transform:Find(tostring(star)).gameObject:GetComponent(Native.engine.Image).color =
            Widgets.Colour(star <= run.stars and "FFD23C" or "3A4856")
    end
    local hintKey = Equipment.HasBetterInBag() and "UI.Dungeon.LostWear" or "UI.Dungeon.LostHint"
    local about = isWon and MyLoc.Format("UI.Reward.All", Items.RewardText(run.reward)) or MyLoc.Get(hintKey)
    local nextStarSeconds = isWon and run.fight.stars[3 - run.stars]  -- the seconds in which he would get one more star
    if nextStarSeconds then about = about .. "\n" .. MyLoc.Format("UI.Dungeon.Star", Dungeons.FormatTime(nextStarSeconds)) end
    Widgets.SetText(About, about)
    local buttons = {{MyLoc.Get("UI.Arena.Leave"), Dungeons.Leave}}
    if isWon then table.insert(buttons, {MyLoc.Get("UI.Growth.CrownStay"), function() self:Close() end}) end
    if isWon and run.row.layers and Dungeons.HasNextFight(run.row) then
        table.insert(buttons, 1, {MyLoc.Get("UI.Dungeon.Next"), function()
            Dungeons.Enter(run.row)
            self:Close()
        end, isGolden = true})
    end
    Buttons.transform.sizeDelta = {x = #buttons * 176 - 10, y = 52}
    Widgets.FillButtons(Buttons, buttons)
end
OnLanguage = OnShow

-- Return leaves after a lost run, which has only this button.
function OnSubmit()
    if Dungeons.run and Dungeons.run.stars == 0 then Widgets.Tap(Widgets.Part(Buttons, "1")) end
end
