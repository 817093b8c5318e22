// Fetches one address over HTTP without holding up the frame. It gets on whenever it is asked whether it
// still runs, so ask once a frame. Letting go of it ends the transfer.
#pragma once

#include "engine/Common.h"

class Download {
public:
    explicit Download(const std::string& address);
    Download(Download&&) noexcept;
    ~Download();

    bool IsRunning();
    float Progress() const; // 0 to 1; 0 while the size is unknown

    // Once it has ended:
    const std::string& Error() const; // empty when all went well
    const std::string& Bytes() const;

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer;
};
