-- Seconds that only go forward, for whoever waits: the clock of the machine may be set back.
return function() return Native.QEND.TimeMgr.RealTime end
