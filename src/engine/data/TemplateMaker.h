// Makes the content of a template from its source: first its base, then what it says itself, with the
// parameters filled in. A component or a child that the base has already is changed, not doubled; of several
// with one name the first line means the first, the second line the second.
#pragma once

#include "engine/data/ContentSources.h"
#include "engine/object/ComponentType.h"

class TemplateMaker {
public:
    explicit TemplateMaker(ContentSources& from) : sources(from) {}

    // As Template::Add takes it. Throws a SourceError for what can't be understood; names that don't exist
    // are told to the sources' errors.
    Value Make(const ContentSources::Declaration& declaration);

private:
    using Members = ContentSources::Members;

    struct Component {
        SourcePlace place;
        std::string type;
        bool isEnabled = true;
        Value fields = Value::Record();
        std::map<std::string, SourcePlace, std::less<>> places; // of each field

        SourcePlace PlaceOf(std::string_view field) const
        {
            auto found = places.find(field);
            return found == places.end() ? place : found->second;
        }
    };
    struct Part {
        SourcePlace place;
        std::string name;
        Value shape = Value::Record(); // tag, layer, active, at, turn, scale
        std::vector<Component> components;
        std::vector<Part> children;
    };
    // What the body of a template can still take over from its base.
    struct Inherited;

    Part Resolve(std::string_view name, const Members& arguments, SourcePlace place);
    void SetShape(Value& shape, const SourceLine& line, const std::string& name, const std::string& text);
    void AddBody(Part& part, const SourceLine& above);
    void AddLine(Part& part, const SourceLine& line, Inherited& inherited);
    void AddComponent(Part& part, const SourceLine& line, const SourceWords& words, Inherited& inherited);
    void AddChild(Part& part, const SourceLine& line, const SourceWords& words, Inherited& inherited);
    static void KeepPathsInside(Part& part, const std::string& wayToRoot);
    void AddInstance(Part& part, const SourceLine& line, SourceWords words, Inherited& inherited);

    // Names and references, `parents` being the objects above from the root on.
    void Check(const Part& part, std::vector<const Part*>& parents);
    void CheckField(const Component& component, const FieldInfo& field, const Value& value,
                    const std::vector<const Part*>& path);
    void CheckOperation(const Component& component, std::string_view field, const std::string& name,
                        const std::vector<const Part*>& path);
    static const Part* FindPart(std::vector<const Part*> path, std::string_view steps);
    const ::Component* SampleOf(const ComponentType& type);
    bool HasKind(const Part& part, bool (*isKind)(const ::Component&));
    static Value ToValue(const Part& part);

    ContentSources& sources;
    std::vector<std::string_view> inTheMaking;
    std::map<const ComponentType*, std::unique_ptr<::Component>> samples;
};
