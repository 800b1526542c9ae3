#include "game/tracking/data_packet.h"

#include <gtest/gtest.h>

using namespace Lumora;
using Bytes = std::vector<uint8_t>;

TEST(DataPacket, WritesValuesBackToBackAndReadsThemAgain) {
    DataPacketWriter writer;
    writer.Write(7);
    writer.Write(1.5f);
    writer.WriteArray(std::vector{2.0});
    EXPECT_EQ(writer.GetBuffer(), (Bytes{7, 0, 0, 0, 0, 0, 0xC0, 0x3F, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x40}));

    DataPacketReader reader(writer.GetBuffer());
    EXPECT_EQ(reader.Read<int>(), 7);
    EXPECT_EQ(reader.Read<float>(), 1.5f);
    EXPECT_EQ(reader.ReadArray<double>(), std::vector{2.0});
    EXPECT_EQ(reader.Position(), 20u);
    EXPECT_THROW(reader.Read<bool>(), std::out_of_range);
}

TEST(DataPacket, RefusesWhatItDoesNotHold) {
    Bytes huge{0xFF, 0xFF, 0xFF, 0x7F, 1, 2, 3}, negative{0xFF, 0xFF, 0xFF, 0xFF}, shortOne{1, 2, 3}, yes{2};
    EXPECT_THROW(DataPacketReader(huge).ReadArray<double>(), std::out_of_range);  // and takes no 16 GB for it
    EXPECT_THROW(DataPacketReader(negative).ReadArray<uint8_t>(), std::overflow_error);
    EXPECT_THROW(DataPacketReader(shortOne).Read<int>(), std::out_of_range);
    EXPECT_TRUE(DataPacketReader(yes).Read<bool>());
}
