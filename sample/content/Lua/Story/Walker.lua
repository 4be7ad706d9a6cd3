-- A person of a scripted scene who finds his way by himself.
function Awake()
    local person = self.gameObject:GetComponent(Native.QEND.NpcObj)
    person:Init(0, 0, 0, "", true)
    person:setAutoMove()
    person:SetMoveSpeed(4.4)
end
