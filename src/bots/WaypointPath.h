// A path through several points. Each section is requested when the one before it has been found.
#pragma once

#include "engine/navigation/GridPaths.h"

class WaypointPath {
public:
    using Completion = std::function<void(WaypointPath&)>;

    WaypointPath(std::vector<Vec2> through, Completion whenDone);
    ~WaypointPath();
    WaypointPath(const WaypointPath&) = delete;
    WaypointPath& operator=(const WaypointPath&) = delete;

    // Call it only once. `configure` is called before each section, and may set up the seeker.
    void StartPath(PathSeeker& pathSeeker, std::function<void(PathSeeker&)> configure = {});
    bool HasError() const { return completed != int(waypoints.size()) - 1; }

    Path path; // complete when `completion` is called without an error

private:
    void RequestNextSection();
    void OnPathComplete(const Path& section);
    void Completed();

    std::vector<Vec2> waypoints;
    Completion completion;
    std::function<void(PathSeeker&)> prepare;
    Ref<PathSeeker> seeker;
    int completed = -1; // number of sections that were found; -1 before the start
};
