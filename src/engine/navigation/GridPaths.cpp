// A* on cells with eight neighbours, which never cuts corners. If the target can't be reached, it is replaced
// by the nearest cell that can, before the search. The estimate also considers the way through each portal,
// since it may be shorter.
#include "engine/navigation/GridPaths.h"

#include "engine/data/Random.h"
#include "engine/Maths.h"

COMPONENT(SmoothPath)
COMPONENT(PathSeeker)

namespace {

constexpr int PerUnit = 1000;

constexpr std::array<std::pair<int, int>, 8> Directions = {
    {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 1}, {-1, 1}, {-1, -1}, {1, -1}}};

int DiagonalDistance(Vec2 from, Vec2 to)
{
    Vec2 apart = glm::abs(to - from);
    float diagonal = std::min(apart.x, apart.y), straight = std::max(apart.x, apart.y) - diagonal;
    return int((straight + diagonal * 1.41421356f) * PerUnit);
}

bool IsInside(std::span<const Vec2> shape, Vec2 point)
{
    bool left = false, right = false;
    for (size_t i = 0; i < shape.size(); ++i) {
        Vec2 side = shape[(i + 1) % shape.size()] - shape[i];
        float turn = Cross(side, point - shape[i]);
        left |= turn > 1e-5f;
        right |= turn < -1e-5f;
    }
    return !(left && right);
}

} // namespace

GridPaths::GridPaths(World& world)
{
    world.At(Stage::Messages, [this] {
        DoUpdates();
        SearchAll();
    });
}

void GridPaths::Clear()
{
    graphs.clear();
    updates.clear();
}

uint32_t GridPaths::AddGraph(Vec2 centre, Vec2 size, float cellSize, std::function<bool(Vec2)> isWalkable)
{
    Graph& graph = graphs.emplace_back();
    graph.cellSize = cellSize;
    graph.width = std::max(int(std::ceil(size.x / cellSize)), 1);
    graph.height = std::max(int(std::ceil(size.y / cellSize)), 1);
    graph.origin = centre - Vec2(float(graph.width - 1), float(graph.height - 1)) * (cellSize * 0.5f);
    graph.version = ++versions;
    graph.isWalkable = std::move(isWalkable);
    graph.cells.resize(size_t(graph.width * graph.height));
    for (int cell = 0; cell < int(graph.cells.size()); ++cell)
        graph.cells[size_t(cell)].isWalkable = graph.isWalkable(Middle(graph, cell));
    areLinksOld = true;
    steps.reserve(graph.cells.size()); // behind the loading screen, since a search must not allocate so much
    return MaskOf(int(graphs.size()) - 1);
}

const GridPaths::Graph* GridPaths::Find(GridNode node) const
{
    if (node.graph < 0 || node.graph >= int(graphs.size()))
        return nullptr;
    const Graph& graph = graphs[size_t(node.graph)];
    return graph.version == node.version ? &graph : nullptr;
}

GridPaths::Graph* GridPaths::Find(GridNode node)
{
    return const_cast<Graph*>(static_cast<const GridPaths*>(this)->Find(node));
}

Vec2 GridPaths::Middle(const Graph& graph, int cell) const
{
    return graph.origin + Vec2(float(cell % graph.width), float(cell / graph.width)) * graph.cellSize;
}

// Calls `visit` with each cell to which a step or a link leads from this one, and with the cost, which is 0
// for a link. A diagonal step is only possible if the two straight ones beside it are.
template <class Visit>
void GridPaths::VisitNext(const Graph& graph, int cell, Visit&& visit) const
{
    const int x = cell % graph.width, y = cell / graph.width;
    auto isFree = [&graph](int atX, int atY) {
        return atX >= 0 && atY >= 0 && atX < graph.width && atY < graph.height &&
               graph.cells[size_t(atY * graph.width + atX)].isWalkable;
    };
    for (auto [dx, dy] : Directions) {
        if (!isFree(x, y) || !isFree(x + dx, y + dy) || !isFree(x + dx, y) || !isFree(x, y + dy))
            continue;
        const float length = dx != 0 && dy != 0 ? 1.41421356f : 1.0f;
        visit(cell + dy * graph.width + dx, int(graph.cellSize * PerUnit * length));
    }
    for (auto [from, to] : graph.links)
        if (from == cell)
            visit(to, 0);
}

void GridPaths::Queue(Update update)
{
    updates.push_back(std::move(update));
}

void GridPaths::DoUpdates()
{
    for (const Update& update : updates)
        Do(update);
    updates.clear();
    if (std::exchange(areLinksOld, false) && makeLinks)
        makeLinks();
}

void GridPaths::Do(const Update& update)
{
    areLinksOld |= update.kind != Update::Kind::SetTag;
    for (size_t g = 0; g < graphs.size(); ++g) {
        Graph& graph = graphs[g];
        if (!(MaskOf(int(g)) & update.graphMask))
            continue;
        for (int at = 0; at < int(graph.cells.size()); ++at) {
            const Vec2 middle = Middle(graph, at);
            if (!update.bounds.Contains(middle) || (!update.shape.empty() && !IsInside(update.shape, middle)))
                continue;
            Cell& cell = graph.cells[size_t(at)];
            switch (update.kind) {
            case Update::Kind::Recheck:
                cell.isWalkable = graph.isWalkable(middle);
                break;
            case Update::Kind::SetWalkable:
                cell.isWalkable = true;
                break;
            case Update::Kind::SetTag:
                cell.tag = uint8_t(update.tag);
                break;
            }
        }
    }
}

// Returns the nearest cell that fits, or -1.
template <class Fits>
int GridPaths::NearestCell(const Graph& graph, Vec2 point, Fits&& fits) const
{
    const Vec2 place = (point - graph.origin) / graph.cellSize;
    const int centreX = std::clamp(int(std::lround(std::clamp(place.x, -1e6f, 1e6f))), 0, graph.width - 1);
    const int centreY = std::clamp(int(std::lround(std::clamp(place.y, -1e6f, 1e6f))), 0, graph.height - 1);
    if (const int middle = centreY * graph.width + centreX; fits(middle))
        return middle;
    // Searches square rings around the cell. After the first match some more are searched, since the corners
    // of a ring are farther away than the sides of the next ones.
    int best = -1;
    float bestDistance = std::numeric_limits<float>::max();
    int last = std::max(graph.width, graph.height);
    for (int ring = 1; ring <= last; ++ring) {
        auto look = [&](int x, int y) {
            if (x < 0 || y < 0 || x >= graph.width || y >= graph.height || !fits(y * graph.width + x))
                return;
            Vec2 away = Middle(graph, y * graph.width + x) - point;
            if (float distance = LengthSquared(away); distance < bestDistance) {
                if (best < 0)
                    last = std::min(last, ring + ring / 2 + 1);
                bestDistance = distance;
                best = y * graph.width + x;
            }
        };
        for (int along = -ring; along <= ring; ++along) {
            look(centreX + along, centreY - ring);
            look(centreX + along, centreY + ring);
            if (std::abs(along) != ring) {
                look(centreX - ring, centreY + along);
                look(centreX + ring, centreY + along);
            }
        }
    }
    return best;
}

// Returns the cell nearest to the point to which a path from the start can lead.
int GridPaths::NearestReachable(const Graph& graph, int start, Vec2 point) const
{
    PoolVector<uint8_t> isReached(graph.cells.size());
    PoolVector<int> reached;
    auto reach = [&](int cell, int) {
        if (!std::exchange(isReached[size_t(cell)], true))
            reached.push_back(cell);
    };
    reach(start, 0);
    for (size_t i = 0; i < reached.size(); ++i)
        VisitNext(graph, reached[i], reach);
    // A path can lead through portals, but never ends in one.
    for (auto [from, to] : graph.links)
        isReached[size_t(from)] = isReached[size_t(to)] = false;
    return NearestCell(graph, point, [&](int cell) { return isReached[size_t(cell)] != 0; });
}

GridNode GridPaths::Nearest(Vec2 point, uint32_t graphMask, bool walkableOnly) const
{
    GridNode best;
    float bestDistance = std::numeric_limits<float>::max();
    for (size_t g = 0; g < graphs.size(); ++g) {
        if (!(MaskOf(int(g)) & graphMask))
            continue;
        int cell = NearestCell(graphs[g], point, [&](int at) {
            return !walkableOnly || graphs[g].cells[size_t(at)].isWalkable;
        });
        if (cell < 0)
            continue;
        float distance = LengthSquared(Middle(graphs[g], cell) - point);
        if (distance < bestDistance) {
            bestDistance = distance;
            best = {int(g), cell, graphs[g].version};
        }
    }
    return best;
}

Vec2 GridPaths::PositionOf(GridNode node) const
{
    const Graph* graph = Find(node);
    return graph ? Middle(*graph, node.cell) : Vec2(0.0f);
}

bool GridPaths::IsWalkable(GridNode node) const
{
    const Graph* graph = Find(node);
    return graph && graph->cells[size_t(node.cell)].isWalkable;
}

int GridPaths::TagOf(GridNode node) const
{
    const Graph* graph = Find(node);
    return graph ? graph->cells[size_t(node.cell)].tag : 0;
}

bool GridPaths::HasAllNeighbours(GridNode node) const
{
    size_t count = 0;
    if (const Graph* graph = Find(node))
        VisitNext(*graph, node.cell, [&](int, int cost) { count += cost > 0; });
    return count == Directions.size();
}

void GridPaths::SetWalkable(GridNode node, bool walkable)
{
    if (Graph* graph = Find(node))
        graph->cells[size_t(node.cell)].isWalkable = walkable;
}

void GridPaths::SetTag(GridNode node, int tag)
{
    if (Graph* graph = Find(node))
        graph->cells[size_t(node.cell)].tag = uint8_t(tag);
}

void GridPaths::Link(GridNode from, GridNode to)
{
    if (Graph* graph = Find(from); graph && graph == Find(to))
        graph->links.emplace_back(from.cell, to.cell);
}

bool GridPaths::IsLinked(GridNode from, GridNode to) const
{
    bool isLinked = false;
    if (const Graph* graph = Find(from); graph && graph == Find(to))
        VisitNext(*graph, from.cell, [&](int next, int) { isLinked |= next == to.cell; });
    return isLinked;
}

void GridPaths::ClearLinks(GridNode node)
{
    if (Graph* graph = Find(node))
        std::erase_if(graph->links,
                      [&](auto& link) { return link.first == node.cell || link.second == node.cell; });
}

// Searches from the start, lowest estimate first, until it reaches the goal or the cost limit. Returns the
// last cell, or -1.
template <class Estimate>
int GridPaths::SearchFrom(const Graph& graph, const PathSeeker& seeker, int start, Estimate&& estimate,
                          int goal, int limit)
{
    struct Open {
        int estimate, cell;
    };
    PoolVector<Open> open; // a heap, the lowest estimate first
    open.reserve(graph.cells.size());
    steps.assign(graph.cells.size(), Step());
    auto later = [](const Open& a, const Open& b) { return a.estimate > b.estimate; };
    auto reach = [&](int cell, int cost, int from) {
        Step& step = steps[size_t(cell)];
        if (step.cost <= cost)
            return;
        step = {cost, from, false};
        open.push_back({cost + estimate(cell), cell});
        std::push_heap(open.begin(), open.end(), later);
    };
    reach(start, 0, -1);
    while (!open.empty()) {
        std::pop_heap(open.begin(), open.end(), later);
        const int cell = open.back().cell;
        open.pop_back();
        Step& step = steps[size_t(cell)];
        if (std::exchange(step.isDone, true))
            continue;
        if (cell == goal || step.cost >= limit)
            return cell;
        VisitNext(graph, cell, [&](int next, int cost) {
            reach(next, step.cost + cost + seeker.tagPenalties[graph.cells[size_t(next)].tag & 31], cell);
        });
    }
    return -1;
}

int GridPaths::SearchTo(const Graph& graph, const PathSeeker& seeker, int start, int target)
{
    const Vec2 end = Middle(graph, target);
    auto estimate = [&](int cell) {
        const Vec2 here = Middle(graph, cell);
        int best = DiagonalDistance(here, end);
        for (auto [from, to] : graph.links)
            best = std::min(best, DiagonalDistance(here, Middle(graph, from)) +
                                      DiagonalDistance(Middle(graph, to), end));
        return best;
    };
    return SearchFrom(graph, seeker, start, estimate, target, std::numeric_limits<int>::max());
}

int GridPaths::SearchAway(const Graph& graph, const PathSeeker& seeker, int start)
{
    SearchFrom(graph, seeker, start, [](int) { return 0; }, -1, seeker.fleeLength + seeker.fleeSpread);
    // Chooses a cell that is as far away as requested, or one of the farthest, preferably in the direction
    // away from the danger.
    int farthest = 0;
    for (size_t cell = 0; cell < graph.cells.size(); ++cell)
        if (steps[cell].isDone)
            farthest = std::max(farthest, steps[cell].cost);
    int enough = std::min(seeker.fleeLength, farthest - seeker.fleeSpread);
    Vec2 from = Middle(graph, start), away = Normalized(from - seeker.target);
    int best = start;
    float bestScore = -std::numeric_limits<float>::max();
    for (size_t cell = 0; cell < graph.cells.size(); ++cell) {
        if (!steps[cell].isDone || steps[cell].cost < enough)
            continue;
        float straight = glm::dot(Normalized(Middle(graph, int(cell)) - from), away);
        float score = straight * seeker.fleeAim + Random::Local().Unit() * (1.0f - seeker.fleeAim);
        if (score > bestScore) {
            bestScore = score;
            best = int(cell);
        }
    }
    return best;
}

void GridPaths::Search(PathSeeker& seeker)
{
    Path& path = seeker.found;
    path.points.clear();
    path.nodes.clear();
    path.length = 0.0f;
    path.error = true;
    GridNode begin = Nearest(seeker.start, seeker.graphMask, true);
    if (!begin)
        return;
    const Graph& graph = graphs[size_t(begin.graph)];
    path.error = false;

    bool reachesTarget = false;
    int last;
    if (seeker.isFleeing) {
        last = SearchAway(graph, seeker, begin.cell);
    } else {
        int target = NearestReachable(graph, begin.cell, seeker.target);
        if (target < 0)
            target = begin.cell;
        last = SearchTo(graph, seeker, begin.cell, target);
        reachesTarget = glm::distance(Middle(graph, target), seeker.target) < graph.cellSize;
    }
    for (int cell = last; cell >= 0; cell = steps[size_t(cell)].from) {
        path.nodes.push_back({begin.graph, cell, graph.version});
        path.points.push_back(Middle(graph, cell));
    }
    std::reverse(path.nodes.begin(), path.nodes.end());
    std::reverse(path.points.begin(), path.points.end());
    path.points.front() = seeker.start;
    if (reachesTarget) {
        if (path.points.size() == 1)
            path.points.push_back(seeker.target);
        else
            path.points.back() = seeker.target;
    }
}

void GridPaths::SearchAll()
{
    size_t count = waiting.size();
    for (size_t i = 0; i < count; ++i) {
        PathSeeker* seeker = waiting[i];
        if (!seeker || !seeker->answer)
            continue;
        Search(*seeker);
        Path& path = seeker->found;
        PoolVector<PathModifier*> modifiers;
        if (!path.error)
            for (Component* component : seeker->gameObject().Components())
                if (auto* modifier = As<PathModifier>(component))
                    modifiers.insert(
                        std::ranges::upper_bound(modifiers, modifier->Order(), {}, &PathModifier::Order),
                        modifier);
        for (PathModifier* modifier : modifiers)
            modifier->Apply(path);
        for (size_t p = 1; p < path.points.size(); ++p)
            path.length += glm::distance(path.points[p - 1], path.points[p]);
        PathSeeker::Answer answer = std::exchange(seeker->answer, nullptr);
        if (seeker->requester)
            answer(path);
    }
    waiting.erase(waiting.begin(), waiting.begin() + std::ptrdiff_t(count));
}

void PathSeeker::Request(Vec2 from, Vec2 to, Answer newAnswer, const Component* newRequester)
{
    start = from;
    target = to;
    if (!answer)
        World::Current().Get<GridPaths>().waiting.emplace_back(this);
    answer = std::move(newAnswer);
    requester = newRequester ? newRequester : this;
}

void PathSeeker::FindPath(Vec2 from, Vec2 to, Answer newAnswer, const Component* newRequester)
{
    isFleeing = false;
    Request(from, to, std::move(newAnswer), newRequester);
}

void PathSeeker::FindPathAway(Vec2 from, Vec2 avoid, int length, float aim, int spread, Answer newAnswer,
                              const Component* newRequester)
{
    isFleeing = true;
    fleeLength = length;
    fleeAim = aim;
    fleeSpread = spread;
    Request(from, avoid, std::move(newAnswer), newRequester);
}

void PathSeeker::Cancel()
{
    if (!answer)
        return;
    answer = nullptr;
    std::erase_if(World::Current().Get<GridPaths>().waiting, [this](auto& seeker) { return seeker == this; });
}

void SmoothPath::Apply(Path& path)
{
    PoolVector<Vec2> fine;
    for (size_t i = 0; i + 1 < path.points.size(); ++i) {
        Vec2 a = path.points[i], b = path.points[i + 1];
        int pieces = std::max(int(std::ceil(glm::distance(a, b) / std::max(maxSegmentLength, 0.01f))), 1);
        for (int piece = 0; piece < pieces; ++piece)
            fine.push_back(a + (b - a) * (float(piece) / float(pieces)));
    }
    if (!path.points.empty())
        fine.push_back(path.points.back());
    for (int round = 0; round < iterations && fine.size() > 2; ++round) {
        Vec2 before = fine[0];
        for (size_t i = 1; i + 1 < fine.size(); ++i) {
            Vec2 here = fine[i];
            fine[i] = Lerp(here, (before + fine[i + 1]) * 0.5f, strength);
            before = here;
        }
    }
    path.points.assign(fine.begin(), fine.end());
}
