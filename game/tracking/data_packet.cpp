#include "game/tracking/data_packet.h"

#include "engine/base/format.h"

namespace Lumora {

const uint8_t* DataPacketReader::Take(size_t size) {
    if (buffer_.size() - position_ < size)
        throw std::out_of_range(
            engine::Format("data packet: {0} bytes wanted at {1} of {2}", size, position_, buffer_.size()));
    return buffer_.data() + std::exchange(position_, position_ + size);
}

size_t DataPacketReader::CheckCount(int32_t count, size_t itemSize) const {
    if (count < 0) throw std::overflow_error(engine::Format("data packet: an array of {0} items", count));
    if (size_t(count) > (buffer_.size() - position_) / itemSize)
        throw std::out_of_range(
            engine::Format("data packet: an array of {0} items in {1} bytes", count, buffer_.size() - position_));
    return size_t(count);
}

}  // namespace Lumora
