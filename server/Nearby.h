// Finds the players who are geographically closest to a given player. Their positions are in a k-d tree, so a
// search is fast however many there are. A search rebuilds the tree if it is older than a few seconds.
#pragma once

#include "engine/Common.h"

class Nearby {
public:
    using Point = std::array<double, 3>; // on a globe of radius 1

    void Put(int64_t account, double latitude, double longitude); // in degrees
    struct Neighbour {
        double distance; // in m; during a search, the square of the distance through the globe
        int64_t account;
        auto operator<=>(const Neighbour&) const = default;
    };
    // Returns the closest players, nearest first, or nothing if the position of `account` is unknown. Leaves
    // out players for whom `isHere` is false.
    std::vector<Neighbour> Find(int64_t account, size_t most, double now,
                                const std::function<bool(int64_t)>& isHere);

private:
    struct Node {
        Point at;
        int64_t account;
    };
    using Part = std::span<Node>;

    static void BuildTree(Part part, size_t axis);
    static void Search(std::span<const Node> part, size_t axis, const Node& from, size_t most,
                       std::vector<Neighbour>& found);

    std::unordered_map<int64_t, Point> places; // kept after a logout: a client sends its position only once
    std::vector<Node> tree;
    double treeBuiltAt = -1;
};
