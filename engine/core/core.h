// The object model in one piece: whoever defines or uses classes includes this.
#pragma once

#include "core/Class.h"
#include "core/Convert.h"
#include "core/Error.h"
#include "core/Function.h"
#include "core/List.h"
#include "core/Map.h"
#include "core/Object.h"
#include "core/Value.h"
