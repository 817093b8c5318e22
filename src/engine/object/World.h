// The world owns all objects and scenes, and runs each frame in a fixed order. Tests create their own and
// advance it by any time they like. A second world, such as an advert's, covers the first, which stands still
// meanwhile.
//
// A Service is a part of the engine of which each world has one (physics, tweens, sound). It is created on
// first use and destroyed with the world.
#pragma once

#include "engine/object/Template.h"
#include "engine/time/Clock.h"

class Scene;
class SceneLoad;

// The stages of a frame, in their order. Other parts of the engine and the app add work with World::At.
enum class Stage {
    Input,     // turns the device's events into touches, keys and gamepad states
    Messages,  // received packets, then messages from the phone's services
    Steps,     // the physics steps that are due: hooks, trigger pairs, sequences that wait for a step
    Frame,     // frame hooks, group by group
    Tweens,    // advances all tweens
    Sequences, // resumes sequences whose wait is over, oldest wait first
    Animation, // animators and particles
    Late,      // late hooks: camera, markers, layout
    Draw,      // draws the frame, if there is a painter
    FrameEnd,  // resumes sequences that wait for the end of the frame
    CleanUp,   // frees what was destroyed
    Send,      // sends buffered messages
    Count
};

class Service {
public:
    virtual ~Service() = default;
};

// Components with the same hook, in the order in which they were enabled.
class HookList {
public:
    void Add(Component& component) { list.push_back(&component); }
    void Remove(Component& component);
    template <class Call>
    void Run(Call&& call);
    bool IsEmpty() const;

private:
    PoolVector<Component*> list; // may contain null
    int depth = 0;               // of nested runs
};

class World {
public:
    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    static World& Current() { return *current; }
    static bool Exists() { return current; }

    // Runs one frame that lasts this many real seconds.
    void Frame(double realSeconds);
    // Runs frames of 1/60 s that add up to this many real seconds. For tests and tools.
    void Run(double realSeconds);

    // Adds work to this stage of every frame. It runs after what was added before.
    void At(Stage stage, std::function<void()> work);

    template <class T>
    T& Get(); // returns the service T, which is created on first use

    // These go through all objects or components, thousands in a match, so don't call them in each frame.
    // FindFirst returns the oldest active component of a type in any scene, or null; a Singleton caches it.
    template <class T>
    T* FindFirst();
    template <class T>
    std::vector<T*> FindAll(bool alsoInactive = false);
    std::vector<GameObject*> FindAllWithTag(Tag tag);

    // New objects are created in the active scene. The first scene, LastingScene, is never unloaded.
    Scene& ActiveScene() { return *activeScene; }
    void SetActiveScene(Scene& scene) { activeScene = &scene; }
    Scene& LastingScene() { return *scenes.front(); }
    Scene* FindScene(std::string_view name);
    Scene& CreateScene(std::string_view name);
    // Creates a scene from the template of that name, two frames from now. Await the result, or poll
    // IsRunning().
    SceneLoad LoadScene(std::string_view name);
    // Destroys all objects of the scene, wherever they are in the tree. Their children of other scenes stay.
    void UnloadScene(Scene& scene);

    // Starts a sequence that belongs to no object, so deactivating or destroying one can't stop it.
    SequenceHandle Start(Sequence sequence) { return sequences.Start(nullptr, std::move(sequence)); }

    // Runs the start hooks that are due. Frame does so before the other hooks; call it if that is too late.
    void RunStarts();

    int ObjectCount() const { return int(objects.size() - destroyedObjects.size()); }
    int SequenceCount() const { return sequences.Count(); }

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

    struct Loading {
        std::string name;
        uint32_t serial;
        uint64_t due; // number of the frame in which the scene is created
    };

    void Do(Stage stage);
    void RunStep();
    void ContinueLoads();
    void CleanUp();

    std::array<std::vector<std::function<void()>>, size_t(Stage::Count)> work;
    std::vector<std::unique_ptr<Service>> services;
    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* activeScene = nullptr;
    std::vector<Loading> loads;
    uint32_t loadSerial = 0;

    // All, in order of creation. Destroyed ones stay in these lists until the end of the frame.
    PoolVector<GameObject*> objects;
    PoolVector<Component*> components;

    HookList steps, lates, starts;
    std::array<HookList, size_t(FrameGroup::Count)> frames;

    PoolVector<GameObject*> smoothed; // those with smoothed motion
    PoolVector<GameObject*> movedColliders;
    PoolVector<GameObject*> objectsToDestroy; // at the end of the frame
    PoolVector<Component*> componentsToDestroy;
    PoolVector<std::unique_ptr<GameObject>> destroyedObjects;
    PoolVector<std::unique_ptr<Component>> destroyedComponents;
};

// A group of objects that are loaded and unloaded together.
class Scene {
public:
    explicit Scene(std::string_view sceneName) : name(sceneName) {}
    const std::string name;
};

// The progress of World::LoadScene.
class SceneLoad {
public:
    bool IsRunning() const; // until the frame after the one in which its objects were created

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
    for (Component* component : components)
        if (alsoInactive ? !component->isDestroyed : component->IsActiveAndEnabled())
            if (T* match = As<T>(component))
                found.push_back(match);
    return found;
}

template <class T>
T* World::FindFirst()
{
    for (Component* component : components)
        if (T* match = component->IsActiveAndEnabled() ? As<T>(component) : nullptr)
            return match;
    return nullptr;
}

// Returns the current world's clock.
inline Clock& GameClock()
{
    return World::Current().clock;
}
