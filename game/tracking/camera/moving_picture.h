// A film made of one picture, which sways before the camera like somebody who dances. For trying things without one.
#pragma once
#include "game/tracking/camera/film.h"

namespace Lumora {

class MovingPicture final : public Film {
public:
    explicit MovingPicture(const std::filesystem::path& picture);
    void Read(int index, cv::Mat& frame) override;
    cv::Matx23d Place(int index) const;  // from pixels of the picture to those of the film, both from the top

private:
    cv::Mat picture_, background_;
};

}  // namespace Lumora
