// Tells the analytics service what players do. While its host isn't running, reports are dropped.
#pragma once

#include "engine/Common.h"

#include <map>

struct Reporter {
    static void Event(const std::string& ev);
    static void Event(const std::string& ev, const std::string& label);
    static void Event(const std::string& ev, const std::string& Key, const std::string& Value);

    // Names the mode that is played before the event. Costs nothing where nobody listens.
    static void ModeEvent(std::string_view ev, std::string_view label);

    // Several attributes: set the first, add the others, then report.
    static void setAttributes(const std::string& Key, const std::string& Value);
    static void addAttributes(const std::string& Key, const std::string& Value);
    static void EventAttributes(const std::string& ev);

    static inline std::map<std::string, std::string> attributes; // kept until the next set
};
