#include "engine/object/Operations.h"

#include "engine/data/Log.h"
#include "engine/object/GameObject.h"

void OperationName::Do(GameObject& from, const Value& value) const
{
    if (name.empty())
        return;
    for (GameObject* at = &from; at; at = at->Parent()) {
        for (size_t i = 0; i < at->Components().size(); ++i) {
            auto* operable = dynamic_cast<Operable*>(at->Components()[i]);
            const Operation* operation = operable ? operable->FindOperation(name) : nullptr;
            if (!operation)
                continue;
            if (!operation->call(*operable, value))
                Log::Error("{0}: the operation {1} doesn't accept the value {2}", from.Name(), name,
                           value.ToJson());
            return;
        }
    }
    Log::Error("{0}: neither this object nor one above it has an operation {1}", from.Name(), name);
}
