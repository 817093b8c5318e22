// A* on cells with eight neighbours, which never cuts corners. Connected areas are known in advance, so a
// target that can't be reached is replaced by the nearest cell that can, before the search. The estimate also
// considers the way through each portal, since it may be shorter.
#include "engine/navigation/GridPaths.h"

#include "engine/data/Random.h"
#include "engine/Maths.h"

COMPONENT(SmoothPath)
COMPONENT(PathSeeker)

namespace {

constexpr int PerUnit = 1000;

// Directions, straight ones first. A diagonal one is only open if the two straight ones beside it are.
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
    links.clear();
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
    FindNeighboursAround(graph, 0, 0, graph.width - 1, graph.height - 1);
    areLinksOld = true;

    // Allocates the memory for searches behind the loading screen, instead of in the first search.
    graph.areas.reserve(graph.cells.size());
    frontier.reserve(graph.cells.size());
    open.reserve(graph.cells.size());
    if (steps.size() < graph.cells.size())
        steps.resize(graph.cells.size());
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

int GridPaths::CellAt(const Graph& graph, Vec2 point) const
{
    Vec2 place = (point - graph.origin) / graph.cellSize;
    int x = std::clamp(int(std::lround(std::clamp(place.x, -1e6f, 1e6f))), 0, graph.width - 1);
    int y = std::clamp(int(std::lround(std::clamp(place.y, -1e6f, 1e6f))), 0, graph.height - 1);
    return y * graph.width + x;
}

void GridPaths::FindNeighbours(Graph& graph, int cell)
{
    int x = cell % graph.width, y = cell / graph.width;
    auto isFree = [&](int atX, int atY) {
        return atX >= 0 && atY >= 0 && atX < graph.width && atY < graph.height &&
               graph.cells[size_t(atY * graph.width + atX)].isWalkable;
    };
    uint8_t open = 0;
    if (graph.cells[size_t(cell)].isWalkable) {
        for (size_t way = 0; way < Directions.size(); ++way) {
            auto [dx, dy] = Directions[way];
            if (isFree(x + dx, y + dy) && (way < 4 || (isFree(x + dx, y) && isFree(x, y + dy))))
                open |= uint8_t(1u << way);
        }
    }
    graph.cells[size_t(cell)].neighbours = open;
}

void GridPaths::FindNeighboursAround(Graph& graph, int lowX, int lowY, int highX, int highY)
{
    for (int y = std::max(lowY - 1, 0); y <= std::min(highY + 1, graph.height - 1); ++y)
        for (int x = std::max(lowX - 1, 0); x <= std::min(highX + 1, graph.width - 1); ++x)
            FindNeighbours(graph, y * graph.width + x);
    graph.areasAreOld = true;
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
        Vec2 low = glm::ceil((update.bounds.low - graph.origin) / graph.cellSize - 1e-4f);
        Vec2 high = glm::floor((update.bounds.high - graph.origin) / graph.cellSize + 1e-4f);
        int lowX = std::max(int(low.x), 0), lowY = std::max(int(low.y), 0);
        int highX = std::min(int(high.x), graph.width - 1), highY = std::min(int(high.y), graph.height - 1);
        for (int y = lowY; y <= highY; ++y) {
            for (int x = lowX; x <= highX; ++x) {
                int at = y * graph.width + x;
                if (!update.shape.empty() && !IsInside(update.shape, Middle(graph, at)))
                    continue;
                Cell& cell = graph.cells[size_t(at)];
                switch (update.kind) {
                case Update::Kind::Recheck:
                    cell.isWalkable = graph.isWalkable(Middle(graph, at));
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
        if (update.kind != Update::Kind::SetTag)
            FindNeighboursAround(graph, lowX, lowY, highX, highY);
    }
}

void GridPaths::FindAreas(Graph& graph)
{
    // Linked cells belong to the same area, even if the link leads in only one direction.
    graph.areasAreOld = false;
    graph.areas.assign(graph.cells.size(), -1);
    int area = 0;
    for (int first = 0; first < int(graph.cells.size()); ++first) {
        if (graph.areas[size_t(first)] >= 0 || !graph.cells[size_t(first)].isWalkable)
            continue;
        frontier.assign(1, first);
        graph.areas[size_t(first)] = area;
        while (!frontier.empty()) {
            int cell = frontier.back();
            frontier.pop_back();
            auto reach = [&](int next) {
                if (graph.areas[size_t(next)] < 0) {
                    graph.areas[size_t(next)] = area;
                    frontier.push_back(next);
                }
            };
            for (size_t way = 0; way < Directions.size(); ++way)
                if (graph.cells[size_t(cell)].neighbours >> way & 1u)
                    reach(cell + Directions[way].second * graph.width + Directions[way].first);
            if (graph.cells[size_t(cell)].hasLinks)
                for (auto& [from, to] : links) {
                    if (Find(from) == &graph && Find(to) == &graph && from.cell == cell)
                        reach(to.cell);
                    if (Find(from) == &graph && Find(to) == &graph && to.cell == cell)
                        reach(from.cell);
                }
        }
        ++area;
    }
}

int GridPaths::NearestCell(const Graph& graph, Vec2 point, bool walkableOnly, int area) const
{
    // A path can lead through portals, but never ends in one.
    auto fits = [&](int cell) {
        return (!walkableOnly || graph.cells[size_t(cell)].isWalkable) &&
               (area < 0 || (graph.areas[size_t(cell)] == area && !graph.cells[size_t(cell)].hasLinks));
    };
    int middle = CellAt(graph, point);
    if (fits(middle))
        return middle;
    // Searches square rings around the cell. After the first match some more are searched, since the corners
    // of a ring are farther away than the sides of the next ones.
    int centreX = middle % graph.width, centreY = middle / graph.width, best = -1;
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

GridNode GridPaths::Nearest(Vec2 point, uint32_t graphMask, bool walkableOnly) const
{
    GridNode best;
    float bestDistance = std::numeric_limits<float>::max();
    for (size_t g = 0; g < graphs.size(); ++g) {
        if (!(MaskOf(int(g)) & graphMask))
            continue;
        int cell = NearestCell(graphs[g], point, walkableOnly);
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
    const Graph* graph = Find(node);
    return graph && graph->cells[size_t(node.cell)].neighbours == 0xff;
}

void GridPaths::SetWalkable(GridNode node, bool walkable)
{
    if (Graph* graph = Find(node)) {
        graph->cells[size_t(node.cell)].isWalkable = walkable;
        int x = node.cell % graph->width, y = node.cell / graph->width;
        FindNeighboursAround(*graph, x, y, x, y);
    }
}

void GridPaths::SetTag(GridNode node, int tag)
{
    if (Graph* graph = Find(node))
        graph->cells[size_t(node.cell)].tag = uint8_t(tag);
}

void GridPaths::Link(GridNode from, GridNode to)
{
    Graph *a = Find(from), *b = Find(to);
    if (!a || !b)
        return;
    links.emplace_back(from, to);
    a->cells[size_t(from.cell)].hasLinks = b->cells[size_t(to.cell)].hasLinks = true;
    a->areasAreOld = b->areasAreOld = true;
}

bool GridPaths::IsLinked(GridNode from, GridNode to) const
{
    const Graph* graph = Find(from);
    if (!graph || !Find(to))
        return false;
    if (from.graph == to.graph)
        for (size_t way = 0; way < Directions.size(); ++way)
            if ((graph->cells[size_t(from.cell)].neighbours >> way & 1u) &&
                from.cell + Directions[way].second * graph->width + Directions[way].first == to.cell)
                return true;
    return std::find(links.begin(), links.end(), std::pair(from, to)) != links.end();
}

void GridPaths::ClearLinks(GridNode node)
{
    if (Graph* graph = Find(node)) {
        std::erase_if(links, [&](auto& link) { return link.first == node || link.second == node; });
        graph->cells[size_t(node.cell)].hasLinks = false;
        graph->areasAreOld = true;
    }
}

// Searches from the start, lowest estimate first, until it reaches the goal or the cost limit. Returns the
// last cell, or -1.
template <class Estimate>
int GridPaths::SearchFrom(Graph& graph, const PathSeeker& seeker, int start, Estimate&& estimate, int goal,
                          int limit)
{
    ++searches;
    open.clear();
    auto later = [](const Open& a, const Open& b) { return a.estimate > b.estimate; };
    auto reach = [&](int cell, int cost, int from) {
        Step& step = steps[size_t(cell)];
        if (step.search == searches && step.cost <= cost)
            return;
        step = {searches, cost, from, false};
        open.push_back({cost + estimate(cell), cell});
        std::push_heap(open.begin(), open.end(), later);
    };
    reach(start, 0, -1);
    int straight = int(graph.cellSize * PerUnit), diagonal = int(graph.cellSize * PerUnit * 1.41421356f);
    while (!open.empty()) {
        std::pop_heap(open.begin(), open.end(), later);
        int cell = open.back().cell;
        open.pop_back();
        Step& step = steps[size_t(cell)];
        if (step.isDone)
            continue;
        step.isDone = true;
        if (cell == goal || step.cost >= limit)
            return cell;
        const Cell& here = graph.cells[size_t(cell)];
        int cost = step.cost;
        for (size_t way = 0; way < Directions.size(); ++way) {
            if (!(here.neighbours >> way & 1u))
                continue;
            int next = cell + Directions[way].second * graph.width + Directions[way].first;
            reach(next,
                  cost + (way < 4 ? straight : diagonal) +
                      seeker.tagPenalties[graph.cells[size_t(next)].tag & 31],
                  cell);
        }
        if (here.hasLinks)
            for (auto& [from, to] : links)
                if (from.cell == cell && Find(from) == &graph && Find(to) == &graph)
                    reach(to.cell, cost + seeker.tagPenalties[graph.cells[size_t(to.cell)].tag & 31], cell);
    }
    return -1;
}

int GridPaths::SearchTo(Graph& graph, const PathSeeker& seeker, int start, int target)
{
    Vec2 end = Middle(graph, target);
    // The start of each link, and the distance from its end to the target.
    std::array<std::pair<Vec2, int>, 16> shortcuts;
    size_t count = 0;
    for (auto& [from, to] : links)
        if (count < shortcuts.size() && Find(from) == &graph && Find(to) == &graph)
            shortcuts[count++] = {Middle(graph, from.cell), DiagonalDistance(Middle(graph, to.cell), end)};
    auto estimate = [&](int cell) {
        Vec2 here = Middle(graph, cell);
        int best = DiagonalDistance(here, end);
        for (size_t i = 0; i < count; ++i)
            best = std::min(best, DiagonalDistance(here, shortcuts[i].first) + shortcuts[i].second);
        return best;
    };
    return SearchFrom(graph, seeker, start, estimate, target, std::numeric_limits<int>::max());
}

int GridPaths::SearchAway(Graph& graph, const PathSeeker& seeker, int start)
{
    SearchFrom(graph, seeker, start, [](int) { return 0; }, -1, seeker.fleeLength + seeker.fleeSpread);
    // Chooses a cell that is as far away as requested, or one of the farthest, preferably in the direction
    // away from the danger.
    int farthest = 0;
    for (size_t cell = 0; cell < graph.cells.size(); ++cell)
        if (steps[cell].search == searches && steps[cell].isDone)
            farthest = std::max(farthest, steps[cell].cost);
    int enough = std::min(seeker.fleeLength, farthest - seeker.fleeSpread);
    Vec2 from = Middle(graph, start), away = Normalized(from - seeker.target);
    int best = start;
    float bestScore = -std::numeric_limits<float>::max();
    for (size_t cell = 0; cell < graph.cells.size(); ++cell) {
        if (steps[cell].search != searches || !steps[cell].isDone || steps[cell].cost < enough)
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
    Graph& graph = graphs[size_t(begin.graph)];
    if (graph.areasAreOld)
        FindAreas(graph);
    path.error = false;

    bool reachesTarget = false;
    int last;
    if (seeker.isFleeing) {
        last = SearchAway(graph, seeker, begin.cell);
    } else {
        int target = NearestCell(graph, seeker.target, true, graph.areas[size_t(begin.cell)]);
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
    static PoolVector<Vec2> fine;
    fine.clear();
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
