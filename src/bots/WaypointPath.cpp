#include "bots/WaypointPath.h"

#include "engine/data/Log.h"

WaypointPath::WaypointPath(std::vector<Vec2> through, Completion whenDone)
    : waypoints(std::move(through)), completion(std::move(whenDone))
{}

WaypointPath::~WaypointPath()
{
    if (seeker && completed >= 0 && HasError())
        seeker->Cancel();
}

void WaypointPath::StartPath(PathSeeker& pathSeeker, std::function<void(PathSeeker&)> configure)
{
    if (completed >= 0) {
        Log::Error("Do not start the path more than once");
        return;
    }
    completed = 0;
    seeker = pathSeeker;
    prepare = std::move(configure);
    if (HasError())
        RequestNextSection();
    else
        Completed();
}

void WaypointPath::RequestNextSection()
{
    if (prepare)
        prepare(*seeker);
    const Vec2 *from = &waypoints[size_t(completed)], *to = from + 1;
    seeker->FindPath(*from, *to, [this](const Path& section) { OnPathComplete(section); });
}

// Where two sections meet, they have the same point and node, which is added only once.
void WaypointPath::OnPathComplete(const Path& section)
{
    path.error = section.error;
    if (section.error) {
        Completed();
        return;
    }
    for (Vec2 point : section.points)
        if (path.points.empty() || path.points.back() != point)
            path.points.push_back(point);
    for (GridNode node : section.nodes)
        if (path.nodes.empty() || path.nodes.back() != node)
            path.nodes.push_back(node);
    path.length += section.length;
    ++completed;
    if (HasError())
        RequestNextSection();
    else
        Completed();
}

void WaypointPath::Completed()
{
    if (completion)
        completion(*this);
}
