// A compiled shader program. get() returns the same program for the same sources.
#pragma once

#include "core/core.h"
#include "display/Matrix.h"

class Program final : public Object {
public:
    // The location of each vertex attribute, the same in every program.
    enum Attribute {
        Position,
        TextureCoord,
        ObjectAlpha,
        Multiplier,
        Offset,
        Travel0,
        Travel1,
        Travel2,
        // `openfl_Alpha`, `openfl_ColorMultiplier` and `openfl_ColorOffset`. The standard header defines them
        // as constants, so they are attributes only in vertex shaders that do without the header. Such
        // shaders don't use `travel0` to `travel2`, so both groups share the same locations, of which some
        // graphics cards have only eight.
        StageAlpha = Travel0,
        StageMultiplier,
        StageOffset
    };

    // An empty source means the standard shader. Returns null when the sources don't compile, and logs the
    // error once.
    static Ref<Program> get(const std::string& fragment, const std::string& vertex,
                            const std::string& name = "");
    // Multiplies the texture by one colour. Nearly everything is drawn with this program.
    static const Ref<Program>& plain();
    // Like plain(), but for BlendMode::Darken: transparent parts become white, so that they don't darken
    // anything.
    static const Ref<Program>& darkening();
    // Applies a full colour transform. This is the default where plain() isn't enough.
    static const Ref<Program>& standard();

    ~Program() override;
    unsigned id() const { return id_; }
    int uniform(const std::string& name) const;
    // Binds the program. `projection` converts pixels to positions on the current target.
    void use(const float (&projection)[16]) const;

    struct Uniform {
        std::string name;
        unsigned type;
        int size, location;
        std::vector<float> initial; // the values from the source, for all array elements
    };
    // Only the uniforms that the sources declare themselves, not those of the standard header.
    const std::vector<Uniform>& uniforms() const { return uniforms_; }

private:
    explicit Program(unsigned id);
    unsigned id_;
    int matrix_;
    std::vector<Uniform> uniforms_;
    mutable std::unordered_map<std::string, int> locations_;
};
