// What nearly every file of the game uses. Heavy headers (OpenCV, JSON, the graphics library) stay in their sources.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/async/operators.h"
#include "engine/async/pool.h"
#include "engine/objects/json.h"
#include "engine/objects/scene.h"
