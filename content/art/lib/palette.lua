-- The ten colours of the game. A colour is { r, g, b, a }, each 0 to 1.
local palette = {}

function palette.hex(text)
    local colour = {}
    for pair in text:gmatch("%x%x") do colour[#colour + 1] = tonumber(pair, 16) / 255 end
    return colour
end

-- The colour between a (t = 0) and b (t = 1).
function palette.mix(a, b, t)
    local colour = {}
    for i = 1, 4 do colour[i] = (a[i] or 1) * (1 - t) + (b[i] or 1) * t end
    return colour
end

function palette.fade(colour, alpha) return { colour[1], colour[2], colour[3], alpha } end

for name, code in pairs {
    ink = "16203A", deep = "24365E", dusk = "4A5A92", teal = "2FB5A8", foam = "EEF6F2",
    lamp = "FFC94D", coral = "F2665C", plum = "8A4F9E", sand = "E6C99A", rope = "B98A5A",
} do palette[name] = palette.hex(code) end

palette.water = palette.mix(palette.deep, palette.dusk, 0.45) -- the sea near the pier

-- The colours for the dark side and the lit side of a shape. The dark side of warm colours tends to plum.
function palette.dark(colour)
    local warm = colour[1] > colour[3] + 0.1
    return warm and palette.mix(colour, palette.plum, 0.35) or palette.mix(colour, palette.deep, 0.35)
end
function palette.light(colour) return palette.mix(colour, palette.foam, 0.38) end

return palette
