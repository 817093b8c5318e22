// A copy is built in two passes: first all objects with their components, then the fields, so that a field
// can refer to any part. Only then is the copy moved to its place and activated.
#include "engine/object/Template.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

#include <map>

namespace {

struct Store {
    // Never freed: pools and copies keep pointers to their templates.
    std::map<std::string, std::unique_ptr<Template>, std::less<>> byName;
    uint32_t changes = 1;
};

Store& AllTemplates()
{
    static Store store;
    return store;
}

// The copy that is being built, and the object whose fields are being set. Paths in fields are relative to
// them.
struct BuildState {
    GameObject* root;
    GameObject* owner;
};
BuildState* building = nullptr;

uint32_t copiesMade = 0;

Vec3 ReadThree(const Value& value, Vec3 otherwise)
{
    if (value.Is(Value::Kind::Number))
        return Vec3(float(value.number));
    ReadValue(value, otherwise);
    return otherwise;
}

Quat ReadRotation(const Value& value)
{
    if (value.Is(Value::Kind::Number))
        return TurnZ(float(value.number));
    return FromEuler(ReadThree(value, Vec3(0.0f)));
}

void SetProperties(GameObject& object, const Value& content)
{
    if (content.Has("tag"))
        object.SetTag(Tag(content["tag"].AsText()));
    if (content.Has("layer"))
        object.SetLayer(Layer(content["layer"].AsText()));
    object.SetLocalPosition(ReadThree(content["at"], Vec3(0.0f)));
    object.SetLocalRotation(ReadRotation(content["turn"]));
    object.SetLocalScale(ReadThree(content["scale"], Vec3(1.0f)));
}

void AddComponents(GameObject& object, const Value& content, std::string_view templateName)
{
    for (const Value& entry : content["components"].Items()) {
        const ComponentType* type = ComponentType::Find(entry["type"].AsText());
        if (!type || !type->make) {
            Log::Error("{0}: there is no component {1}", templateName, entry["type"].AsText());
            continue;
        }
        Component& component = object.Add(*type);
        if (!entry["enabled"].AsBool(true))
            component.SetEnabled(false);
    }
}

void FillFields(GameObject& object, const Value& content)
{
    building->owner = &object;
    size_t next = 0;
    for (const Value& entry : content["components"].Items()) {
        const ComponentType* type = ComponentType::Find(entry["type"].AsText());
        if (!type || !type->make)
            continue;
        Component& component = *object.Components()[next++];
        if (type->read)
            type->read(component, entry["fields"]);
    }
    const std::vector<Value>& children = content["children"].Items();
    for (size_t i = 0; i < children.size(); ++i)
        FillFields(object.Child(int(i)), children[i]);
}

} // namespace

const Template* Template::Find(std::string_view name)
{
    auto& templates = AllTemplates().byName;
    auto found = templates.find(name);
    return found != templates.end() && found->second->isInUse ? found->second.get() : nullptr;
}

const Template& Template::Add(std::string_view name, Value content)
{
    Store& store = AllTemplates();
    ++store.changes;
    auto& made = store.byName[std::string(name)];
    if (!made)
        made = std::make_unique<Template>();
    made->name = name;
    made->content = std::move(content);
    made->isInUse = true;
    return *made;
}

void Template::Remove(std::string_view name)
{
    Store& store = AllTemplates();
    ++store.changes;
    if (auto found = store.byName.find(name); found != store.byName.end()) {
        found->second->content = {};
        found->second->isInUse = false;
    }
}

std::vector<std::string> Template::AllNames()
{
    std::vector<std::string> names;
    for (auto& [name, held] : AllTemplates().byName)
        if (held->isInUse)
            names.push_back(name);
    return names;
}

GameObject& Template::Build(GameObject* parent, bool inPlace) const
{
    uint32_t copy = ++copiesMade;
    auto build = [&](auto& self, const Value& from, std::string_view objectName,
                     GameObject* above) -> GameObject& {
        GameObject& object = GameObject::Create(objectName, above);
        object.refCounters->copy = copy;
        if (!above || above == parent)
            object.isBeingMade = true;
        object.isSelfActive = from["active"].AsBool(true);
        object.isActive = false;
        SetProperties(object, from);
        AddComponents(object, from, name);
        for (const Value& child : from["children"].Items())
            self(self, child, child["name"].AsText(), &object);
        return object;
    };
    GameObject& root = build(build, content, name, parent);
    root.madeFrom = this;
    if (!inPlace) {
        root.SetLocalPosition(Vec3(0.0f));
        root.SetLocalRotation(Quat(1.0f, 0.0f, 0.0f, 0.0f));
    }

    BuildState state{&root, &root};
    BuildState* outerState = std::exchange(building, &state);
    uint32_t outerBinding = std::exchange(RefCounters::binding, copy);
    FillFields(root, content);
    RefCounters::binding = outerBinding;
    building = outerState;
    return root;
}

GameObject& Template::Make(GameObject* parent, Vec3 position, Quat rotation) const
{
    GameObject& copy = Build(parent, false);
    copy.SetLocalPosition(position);
    copy.SetLocalRotation(rotation);
    copy.isBeingMade = false;
    copy.RefreshActive();
    return copy;
}

GameObject& Template::MakeInPlace(GameObject* parent) const
{
    GameObject& copy = Build(parent, true);
    copy.isBeingMade = false;
    copy.RefreshActive();
    return copy;
}

GameObject& Template::MakeInactive(GameObject* parent) const
{
    GameObject& copy = Build(parent, false);
    copy.isSelfActive = false;
    copy.isBeingMade = false;
    return copy;
}

void Template::MakeIn(Scene& scene) const
{
    GameObject& holder = Build(nullptr, true);
    holder.MoveToScene(scene);
    holder.isBeingMade = false;
    holder.RefreshActive();
}

const Template* TemplateRef::Get() const
{
    uint32_t changes = AllTemplates().changes;
    if (templatesVersion != changes) {
        found = name.empty() ? nullptr : Template::Find(name);
        templatesVersion = changes;
    }
    return found;
}

GameObject* PartNamed(const Value& path)
{
    if (!building || !path.Is(Value::Kind::Text))
        return nullptr;
    std::string_view steps = path.AsText();
    GameObject* from = building->owner;
    if (!steps.empty() && steps.front() == '/') {
        from = building->root;
        steps.remove_prefix(1);
    }
    GameObject* part = from->Find(steps);
    if (!part)
        Log::Error("{0}: {1} has no part {2}", building->root->Name(), from->Name(), path.AsText());
    return part;
}

bool ReadValue(const Value& from, Tag& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    into = Tag(from.AsText());
    return true;
}

bool ReadValue(const Value& from, Layer& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    into = Layer(from.AsText());
    return true;
}

bool ReadValue(const Value& from, LayerMask& into)
{
    LayerMask read;
    if (from.Is(Value::Kind::Text)) {
        read = Layer(from.AsText());
    } else if (from.Is(Value::Kind::List)) {
        for (const Value& name : from.Items())
            read |= Layer(name.AsText());
    } else {
        return false;
    }
    into = read;
    return true;
}

Value WriteValue(Tag tag)
{
    return Value(tag.Name());
}
Value WriteValue(Layer layer)
{
    return Value(layer.Name());
}

Value WriteValue(LayerMask mask)
{
    Value names = Value::List();
    for (int i = 0; i < 32; ++i)
        if (mask.bits >> i & 1u)
            names.Add(Value(Layer::At(i).Name()));
    return names;
}
