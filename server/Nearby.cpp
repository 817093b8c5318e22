#include "server/Nearby.h"

#include <numbers>

namespace {

constexpr double EarthRadius = 6371000; // m
constexpr double Lifetime = 5;          // s, of the tree

// Squared distance in a straight line, which orders players as the distance along the surface does.
double Squared(const Nearby::Point& a, const Nearby::Point& b)
{
    double sum = 0;
    for (size_t axis = 0; axis < a.size(); ++axis)
        sum += (a[axis] - b[axis]) * (a[axis] - b[axis]);
    return sum;
}

} // namespace

void Nearby::Put(int64_t account, double latitude, double longitude)
{
    const double degree = std::numbers::pi / 180;
    const double up = latitude * degree, around = longitude * degree;
    places[account] = {std::cos(up) * std::cos(around), std::cos(up) * std::sin(around), std::sin(up)};
}

void Nearby::BuildTree(Part part, size_t axis)
{
    if (part.size() < 2)
        return;
    const size_t middle = part.size() / 2;
    std::nth_element(part.begin(), part.begin() + std::ptrdiff_t(middle), part.end(),
                     [axis](const Node& a, const Node& b) { return a.at[axis] < b.at[axis]; });
    BuildTree(part.first(middle), (axis + 1) % 3);
    BuildTree(part.subspan(middle + 1), (axis + 1) % 3);
}

// `found` is a heap with the farthest player on top.
void Nearby::Search(std::span<const Node> part, size_t axis, const Node& from, size_t most,
                    std::vector<Neighbour>& found)
{
    if (part.empty())
        return;
    const size_t middle = part.size() / 2;
    const Node& here = part[middle];
    const Neighbour neighbour{Squared(here.at, from.at), here.account};
    if (here.account != from.account && (found.size() < most || neighbour < found.front())) {
        found.push_back(neighbour);
        std::push_heap(found.begin(), found.end());
        if (found.size() > most) {
            std::pop_heap(found.begin(), found.end());
            found.pop_back();
        }
    }
    const double across = from.at[axis] - here.at[axis];
    const auto less = part.first(middle), more = part.subspan(middle + 1);
    Search(across < 0 ? less : more, (axis + 1) % 3, from, most, found);
    if (found.size() < most || across * across < found.front().distance)
        Search(across < 0 ? more : less, (axis + 1) % 3, from, most, found);
}

std::vector<Nearby::Neighbour> Nearby::Find(int64_t account, size_t most, double now,
                                            const std::function<bool(int64_t)>& isHere)
{
    const auto own = places.find(account);
    if (own == places.end())
        return {};
    if (treeBuiltAt < 0 || now > treeBuiltAt + Lifetime) {
        treeBuiltAt = now;
        tree.clear();
        for (auto& [id, place] : places)
            if (isHere(id))
                tree.push_back({place, id});
        BuildTree(tree, 0);
    }
    std::vector<Neighbour> found;
    Search(tree, 0, {own->second, account}, most, found);
    std::sort_heap(found.begin(), found.end());
    std::erase_if(found, [&](const Neighbour& one) { return !isHere(one.account); });
    for (Neighbour& one : found)
        one.distance = 2 * EarthRadius * std::asin(std::min(std::sqrt(one.distance) / 2, 1.0));
    return found;
}
