// Describes the fields of a record that content can fill, and which values they accept. The content builder
// checks entries with it. Code that reads entries of a kind registers its record in its .cpp:
//
//     const ContentKind<Material> materials("material");
#pragma once

#include "engine/data/Fields.h"

class Component;
template <class T>
class Ref;

// A reference names another part of the template by its path.
template <class T>
constexpr std::string_view NamedKind<Ref<T>> = "part";

class ContentRecord {
public:
    struct Field {
        std::string_view name;
        bool (*takes)(const Value& value);
        std::string_view names;                   // kind of the content entries that it names; empty: none
        const ContentRecord& (*inner)();          // describes the record or records in it; null: none
        bool (*takesPart)(const Component& part); // whether it can refer to this one; null: to any object
    };

    template <class Record>
    static const ContentRecord& Of()
    {
        static const ContentRecord record{Record()};
        return record;
    }

    // Returns a record that accepts any field names, with texts as values.
    static const ContentRecord& OfTexts();

    // Returns null for a kind that no code reads.
    static const ContentRecord* ForKind(std::string_view kind);
    // A kind can be registered with several records. It then accepts the fields of all of them.
    static void Register(std::string_view kind, const ContentRecord& record);

    const Field* Find(std::string_view name) const;

    // Returns the function that describes the record in a field of this type, or the records in its list;
    // null for other types.
    template <class T>
    static constexpr auto InnerOf(T*) -> const ContentRecord& (*)()
    {
        if constexpr (HasFields<T>)
            return &Of<T>;
        else
            return nullptr;
    }
    template <class T>
    static constexpr auto InnerOf(std::vector<T>*) -> const ContentRecord& (*)()
    {
        return InnerOf(static_cast<T*>(nullptr));
    }

private:
    ContentRecord() = default;
    template <class Record>
    explicit ContentRecord(const Record& sample)
    {
        Record::VisitFields(sample, [&](std::string_view name, auto& field) {
            using T = std::remove_cvref_t<decltype(field)>;
            // `while` is a keyword of C++, so this field is called `whilst` there.
            fields.push_back({name == "whilst" ? "while" : name, &Takes<T>, NamedKind<T>,
                              InnerOf(static_cast<T*>(nullptr)), PartTest(static_cast<T*>(nullptr))});
        });
    }
    template <class T>
    static bool Takes(const Value& value)
    {
        T read{};
        return NamedKind<T> == "part" || ReadValue(value, read);
    }
    template <class T>
    static constexpr auto PartTest(T*) -> bool (*)(const Component&)
    {
        return nullptr;
    }
    template <class T>
    static constexpr auto PartTest(Ref<T>*) -> bool (*)(const Component&)
    {
        if constexpr (std::is_base_of_v<Component, T>)
            return [](const Component& part) { return dynamic_cast<const T*>(&part) != nullptr; };
        else
            return nullptr;
    }
    template <class T>
    static constexpr auto PartTest(std::vector<T>*) -> bool (*)(const Component&)
    {
        return PartTest(static_cast<T*>(nullptr));
    }

    std::vector<Field> fields;
    std::optional<Field> others; // accepts fields of any other name
};

struct ContentTexts {
    explicit ContentTexts(std::string_view kind) { ContentRecord::Register(kind, ContentRecord::OfTexts()); }
};

template <class Record>
struct ContentKind {
    explicit ContentKind(std::string_view kind)
    {
        ContentRecord::Register(kind, ContentRecord::Of<Record>());
    }
};
