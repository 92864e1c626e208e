function onCreate()
    setVar("isDark", true)
    addLuaScript("stages/pier") -- moves the same objects as in the evening
end
