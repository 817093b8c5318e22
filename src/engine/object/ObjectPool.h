// Reuses copies of a template instead of creating and destroying them. A pool keeps inactive copies. The
// hooks of a copy first run at its first spawn, and its fields keep their values between uses, so the caller
// of Spawn must set every field that matters. Pools never shrink.
//
// The game creates its pools with CreatePool. A scene can also hold an ObjectPool component that lists pools.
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
    static void CreateStartupPools(); // only the first call does anything

    // Creates the template's pool and returns one of its copies. If there is a pool already, returns null and
    // changes nothing.
    static GameObject* CreatePool(const Template* of, int initialPoolSize);

    // Returns a copy at this pose relative to the parent, or in the world without one. Its enabled hooks have
    // run by then. A copy from the pool is always activated, a new one only if its template is active. If the
    // template has no pool, the copy is destroyed when it is recycled.
    static GameObject& Spawn(const Template& of, GameObject* parent, Vec3 position,
                             Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f));
    static GameObject& Spawn(const Template& of, Vec3 position, Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f));

    // The same, but returns the copy's component of type T.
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

    // Returns the copy to its pool. All references to it from outside the copy become null. An object without
    // a pool, or one that was returned already, is destroyed at the end of the frame.
    static void Recycle(GameObject& copy);

    static int CountPooled(const Template* of);  // available in the pool
    static int CountSpawned(const Template* of); // in use
    static int CountAllSpawned();
    static int CountAllPooled();

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    FIELDS(ObjectPool, startupPoolMode, startupPools)

private:
    friend class PooledCopy;

    struct Pool {
        const Template* prefab;
        PoolVector<Ref<GameObject>> copies; // in the order in which they were created or returned
        size_t next = 0;                    // copies before this index have been taken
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

// Added to every pooled copy. Knows whether the copy is in use, and corrects the pool's count if the copy is
// destroyed instead of recycled.
class PooledCopy : public Component {
public:
    void OnDestroyed() override;

    const Template* prefab = nullptr;
    bool isSpawned = false;
};
