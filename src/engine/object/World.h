// The world holds everything that lives, and runs a frame in one fixed order. There is one at a time; a test
// makes its own and drives it with whatever time it likes.
//
// What the engine's other parts need once for each world (physics, tweens, sound) is a Service: made on first
// use, gone with the world.
#pragma once

#include "engine/object/Template.h"
#include "engine/time/Clock.h"

class Scene;
class SceneLoad;

// The order of a frame. Parts of the engine and the app add their work at a stage with World::At.
enum class Stage {
    Input,     // the device's events become pointers, pads and keys
    Messages,  // received packets, then messages from the phone's services
    Steps,     // physics steps of 1/60 s, as many as are due: hooks, trigger pairs, waits for a step
    Frame,     // frame hooks, group by group
    Tweens,    //
    Sequences, // those whose wait is over, oldest first
    Animation, // animators and particles
    Late,      // late hooks: camera, markers, layout
    Draw,      //
    FrameEnd,  // waits for the end of the frame
    CleanUp,   // what was destroyed goes
    Send,      // buffered messages leave
    Count
};

class Service {
public:
    virtual ~Service() = default;
};

// Components that share a hook, in the order in which they were switched on.
class HookList {
public:
    explicit HookList(int Component::*indexInList) : index(indexInList) {}
    void Add(Component& component);
    void Remove(Component& component);
    template <class Call>
    void Run(Call&& call);
    bool IsEmpty() const { return size_t(holes) == list.size(); }

private:
    int Component::*index;
    KeptVector<Component*> list;
    int holes = 0;
    int depth = 0;
};

class World {
public:
    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    static World& Current() { return *current; }
    static bool Exists() { return current; }

    // One frame that lasts this many real seconds.
    void Frame(double realSeconds);
    // Frames of 1/60 s until so much real time has gone by; for tests and runners.
    void Run(double realSeconds);

    // Runs at this stage of every frame, behind what was added before.
    void At(Stage stage, std::function<void()> work);

    template <class T>
    T& Get(); // the service T

    // The first active component of a type over all scenes. A Singleton remembers its own.
    template <class T>
    T* FindFirst();
    template <class T>
    std::vector<T*> FindAll(bool alsoInactive = false);
    std::vector<GameObject*> FindAllWithTag(Tag tag);

    // Scenes. New objects land in the active one. The first scene is never unloaded.
    Scene& ActiveScene() { return *activeScene; }
    void SetActiveScene(Scene& scene) { activeScene = &scene; }
    Scene& LastingScene() { return *scenes.front(); }
    Scene* FindScene(std::string_view name);
    Scene& CreateScene(std::string_view name);
    // Makes the template of that name the scene's content, in a later frame. Await it, or ask IsRunning().
    SceneLoad LoadScene(std::string_view name);
    // Destroys what belongs to the scene, wherever it hangs; what only rode along stays.
    void UnloadScene(Scene& scene);

    // A sequence that no object's switch can end.
    SequenceHandle Start(Sequence sequence) { return sequences.Start(nullptr, std::move(sequence)); }

    // Runs the start hooks that are due, as each step and frame does first.
    void RunStarts();

    int ObjectCount() const { return objectCount; }
    int SequenceCount() const { return sequences.Alive(); }

    Clock clock;
    Sequences sequences{clock};

private:
    friend class Component;
    friend class GameObject;
    friend class Colliders;
    friend class SceneLoad;
    friend class Template;

    static inline World* current = nullptr;
    static int NextServiceIndex();
    template <class T>
    static int ServiceIndex()
    {
        static const int index = NextServiceIndex();
        return index;
    }

    struct SmoothedPose {
        GameObject* object;
        Vec3 position;
        Quat rotation;
    };
    struct Loading {
        std::string name;
        uint32_t serial;
        uint64_t due; // the frame that makes it
    };

    void Do(Stage stage);
    void RunStep();
    void ContinueLoads();
    void CleanUp();
    void Track(Component& component);
    void Untrack(Component& component);

    std::array<std::vector<std::function<void()>>, size_t(Stage::Count)> work;
    std::vector<std::unique_ptr<Service>> services;
    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* activeScene = nullptr;
    std::vector<Loading> loads;
    uint32_t loadSerial = 0;

    KeptVector<GameObject*> objects; // all, in order of creation; may hold holes
    int objectCount = 0;
    std::vector<KeptVector<Component*>> byType;
    uint64_t componentsBorn = 0;

    HookList steps{&Component::stepIndex};
    std::vector<HookList> frames;
    HookList lates{&Component::lateIndex};
    HookList starts{&Component::startIndex};
    uint64_t startRound = 1;

    KeptVector<SmoothedPose> smoothed;
    KeptVector<GameObject*> movedColliders;
    uint32_t hearings = 0;   // counts components that hear of trigger pairs as they come and go
    uint32_t parentings = 0; // counts changes of parents: a collider may belong to another body since
    KeptVector<GameObject*> doomedObjects; // their memory stays until the end of the frame
    KeptVector<Component*> doomedComponents;
    KeptVector<std::unique_ptr<GameObject>> goneObjects;
    KeptVector<std::unique_ptr<Component>> goneComponents;
};

// Objects that came with one load and go with one unload.
class Scene {
public:
    explicit Scene(std::string_view sceneName) : name(sceneName) {}
    const std::string name;
};

// A scene on its way.
class SceneLoad {
public:
    bool IsRunning() const; // until the frame after all that it made has started

private:
    friend class World;
    World* world = nullptr;
    uint32_t serial = 0;
};

template <class T>
T& World::Get()
{
    size_t index = size_t(ServiceIndex<T>());
    if (index >= services.size())
        services.resize(index + 1);
    if (!services[index])
        services[index] = std::make_unique<T>(*this);
    return static_cast<T&>(*services[index]);
}

template <class T>
std::vector<T*> World::FindAll(bool alsoInactive)
{
    std::vector<T*> found;
    for (auto& ofType : byType) {
        if (ofType.empty() || !As<T>(ofType.front()))
            continue;
        for (Component* component : ofType)
            if (alsoInactive || component->IsActiveAndEnabled())
                found.push_back(static_cast<T*>(component));
    }
    std::sort(found.begin(), found.end(), [](T* a, T* b) { return a->born < b->born; });
    return found;
}

template <class T>
T* World::FindFirst()
{
    T* first = nullptr;
    for (auto& ofType : byType) {
        if (ofType.empty() || !As<T>(ofType.front()))
            continue;
        for (Component* component : ofType)
            if (component->IsActiveAndEnabled() && (!first || component->born < first->born))
                first = static_cast<T*>(component);
    }
    return first;
}

// A shorter way to the current world's clock.
inline Clock& GameClock()
{
    return World::Current().clock;
}
