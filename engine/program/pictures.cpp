#include "engine/program/pictures.h"

#include "engine/async/service.h"

namespace engine {

Pictures& ShownPictures() {
    return Service<Pictures>();
}

void Pictures::Add(const PictureTime& time) {
    recent_.push_back(time);
    if (recent_.size() > 300) recent_.pop_front();
    shown.Raise(time);
}

}  // namespace engine
