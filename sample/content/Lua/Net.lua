-- Messages for which the program has no record. It passes each of them to the function that a script has set for its
-- id, with a reader of the body:
--
--     Net.heard[15001] = function(reader) local count = reader:ReadInt32() end
--     core.netMgr:send(5001, {Pack = function(_, writer) writer:WriteInt32(7) end})
Net = {heard = {}}

function Net:OnDispatchMsg(id, reader)
    local hear = self.heard[id]
    if hear then return hear(reader) end
    print(("Nobody reads the message %d"):format(id))
end
