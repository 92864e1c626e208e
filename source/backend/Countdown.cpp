#include "backend/Countdown.h"

template<> const Class& enumTable<Countdown>() {
    static const Class& table = defineEnum<Countdown>("backend.Countdown", {{"THREE", Countdown::Three},
                                                                            {"TWO", Countdown::Two},
                                                                            {"ONE", Countdown::One},
                                                                            {"GO", Countdown::Go},
                                                                            {"START", Countdown::Start}});
    return table;
}
