#include "engine/data/TemplateMaker.h"

#include "engine/data/ContentRecord.h"
#include "engine/object/Operations.h"
#include "engine/object/Template.h"

namespace {

constexpr std::string_view PropertyNames[] = {"tag", "layer", "at", "turn", "scale"};

bool IsProperty(std::string_view name)
{
    return std::find(std::begin(PropertyNames), std::end(PropertyNames), name) != std::end(PropertyNames);
}

bool IsInName(char c)
{
    return c == '_' || std::isalnum(static_cast<unsigned char>(c));
}

} // namespace

struct TemplateMaker::Inherited {
    explicit Inherited(const Part& part) : components(part.components.size()), children(part.children.size())
    {}
    std::vector<bool> components, children; // whether each was changed already

    // Returns the first of that name that no line has changed yet, or null.
    template <class T>
    static T* Take(std::vector<T>& all, std::vector<bool>& taken, std::string_view name,
                   std::string T::* nameOf)
    {
        for (size_t i = 0; i < taken.size(); ++i) {
            if (!taken[i] && all[i].*nameOf == name) {
                taken[i] = true;
                return &all[i];
            }
        }
        return nullptr;
    }
};

// Returns the text with each "$name" replaced by its value. `givenAt` becomes the place where the
// last one was given.
std::string TemplateMaker::Filled(const std::string& text, const Arguments& values, SourcePlace place,
                                  SourcePlace* givenAt)
{
    std::string filled;
    bool isQuoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        isQuoted ^= text[i] == '"' && (i == 0 || text[i - 1] != '\\');
        if (text[i] != '$' || isQuoted) {
            filled += text[i];
            continue;
        }
        size_t end = i + 1;
        while (end < text.size() && IsInName(text[end]))
            ++end;
        std::string name = text.substr(i + 1, end - i - 1);
        auto found =
            std::find_if(values.begin(), values.end(), [&](auto& value) { return value.name == name; });
        if (found == values.end())
            throw SourceError{place, fmt::format("there is no parameter ${}", name)};
        filled += found->text;
        if (givenAt && found->place.file)
            *givenAt = found->place;
        i = end - 1;
    }
    return filled;
}

SourceLine TemplateMaker::Filled(const SourceLine& line, const Arguments& values)
{
    SourceLine filled{line.place, Filled(line.text, values, line.place), {}};
    if (filled.text != line.text)
        for (auto& [member, text] : ParseSourceLine(line, line.text).members) {
            SourcePlace givenAt = line.place;
            Filled(text, values, line.place, &givenAt);
            filled.given[member] = givenAt;
        }
    for (const SourceLine& inner : line.inner)
        filled.inner.push_back(Filled(inner, values));
    return filled;
}

TemplateMaker::Arguments TemplateMaker::ArgumentsIn(const SourceLine& line, const SourceWords& words)
{
    Arguments arguments;
    for (auto& [name, text] : words.members)
        arguments.push_back({name, text, line.PlaceOfValue(name)});
    return arguments;
}

Value TemplateMaker::Make(const ContentSources::Declaration& declaration)
{
    beingResolved.clear();
    Part part = Resolve(declaration.name, {}, declaration.line.place);
    std::vector<const Part*> parents;
    Check(part, parents);
    return ToValue(part);
}

TemplateMaker::Part TemplateMaker::Resolve(std::string_view name, const Arguments& arguments,
                                           SourcePlace place)
{
    const ContentSources::Declaration* source = sources.Find("template", name);
    if (!source)
        throw SourceError{place, fmt::format("there is no template {}", name)};
    if (std::find(beingResolved.begin(), beingResolved.end(), name) != beingResolved.end())
        throw SourceError{place, fmt::format("template {} contains itself", name)};
    beingResolved.push_back(source->name);

    Arguments values, properties;
    for (auto& [parameter, text] : source->parameters)
        values.push_back({parameter, text, {}});
    for (const Argument& argument : arguments) {
        auto found = std::find_if(values.begin(), values.end(),
                                  [&](auto& value) { return value.name == argument.name; });
        if (found != values.end())
            *found = argument;
        else if (IsProperty(argument.name))
            properties.push_back(argument);
        else
            throw SourceError{place, fmt::format("{} has no parameter '{}'", name, argument.name)};
    }

    const SourceLine body = Filled(source->line, values);
    Arguments head = ArgumentsIn(body, source->head);
    for (Argument& argument : head)
        argument.text = Filled(argument.text, values, source->line.place);
    Part part;
    if (!source->base.empty())
        part = Resolve(source->base, head, source->line.place);
    else
        for (const Argument& argument : head)
            SetProperty(part.properties, argument);
    part.place = source->line.place;
    part.name = source->name;
    AddBody(part, body);
    for (const Argument& argument : properties)
        SetProperty(part.properties, argument);
    beingResolved.pop_back();
    return part;
}

void TemplateMaker::SetProperty(Value& properties, const Argument& argument)
{
    const auto& [name, text, place] = argument;
    if (!IsProperty(name))
        throw SourceError{place,
                          fmt::format("an object has no property '{}'; is it a field of a component?", name)};
    Value value = ParseSourceValue(place, text);
    bool isWord = name == "tag" || name == "layer";
    bool isNumber = value.Is(Value::Kind::Number) && name != "at";
    bool isVector = value.Is(Value::Kind::List) && (value.Size() == 3 || (value.Size() == 2 && name == "at"));
    for (const Value& entry : value.Items())
        isVector = isVector && entry.Is(Value::Kind::Number);
    if (isWord ? !value.Is(Value::Kind::Text) : !isNumber && !isVector)
        throw SourceError{place, fmt::format("'{}' is not a valid {}", text, name)};
    if (name == "layer")
        sources.CheckNames(place, name, value);
    properties.Set(name, std::move(value));
}

void TemplateMaker::AddBody(Part& part, const SourceLine& above)
{
    Inherited inherited(part);
    for (const SourceLine& line : above.inner)
        AddLine(part, line, inherited);
}

void TemplateMaker::AddLine(Part& part, const SourceLine& line, Inherited& inherited)
{
    SourceWords words = ParseSourceLine(line, line.text);
    if (words.words.empty()) {
        for (const Argument& argument : ArgumentsIn(line, words))
            SetProperty(part.properties, argument);
        return;
    }
    const std::string& first = words.words[0];
    if (first == "-") {
        AddChild(part, line, words, inherited);
    } else if (first == "+") {
        AddInstance(part, line, std::move(words), inherited);
    } else if (first == "active" || first == "inactive") {
        part.properties.Set("active", Value(first == "active"));
    } else if (IsProperty(first)) {
        if (words.words.size() != 2 || !words.members.empty())
            throw SourceError{line.place, fmt::format("'{}' needs exactly one value", first)};
        SetProperty(part.properties, {first, words.words[1], line.place});
    } else {
        AddComponent(part, line, words, inherited);
    }
}

void TemplateMaker::AddComponent(Part& part, const SourceLine& line, const SourceWords& words,
                                 Inherited& inherited)
{
    Component* component =
        Inherited::Take(part.components, inherited.components, words.words[0], &Component::type);
    if (!component) {
        component = &part.components.emplace_back();
        component->type = words.words[0];
    }
    component->place = line.place;
    if (words.words.size() == 2 && (words.words[1] == "off" || words.words[1] == "on"))
        component->isEnabled = words.words[1] == "on";
    else if (words.words.size() > 1)
        throw SourceError{line.place,
                          fmt::format("'{}' is not understood: write name=value", words.words[1])};

    Value own = Value::Record();
    AddSourceMembers(own, line, {}, words);
    for (auto& [name, value] : own.Members()) {
        component->places[name] = {line.place, line.PlaceOfValue(name)};
        component->fields.Set(name, std::move(value));
    }
    for (const SourceLine& inner : line.inner) {
        SourceWords innerWords = ParseSourceLine(inner, inner.text);
        if (!innerWords.words.empty()) {
            const std::string& list = innerWords.words[0];
            component->places[list] = {inner.place, inner.place};
            if (const ContentRecord* record = RecordIn(component->type, list))
                sources.CheckLine(inner, innerWords, record, list);
        } else
            for (auto& [name, text] : innerWords.members)
                component->places[name] = {inner.place, inner.PlaceOfValue(name)};
    }
}

// Returns the description of the records in a component's list, or null if it has no such list.
const ContentRecord* TemplateMaker::RecordIn(std::string_view component, std::string_view list)
{
    const ComponentType* type = ComponentType::Find(component);
    const ContentRecord::Field* field = type && type->fields ? type->fields().Find(list) : nullptr;
    return field && field->inner ? &field->inner() : nullptr;
}

void TemplateMaker::AddChild(Part& part, const SourceLine& line, const SourceWords& words,
                             Inherited& inherited)
{
    if (words.words.size() < 2)
        throw SourceError{line.place, "a child needs a name"};
    Part* child = Inherited::Take(part.children, inherited.children, words.words[1], &Part::name);
    if (!child) {
        child = &part.children.emplace_back();
        child->name = words.words[1];
    }
    child->place = line.place;
    for (const Argument& argument : ArgumentsIn(line, words))
        SetProperty(child->properties, argument);
    if (words.words.size() == 3 && (words.words[2] == "inactive" || words.words[2] == "active"))
        child->properties.Set("active", Value(words.words[2] == "active"));
    else if (words.words.size() > 2)
        throw SourceError{line.place,
                          fmt::format("'{}' is not understood: write name=value", words.words[2])};
    AddBody(*child, line);
}

// Makes paths such as "/Head" relative. They mean the template's own root, which is now a part of
// another template.
void TemplateMaker::KeepPathsInside(Part& part, const std::string& wayToRoot)
{
    auto change = [&](auto& self, Value& value) -> void {
        if (value.Is(Value::Kind::Text) && value.AsText().starts_with('/'))
            value = wayToRoot.empty() && value.AsText() == "/" ? "." : wayToRoot + value.AsText().substr(1);
        if (value.Size() == 0)
            return;
        for (Value& item : value.Items())
            self(self, item);
        for (auto& [name, member] : value.Members())
            self(self, member);
    };
    for (Component& component : part.components)
        change(change, component.fields);
    for (Part& child : part.children)
        KeepPathsInside(child, wayToRoot + "../");
}

void TemplateMaker::AddInstance(Part& part, const SourceLine& line, SourceWords words, Inherited& inherited)
{
    if (words.words.size() < 2)
        throw SourceError{line.place, "a child made from a template needs the template's name"};
    std::string name = words.words[1];
    std::erase_if(words.members, [&](auto& member) {
        if (member.first == "name")
            name = ParseSourceValue(line.place, member.second).AsText();
        return member.first == "name";
    });
    Part made = Resolve(words.words[1], ArgumentsIn(line, words), line.place);
    made.name = name;
    KeepPathsInside(made, "");
    if (words.words.size() == 3 && (words.words[2] == "inactive" || words.words[2] == "active"))
        made.properties.Set("active", Value(words.words[2] == "active"));
    else if (words.words.size() > 2)
        throw SourceError{line.place,
                          fmt::format("'{}' is not understood: write name=value", words.words[2])};
    AddBody(made, line);
    if (Part* replaced = Inherited::Take(part.children, inherited.children, name, &Part::name))
        *replaced = std::move(made);
    else
        part.children.push_back(std::move(made));
}

void TemplateMaker::Check(const Part& part, std::vector<const Part*>& parents)
{
    parents.push_back(&part);
    for (const Component& component : part.components) {
        const ComponentType* type = ComponentType::Find(component.type);
        if (!type || !type->make) {
            sources.Report(component.place, fmt::format("there is no component {}", component.type));
            continue;
        }
        for (auto& [name, value] : component.fields.Members()) {
            if (const ContentRecord::Field* field = type->fields ? type->fields().Find(name) : nullptr)
                CheckField(component, *field, value, parents);
            else
                sources.Report(component.PlaceOf(name).name,
                               fmt::format("{} has no field {}", component.type, name));
        }
    }
    for (const Part& child : part.children)
        Check(child, parents);
    parents.pop_back();
}

void TemplateMaker::CheckField(const Component& component, const ContentRecord::Field& field,
                               const Value& value, const std::vector<const Part*>& path)
{
    SourcePlace place = component.PlaceOf(field.name).value;
    if (!field.takes(value)) {
        sources.Report(place,
                       fmt::format("{} can't take {} for {}", component.type, value.ToJson(), field.name));
        return;
    }
    if (field.names == "operation")
        return CheckOperation(component, field.name, value.AsText(), path);
    if (field.names != "part")
        return sources.CheckNames(place, field.names, value);
    for (const Value& name : value.Is(Value::Kind::List) ? value.Items() : std::vector{value}) {
        const std::string& text = name.AsText();
        const Part* part = FindPart(path, text);
        if (!part)
            sources.Report(place, fmt::format("{} has no part {}", path.back()->name, text));
        else if (field.takesPart && !HasKind(*part, field.takesPart))
            sources.Report(place,
                           fmt::format("{} has no component that fits the field {}", part->name, field.name));
    }
}

void TemplateMaker::CheckOperation(const Component& component, std::string_view field,
                                   const std::string& name, const std::vector<const Part*>& path)
{
    if (name.empty())
        return;
    // The operation of the nearest object above is called. If no object above has operations, the template
    // will be placed in a menu, which may have any of them.
    const Operation* found = nullptr;
    std::string_view owner;
    auto ask = [&](const ComponentType* type) {
        auto* operable =
            type && type->make && !found ? dynamic_cast<const Operable*>(SampleOf(*type)) : nullptr;
        if (operable)
            found = operable->FindOperation(name);
        return operable;
    };
    for (size_t i = path.size(); i-- > 0;)
        for (const Component& above : path[i]->components)
            if (const ComponentType* type = ComponentType::Find(above.type); ask(type))
                owner = type->name;
    if (!found && owner.empty())
        for (const ComponentType* type : ComponentType::AllNamed())
            ask(type);
    if (!found) {
        sources.Report(component.PlaceOf(field).value,
                       owner.empty() ? fmt::format("there is no operation {}", name)
                                     : fmt::format("{} has no operation {}", owner, name));
    } else if (const Value& value = component.fields["value"]; !value.IsNone() && !found->takes(value)) {
        sources.Report(component.PlaceOf("value").value,
                       fmt::format("{} can't take {}", name, value.ToJson()));
    }
}

const TemplateMaker::Part* TemplateMaker::FindPart(std::vector<const Part*> path, std::string_view steps)
{
    if (steps.starts_with('/'))
        path.resize(1);
    while (!steps.empty()) {
        std::string_view step = steps.substr(0, steps.find('/'));
        steps.remove_prefix(std::min(step.size() + 1, steps.size()));
        if (step == "..") {
            path.pop_back();
            if (path.empty())
                return nullptr;
        } else if (step != "." && !step.empty()) {
            auto& siblings = path.back()->children;
            auto found = std::find_if(siblings.begin(), siblings.end(),
                                      [&](const Part& child) { return child.name == step; });
            if (found == siblings.end())
                return nullptr;
            path.push_back(&*found);
        }
    }
    return path.back();
}

const ::Component* TemplateMaker::SampleOf(const ComponentType& type)
{
    auto& sample = samples[&type];
    if (!sample)
        sample = type.make();
    return sample.get();
}

bool TemplateMaker::HasKind(const Part& part, bool (*isKind)(const ::Component&))
{
    for (const Component& component : part.components) {
        const ComponentType* type = ComponentType::Find(component.type);
        if (!type || !type->make)
            return true; // already reported
        if (isKind(*SampleOf(*type)))
            return true;
    }
    return false;
}

Value TemplateMaker::ToValue(const Part& part)
{
    Value made = part.properties;
    if (!part.components.empty()) {
        Value& components = made.Set("components", Value::List());
        for (const Component& component : part.components) {
            Value& entry = components.Add(Value::Record({{"type", component.type}}));
            if (!component.isEnabled)
                entry.Set("enabled", Value(false));
            if (component.fields.Size() > 0)
                entry.Set("fields", component.fields);
        }
    }
    if (!part.children.empty()) {
        Value& children = made.Set("children", Value::List());
        for (const Part& child : part.children) {
            auto& members = children.Add(ToValue(child)).Members();
            members.insert(members.begin(), {"name", Value(child.name)});
        }
    }
    return made;
}
