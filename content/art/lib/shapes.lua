-- Shapes are paths: flat lists for canvas:path(). A shape with a `width` is a line of that width. All others
-- are filled.
local palette = require "palette"

local shapes = {}

local function append(shape, ...)
    for i = 1, select("#", ...) do shape[#shape + 1] = (select(i, ...)) end
end

local ROUND = 0.5523 -- length of a Bézier curve's handles for a quarter of a circle with radius 1

function shapes.ellipse(x, y, rx, ry)
    local hx, hy = rx * ROUND, ry * ROUND
    return { "M", x + rx, y, "C", x + rx, y + hy, x + hx, y + ry, x, y + ry,
        "C", x - hx, y + ry, x - rx, y + hy, x - rx, y,
        "C", x - rx, y - hy, x - hx, y - ry, x, y - ry, "C", x + hx, y - ry, x + rx, y - hy, x + rx, y, "Z" }
end

function shapes.circle(x, y, r) return shapes.ellipse(x, y, r, r) end

-- Adds a part of a circle's edge to a shape. `from` and `to` are degrees, clockwise from the right.
local function arc(shape, x, y, r, from, to)
    local steps = math.max(1, math.ceil(math.abs(to - from) / 90))
    local step = math.rad((to - from) / steps)
    local handle = 4 / 3 * math.tan(step / 4) * r
    local a = math.rad(from)
    append(shape, #shape == 0 and "M" or "L", x + r * math.cos(a), y + r * math.sin(a))
    for _ = 1, steps do
        local b = a + step
        append(shape, "C", x + r * math.cos(a) - handle * math.sin(a), y + r * math.sin(a) + handle * math.cos(a),
            x + r * math.cos(b) + handle * math.sin(b), y + r * math.sin(b) - handle * math.cos(b),
            x + r * math.cos(b), y + r * math.sin(b))
        a = b
    end
end

-- A line along a circle. With a width, it is a ring or a part of one.
function shapes.arc(x, y, r, from, to, width)
    local shape = { width = width }
    arc(shape, x, y, r, from, to)
    return shape
end

-- Two circles and the area between them.
function shapes.capsule(x1, y1, r1, x2, y2, r2)
    r2 = r2 or r1
    local dx, dy = x2 - x1, y2 - y1
    local length = math.sqrt(dx * dx + dy * dy)
    if length <= math.abs(r1 - r2) then return r1 > r2 and shapes.circle(x1, y1, r1) or shapes.circle(x2, y2, r2) end
    local along = math.deg(math.atan2(dy, dx))
    local open = math.deg(math.acos((r1 - r2) / length))
    local shape = {}
    arc(shape, x1, y1, r1, along + open, along + 360 - open)
    arc(shape, x2, y2, r2, along - open, along + open)
    append(shape, "Z")
    return shape
end

-- A drop: a circle with a tip.
function shapes.drop(x, y, r, tipX, tipY)
    local dx, dy = tipX - x, tipY - y
    local length = math.sqrt(dx * dx + dy * dy)
    local ux, uy = dx / length, dy / length
    local along = math.deg(math.atan2(dy, dx))
    local shape = {}
    arc(shape, x, y, r, along + 75, along + 285)
    local function side(angle, sign) -- where the edge leaves the circle, and its direction there
        local a = math.rad(along + angle)
        return x + r * math.cos(a), y + r * math.sin(a), -math.sin(a) * sign, math.cos(a) * sign
    end
    local x1, y1, tx1, ty1 = side(285, 1)
    local x2, y2, tx2, ty2 = side(75, -1)
    local bend = (length - r) * 0.45
    append(shape, "C", x1 + tx1 * bend, y1 + ty1 * bend, tipX - ux * bend, tipY - uy * bend, tipX, tipY,
        "C", tipX - ux * bend, tipY - uy * bend, x2 + tx2 * bend, y2 + ty2 * bend, x2, y2, "Z")
    return shape
end

-- A polygon { x, y, x, y, … } with round corners; `radius` is how much of each side a corner takes.
-- `open` leaves out the last side.
function shapes.polygon(points, radius, open)
    local shape, count = {}, #points / 2
    local function point(i)
        i = (i - 1) % count
        return points[i * 2 + 1], points[i * 2 + 2]
    end
    local function towards(x1, y1, x2, y2) -- where the rounding begins
        local length = math.sqrt((x2 - x1) ^ 2 + (y2 - y1) ^ 2)
        local t = length == 0 and 0 or math.min(radius / length, 0.5)
        return x1 + (x2 - x1) * t, y1 + (y2 - y1) * t
    end
    for i = 1, count do
        local x, y = point(i)
        if open and (i == 1 or i == count) then
            append(shape, i == 1 and "M" or "L", x, y)
        else
            local ax, ay = towards(x, y, point(i - 1))
            local bx, by = towards(x, y, point(i + 1))
            append(shape, #shape == 0 and "M" or "L", ax, ay, "C", ax + (x - ax) * 0.6, ay + (y - ay) * 0.6,
                bx + (x - bx) * 0.6, by + (y - by) * 0.6, bx, by)
        end
    end
    if not open then append(shape, "Z") end
    return shape
end

function shapes.box(x, y, width, height, radius)
    return shapes.polygon({ x, y, x + width, y, x + width, y + height, x, y + height }, radius or 0)
end

-- A smooth curve through all points { x, y, x, y, … }, closed or not.
function shapes.curve(points, closed)
    local count = #points / 2
    local function point(i)
        i = closed and (i - 1) % count or math.max(0, math.min(count - 1, i - 1))
        return points[i * 2 + 1], points[i * 2 + 2]
    end
    local shape = { "M", points[1], points[2] }
    for i = 1, closed and count or count - 1 do
        local x0, y0 = point(i - 1)
        local x1, y1 = point(i)
        local x2, y2 = point(i + 1)
        local x3, y3 = point(i + 2)
        append(shape, "C", x1 + (x2 - x0) / 6, y1 + (y2 - y0) / 6, x2 - (x3 - x1) / 6, y2 - (y3 - y1) / 6, x2, y2)
    end
    if closed then append(shape, "Z") end
    return shape
end

-- The edge of a shape as a line.
function shapes.edge(shape, width)
    local copy = { width = width }
    for i, value in ipairs(shape) do copy[i] = value end
    return copy
end

-- A thick line: rope, an arm, a smile.
function shapes.rope(points, width)
    local shape = shapes.curve(points)
    shape.width = width
    return shape
end

-- Returns x, y, dx, dy: a point on the smooth curve through `points`, from its beginning (t = 0) to its end
-- (t = 1), and the curve's direction there, with length 1.
function shapes.along(points, t)
    local count = #points / 2
    local k = math.min(math.floor(t * (count - 1)), count - 2)
    local u = t * (count - 1) - k
    local function coordinate(axis)
        local function at(j) return points[math.max(0, math.min(count - 1, j)) * 2 + axis] end
        local a, b, c, d = at(k - 1), at(k), at(k + 1), at(k + 2)
        return b + 0.5 * u * (c - a + u * (2 * a - 5 * b + 4 * c - d + u * (3 * (b - c) + d - a))),
            0.5 * (c - a + 2 * u * (2 * a - 5 * b + 4 * c - d) + 3 * u * u * (3 * (b - c) + d - a))
    end
    local x, dx = coordinate(1)
    local y, dy = coordinate(2)
    local length = math.max(math.sqrt(dx * dx + dy * dy), 0.001)
    return x, y, dx / length, dy / length
end

-- A leaf or a flame: a band along the curve through points { x, y, … }. It is widest in the middle and ends
-- in a tip. `root` is its width at the beginning, as a share of `width` (default: 0.4).
function shapes.leaf(points, width, root)
    root = root or 0.4
    local left, right = {}, {}
    local steps = 8
    for i = 0, steps do
        local share = i / steps
        local x, y, dx, dy = shapes.along(points, share)
        local half = width / 2 * (share < 0.45 and root + (1 - root) * math.sin(share / 0.45 * math.pi / 2)
            or math.cos((share - 0.45) / 0.55 * math.pi / 2))
        append(left, x - dy * half, y + dx * half)
        if i < steps then append(right, x + dy * half, y - dx * half) end
    end
    for i = #right - 1, 1, -2 do append(left, right[i], right[i + 1]) end
    return shapes.curve(left, true)
end

-- The surface of water from x1 to x2, and one more wavelength on both sides. It is filled down to `bottom`, or
-- an open line if `bottom` is left out.
function shapes.wave(x1, x2, y, height, length, bottom, phase)
    local points = {}
    for x = x1 - length, x2 + length, length / 8 do
        append(points, x, y + math.sin((x / length + (phase or 0)) * 2 * math.pi) * height)
    end
    local shape = shapes.curve(points)
    if bottom then append(shape, "L", points[#points - 1], bottom, "L", points[1], bottom, "Z") end
    return shape
end

-- Fills the shape, or draws its line, in one colour or gradient.
function shapes.fill(c, shape, paint)
    c:path(shape)
    if shape.width then c:stroke(paint, shape.width) else c:fill(paint) end
end

-- Draws the shape enlarged by `rim` pixels on all sides. This is its outline when the shape itself is drawn
-- on top.
function shapes.outline(c, shape, paint, rim)
    c:path(shape)
    c:stroke(paint, (shape.width or 0) + 2 * rim)
    if not shape.width then
        c:path(shape)
        c:fill(paint)
    end
end

-- Draws the shape in its colour, with a darker patch at the lower left and a lighter one at the upper right. The
-- darker patch is `depth` pixels wide, the lighter one about half as wide. Lines only get a darker edge. To shade
-- another path than the shape's, pass a function draw(dx, dy) that adds this path, moved by (dx, dy).
function shapes.shade(c, shape, colour, depth, dark, light, draw)
    draw = draw or function(dx, dy)
        c:save()
        c:translate(dx, dy)
        c:path(shape)
        c:restore()
    end
    dark, light = dark or palette.dark(colour), light or palette.light(colour)
    if shape.width then
        draw(0, 0)
        c:stroke(dark, shape.width)
        draw(depth * 0.25, -depth * 0.25)
        c:stroke(colour, math.max(1, shape.width - depth * 0.7))
        return
    end
    draw(0, 0)
    c:fill(colour)
    c:save()
    draw(0, 0)
    c:clip()
    for _, patch in ipairs { { depth, dark }, { -depth * 0.55, light } } do
        c:rectangle(-9999, -9999, 19998, 19998)
        draw(patch[1], -patch[1])
        c:fill(patch[2], true)
    end
    c:restore()
end

return shapes
