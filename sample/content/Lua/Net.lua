-- Messages that the program has no record for. It hands each over with its id and a reader of the body, to whoever hears it:
--
--     Net.heard[15001] = function(reader) local count = reader:ReadInt32() end
--     core.netMgr:send(5001, {Pack = function(_, writer) writer:WriteInt32(7) end})
Net = {heard = {}}

function Net:OnDispatchMsg(id, reader)
    local hear = self.heard[id]
    if hear then return hear(reader) end
    print(("Nobody reads the message %d"):format(id))
end
