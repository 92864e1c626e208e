-- Shows the whole stage through the shader shaders/ripple.frag.
function onCreatePost()
    if not shadersEnabled then return end -- the player can switch shaders off in the options
    makeLuaSprite('water') -- an empty sprite, which only holds the shader
    setSpriteShader('water', 'ripple')
    runHaxeCode("game.camGame.setFilters([new ShaderFilter(game.getLuaObject('water').shader)]);")
end

function onUpdate()
    if shadersEnabled then setShaderFloat('water', 'time', getSongPosition() / 1000) end
end
