-- Fills in what the rows of a table leave out. The packer finds the defaults in the metatable, and looks at them, too.
return function(defaults, rows)
    for _, row in pairs(rows) do
        for column, value in pairs(defaults) do
            if row[column] == nil then row[column] = value end
        end
    end
    return setmetatable(rows, {defaults = defaults})
end
