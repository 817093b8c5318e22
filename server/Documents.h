// The two documents that a client fetches at start, over HTTP: where the login server is, and what the
// operators tune.
#pragma once

#include "protocol/Line.h"

class Documents {
public:
    // Throws what is wrong with the clients' configuration.
    explicit Documents(const std::string& clientConfig);

    void SetLoginAddress(const std::string& address);

    // Serves one request; whoever made it ends it when it takes too long.
    std::shared_ptr<Line> MakeLine() const;

    // The whole answer to a request's first line.
    std::string Answer(std::string_view request) const;

private:
    std::string login, config;
};
