// Files that are kept between runs. A new version is written beside the old file, flushed and then renamed,
// so a crash leaves either the old or the new content, never half of it.
#pragma once

#include "engine/Common.h"

#include <filesystem>

namespace StoredFiles {

// Returns the app's own folder on this device. If it can't be created, this is logged and a
// temporary one is used.
std::filesystem::path Folder();
void SetFolder(std::filesystem::path folder);

// Claims a folder for this program, until the object is destroyed or the program ends, even by a crash.
// Converts to false if the folder was already claimed.
class Claim {
public:
    Claim() = default;
    explicit Claim(const std::filesystem::path& folder);
    Claim(Claim&& other) noexcept;
    Claim& operator=(Claim&& other) noexcept;
    ~Claim();
    explicit operator bool() const { return isMine; }

private:
    int handle = -1;
    bool isMine = false;
};

// Claims a folder as soon as it is free. Gives up after 2 s: a program that is closing needs less.
Claim WaitForClaim(const std::filesystem::path& folder);

// Creates an empty folder and deletes it when the object is destroyed. It also deletes folders that killed
// programs have left behind.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::filesystem::path path;

private:
    // The parent of `path`. It is claimed instead of `path`, so that others can still claim `path`.
    std::filesystem::path claimedFolder;
    Claim claim;
};

// While it exists, files are stored in a temporary folder, so that those of the player aren't touched.
class TemporaryStorage {
public:
    TemporaryStorage();
    ~TemporaryStorage();

private:
    TemporaryFolder temporary;
    std::filesystem::path before;

public:
    const std::filesystem::path& folder = temporary.path;
};

// Returns the whole file. If it is missing or can't be read, returns nothing and sets `problem`.
std::optional<std::string> Read(const std::filesystem::path& file, std::string* problem = nullptr);

// Writes a file, and creates missing folders. If that fails, returns false and sets `problem`;
// the old file is intact.
bool Write(const std::filesystem::path& file, std::string_view bytes, std::string* problem = nullptr);

// Like Write, but on another thread, since a phone's disk may take longer than a frame. Errors are logged.
// Files are written in the order of the calls. Read and Write first wait for all of them.
void WriteSoon(std::filesystem::path file, std::string bytes);
void Finish(); // waits until all are written; call it before the program may end

// Renames a damaged file, so that it isn't overwritten and can still be repaired by hand.
void RenameDamaged(const std::filesystem::path& file);

} // namespace StoredFiles
