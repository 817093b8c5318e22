// Bases for what exists once. A manager on an object of a scene is a Singleton; one that makes its own object
// on first use is a SingletonBehavior; of a SingletonComponent the first to come to life stays.
#pragma once

#include "engine/data/Log.h"
#include "engine/object/World.h"

template <class T>
class Singleton : public Component {
public:
    // The first active one over all scenes. Ask Exists() where there may be none.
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
        Log::Error("A manager is asked for that no scene holds: {0}", TypeOf<T>().name);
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
    static inline Ref<T> instance; // reads as none once the recorded one is gone, whoever else goes
};
