// Downloads a file over HTTP without blocking the frame. It only makes progress during calls of IsRunning, so
// call that once a frame. Destroying the object cancels the download.
#pragma once

#include "engine/Common.h"

class Download {
public:
    explicit Download(const std::string& address);
    Download(Download&&) noexcept;
    ~Download();

    bool IsRunning();
    float Progress() const; // 0 to 1; 0 while the size is unknown

    // These are valid once it has ended.
    const std::string& Error() const; // empty if it succeeded
    bool HasTimedOut() const;
    std::string Host() const; // IPv4 address of the server; empty without a connection
    const std::string& Bytes() const;

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer;
};
