// A way through several places, asked for stretch by stretch and joined at the end.
#pragma once

#include "engine/navigation/GridPaths.h"

class WaypointPath {
public:
    using Completion = std::function<void(WaypointPath&)>;

    WaypointPath(std::vector<Vec2> through, Completion whenDone);
    ~WaypointPath();
    WaypointPath(const WaypointPath&) = delete;
    WaypointPath& operator=(const WaypointPath&) = delete;

    // Once only. `configure` may prepare the seeker for each stretch.
    void StartPath(PathSeeker& pathSeeker, std::function<void(PathSeeker&)> configure = {});
    bool HasError() const { return completed != int(waypoints.size()) - 1; }

    Path path; // complete when the completion is called without an error

private:
    void AskForNext();
    void OnPathComplete(const Path& stretch);
    void Completed();

    std::vector<Vec2> waypoints;
    Completion completion;
    std::function<void(PathSeeker&)> prepare;
    Ref<PathSeeker> seeker;
    int completed = -1; // stretches; -1: not started
};
