// Describes the fields of a record that content can fill, and which values they accept. The content builder
// checks entries with it. Code that reads entries of a kind registers its record in its .cpp:
//
//     const ContentKind<Material> materials("material");
#pragma once

#include "engine/data/Fields.h"

template <class T>
class Ref;

class ContentRecord {
public:
    struct Field {
        std::string_view name;
        bool (*takes)(const Value& value);
        std::string_view names;          // kind of the content entries that it names; empty: none
        const ContentRecord& (*inner)(); // describes the record or records in it; null: none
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
                              InnerOf(static_cast<T*>(nullptr))});
        });
    }
    template <class T>
    static bool Takes(const Value& value)
    {
        T read{};
        return IsPart(read) || ReadValue(value, read);
    }
    template <class T>
    static constexpr bool IsPart(const T&)
    {
        return false;
    }
    template <class T>
    static constexpr bool IsPart(const Ref<T>&) // a path, which can't be checked without the object
    {
        return true;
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
