#include "hxvlc/util/Handle.h"

#include "core/Clock.h"
#include "video/Vlc.h"

const Class& Handle::classTable() {
    static const Class& table = define<Handle>("hxvlc.util.Handle")
                                    .staticMethod("init", &Handle::init, {nullptr})
                                    .staticMethod("initAsync", &Handle::init, {nullptr});
    return table;
}

void Handle::init(const List<std::string>& /*options*/) {
    // Virtual time is for tests. Few of them show a film, so the library is loaded only when a test needs it.
    if (!Clock::isVirtual()) Vlc::start();
}
