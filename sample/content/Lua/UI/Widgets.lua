-- Short ways to the parts of a panel. Objects come from the panel's "Injections".
local engine = Native.engine

local Widgets = {}

-- The text on the object itself or on the child of that name.
function Widgets.SetText(object, text, child)
    local owner = child and object.transform:Find(child).gameObject or object
    owner:GetComponent(engine.Text).text = text
end

function Widgets.OnClick(object, call)
    object:GetComponent(engine.Button).onClick:Add(call)
end

-- Fills a list with a row for each entry; `show` gets the row and its entry. Rows of last time go.
function Widgets.Fill(list, entries, path, show)
    local transform = list.transform
    Native.QEND.CommonTools.HideChild(transform)
    Native.QEND.CommonTools.CleanUpChild(transform)
    local height, gap = 0, list:GetComponent(engine.Layout).spacing.y
    for _, entry in ipairs(entries) do
        local row = Native.QEND.CommonTools.AddSubChild(list, path)
        height = height + row.transform.size.y + gap
        show(row, entry)
    end
    transform.sizeDelta = {x = 0, y = height}
end

return Widgets
