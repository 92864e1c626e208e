// The stage named "stage": the pier.
#pragma once

#include "backend/BaseStage.h"

class StageWeek1 final : public BaseStage {
public:
    static const Class& classTable();
    void create() override;
};
