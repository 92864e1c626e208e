function onCreate()
    setVar("singerColor", getColorFromHex("C8D0F5"))
    addLuaScript("stages/pier") -- the same things move
end
