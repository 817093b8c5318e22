// A buffer with a fixed capacity that keeps the newest elements: when it is full, Add drops the oldest one.
// Element 0 is the oldest.
#pragma once

#include "engine/Common.h"

#include <stdexcept>

template <class T>
class CircularBuffer {
public:
    explicit CircularBuffer(int capacity)
    {
        if (capacity <= 0)
            throw std::invalid_argument("Must be greater than zero: capacity");
        buffer.resize(size_t(capacity));
    }

    int Capacity() const { return int(buffer.size()); }
    int Count() const { return count; }

    void Add(T item)
    {
        buffer[Slot(count)] = std::move(item);
        if (count < Capacity())
            ++count;
        else
            first = (first + 1) % Capacity();
        ++version;
    }

    const T& operator[](int index) const
    {
        Check(index, count - 1);
        return buffer[Slot(index)];
    }

    // Inserts `item` before the element at `index`; a full buffer loses its newest element. With `index`
    // equal to Count() it does the same as Add.
    void Insert(int index, T item)
    {
        Check(index, count);
        if (index == count)
            return Add(std::move(item));
        if (count < Capacity())
            ++count;
        for (int i = count - 1; i > index; --i)
            buffer[Slot(i)] = std::move(buffer[Slot(i - 1)]);
        buffer[Slot(index)] = std::move(item);
        ++version;
    }

    void RemoveAt(int index)
    {
        Check(index, count - 1);
        for (int i = index; i + 1 < count; ++i)
            buffer[Slot(i)] = std::move(buffer[Slot(i + 1)]);
        buffer[Slot(--count)] = T();
        ++version;
    }

    bool Remove(const T& item)
    {
        int index = IndexOf(item);
        if (index >= 0)
            RemoveAt(index);
        return index >= 0;
    }

    int IndexOf(const T& item) const // -1 if the buffer doesn't contain it
    {
        for (int i = 0; i < count; ++i)
            if (buffer[Slot(i)] == item)
                return i;
        return -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    void Clear()
    {
        std::fill(buffer.begin(), buffer.end(), T());
        first = count = 0;
        ++version;
    }

    void CopyTo(std::span<T> array, int arrayIndex) const
    {
        for (int i = 0; i < count; ++i)
            array[size_t(arrayIndex + i)] = buffer[Slot(i)];
    }

    // Iterates from the oldest element to the newest. Throws if the loop's body has changed the buffer.
    class Iterator {
    public:
        Iterator(const CircularBuffer& buffer, int at) : of(&buffer), index(at), version(buffer.version) {}
        const T& operator*() const { return (*of)[index]; }
        Iterator& operator++()
        {
            if (of->version != version)
                throw std::logic_error("Collection changed");
            ++index;
            return *this;
        }
        bool operator==(const Iterator& other) const { return index == other.index; }

    private:
        const CircularBuffer* of;
        int index;
        uint64_t version;
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, count}; }

private:
    size_t Slot(int index) const { return size_t((first + index) % Capacity()); }
    static void Check(int index, int last)
    {
        if (index < 0 || index > last)
            throw std::out_of_range("CircularBuffer: index out of range");
    }

    std::vector<T> buffer;
    int first = 0;
    int count = 0;
    uint64_t version = 0; // number of changes so far
};
