#pragma once
#include <gtest/gtest.h>

#include "engine/objects/world.h"
#include "game/precompiled.h"
