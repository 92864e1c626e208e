#include "Canvas.h"

#include <lua.hpp>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <string_view>
#include <vector>

namespace {
constexpr const char* TypeName = "Canvas";

double number(lua_State* L, int index) { return luaL_checknumber(L, index); }

double element(lua_State* L, int table, int i, double otherwise = 0) {
    lua_rawgeti(L, table, i);
    const double value = lua_isnil(L, -1) ? otherwise : luaL_checknumber(L, -1);
    lua_pop(L, 1);
    return value;
}

void addStops(lua_State* L, int paint, cairo_pattern_t* gradient) {
    for (size_t i = 1; i <= lua_objlen(L, paint); i++) {
        lua_rawgeti(L, paint, static_cast<int>(i)); // { offset, colour }
        const int stop = lua_gettop(L);
        lua_rawgeti(L, stop, 2);
        const int colour = lua_gettop(L);
        cairo_pattern_add_color_stop_rgba(gradient, element(L, stop, 1), element(L, colour, 1),
                                          element(L, colour, 2), element(L, colour, 3),
                                          element(L, colour, 4, 1));
        lua_settop(L, stop - 1);
    }
}

// A paint is a colour { r, g, b, a }, each from 0 to 1, or a gradient:
//     { linear = { x1, y1, x2, y2 }, { 0, colour }, …, { 1, colour } }
//     { radial = { x, y, radius }, { 0, colour }, …, { 1, colour } }
void setPaint(lua_State* L, cairo_t* c, int paint) {
    luaL_checktype(L, paint, LUA_TTABLE);
    cairo_pattern_t* gradient = nullptr;
    lua_getfield(L, paint, "linear");
    lua_getfield(L, paint, "radial");
    const int linear = lua_gettop(L) - 1, radial = linear + 1;
    if (lua_istable(L, linear))
        gradient = cairo_pattern_create_linear(element(L, linear, 1), element(L, linear, 2),
                                               element(L, linear, 3), element(L, linear, 4));
    else if (lua_istable(L, radial)) {
        const double x = element(L, radial, 1), y = element(L, radial, 2);
        gradient = cairo_pattern_create_radial(x, y, 0, x, y, element(L, radial, 3));
    }
    lua_pop(L, 2);
    if (!gradient) {
        cairo_set_source_rgba(c, element(L, paint, 1), element(L, paint, 2), element(L, paint, 3),
                              element(L, paint, 4, 1));
        return;
    }
    addStops(L, paint, gradient);
    cairo_set_source(c, gradient);
    cairo_pattern_destroy(gradient);
}

cairo_operator_t blend(lua_State* L, int index) {
    static constexpr const char* Names[] = {"over",   "atop",   "erase",      "add",  "multiply",
                                            "screen", "source", "saturation", nullptr};
    static constexpr cairo_operator_t Operators[] = {CAIRO_OPERATOR_OVER,     CAIRO_OPERATOR_ATOP,
                                                     CAIRO_OPERATOR_DEST_OUT, CAIRO_OPERATOR_ADD,
                                                     CAIRO_OPERATOR_MULTIPLY, CAIRO_OPERATOR_SCREEN,
                                                     CAIRO_OPERATOR_SOURCE,   CAIRO_OPERATOR_HSL_SATURATION};
    return Operators[luaL_checkoption(L, index, "over", Names)];
}

// Adds a shape to the path. A shape is a flat list: "M", x, y, "L", x, y, "C", x1, y1, x2, y2, x, y, "Z".
int path(lua_State* L) {
    cairo_t* c = toCanvas(L, 1);
    luaL_checktype(L, 2, LUA_TTABLE);
    const int count = static_cast<int>(lua_objlen(L, 2));
    for (int i = 1; i <= count;) {
        lua_rawgeti(L, 2, i);
        const char command = *luaL_checkstring(L, -1);
        lua_pop(L, 1);
        const auto at = [&](int offset) { return element(L, 2, i + offset); };
        switch (command) {
        case 'M': cairo_move_to(c, at(1), at(2)), i += 3; break;
        case 'L': cairo_line_to(c, at(1), at(2)), i += 3; break;
        case 'C': cairo_curve_to(c, at(1), at(2), at(3), at(4), at(5), at(6)), i += 7; break;
        case 'Z': cairo_close_path(c), i += 1; break;
        default: return luaL_error(L, "unknown path command %c", command);
        }
    }
    return 0;
}

int fill(lua_State* L) {
    cairo_t* c = toCanvas(L, 1);
    setPaint(L, c, 2);
    cairo_set_fill_rule(c, lua_toboolean(L, 3) ? CAIRO_FILL_RULE_EVEN_ODD : CAIRO_FILL_RULE_WINDING);
    cairo_fill(c);
    return 0;
}

int stroke(lua_State* L) {
    cairo_t* c = toCanvas(L, 1);
    setPaint(L, c, 2);
    cairo_set_line_width(c, number(L, 3));
    std::vector<double> dashes;
    if (lua_istable(L, 4))
        for (size_t i = 1; i <= lua_objlen(L, 4); i++) dashes.push_back(element(L, 4, static_cast<int>(i)));
    cairo_set_dash(c, dashes.data(), static_cast<int>(dashes.size()), 0);
    cairo_stroke(c);
    return 0;
}

// Replaces each of `count` pixels by the average of the pixels up to `radius` places away. The pixels are
// `step` bytes apart. `line` is only a buffer.
void average(unsigned char* pixels, int count, ptrdiff_t step, int radius, std::vector<unsigned char>& line) {
    line.resize(static_cast<size_t>(count) * 4);
    for (int i = 0; i < count; i++) std::memcpy(&line[static_cast<size_t>(i) * 4], pixels + i * step, 4);
    const int size = 2 * radius + 1;
    for (int channel = 0; channel < 4; channel++) {
        const auto at = [&](int i) {
            return i < 0 || i >= count ? 0 : line[static_cast<size_t>(i) * 4 + channel];
        };
        int sum = 0;
        for (int i = -radius; i < radius; i++) sum += at(i);
        for (int i = 0; i < count; i++) {
            sum += at(i + radius);
            pixels[i * step + channel] = static_cast<unsigned char>((sum + size / 2) / size);
            sum -= at(i - radius);
        }
    }
}

// Blurs the picture. Three passes of a moving average look nearly like a Gaussian blur.
int blur(lua_State* L) {
    cairo_surface_t* surface = cairo_get_target(toCanvas(L, 1));
    const int radius = std::max(1, static_cast<int>(std::lround(number(L, 2) / 2)));
    cairo_surface_flush(surface);
    unsigned char* pixels = cairo_image_surface_get_data(surface);
    const ptrdiff_t stride = cairo_image_surface_get_stride(surface);
    const int width = cairo_image_surface_get_width(surface),
              height = cairo_image_surface_get_height(surface);
    std::vector<unsigned char> line;
    for (int pass = 0; pass < 3; pass++) {
        for (int y = 0; y < height; y++) average(pixels + y * stride, width, 4, radius, line);
        for (int x = 0; x < width; x++) average(pixels + x * 4, height, stride, radius, line);
    }
    cairo_surface_mark_dirty(surface);
    return 0;
}

int draw(lua_State* L) {
    cairo_t* c = toCanvas(L, 1);
    cairo_set_source_surface(c, cairo_get_target(toCanvas(L, 2)), luaL_optnumber(L, 3, 0),
                             luaL_optnumber(L, 4, 0));
    cairo_set_operator(c, blend(L, 6));
    cairo_paint_with_alpha(c, luaL_optnumber(L, 5, 1));
    cairo_set_operator(c, CAIRO_OPERATOR_OVER);
    return 0;
}

int ungroup(lua_State* L) {
    cairo_t* c = toCanvas(L, 1);
    cairo_pop_group_to_source(c);
    cairo_set_operator(c, blend(L, 3));
    cairo_paint_with_alpha(c, luaL_optnumber(L, 2, 1));
    cairo_set_operator(c, CAIRO_OPERATOR_OVER);
    return 0;
}

int size(lua_State* L) {
    cairo_surface_t* surface = cairo_get_target(toCanvas(L, 1));
    lua_pushinteger(L, cairo_image_surface_get_width(surface));
    lua_pushinteger(L, cairo_image_surface_get_height(surface));
    return 2;
}

using Function = int(lua_State* L);

// Wraps a call of cairo that takes numbers only.
template<auto Call, typename... Numbers> int numbers(lua_State* L) {
    [&]<size_t... I>(std::index_sequence<I...>) {
        Call(toCanvas(L, 1), number(L, static_cast<int>(I) + 2)...);
    }
    (std::index_sequence_for<Numbers...>());
    return 0;
}

template<auto Call> struct Wrapped;
template<typename... Numbers, void (*Call)(cairo_t*, Numbers...)> struct Wrapped<Call> {
    static constexpr Function* function = numbers<Call, Numbers...>;
};

constexpr luaL_Reg Methods[] = {
    // Transformations. `save` and `restore` include the transformation and the clip, but not the path.
    {"save", Wrapped<cairo_save>::function},
    {"restore", Wrapped<cairo_restore>::function},
    {"translate", Wrapped<cairo_translate>::function},
    {"scale", Wrapped<cairo_scale>::function},
    {"rotate", // in degrees, clockwise
     [](lua_State* L) {
         cairo_rotate(toCanvas(L, 1), number(L, 2) * std::numbers::pi / 180);
         return 0;
     }},
    {"transform", // x' = a x + c y + e, y' = b x + d y + f
     [](lua_State* L) {
         const cairo_matrix_t matrix{number(L, 2), number(L, 3), number(L, 4),
                                     number(L, 5), number(L, 6), number(L, 7)};
         cairo_transform(toCanvas(L, 1), &matrix);
         return 0;
     }},
    // The path. `fill`, `stroke` and `clip` use it and then clear it.
    {"path", path},
    {"move", Wrapped<cairo_move_to>::function},
    {"line", Wrapped<cairo_line_to>::function},
    {"curve", Wrapped<cairo_curve_to>::function},
    {"rectangle", Wrapped<cairo_rectangle>::function},
    {"close", Wrapped<cairo_close_path>::function},
    {"fill", fill},     // (paint[, true for the even-odd rule])
    {"stroke", stroke}, // (paint, width[, dashes])
    {"clip",            // ([true for the even-odd rule])
     [](lua_State* L) {
         cairo_set_fill_rule(toCanvas(L, 1),
                             lua_toboolean(L, 2) ? CAIRO_FILL_RULE_EVEN_ODD : CAIRO_FILL_RULE_WINDING);
         cairo_clip(toCanvas(L, 1));
         return 0;
     }},
    {"paint",
     [](lua_State* L) {
         setPaint(L, toCanvas(L, 1), 2);
         cairo_paint(toCanvas(L, 1));
         return 0;
     }},
    // Everything drawn between group() and ungroup([opacity[, blend]]) is put on the canvas as one picture.
    {"group", Wrapped<cairo_push_group>::function},
    {"ungroup", ungroup},
    {"draw", draw}, // (canvas[, x, y[, opacity[, blend]]])
    {"blur", blur}, // the whole picture, by a radius in pixels
    {"smooth",      // (true or false) whether edges are antialiased
     [](lua_State* L) {
         cairo_set_antialias(toCanvas(L, 1),
                             lua_toboolean(L, 2) ? CAIRO_ANTIALIAS_DEFAULT : CAIRO_ANTIALIAS_NONE);
         return 0;
     }},
    {"size", size},
    {"__gc",
     [](lua_State* L) {
         cairo_destroy(toCanvas(L, 1));
         return 0;
     }},
    {nullptr, nullptr}};

int create(lua_State* L) {
    // Lua counts only a few bytes for each picture and would collect garbage too late, so this does it after
    // every 200 MB of pictures.
    static double sinceCollection = 0;
    const int width = static_cast<int>(luaL_checkinteger(L, 1)),
              height = static_cast<int>(luaL_checkinteger(L, 2));
    sinceCollection += 4.0 * width * height;
    if (sinceCollection > 200e6) {
        lua_gc(L, LUA_GCCOLLECT, 0);
        sinceCollection = 0;
    }
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS) return luaL_error(L, "no such size");
    cairo_t* c = cairo_create(surface);
    cairo_surface_destroy(surface);
    cairo_set_line_cap(c, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(c, CAIRO_LINE_JOIN_ROUND);
    *static_cast<cairo_t**>(lua_newuserdata(L, sizeof(cairo_t*))) = c;
    luaL_getmetatable(L, TypeName);
    lua_setmetatable(L, -2);
    return 1;
}
}

cairo_t* toCanvas(lua_State* L, int index) {
    return *static_cast<cairo_t**>(luaL_checkudata(L, index, TypeName));
}

void registerCanvas(lua_State* L) {
    luaL_newmetatable(L, TypeName);
    luaL_register(L, nullptr, Methods);
    lua_pushvalue(L, -1);
    lua_setfield(L, -2, "__index");
    lua_pop(L, 1);
    lua_register(L, "canvas", create);
}
