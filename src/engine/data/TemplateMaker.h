// Compiles a template from its source: first its base, then its own lines, with parameters replaced by their
// values. A line for a component or child that the base already has changes that one. If there are several of
// the same name, the first line changes the first, the second line the second.
#pragma once

#include "engine/data/ContentSources.h"
#include "engine/object/ComponentType.h"

class TemplateMaker {
public:
    explicit TemplateMaker(ContentSources& from) : sources(from) {}

    // Returns the content in the format of Template::Add. Throws a SourceError for what can't be parsed.
    // Names that don't exist are reported in the errors of the sources.
    Value Make(const ContentSources::Declaration& declaration);

private:
    // A value for a parameter or a property of the object, and where it was given. A default has no place.
    struct Argument {
        std::string name, text;
        SourcePlace place;
    };
    using Arguments = std::vector<Argument>;

    struct Component {
        SourcePlace place;
        std::string type;
        bool isEnabled = true;
        Value fields = Value::Record();
        struct FieldPlace {
            SourcePlace name, value;
        };
        std::map<std::string, FieldPlace, std::less<>> places;

        FieldPlace PlaceOf(std::string_view field) const
        {
            auto found = places.find(field);
            return found == places.end() ? FieldPlace{place, place} : found->second;
        }
    };
    struct Part {
        SourcePlace place;
        std::string name;
        Value properties = Value::Record(); // tag, layer, active, at, turn, scale
        std::vector<Component> components;
        std::vector<Part> children;
    };
    // Which components and children of the base can still be changed by the template's lines.
    struct Inherited;

    static std::string Filled(const std::string& text, const Arguments& values, SourcePlace place,
                              SourcePlace* givenAt = nullptr);
    static SourceLine Filled(const SourceLine& line, const Arguments& values);
    static Arguments ArgumentsIn(const SourceLine& line, const SourceWords& words);

    Part Resolve(std::string_view name, const Arguments& arguments, SourcePlace place);
    void SetProperty(Value& properties, const Argument& argument);
    void AddBody(Part& part, const SourceLine& above);
    void AddLine(Part& part, const SourceLine& line, Inherited& inherited);
    void AddComponent(Part& part, const SourceLine& line, const SourceWords& words, Inherited& inherited);
    static const ContentRecord* RecordIn(std::string_view component, std::string_view list);
    void AddChild(Part& part, const SourceLine& line, const SourceWords& words, Inherited& inherited);
    static void KeepPathsInside(Part& part, const std::string& wayToRoot);
    void AddInstance(Part& part, const SourceLine& line, SourceWords words, Inherited& inherited);

    // Checks names and references. `parents` are the objects above the part, from the root on.
    void Check(const Part& part, std::vector<const Part*>& parents);
    void CheckField(const Component& component, const ContentRecord::Field& field, const Value& value,
                    const std::vector<const Part*>& path);
    void CheckOperation(const Component& component, std::string_view field, const std::string& name,
                        const std::vector<const Part*>& path);
    static const Part* FindPart(std::vector<const Part*> path, std::string_view steps);
    const ::Component* SampleOf(const ComponentType& type);
    bool HasKind(const Part& part, bool (*isKind)(const ::Component&));
    static Value ToValue(const Part& part);

    ContentSources& sources;
    std::vector<std::string_view> beingResolved;
    std::map<const ComponentType*, std::unique_ptr<::Component>> samples;
};
