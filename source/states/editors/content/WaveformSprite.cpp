#include "states/editors/content/WaveformSprite.h"

#include "core/Background.h"
#include "sound/SoundData.h"

#include <algorithm>
#include <cmath>

const Class& WaveformSprite::classTable() {
    static const Class& table = define<WaveformSprite, FlxSprite>("states.editors.content.WaveformSprite")
                                    .constructor<double, double>();
    return table;
}

void WaveformSprite::init(double x, double width) {
    FlxSprite::init(x);
    set_width(width);
    scrollFactor.set_x(0);
    set_active(false);
}

void WaveformSprite::read(const std::shared_ptr<const SoundData>& data, double from, double to, int rows) {
    const int request = ++request_;
    bars_.clear();
    if (!data || rows < 1) return;
    background([=] { return measure(*data, from, to, rows); },
               [request, weak = Weak<WaveformSprite>(this)](std::vector<Bar> bars) {
                   const Ref<WaveformSprite> self = weak.lock();
                   if (self && self->request_ == request) self->bars_ = std::move(bars);
               });
}

std::vector<WaveformSprite::Bar> WaveformSprite::measure(const SoundData& data, double from, double to,
                                                         int rows) {
    const auto frameAt = [&](double time) { return std::int64_t(time / 1000 * data.sampleRate()); };
    const std::int64_t first = frameAt(from), count = frameAt(to) - first;
    const std::size_t channels = std::size_t(data.channels());
    std::vector<Bar> bars;
    bars.resize(std::size_t(rows));
    if (count < rows || first + count <= 0 || first >= data.frames()) return bars;

    const std::int64_t start = std::max<std::int64_t>(first, 0);
    std::vector<float> samples(std::size_t(first + count - start) * channels);
    const std::unique_ptr<SoundReader> reader = data.open();
    reader->seek(start);
    samples.resize(reader->read(samples.data(), samples.size() / channels) * channels);

    // The first two channels are the left and right side. A mono sound is used for both.
    const std::size_t right = channels > 1 ? 1 : 0;
    std::size_t frame = 0;
    for (int row = 0; row < rows; ++row) {
        const std::int64_t end = first + count * (row + 1) / rows - start;
        float low[2] = {}, high[2] = {};
        for (; std::int64_t(frame) < end && frame * channels < samples.size(); ++frame)
            for (const std::size_t side : {std::size_t(0), std::size_t(1)}) {
                const float sample = samples[frame * channels + side * right];
                low[side] = std::min(low[side], sample);
                high[side] = std::max(high[side], sample);
            }
        bars[std::size_t(row)] = {-(low[0] + low[1]) / 2, (high[0] + high[1]) / 2};
    }
    return bars;
}

void WaveformSprite::draw() {
    if (bars_.empty()) return;
    for (const Ref<FlxCamera>& camera : cameras())
        if (camera && camera->isShown()) drawOn(*camera);
}

void WaveformSprite::drawOn(FlxCamera& camera) {
    const Place place = placeOn(camera);
    const double top = camera.viewMarginY() - place.y;
    const std::size_t first = std::size_t(std::max(0.0, top)),
                      end = std::size_t(std::clamp(top + camera.viewHeight() + 1, 0.0, double(bars_.size())));
    constexpr double loudest = 0.9; // the part of the width that the loudest sound fills
    const float middle = float(place.x + width() / 2), reach = float(width() / 2 * loudest);
    for (std::size_t row = first; row < end; ++row) {
        const Bar& bar = bars_[row];
        camera.drawList().fill(middle - bar.left * reach, float(place.y + double(row)),
                               (bar.left + bar.right) * reach, 1, std::uint32_t(color()), float(alpha()));
    }
}
