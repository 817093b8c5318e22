#include "engine/object/World.h"

#include "engine/data/Log.h"
#include "engine/object/Template.h"

void HookList::Remove(Component& component)
{
    if (depth == 0)
        std::erase(list, &component);
    else
        std::ranges::replace(list, &component, nullptr);
}

bool HookList::IsEmpty() const
{
    return std::ranges::all_of(list, [](Component* component) { return !component; });
}

template <class Call>
void HookList::Run(Call&& call)
{
    if (depth == 0)
        std::erase(list, nullptr);
    // Components that are enabled during the loop are called from the next run on.
    ++depth;
    size_t count = list.size();
    for (size_t i = 0; i < count; ++i)
        if (Component* component = list[i])
            call(*component);
    --depth;
}

// Several worlds can exist: an advert that covers the game has its own, and the game's stands
// still meanwhile.
static std::vector<World*> worlds; // the current one is last

World::World()
{
    worlds.push_back(this);
    current = this;
    activeScene = scenes.emplace_back(std::make_unique<Scene>("")).get();
}

World::~World()
{
    for (auto& jobs : work)
        jobs.clear(); // Colliders::Forget recognises by this that the world ends
    for (size_t i = 0; i < objects.size(); ++i) {
        objects[i]->Root().DestroyNow();
        objects[i]->DestroyNow(); // a hook may have created it under a destroyed object
    }
    sequences.StopAll();
    CleanUp();
    while (!services.empty())
        services.pop_back();
    if (worlds.back() != this)
        Log::Error("A World was destroyed before a newer one: destroy the newest first");
    std::erase(worlds, this);
    current = worlds.empty() ? nullptr : worlds.back();
}

int World::NextServiceIndex()
{
    static int next = 0;
    return next++;
}

void World::At(Stage stage, std::function<void()> job)
{
    work[size_t(stage)].push_back(std::move(job));
}

void World::Do(Stage stage)
{
    auto& jobs = work[size_t(stage)];
    for (size_t i = 0; i < jobs.size(); ++i)
        jobs[i]();
}

void World::Frame(double realSeconds)
{
    clock.Advance(realSeconds);
    Do(Stage::Input);
    Do(Stage::Messages);
    ContinueLoads();

    RunStarts();
    while (clock.TakeStep())
        RunStep();

    for (HookList& group : frames) {
        RunStarts();
        group.Run([](Component& component) { component.OnFrame(); });
    }
    Do(Stage::Frame);

    Do(Stage::Tweens);
    sequences.WakeInFrame();
    Do(Stage::Sequences);
    Do(Stage::Animation);

    RunStarts();
    lates.Run([](Component& component) { component.OnLateFrame(); });
    Do(Stage::Late);
    Do(Stage::Draw);
    sequences.WakeAtFrameEnd();
    Do(Stage::FrameEnd);

    CleanUp();
    Do(Stage::CleanUp);
    Do(Stage::Send);
}

void World::Run(double realSeconds)
{
    double end = clock.real + realSeconds;
    while (clock.real + 0.5 / 60.0 < end)
        Frame(1.0 / 60.0);
}

void World::RunStep()
{
    for (GameObject* object : smoothed)
        object->ForgetPastPoses();
    steps.Run([](Component& component) { component.OnStep(); });
    Do(Stage::Steps); // physics calls the trigger hooks here
    sequences.WakeAfterStep();
    RunStarts();
}

void World::RunStarts()
{
    while (!starts.IsEmpty()) {
        starts.Run([this](Component& component) {
            starts.Remove(component);
            component.isStarted = true;
            uint32_t outer = std::exchange(RefCounters::binding, component.refCounters->copy);
            component.OnStart();
            RefCounters::binding = outer;
        });
    }
}

void World::CleanUp()
{
    // OnDestroyed may destroy more. That is added to these lists, and destroyed in the same frame.
    for (size_t i = 0; i < componentsToDestroy.size(); ++i)
        componentsToDestroy[i]->DestroyNow();
    for (size_t i = 0; i < objectsToDestroy.size(); ++i)
        objectsToDestroy[i]->DestroyNow();
    componentsToDestroy.clear();
    objectsToDestroy.clear();

    for (auto& component : destroyedComponents)
        std::erase(component->object->components, nullptr);
    const auto isDestroyed = [](auto* object) { return object->isDestroyed; };
    if (!destroyedComponents.empty())
        std::erase_if(components, isDestroyed);
    if (!destroyedObjects.empty())
        std::erase_if(objects, isDestroyed);
    destroyedComponents.clear();
    destroyedObjects.clear();
}

std::vector<GameObject*> World::FindAllWithTag(Tag tag)
{
    std::vector<GameObject*> found;
    for (GameObject* object : objects)
        if (object->tag == tag && object->isActive)
            found.push_back(object);
    return found;
}

Scene* World::FindScene(std::string_view name)
{
    for (auto& scene : scenes)
        if (scene->name == name)
            return scene.get();
    return nullptr;
}

Scene& World::CreateScene(std::string_view name)
{
    return *scenes.emplace_back(std::make_unique<Scene>(name));
}

SceneLoad World::LoadScene(std::string_view name)
{
    SceneLoad load;
    load.world = this;
    load.serial = ++loadSerial;
    // Creating it may take long, so the next frame still draws what covers the screen meanwhile.
    loads.push_back({std::string(name), load.serial, clock.frame + 2});
    return load;
}

void World::ContinueLoads()
{
    for (size_t i = 0; i < loads.size(); ++i) {
        if (loads[i].due != clock.frame)
            continue;
        const std::string name = loads[i].name;
        if (const Template* content = Template::Find(name)) {
            Scene& scene = CreateScene(name);
            content->MakeIn(scene);
        } else {
            Log::Error("There is no scene named {0}", name);
        }
    }
    std::erase_if(loads, [this](const Loading& load) { return load.due < clock.frame; });
}

void World::UnloadScene(Scene& scene)
{
    if (&scene == scenes.front().get())
        return;
    for (size_t i = 0; i < objects.size(); ++i)
        if (objects[i]->scene == &scene)
            objects[i]->DestroyNow();
    if (activeScene == &scene)
        activeScene = scenes.front().get();
    std::erase_if(scenes, [&](auto& held) { return held.get() == &scene; });
}

bool SceneLoad::IsRunning() const
{
    return world && std::any_of(world->loads.begin(), world->loads.end(),
                                [this](const World::Loading& load) { return load.serial == serial; });
}
