// Where players are on earth, and who of them is closest. However many there are, a question costs little:
// they stand in a tree, halved by turns along the three axes of the globe, which is planted anew when
// somebody asks and it is some seconds old.
#pragma once

#include "engine/Common.h"

class Nearby {
public:
    using Point = std::array<double, 3>; // on a globe of radius 1

    void Put(int64_t account, double north, double east); // in degrees
    struct Neighbour {
        double distance; // in m
        int64_t account;
        auto operator<=>(const Neighbour&) const = default;
    };
    // The closest first; none for somebody who hasn't told where he is. Only those who are still `here`
    // count.
    std::vector<Neighbour> Find(int64_t account, size_t most, double now,
                                const std::function<bool(int64_t)>& isHere);

private:
    struct Tree {
        Point at;
        int64_t account;
    };
    using Part = std::span<Tree>;

    static void Plant(Part part, size_t axis);
    static void Search(std::span<const Tree> part, size_t axis, const Tree& from, size_t most,
                       std::vector<Neighbour>& found);

    std::unordered_map<int64_t, Point> places; // a client tells its own once, however often it comes back
    std::vector<Tree> tree;
    double plantedAt = -1;
};
