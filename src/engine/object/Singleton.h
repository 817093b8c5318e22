// Base classes for components that exist once. A Singleton is placed in a scene. A SingletonBehavior creates
// its own object on first use. Of several SingletonComponents, the first one created stays, and the others'
// objects are destroyed.
#pragma once

#include "engine/data/Log.h"
#include "engine/object/World.h"

template <class T>
class Singleton : public Component {
public:
    // Returns the first active one in any scene. Aborts the program if there is none, so check Exists() if it
    // might be missing.
    static T& Instance()
    {
        T* found = Find();
        if (!found)
            Missing();
        return *found;
    }
    static bool Exists() { return Find(); }
    static T* Find()
    {
        if (T* known = instance)
            return known;
        T* found = World::Exists() ? World::Current().template FindFirst<T>() : nullptr;
        instance = found;
        return found;
    }

private:
    [[noreturn]] static void Missing()
    {
        Log::Error("The manager {0} is needed, but no loaded scene contains it", TypeOf<T>().name);
        std::abort();
    }
    static inline Ref<T> instance;
};

template <class T>
class SingletonBehavior : public Component {
public:
    static T& Instance()
    {
        if (!instance) {
            GameObject& holder = GameObject::Create(TypeOf<T>().name);
            holder.MoveToScene(World::Current().LastingScene());
            holder.Add<T>();
        }
        return *instance;
    }

    void OnCreated() override
    {
        if (!instance)
            instance = static_cast<T*>(this);
        gameObject().MoveToScene(World::Current().LastingScene());
    }

private:
    static inline Ref<T> instance;
};

template <class T>
class SingletonComponent : public Component {
public:
    static T* Instance() { return instance; }

    void OnCreated() override
    {
        if (instance)
            gameObject().DestroyNow();
        else
            instance = static_cast<T*>(this);
    }

private:
    static inline Ref<T> instance;
};
