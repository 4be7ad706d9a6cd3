-- Returns seconds that only go forward, for scripts that wait: the clock of the machine may be set back.
return function() return Native.QEND.TimeMgr.RealTime end
