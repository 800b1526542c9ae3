// The scene tree with everything that lives in it.
#pragma once
#include "engine/objects/fields.h"
#include "engine/objects/node.h"
#include "engine/objects/world.h"
