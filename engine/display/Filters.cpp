#include "display/Filters.h"

#include "display/BitmapFilter.h"

#include <epoxy/gl.h>

Ref<Texture> borrowSurface(int width, int height) {
    static auto& surfaces = *new std::vector<Ref<Texture>>;
    constexpr std::size_t mostKept = 12;
    Ref<Texture> free;
    for (const Ref<Texture>& surface : surfaces)
        if (surface->referenceCount() == 1 && surface->width() == width && surface->height() == height)
            free = surface;
    if (!free) {
        if (surfaces.size() >= mostKept)
            std::erase_if(surfaces, [](const auto& surface) { return surface->referenceCount() == 1; });
        free = surfaces.emplace_back(new Texture(width, height));
    }
    glBindFramebuffer(GL_FRAMEBUFFER, free->framebuffer());
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    return free;
}

Ref<Texture> applyFilters(const List<Ref<Object>>& filters, Ref<Texture> picture) {
    const int width = picture->width(), height = picture->height();
    for (const Ref<Object>& filter : filters) {
        const Ref<BitmapFilter> bitmapFilter = filter.as<BitmapFilter>();
        Shading* shading = bitmapFilter ? bitmapFilter->shading().get() : nullptr;
        if (!shading || !shading->program()) continue;
        const Ref<Texture> next = borrowSurface(width, height);
        const float right = float(width), bottom = float(height);
        DrawList pass;
        pass.quad({picture.get(), shading, BlendMode::Normal, true, false},
                  {{{0, 0, 0, 0}, {right, 0, 1, 0}, {right, bottom, 1, 1}, {0, bottom, 0, 1}}}, {});
        pass.draw({next.get(), width, height}, {}, {0, 0, width, height});
        picture = next;
    }
    return picture;
}
