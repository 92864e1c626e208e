-- Shows the whole stage through the shader shaders/ripple.frag.
function onCreatePost()
    if not shadersEnabled then return end -- the player can switch shaders off in the options
    initLuaShader('ripple')
    makeLuaSprite('water') -- an empty sprite, which only holds the shader
    setSpriteShader('water', 'ripple')
    runHaxeCode("import openfl.filters.ShaderFilter; game.camGame.setFilters([new ShaderFilter(game.getLuaObject('water').shader)]);")
end

function onUpdate()
    if shadersEnabled then setShaderFloat('water', 'time', getSongPosition() / 1000) end
end
