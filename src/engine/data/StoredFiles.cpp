#include "engine/data/StoredFiles.h"

#include "engine/data/Log.h"

#include <cerrno>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <fcntl.h>
#include <future>
#include <mutex>
#include <pthread.h>
#include <SDL.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

std::filesystem::path chosenFolder;
constexpr std::string_view TemporaryName = "quillatrove-run-";

bool Fail(std::string* problem, const std::filesystem::path& file)
{
    if (problem)
        *problem = fmt::format("{}: {}", file.string(), std::strerror(errno));
    return false;
}

// An open file that closes itself.
struct OpenFile {
    OpenFile(const std::filesystem::path& path, int flags)
        : handle(::open(path.c_str(), flags | O_CLOEXEC, 0644))
    {}
    OpenFile(OpenFile&& other) : handle(std::exchange(other.handle, -1)) {}
    ~OpenFile()
    {
        if (handle >= 0)
            ::close(handle);
    }

    int handle;
};

// Opens and locks a file. If another copy of the game is writing it, this waits. That copy then renames the
// file, so it must be opened again.
OpenFile OpenLocked(const std::filesystem::path& path)
{
    for (;;) {
        OpenFile file(path, O_WRONLY | O_CREAT);
        struct stat opened, named;
        if (file.handle < 0 || ::flock(file.handle, LOCK_EX) != 0 || ::fstat(file.handle, &opened) != 0 ||
            (::stat(path.c_str(), &named) == 0 && named.st_ino == opened.st_ino))
            return file;
    }
}

bool WriteAll(int handle, std::string_view bytes)
{
    while (!bytes.empty()) {
        ssize_t written = ::write(handle, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        bytes.remove_prefix(size_t(written));
    }
    return true;
}

bool Replace(const std::filesystem::path& path, std::string_view bytes, std::string* problem)
{
    std::error_code ignored; // opening the file reports the problem
    if (path.has_parent_path())
        std::filesystem::create_directories(path.parent_path(), ignored);
    std::filesystem::path fresh = path;
    fresh += ".new";
    OpenFile file = OpenLocked(fresh);
    if (file.handle < 0)
        return Fail(problem, fresh);
    if (::ftruncate(file.handle, 0) != 0 || !WriteAll(file.handle, bytes) || ::fsync(file.handle) != 0 ||
        ::rename(fresh.c_str(), path.c_str()) != 0) {
        Fail(problem, fresh);
        ::unlink(fresh.c_str());
        return false;
    }
    // The rename is only permanent once the folder is flushed. On a system that can't do that, the file is
    // written all the same.
    OpenFile folder(path.has_parent_path() ? path.parent_path() : ".", O_RDONLY);
    if (folder.handle >= 0)
        ::fsync(folder.handle);
    return true;
}

// Files for WriteSoon, in order. The first one is being written.
std::mutex queueAccess;
std::condition_variable isQueueDone;
std::deque<std::pair<std::filesystem::path, std::string>> queue;
std::future<void> writer; // declared last, so that it ends before the others are destroyed

void WriteQueue()
{
    std::unique_lock lock(queueAccess);
    while (!queue.empty()) {
        const auto& [file, bytes] = queue.front(); // stays valid while others are added
        lock.unlock();
        if (std::string problem; !Replace(file, bytes, &problem))
            Log::Error("A file could not be saved: {0}", problem);
        lock.lock();
        queue.pop_front();
    }
    isQueueDone.notify_all();
}

// A forked process has no writer thread, so everything is written before a fork.
const int forkHandler = ::pthread_atfork(StoredFiles::Finish, nullptr, nullptr);

std::filesystem::path SystemTemporaryFolder()
{
    std::error_code problem;
    std::filesystem::path all = std::filesystem::temp_directory_path(problem);
    return problem ? "/tmp" : all;
}

// Deletes temporary folders that aren't locked: their programs no longer run.
void RemoveAbandonedFolders()
{
    std::error_code ignored;
    for (std::filesystem::directory_iterator entry(SystemTemporaryFolder(), ignored), end; entry != end;
         entry.increment(ignored)) {
        if (!entry->path().filename().string().starts_with(TemporaryName))
            continue;
        OpenFile left(entry->path(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW);
        if (left.handle >= 0 && ::flock(left.handle, LOCK_EX | LOCK_NB) == 0)
            std::filesystem::remove_all(entry->path(), ignored);
    }
}

} // namespace

std::filesystem::path StoredFiles::Folder()
{
    if (!chosenFolder.empty())
        return chosenFolder;
    // An empty variable means unset, but SDL would take it for the root folder.
    if (const char* shared = std::getenv("XDG_DATA_HOME"); shared && !*shared)
        unsetenv("XDG_DATA_HOME");
    if (char* own = SDL_GetPrefPath(nullptr, "Quillatrove")) {
        chosenFolder = own;
        SDL_free(own);
    } else {
        Log::Error("The folder for stored files can't be created ({0}): they will be lost when the game ends",
                   SDL_GetError());
        static const TemporaryStorage instead;
        chosenFolder = instead.folder;
    }
    return chosenFolder;
}

void StoredFiles::SetFolder(std::filesystem::path folder)
{
    Finish();
    chosenFolder = std::move(folder);
}

StoredFiles::TemporaryFolder::TemporaryFolder()
{
    RemoveAbandonedFolders();
    std::error_code ignored;
    do { // another program may delete it as a leftover before it is claimed
        std::string name = (SystemTemporaryFolder() / TemporaryName).string() + "XXXXXX";
        if (!::mkdtemp(name.data())) {
            Log::Error("The temporary folder {0} can't be created: {1}", name, std::strerror(errno));
            path = name; // every write will fail too
            return;
        }
        claimedFolder = name;
        claim = Claim(claimedFolder);
    } while (!claim || !std::filesystem::exists(claimedFolder, ignored));
    path = claimedFolder / "files";
    std::filesystem::create_directory(path, ignored);
}

StoredFiles::TemporaryFolder::~TemporaryFolder()
{
    Finish(); // a later write would create the folder again
    std::error_code ignored;
    std::filesystem::remove_all(claimedFolder, ignored);
}

StoredFiles::TemporaryStorage::TemporaryStorage() : before(chosenFolder)
{
    SetFolder(folder);
}

StoredFiles::TemporaryStorage::~TemporaryStorage()
{
    SetFolder(before);
}

StoredFiles::Claim::Claim(const std::filesystem::path& folder)
{
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // On a system without file locks, every claim succeeds.
    isMine = ::flock(handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

StoredFiles::Claim::Claim(Claim&& other) noexcept
    : handle(std::exchange(other.handle, -1)), isMine(std::exchange(other.isMine, false))
{}

StoredFiles::Claim& StoredFiles::Claim::operator=(Claim&& other) noexcept
{
    std::swap(handle, other.handle);
    std::swap(isMine, other.isMine);
    return *this;
}

StoredFiles::Claim::~Claim()
{
    if (handle >= 0)
        ::close(handle);
}

StoredFiles::Claim StoredFiles::WaitForClaim(const std::filesystem::path& folder)
{
    Claim claim(folder);
    for (int wait = 0; !claim && wait < 20; ++wait) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        claim = Claim(folder);
    }
    return claim;
}

std::optional<std::string> StoredFiles::Read(const std::filesystem::path& path, std::string* problem)
{
    Finish();
    OpenFile file(path, O_RDONLY);
    std::string bytes;
    char part[16384];
    for (;;) {
        ssize_t count = file.handle < 0 ? -1 : ::read(file.handle, part, sizeof part);
        if (count < 0 && file.handle >= 0 && errno == EINTR)
            continue;
        if (count < 0) {
            Fail(problem, path);
            return std::nullopt;
        }
        if (count == 0)
            return bytes;
        bytes.append(part, size_t(count));
    }
}

bool StoredFiles::Write(const std::filesystem::path& path, std::string_view bytes, std::string* problem)
{
    Finish();
    return Replace(path, bytes, problem);
}

void StoredFiles::WriteSoon(std::filesystem::path file, std::string bytes)
{
    const std::lock_guard lock(queueAccess);
    if (queue.size() > 1 && queue.back().first == file) {
        queue.back().second = std::move(bytes);
        return;
    }
    queue.emplace_back(std::move(file), std::move(bytes));
    if (queue.size() == 1)
        writer = std::async(std::launch::async, WriteQueue);
}

void StoredFiles::Finish()
{
    std::unique_lock lock(queueAccess);
    isQueueDone.wait(lock, [] { return queue.empty(); });
    writer = {};
}

void StoredFiles::RenameDamaged(const std::filesystem::path& file)
{
    constexpr int Most = 100;
    std::error_code problem;
    for (int i = 1; i <= Most; ++i) {
        std::filesystem::path aside = file;
        aside += i == 1 ? ".damaged" : fmt::format(".damaged{}", i);
        if (i < Most && std::filesystem::exists(aside, problem))
            continue;
        std::filesystem::rename(file, aside, problem);
        if (problem)
            Log::Error("The damaged file {0} can't be renamed: {1}", file.string(), problem.message());
        else
            Log::Warning("{0} is damaged, so it was renamed to {1}", file.string(),
                         aside.filename().string());
        return;
    }
}
