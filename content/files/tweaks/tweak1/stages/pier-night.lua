function onCreate()
    setVar("isDark", true)
    addLuaScript("stages/pier") -- the same things move
end
