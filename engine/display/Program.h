// A compiled shader, shared by all users of the same sources.
#pragma once

#include "core/core.h"
#include "display/Matrix.h"

class Program final : public Object {
public:
    // Where each attribute stands; programs are linked so.
    enum Attribute {
        Position,
        TextureCoord,
        ObjectAlpha,
        Multiplier,
        Offset,
        Travel0,
        Travel1,
        Travel2,
        // Small cards have no more than those eight places. The header makes constants of these three; a
        // mod's vertex source that declares all itself may have them, and nothing travels to it.
        StageAlpha = Travel0,
        StageMultiplier,
        StageOffset
    };

    // Empty sources mean the standard stage. Null, and one error line, when they don't compile.
    static Ref<Program> get(const std::string& fragment, const std::string& vertex,
                            const std::string& name = "");
    // Texture times colour, nothing else: what nearly everything is drawn with.
    static const Ref<Program>& plain();
    // The same on white, for blending that keeps the darker colour.
    static const Ref<Program>& darkening();
    // The standard look with a full colour transform.
    static const Ref<Program>& standard();

    ~Program() override;
    unsigned id() const { return id_; }
    int uniform(const std::string& name) const;
    // Binds it, with the projection from pixels of the present target.
    void use(const float (&projection)[16]) const;

    struct Uniform {
        std::string name;
        unsigned type;
        int size, location;
        std::vector<float> initial; // all its elements, as the source says
    };
    // Those that the sources declare themselves, not the header's.
    const std::vector<Uniform>& uniforms() const { return uniforms_; }

private:
    explicit Program(unsigned id);
    unsigned id_;
    int matrix_;
    std::vector<Uniform> uniforms_;
    mutable std::unordered_map<std::string, int> locations_;
};
