// A detection as bytes: its values one after the other, little-endian, without header, tags or padding. Who reads
// must ask for the same types in the same order.
#pragma once
#include <cstring>

namespace Lumora {

class DataPacket {
public:
    explicit DataPacket(std::vector<uint8_t> buffer, float timestamp = 0)
        : buffer(std::move(buffer)), timestamp(timestamp) {}
    const std::vector<uint8_t> buffer;
    const float timestamp;  // seconds since the program started
    size_t Length() const { return buffer.size(); }
};

// Any other type fails to compile with one of these texts.
template <class T>
constexpr void CheckPacketType() {
    static_assert(std::is_arithmetic_v<T>, "T must be a primitive type.");
    static_assert(
        sizeof(T) <= 8 && !std::is_same_v<T, char> && !std::is_same_v<T, wchar_t> && !std::is_same_v<T, char32_t>,
        "Unsupported type");
}

class DataPacketWriter {
public:
    template <class T>
    void Write(T value) {
        CheckPacketType<T>();
        auto* bytes = reinterpret_cast<const uint8_t*>(&value);  // this program runs on little-endian machines only
        buffer_.insert(buffer_.end(), bytes, bytes + sizeof(T));
    }
    template <class T>
    void WriteArray(const std::vector<T>& array) {
        Write(int32_t(array.size()));
        for (T value : array) Write(value);
    }
    const std::vector<uint8_t>& GetBuffer() const { return buffer_; }

private:
    std::vector<uint8_t> buffer_;
};

// Packets come from outside: reading past the end throws std::out_of_range.
class DataPacketReader {
public:
    explicit DataPacketReader(std::span<const uint8_t> buffer) : buffer_(buffer) {}  // not copied

    template <class T>
    T Read() {
        CheckPacketType<T>();
        static_assert(!std::is_same_v<T, char16_t>, "Unsupported type");  // characters are only written
        const uint8_t* bytes = Take(sizeof(T));
        if constexpr (std::is_same_v<T, bool>) return *bytes != 0;
        T value;
        std::memcpy(&value, bytes, sizeof(T));
        return value;
    }
    template <class T>
    std::vector<T> ReadArray() {
        std::vector<T> array(CheckCount(Read<int32_t>(), sizeof(T)));
        for (size_t i = 0; i < array.size(); ++i) array[i] = Read<T>();
        return array;
    }
    size_t Position() const { return position_; }

private:
    const uint8_t* Take(size_t size);
    size_t CheckCount(int32_t count, size_t itemSize) const;  // before anything is allocated

    std::span<const uint8_t> buffer_;
    size_t position_ = 0;
};

// A detection that can travel as a packet.
class IDataPacketReaderWriter {
public:
    virtual ~IDataPacketReaderWriter() = default;
    virtual void Write(DataPacketWriter&) const = 0;
    virtual void Read(DataPacketReader&) = 0;
};

}  // namespace Lumora
