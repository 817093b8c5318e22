// Reports what players do to the analytics service. Reports are dropped while AnalyticsSdkHost isn't running.
#pragma once

#include "engine/Common.h"

#include <map>

struct Reporter {
    static void Event(const std::string& ev);
    static void Event(const std::string& ev, const std::string& label);
    static void Event(const std::string& ev, const std::string& Key, const std::string& Value);

    // Puts the current mode in front of the event's name. Builds no text if the report would be dropped.
    static void ModeEvent(std::string_view ev, std::string_view label);
    static const char* MatchLabel(); // says what kind of match the settings describe

    // For an event with several attributes: set the first, add the others, then report.
    static void setAttributes(const std::string& Key, const std::string& Value);
    static void addAttributes(const std::string& Key, const std::string& Value);
    static void EventAttributes(const std::string& ev);

    static inline std::map<std::string, std::string> attributes; // kept until the next setAttributes
};
