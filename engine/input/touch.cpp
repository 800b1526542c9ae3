#include "engine/input/touch.h"

#include "engine/async/service.h"

namespace engine {

namespace {
struct Touches {
    int count = 0;
};
}  // namespace
int& TouchCount() {
    return Service<Touches>().count;
}

}  // namespace engine
