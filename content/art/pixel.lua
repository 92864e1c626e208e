-- The notes and the HUD of stages in pixel art, drawn dot by dot. The game enlarges them about six times.
local palette = require "palette"

local BODY, MARK, RIM = { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }
local LIGHT, SHADE = palette.mix(BODY, MARK, 0.4), palette.mix(BODY, RIM, 0.35)

local function dot(c, x, y, colour)
    c:rectangle(x, y, 1, 1)
    c:fill(colour)
end

-- Draws a picture from rows of characters. Each character is a dot in the colour that `colours` has for it, or
-- transparent if `colours` doesn't contain it. `turn` is the number of quarter turns clockwise.
local function dots(c, left, top, rows, colours, turn)
    local size = #rows[1]
    for y, row in ipairs(rows) do
        for x = 1, #row do
            local colour = colours[row:sub(x, x)]
            if colour then
                local px, py = x - 1, y - 1
                for _ = 1, turn or 0 do px, py = size - 1 - py, px end
                dot(c, left + px, top + py, colour)
            end
        end
    end
end

local SAIL = {
    ".............##..",
    "...........##l#..",
    ".........##rrl#..",
    ".......##rrrrl#..",
    ".....##rrrrrrl#..",
    "....#rrrrrrrrl#..",
    "...#rrrrgggrrl#..",
    "..#rrrrgggggrl#..",
    ".#rrrrrgg#ggrl#..",
    "..#srrrgggggrl#..",
    "...#ssrrgggrrl#..",
    "....#sssrrrrrr#..",
    ".....##sssrrrr#..",
    ".......##sssrr#..",
    ".........##sss#..",
    "...........##s#..",
    ".............##..",
}
local SMALL = {
    ".................",
    ".................",
    "............##...",
    "..........##r#...",
    "........##rrr#...",
    "......##rrrrr#...",
    ".....#rrgggrr#...",
    "....#rrgggggr#...",
    "...#rrrgg#ggr#...",
    "....#rrgggggr#...",
    ".....#rrgggrr#...",
    "......##rrrrr#...",
    "........##rrr#...",
    "..........##r#...",
    "............##...",
    ".................",
    ".................",
}

local LOOKS = {
    { SAIL, { ["#"] = palette.ink, r = palette.mix(palette.dusk, palette.deep, 0.35), s = palette.deep,
        l = palette.dusk, g = palette.mix(palette.dusk, palette.foam, 0.55) } },
    { SAIL, { ["#"] = RIM, r = BODY, s = SHADE, l = LIGHT, g = MARK } },
    { SMALL, { ["#"] = RIM, r = BODY, g = MARK } },
    { SAIL, { ["#"] = MARK, r = LIGHT, s = BODY, l = MARK, g = MARK } },
    { SAIL, { ["#"] = RIM, r = LIGHT, s = BODY, l = MARK, g = MARK } },
}
local TURNS = { 0, 3, 1, 2 }

local notes = canvas(68, 85)
for row, look in ipairs(LOOKS) do
    for lane, turn in ipairs(TURNS) do dots(notes, (lane - 1) * 17, (row - 1) * 17, look[1], look[2], turn) end
end
save("images/pixelUI/noteSkins/NOTE_assets", notes)

local HOLD = { "#srrlr#", "#srrlr#", "#srrlr#", "#srrlr#", "#srrlr#", "#srrlr#" }
local HOLD_END = { "#srrlr#", "#srrlr#", "#srrlr#", "#ssrrr#", ".#ssr#.", "..###.." }
local holds = canvas(28, 12)
for lane = 0, 3 do
    dots(holds, lane * 7, 0, HOLD, LOOKS[2][2])
    dots(holds, lane * 7, 6, HOLD_END, LOOKS[2][2])
end
save("images/pixelUI/noteSkins/NOTE_assetsENDS", holds)

-- For the page where players choose the colours of notes: three grey notes. The body is bright in the
-- first, the mark in the second, and the rim in the third.
local lit = canvas(51, 17)
for part = 0, 2 do
    local colours = { r = { 0.45, 0.45, 0.45 }, g = { 0.6, 0.6, 0.6 }, ["#"] = { 0.2, 0.2, 0.2 } }
    colours[part == 0 and "r" or part == 1 and "g" or "#"] = { 1, 1, 1 }
    colours.s, colours.l = colours.r, colours.r
    dots(lit, part * 17, 0, SAIL, colours)
end
save("images/noteColorMenu/notePixel", lit)

-- The rows of each letter. Letters are 10 dots high, and their strokes are two dots wide.
local LETTERS = {
    A = ".#####. ####### ##...## ##...## ##...## ####### ####### ##...## ##...## ##...##",
    B = "######. ####### ##...## ##...## ######. ######. ##...## ##...## ####### ######.",
    C = ".#####. ####### ##...## ##..... ##..... ##..... ##..... ##...## ####### .#####.",
    D = "######. ####### ##...## ##...## ##...## ##...## ##...## ##...## ####### ######.",
    E = "####### ####### ##..... ##..... #####.. #####.. ##..... ##..... ####### #######",
    G = ".#####. ####### ##..... ##..... ##.#### ##.#### ##...## ##...## ####### .#####.",
    I = "## ## ## ## ## ## ## ## ## ##",
    K = "##...## ##..### ##.###. #####.. ####... ####... #####.. ##.###. ##..### ##...##",
    M = "##...## ###.### ####### ####### ##.#.## ##.#.## ##...## ##...## ##...## ##...##",
    O = ".#####. ####### ##...## ##...## ##...## ##...## ##...## ##...## ####### .#####.",
    P = "######. ####### ##...## ##...## ##...## ####### ######. ##..... ##..... ##.....",
    R = "######. ####### ##...## ##...## ####### ######. ##.##.. ##.###. ##..### ##...##",
    S = ".###### ####### ##..... ##..... ######. .###### .....## .....## ####### ######.",
    T = "######## ######## ...##... ...##... ...##... ...##... ...##... ...##... ...##... ...##...",
    Y = "##....## ##....## ##....## ###..### .######. ..####.. ...##... ...##... ...##... ...##...",
    ["!"] = "## ## ## ## ## ## ## .. ## ##",
}

local function rows(glyph)
    local list = {}
    for row in glyph:gmatch("%S+") do list[#list + 1] = row end
    return list
end

-- Draws a word with an outline of one dot and a shadow below it. Each dot is `size` pixels large.
local function word(text, width, height, size, colour)
    local c = canvas(width, height)
    local total = -2
    for letter in text:gmatch(".") do total = total + #rows(LETTERS[letter])[1] + 2 end
    local left, top = math.floor((width / size - total) / 2), math.floor((height / size - 11) / 2)
    c:scale(size, size)
    local function each(draw)
        local x = left
        for letter in text:gmatch(".") do
            local list = rows(LETTERS[letter])
            for y, row in ipairs(list) do
                for i = 1, #row do
                    if row:sub(i, i) == "#" then draw(x + i - 1, top + y - 1, y) end
                end
            end
            x = x + #list[1] + 2
        end
    end
    each(function(x, y)
        c:rectangle(x - 1, y - 1, 3, 4)
        c:fill(palette.ink)
    end)
    each(function(x, y, row)
        dot(c, x, y, row == 1 and palette.light(colour) or row > 8 and palette.dark(colour) or colour)
    end)
    return c
end

save("images/pixelUI/ready-pixel", word("READY", 120, 48, 2, palette.coral))
save("images/pixelUI/set-pixel", word("SET", 120, 48, 3, palette.lamp))
save("images/pixelUI/date-pixel", word("GO!", 120, 48, 3, palette.teal))
save("images/pixelUI/epic-pixel", word("EPIC!", 56, 18, 1, palette.lamp))
save("images/pixelUI/sick-pixel", word("SICK!", 56, 18, 1, palette.teal))
save("images/pixelUI/good-pixel", word("GOOD", 56, 18, 1, palette.mix(palette.dusk, palette.foam, 0.45)))
save("images/pixelUI/bad-pixel", word("BAD", 56, 18, 1, palette.rope))
save("images/pixelUI/shit-pixel", word("OOPS", 56, 18, 1, palette.plum))
save("images/pixelUI/combo-pixel", word("COMBO", 56, 18, 1, palette.lamp))

-- Digits of 7 × 8 dots, including their outline.
local DIGITS = {
    "##### ##.## ##.## ##.## ##.## #####", ".###. ####. .###. .###. .###. #####",
    "##### ...## ##### ##... ##... #####", "##### ...## .#### ...## ...## #####",
    "##.## ##.## ##.## ##### ...## ...##", "##### ##... ##### ...## ...## #####",
    "##### ##... ##### ##.## ##.## #####", "##### ...## ...## ..##. .##.. .##..",
    "##### ##.## ##### ##.## ##.## #####", "##### ##.## ##.## ##### ...## #####",
}
for digit, glyph in ipairs(DIGITS) do
    local c = canvas(7, 8)
    for pass = 1, 2 do
        for y, row in ipairs(rows(glyph)) do
            for x = 1, #row do
                if row:sub(x, x) == "#" then
                    c:rectangle(pass == 1 and x - 1 or x, pass == 1 and y - 1 or y, pass == 1 and 3 or 1,
                        pass == 1 and 3 or 1)
                    c:fill(pass == 1 and palette.ink or palette.foam)
                end
            end
        end
    end
    save(("images/pixelUI/num%d-pixel"):format(digit - 1), c)
end
