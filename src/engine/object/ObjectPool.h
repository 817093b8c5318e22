// What comes and goes often is taken from a pool instead of being made and destroyed. The pool keeps inactive
// copies of a template; a copy's hooks first run at its first spawn, and every field keeps its last value, so
// whoever spawns it sets all that matters. Pools only grow.
//
// The game makes its pools by CreatePool. A scene that needs some by itself holds an ObjectPool that lists
// them.
#pragma once

#include "engine/object/Template.h"

class ObjectPool : public Component {
public:
    enum class StartupPoolMode { Awake, Start, CallManually };
    struct StartupPool {
        int size = 0;
        TemplateRef prefab;
        FIELDS(StartupPool, size, prefab)
    };
    StartupPoolMode startupPoolMode = StartupPoolMode::Awake;
    std::vector<StartupPool> startupPools;
    static void CreateStartupPools(); // once

    // Makes the template's pool and answers a copy in it; a template that has one keeps it as it is.
    static GameObject* CreatePool(const Template* of, int initialPoolSize);

    // An active copy at this place under the parent, or in the world without one. Its enabled hooks have run
    // when this returns. A template without a pool gives a copy that Recycle destroys.
    static GameObject& Spawn(const Template& of, GameObject* parent, Vec3 position,
                             Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f));
    static GameObject& Spawn(const Template& of, Vec3 position, Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f));

    // The same, answering the copy's component of that type.
    template <class T>
    static T* Spawn(const Template& of, GameObject* parent, Vec3 position,
                    Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f))
    {
        return Spawn(of, parent, position, rotation).template Get<T>();
    }
    template <class T>
    static T* Spawn(const Template& of, Vec3 position, Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f))
    {
        return Spawn(of, nullptr, position, rotation).template Get<T>();
    }

    // Puts the copy back; references to it from outside read as none from now on. What came from no pool, or
    // is back already, is destroyed at the end of the frame.
    static void Recycle(GameObject& copy);

    static int CountPooled(const Template* of);  // waiting in the pool
    static int CountSpawned(const Template* of); // out in the world
    static int CountAllSpawned();
    static int CountAllPooled();

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    FIELDS(ObjectPool, startupPoolMode, startupPools)

private:
    friend class PooledCopy;

    struct Pool {
        const Template* of;
        KeptVector<Ref<GameObject>> copies; // in the order in which they were made or came back
        size_t next = 0;                    // copies before it have left
        int spawned = 0;
    };

    static ObjectPool& Instance();
    Pool* Find(const Template* of);
    GameObject& MakeCopy(const Template& of);
    GameObject* TakeCopy(Pool& pool);
    static bool IsUsable(const GameObject* copy);

    std::vector<Pool> pools;
    bool startupPoolsCreated = false;
};
ENUM_NAMES(ObjectPool::StartupPoolMode, Awake, Start, CallManually)

// Marks a copy that is out of its pool; goes with the copy when somebody destroys it.
class PooledCopy : public Component {
public:
    void OnDestroyed() override;

    const Template* of = nullptr;
    bool isOut = false;
};
