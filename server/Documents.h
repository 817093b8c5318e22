// Serves the two JSON documents that a client downloads over HTTP when it starts: the address of the login
// server, and the client configuration, which operators can tune.
#pragma once

#include "online/ConfigDyncmicClient.h"
#include "protocol/Line.h"

class Documents {
public:
    // Takes the path of the client configuration. Throws if the file can't be read or isn't a JSON object,
    // and logs keys and values that clients ignore.
    explicit Documents(const std::string& clientConfig);

    // Makes a connection that serves one request. The caller must close it if the request takes too long.
    using LoginAddress = std::function<std::string(const Line& visitor)>;
    std::shared_ptr<Line> MakeLine(LoginAddress loginAddress) const;

    // Returns the complete HTTP response to a request's first line.
    std::string Answer(std::string_view request, const std::string& loginAddress) const;

    ConfigDyncmicClient values; // the client configuration as clients read it; some also apply to the server

private:
    std::string config;
};
