// Finds ways over grids. A level has one grid for its still floor and one for each moving floor, which stays
// where the floor began: whoever stands on a moving floor asks in that floor's frame.
//
// Scenery that changes asks for an update; updates are queued, and done at the start of a frame. Ways are
// asked for through a PathSeeker and answered in a later frame. What can't be reached is approached as far as
// possible.
//
// Costs are 1000 for each unit of way, plus the seeker's penalty for the tag of each cell entered.
#pragma once

#include "engine/object/World.h"
#include "engine/physics/Physics.h"

class PathSeeker;

// A cell of a grid. One of a grid that is gone is harmless: it answers as a wall.
struct GridNode {
    int graph = -1;
    int cell = -1;
    uint32_t version = 0;
    explicit operator bool() const { return graph >= 0; }
    bool operator==(const GridNode&) const = default;
};

struct Path {
    Path()
    {
        points.reserve(Usual);
        nodes.reserve(Usual);
    }
    static constexpr size_t Usual = 64;

    bool error = false;
    KeptVector<Vec2> points; // from the seeker's place on
    KeptVector<GridNode> nodes;
    float length = 0.0f;
};

class GridPaths : public Service {
public:
    static constexpr uint32_t AllGraphs = 0xffffffffu;

    explicit GridPaths(World& world);

    // Grids. `isWalkable` is asked for the middle of each cell, at once and whenever its area is looked at
    // anew. A grid's mask is a single bit, by its number: the first is 1.
    void Clear();
    uint32_t AddGraph(Vec2 centre, Vec2 size, float cellSize, std::function<bool(Vec2)> isWalkable);
    int GraphCount() const { return int(graphs.size()); }
    static uint32_t MaskOf(int graph) { return 1u << graph; }

    // Queued changes of all cells whose middle lies in the box and, if given, in the convex shape.
    struct Update {
        enum class Kind { LookAnew, SetWalkable, SetTag } kind = Kind::LookAnew;
        Box2D bounds;
        uint32_t graphMask = AllGraphs;
        int tag = 0;
        KeptVector<Vec2> shape; // corners in order; empty: the whole box
    };
    void Queue(Update update);
    bool HasQueuedUpdates() const { return !updates.empty(); }
    void DoUpdates(); // now
    void AnswerAll(); // now: finds the ways that were asked for

    // Cells.
    GridNode Nearest(Vec2 point, uint32_t graphMask = AllGraphs, bool walkableOnly = false) const;
    Vec2 PositionOf(GridNode node) const;
    bool IsWalkable(GridNode node) const;
    int TagOf(GridNode node) const;
    bool HasAllNeighbours(GridNode node) const; // no wall or pit beside it
    void SetWalkable(GridNode node, bool walkable);
    void SetTag(GridNode node, int tag);

    // One-way links at no cost, for portals.
    std::function<void()> makeLinks; // asked for them after updates, and once there are new grids
    void Link(GridNode from, GridNode to);
    bool IsLinked(GridNode from, GridNode to) const; // as neighbours or by a link
    void ClearLinks(GridNode node);                  // in both directions

private:
    friend class PathSeeker;

    struct Cell {
        uint8_t neighbours = 0; // a bit for each of the eight ways
        uint8_t tag = 0;
        bool isWalkable = false;
        bool hasLinks = false;
    };
    struct Graph {
        Vec2 corner; // the middle of the first cell
        float cellSize;
        int width, height;
        uint32_t version;
        std::function<bool(Vec2)> isWalkable;
        std::vector<Cell> cells;
        KeptVector<int> areas; // which cells hang together; found when needed
        bool areasAreOld = true;
    };
    struct Step { // of a search, for each cell
        uint32_t search = 0;
        int cost = 0;
        int from = -1;
        bool isDone = false;
    };
    struct Open {
        int estimate, cell;
    };

    Graph* Find(GridNode node);
    const Graph* Find(GridNode node) const;
    void Do(const Update& update);
    void FindNeighbours(Graph& graph, int cell);
    void FindNeighboursAround(Graph& graph, int lowX, int lowY, int highX, int highY);
    void FindAreas(Graph& graph);
    int CellAt(const Graph& graph, Vec2 point) const;
    int NearestCell(const Graph& graph, Vec2 point, bool walkableOnly, int area = -1) const;
    Vec2 Middle(const Graph& graph, int cell) const;

    void Search(PathSeeker& seeker);
    int SearchTo(Graph& graph, const PathSeeker& seeker, int start, int target);
    int SearchAway(Graph& graph, const PathSeeker& seeker, int start);
    template <class Estimate>
    int Spread(Graph& graph, const PathSeeker& seeker, int start, Estimate&& estimate, int goal, int limit);

    std::vector<Graph> graphs;
    uint32_t versions = 0;
    std::vector<Update> updates;
    std::vector<std::pair<GridNode, GridNode>> links;
    bool areLinksOld = false;

    KeptVector<Ref<PathSeeker>> waiting;
    std::vector<Step> steps;
    std::vector<Open> open;
    KeptVector<int> edge; // of an area that is being found
    uint32_t searches = 0;
};

// Changes a way that was found, before the seeker hears of it; those with a lower order first.
class PathModifier : public Component {
public:
    virtual int Order() const { return 0; }
    virtual void Apply(Path& path) = 0;
};

// Rounds corners: cuts the way into short pieces and draws each point towards its neighbours.
class SmoothPath : public PathModifier {
public:
    float maxSegmentLength = 1.0f;
    float strength = 0.5f;
    int iterations = 1;
    void Apply(Path& path) override;
};

// Asks for ways, one at a time; a new question drops the old one. Where it is asked for somebody else, he
// hears nothing once he is gone.
class PathSeeker : public Component {
public:
    using Answer = std::function<void(const Path&)>;

    std::array<int, 32> tagPenalties{}; // by tag
    uint32_t graphMask = GridPaths::AllGraphs;

    void FindWay(Vec2 from, Vec2 to, Answer answer, const Component* asker = nullptr);
    // Away from a place, about `length` far (in costs): the more `aim`, the straighter; within `spread` by
    // chance.
    void FindWayAway(Vec2 from, Vec2 avoid, int length, float aim, int spread, Answer answer,
                     const Component* asker = nullptr);
    void Cancel();
    bool IsWaiting() const { return bool(answer); }

    void OnDisabled() override { Cancel(); }

private:
    friend class GridPaths;
    void Ask(Vec2 from, Vec2 to, Answer how, const Component* whom);

    Vec2 start{0.0f}, target{0.0f};
    bool isFleeing = false;
    int fleeLength = 0, fleeSpread = 0;
    float fleeAim = 0.0f;
    Ref<const Component> asker;
    Answer answer;
    Path found;
};
