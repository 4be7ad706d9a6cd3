-- Messages for which the program has no record. It passes each of them to the function that a script has set for its
-- id, with a reader of the body:
--
--     Net.handlers[15001] = function(reader) local count = reader:ReadInt32() end
--     core.netMgr:send(5001, {Pack = function(_, writer) writer:WriteInt32(7) end})
Net = {handlers = {}}

function Net:OnDispatchMsg(id, reader)
    local handler = self.handlers[id]
    if handler then return handler(reader) end
    print(("Nobody reads the message %d"):format(id))
end
