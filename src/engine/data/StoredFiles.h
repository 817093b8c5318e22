// Files that outlive the run. A file is written beside the old one, flushed and then put in its place, so a
// crash at any moment leaves the old or the new content, never half of one.
#pragma once

#include "engine/Common.h"

#include <filesystem>

namespace StoredFiles {

// The app's own folder on this device. Where there can't be one, the log says so and a temporary one serves.
std::filesystem::path Folder();
void SetFolder(std::filesystem::path folder);

// A folder that one program at a time may use: the one that claims it first, until this object goes, however
// the program ends. False for all others.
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

// A new, empty folder that goes with this object. What a killed program couldn't take away, the next one
// does.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::filesystem::path path;

private:
    std::filesystem::path whole; // with its claim, so that `path` is free for whoever wants to claim it
    Claim claim;
};

// For runs that leave the player's files alone: they store theirs in a folder of their own.
class ForThisRun {
public:
    ForThisRun();
    ~ForThisRun();

private:
    TemporaryFolder temporary;
    std::filesystem::path before;

public:
    const std::filesystem::path& folder = temporary.path;
};

// The whole file; nothing when it is missing or can't be read, and then `problem` says why.
std::optional<std::string> Read(const std::filesystem::path& file, std::string* problem = nullptr);

// Makes missing folders. When it answers false the old file is still whole, and `problem` says what failed.
bool Write(const std::filesystem::path& file, std::string_view bytes, std::string* problem = nullptr);

// The same soon, by another thread: a phone's disk may take longer than a frame. What fails is logged. Files
// are written in the order in which they were given, and whoever reads or writes one waits for those before.
void WriteSoon(std::filesystem::path file, std::string bytes);
void Finish(); // until all are written, as before the program may end

// Renames a file that can't be understood, so that nothing overwrites what might be saved by hand.
void KeepAside(const std::filesystem::path& file);

} // namespace StoredFiles
