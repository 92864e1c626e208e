// Includes the whole object model. Include this to define or use classes.
#pragma once

#include "core/Class.h"
#include "core/Convert.h"
#include "core/Error.h"
#include "core/Function.h"
#include "core/List.h"
#include "core/Map.h"
#include "core/Object.h"
#include "core/Value.h"
