// Finds paths on grids. A level has one grid for its fixed floor and one for each moving floor. The grid of a
// moving floor stays where the floor was at first, so whatever is on that floor must convert its positions.
//
// When scenery changes, it queues an update, which is done at the start of a frame. Paths are
// requested through a PathSeeker and returned in a later frame. If the target can't be reached,
// the path ends as near as possible.
//
// A path costs 1000 for each unit of length, plus the seeker's penalty for the tag of each cell
// that it enters.
#pragma once

#include "engine/object/World.h"
#include "engine/physics/Physics.h"

class PathSeeker;

// A cell of a grid. If the grid no longer exists, the cell counts as a wall.
struct GridNode {
    int graph = -1;
    int cell = -1;
    uint32_t version = 0;
    explicit operator bool() const { return graph >= 0; }
    bool operator==(const GridNode&) const = default;
};

struct Path {
    bool error = false;
    PoolVector<Vec2> points; // the first is the seeker's position
    PoolVector<GridNode> nodes;
    float length = 0.0f;
};

class GridPaths : public Service {
public:
    static constexpr uint32_t AllGraphs = 0xffffffffu;

    explicit GridPaths(World& world);

    // AddGraph adds a grid and returns its mask, which is a single bit: 1 for the first grid. It calls
    // `isWalkable` for the middle of each cell, and again for each Recheck update.
    void Clear();
    uint32_t AddGraph(Vec2 centre, Vec2 size, float cellSize, std::function<bool(Vec2)> isWalkable);
    int GraphCount() const { return int(graphs.size()); }
    static uint32_t MaskOf(int graph) { return 1u << graph; }

    // A change of all cells whose middle is in the box and, if given, in the convex shape.
    struct Update {
        enum class Kind { Recheck, SetWalkable, SetTag } kind = Kind::Recheck;
        Box2D bounds;
        uint32_t graphMask = AllGraphs;
        int tag = 0;
        PoolVector<Vec2> shape; // corners in order; empty: the whole box
    };
    void Queue(Update update);
    bool HasQueuedUpdates() const { return !updates.empty(); }
    void DoUpdates(); // at once
    void SearchAll(); // at once: searches all requested paths

    // Cells.
    GridNode Nearest(Vec2 point, uint32_t graphMask = AllGraphs, bool walkableOnly = false) const;
    Vec2 PositionOf(GridNode node) const;
    bool IsWalkable(GridNode node) const;
    int TagOf(GridNode node) const;
    bool HasAllNeighbours(GridNode node) const; // no wall or pit beside it
    void SetWalkable(GridNode node, bool walkable);
    void SetTag(GridNode node, int tag);

    // One-way links without cost, for portals.
    std::function<void()> makeLinks; // called after updates and for new grids, to create the links
    void Link(GridNode from, GridNode to);
    bool IsLinked(GridNode from, GridNode to) const; // as neighbours or by a link
    void ClearLinks(GridNode node);                  // in both directions

private:
    friend class PathSeeker;

    struct Cell {
        uint8_t tag = 0;
        bool isWalkable = false;
    };
    struct Graph {
        Vec2 origin; // the middle of the first cell
        float cellSize;
        int width, height;
        uint32_t version;
        std::function<bool(Vec2)> isWalkable;
        std::vector<Cell> cells;
        PoolVector<std::pair<int, int>> links; // from one cell to another
    };
    struct Step { // of a search, for each cell
        int cost = std::numeric_limits<int>::max();
        int from = -1;
        bool isDone = false;
    };

    Graph* Find(GridNode node);
    const Graph* Find(GridNode node) const;
    void Do(const Update& update);
    Vec2 Middle(const Graph& graph, int cell) const;
    template <class Visit>
    void VisitNext(const Graph& graph, int cell, Visit&& visit) const;
    template <class Fits>
    int NearestCell(const Graph& graph, Vec2 point, Fits&& fits) const;
    int NearestReachable(const Graph& graph, int start, Vec2 point) const;

    void Search(PathSeeker& seeker);
    int SearchTo(const Graph& graph, const PathSeeker& seeker, int start, int target);
    int SearchAway(const Graph& graph, const PathSeeker& seeker, int start);
    template <class Estimate>
    int SearchFrom(const Graph& graph, const PathSeeker& seeker, int start, Estimate&& estimate, int goal,
                   int limit);

    std::vector<Graph> graphs;
    uint32_t versions = 0;
    std::vector<Update> updates;
    bool areLinksOld = false;
    PoolVector<Ref<PathSeeker>> waiting;
    PoolVector<Step> steps; // of the last search
};

// Changes a path before the seeker gets it. Modifiers with a lower order come first.
class PathModifier : public Component {
public:
    virtual int Order() const { return 0; }
    virtual void Apply(Path& path) = 0;
};

// Rounds corners: divides the path into short pieces and moves each point towards its neighbours.
class SmoothPath : public PathModifier {
public:
    float maxSegmentLength = 1.0f;
    float strength = 0.5f;
    int iterations = 1;
    void Apply(Path& path) override;
};

// Requests paths, one at a time: a new request replaces the old one. If `requester` is given, there is no
// answer once it is destroyed.
class PathSeeker : public Component {
public:
    using Answer = std::function<void(const Path&)>;

    std::array<int, 32> tagPenalties{}; // by tag
    uint32_t graphMask = GridPaths::AllGraphs;

    void FindPath(Vec2 from, Vec2 to, Answer answer, const Component* requester = nullptr);
    // Finds a path away from `avoid`. Its end is chosen among cells with costs from `length` to `length +
    // spread`. The higher `aim` (0 to 1), the straighter the path leads away; the rest is random.
    void FindPathAway(Vec2 from, Vec2 avoid, int length, float aim, int spread, Answer answer,
                      const Component* requester = nullptr);
    void Cancel();
    bool IsWaiting() const { return bool(answer); }

    void OnDisabled() override { Cancel(); }

private:
    friend class GridPaths;
    void Request(Vec2 from, Vec2 to, Answer newAnswer, const Component* newRequester);

    Vec2 start{0.0f}, target{0.0f};
    bool isFleeing = false;
    int fleeLength = 0, fleeSpread = 0;
    float fleeAim = 0.0f;
    Ref<const Component> requester;
    Answer answer;
    Path found;
};
