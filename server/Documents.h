// The two documents that a client fetches at start, over HTTP: where the login server is, and what the
// operators tune.
#pragma once

#include "protocol/Line.h"

class Documents {
public:
    // Throws what is wrong with the clients' configuration.
    explicit Documents(const std::string& clientConfig);

    // Serves one request; whoever made it ends it when it takes too long.
    using LoginAddress = std::function<std::string(const Line& visitor)>;
    std::shared_ptr<Line> MakeLine(LoginAddress loginAddress) const;

    // The whole answer to a request's first line.
    std::string Answer(std::string_view request, const std::string& loginAddress) const;

    bool isOpenPowerSelect = true; // team matches have powerup cards, for the clients and so for their rooms

private:
    std::string config;
};
