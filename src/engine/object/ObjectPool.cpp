#include "engine/object/ObjectPool.h"

#include "engine/object/World.h"

COMPONENT(ObjectPool)

namespace {
Ref<ObjectPool> instance;
}

ObjectPool& ObjectPool::Instance()
{
    if (!instance)
        instance = World::Current().FindFirst<ObjectPool>();
    if (!instance) {
        GameObject& holder = GameObject::Create("ObjectPool");
        holder.MoveToScene(World::Current().LastingScene());
        instance = holder.Add<ObjectPool>();
    }
    return *instance;
}

void ObjectPool::OnCreated()
{
    instance = this;
    if (startupPoolMode == StartupPoolMode::Awake)
        CreateStartupPools();
}

void ObjectPool::OnStart()
{
    if (startupPoolMode == StartupPoolMode::Start)
        CreateStartupPools();
}

void ObjectPool::CreateStartupPools()
{
    ObjectPool& self = Instance();
    if (std::exchange(self.startupPoolsCreated, true))
        return;
    for (const StartupPool& pool : self.startupPools)
        CreatePool(pool.prefab, pool.size);
}

void ObjectPool::OnDestroyed()
{
    pools.clear();
}

ObjectPool::Pool* ObjectPool::Find(const Template* of)
{
    for (Pool& pool : pools)
        if (pool.prefab == of)
            return &pool;
    return nullptr;
}

GameObject* ObjectPool::CreatePool(const Template* of, int initialPoolSize)
{
    ObjectPool& self = Instance();
    if (!of || self.Find(of))
        return nullptr;
    Pool& pool = self.pools.emplace_back();
    pool.prefab = of;
    for (int i = 0; i < initialPoolSize; ++i)
        pool.copies.emplace_back(self.MakeCopy(*of));
    return pool.copies.empty() ? nullptr : pool.copies.front().Get();
}

GameObject& ObjectPool::MakeCopy(const Template& of)
{
    GameObject& copy = of.MakeInactive(&gameObject());
    copy.Add<PooledCopy>().prefab = &of;
    return copy;
}

GameObject* ObjectPool::TakeCopy(Pool& pool)
{
    GameObject* taken = nullptr;
    while (!IsUsable(taken) && pool.next < pool.copies.size())
        taken = pool.copies[pool.next++];
    if (pool.next * 2 > pool.copies.size() + 16) {
        pool.copies.erase(pool.copies.begin(), pool.copies.begin() + std::ptrdiff_t(pool.next));
        pool.next = 0;
    }
    return IsUsable(taken) ? taken : nullptr;
}

// Whether a copy from the pool can be spawned. Others may have destroyed it, now or for the end of the frame.
bool ObjectPool::IsUsable(const GameObject* copy)
{
    return copy && !copy->isDestroyPending && !copy->isDestroyed;
}

GameObject& ObjectPool::Spawn(const Template& of, GameObject* parent, Vec3 position, Quat rotation)
{
    ObjectPool& self = Instance();
    Pool* pool = self.Find(&of);
    if (!pool)
        return of.Make(parent, position, rotation);
    ++pool->spawned;
    GameObject* copy = self.TakeCopy(*pool);
    bool activate = copy;
    if (!copy) {
        copy = &self.MakeCopy(of);
        activate = of.Content()["active"].AsBool(true);
    }
    copy->Get<PooledCopy>()->isSpawned = true;
    copy->SetParent(parent, Keep::Local);
    copy->SetLocalPosition(position);
    copy->SetLocalRotation(rotation);
    copy->ForgetPastPoses();
    if (activate)
        copy->SetActive(true);
    return *copy;
}

GameObject& ObjectPool::Spawn(const Template& of, Vec3 position, Quat rotation)
{
    return Spawn(of, nullptr, position, rotation);
}

void ObjectPool::Recycle(GameObject& copy)
{
    PooledCopy* mark = copy.Get<PooledCopy>();
    ObjectPool& self = Instance();
    Pool* home = mark && mark->isSpawned ? self.Find(mark->prefab) : nullptr;
    if (!home) {
        copy.Destroy();
        return;
    }
    mark->isSpawned = false;
    --home->spawned;
    copy.isSelfActive = false; // before SetParent, which would activate it again
    copy.SetParent(&self.gameObject(), Keep::Local);
    copy.RefreshActive(); // SetParent does nothing if the pool was its parent already
    if (copy.isDestroyed)
        return; // one of its hooks has destroyed it

    // Makes references from outside the copy null. Those between its own parts stay valid.
    uint32_t parts = copy.refCounters->copy;
    copy.VisitTree(true, [parts](const GameObject& at) {
        if (at.refCounters->copy == parts)
            ++at.refCounters->releases;
        for (Component* component : at.Components())
            if (component && component->refCounters->copy == parts)
                ++component->refCounters->releases;
        return false;
    });

    self.Find(mark->prefab)->copies.emplace_back(copy);
}

int ObjectPool::CountPooled(const Template* of)
{
    Pool* pool = Instance().Find(of);
    if (!pool)
        return 0;
    return int(std::count_if(pool->copies.begin() + std::ptrdiff_t(pool->next), pool->copies.end(),
                             [](auto& copy) { return IsUsable(copy); }));
}

int ObjectPool::CountSpawned(const Template* of)
{
    Pool* pool = Instance().Find(of);
    return pool ? pool->spawned : 0;
}

int ObjectPool::CountAllSpawned()
{
    int all = 0;
    for (Pool& pool : Instance().pools)
        all += pool.spawned;
    return all;
}

int ObjectPool::CountAllPooled()
{
    int all = 0;
    for (Pool& pool : Instance().pools)
        all += CountPooled(pool.prefab);
    return all;
}

void PooledCopy::OnDestroyed()
{
    if (!isSpawned)
        return;
    isSpawned = false;
    ObjectPool* home = World::Current().FindFirst<ObjectPool>();
    if (ObjectPool::Pool* pool = home ? home->Find(prefab) : nullptr)
        --pool->spawned;
}
