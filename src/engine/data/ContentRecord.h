// What content may say in a record: the fields that its reader knows, and the values that they take. Whoever
// reads entries of a kind names the record that he fills, in his .cpp, and the builder checks them from then
// on:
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
        std::string_view names;          // the kind of entries that it names; empty: none
        const ContentRecord& (*inner)(); // of a record, and of those in a list; none for others
    };

    template <class Record>
    static const ContentRecord& Of()
    {
        static const ContentRecord record{Record()};
        return record;
    }

    // Names of the entry's own, each for a text.
    static const ContentRecord& OfTexts();

    // None for a kind that nobody reads.
    static const ContentRecord* ForKind(std::string_view kind);
    // A kind that several records are read from takes what any of them does.
    static void Register(std::string_view kind, const ContentRecord& record);

    const Field* Find(std::string_view name) const;

    // What is read into a field of that type, or into each entry of its list; none when that is no record.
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
            // C++ keeps the word `while` for itself.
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
    static constexpr bool IsPart(const Ref<T>&) // means something only among an object's parts
    {
        return true;
    }

    std::vector<Field> fields;
    std::optional<Field> others; // whatever their names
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
