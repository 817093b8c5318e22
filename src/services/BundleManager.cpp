#include "services/BundleManager.h"

#include "engine/data/Digest.h"
#include "engine/data/Library.h"
#include "engine/data/StoredFiles.h"
#include "engine/net/Download.h"
#include "engine/object/Template.h"
#include "online/DevConfig.h"
#include "online/ServerConfig.h"

#include <future>
#include <map>

COMPONENT(BundleManager)

namespace {

constexpr std::string_view ListName = "md5.txt";
constexpr std::string_view SoundBanks = "masterbank.bundle"; // opened by the sound system itself

std::string UrlEncoded(std::string_view name)
{
    std::string address;
    for (char c : name) {
        bool isPlain = std::isalnum(static_cast<unsigned char>(c)) ||
                       std::string_view("/._-~").find(c) != std::string_view::npos;
        address += isPlain ? std::string(1, c) : fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    return address;
}

bool IsSameDigest(std::string_view a, std::string_view b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return std::tolower(x) == std::tolower(y); });
}

std::filesystem::path FindAssets()
{
    std::error_code problem;
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", problem);
    for (std::filesystem::path above = program.parent_path(); above.has_relative_path();
         above = above.parent_path())
        if (std::filesystem::exists(above / "assets" / ListName, problem))
            return above / "assets";
    return program.parent_path() / "assets";
}

struct ReadResult {
    std::optional<std::vector<ContentEntry>> content;
    std::string problem;
};
std::map<std::string, std::future<ReadResult>> backgroundReads; // archives that are being read, by path

std::future<ReadResult> StartReading(const std::string& file)
{
    return std::async(std::launch::async, [file] {
        ReadResult read;
        if (auto bytes = StoredFiles::Read(file, &read.problem))
            read.content = Archive::Unpack(*bytes, read.problem);
        return read;
    });
}

std::future<ReadResult> ReadFile(const std::string& file)
{
    auto ahead = backgroundReads.extract(file);
    return ahead ? std::move(ahead.mapped()) : StartReading(file);
}

std::map<std::string, std::string> openedFrom; // path of each open archive, by its name

Archive& Open(const std::string& path, const std::string& fileName, std::vector<ContentEntry> content)
{
    openedFrom[fileName] = path + fileName;
    return Archive::Open(fileName, std::move(content));
}

// Returns null for a file that isn't in the list.
const std::string* ListedDigest(const BundleManager& bundles, std::string_view fileName)
{
    for (const auto& [name, digest] : bundles.filesMD5)
        if (name == fileName)
            return &digest;
    return nullptr;
}

// Whether an open archive differs from the one in the list. This is possible because the first screens open
// archives of the app before the list is loaded.
bool IsOutdated(const BundleManager& bundles, const std::string& fileName)
{
    const std::string* digest = ListedDigest(bundles, fileName);
    const auto file = openedFrom.find(fileName);
    return digest && file != openedFrom.end() &&
           !IsSameDigest(Md5(StoredFiles::Read(file->second).value_or("")), *digest);
}

void Report(const WebCallBack& callback, WebResult result, const WebAnswer& answer)
{
    if (callback)
        callback(result, answer);
}

void ReportError(const WebCallBack& callback, std::string error)
{
    Report(callback, WebResult::ERROR, {nullptr, nullptr, 0.0f, std::move(error)});
}

} // namespace

std::string BundleManager::WriteablePath()
{
    return (StoredFiles::Folder() / "").string();
}

std::string BundleManager::StreamingAssetsPath()
{
    if (packageFolder.empty())
        packageFolder = FindAssets().string();
    return packageFolder + "/";
}

std::string BundleManager::url()
{
    return DevConfig::ResourceServer() + DevConfig::GetVersion() + "/";
}

void BundleManager::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
}

void BundleManager::OnDestroyed()
{
    Archive::Close(DEP_AB_STREAM_FULL_PATH, true);
}

Sequence BundleManager::startLoad(WebCallBack callback)
{
    co_await getFileMD5(callback);
    std::vector<std::pair<std::string, std::string>> files = filesMD5;
    for (auto& [name, digest] : files)
        co_await loadBundle(name, callback);
}

Sequence BundleManager::getFileMD5(WebCallBack callback)
{
    std::string list, error;
    if (ServerConfig::ins.mUseLoadResFromWeb) {
        Download download(url() + std::string(ListName));
        while (download.IsRunning())
            co_await NextFrame();
        list = download.Bytes();
        error = download.Error();
    } else {
        std::string address = WWWStreamingAssetsPath() + std::string(ListName);
        Log::Info("本地加载MD5文件：{0}", address);
        list = StoredFiles::Read(address, &error).value_or("");
    }
    if (!error.empty()) {
        ReportError(callback, error);
        co_return;
    }

    filesMD5.clear();
    for (size_t at = 0; at < list.size();) {
        size_t end = std::min(list.find('#', at), list.size());
        std::string_view entry = std::string_view(list).substr(at, end - at);
        at = end + 1;
        std::string_view name = entry.substr(0, entry.find(':'));
        if (entry.empty() || name == SoundBanks)
            continue;
        std::string_view digest = entry.substr(std::min(name.size() + 1, entry.size()));
        digest = digest.substr(0, digest.find(':'));
        if (digest.empty() || ListedDigest(*this, name)) {
            Log::Error("Ignored an invalid or repeated entry in {0}: {1}", ListName, entry);
            continue;
        }
        filesMD5.emplace_back(name, digest);
        Log::Info("MD5文件:{0}", name);
    }
    needLoadAssetCount = int(filesMD5.size());
    Log::Info("总MD5文件:{0}", needLoadAssetCount);
    if (filesMD5.empty())
        ReportError(callback, fmt::format("{} doesn't list any archive", ListName));
}

Sequence BundleManager::loadBundle(std::string fileName, WebCallBack callback)
{
    if (!Archive::IsName(fileName)) {
        ReportError(callback, fmt::format("{} isn't a valid name of an archive", fileName));
        co_return;
    }
    checkMD5(fileName);
    const bool isFromWeb = ServerConfig::ins.mUseLoadResFromWeb;
    if (Archive* known = GetBundleFromName(fileName); known && !(isFromWeb && IsOutdated(*this, fileName))) {
        Report(callback, WebResult::OK, {known, nullptr, 0.0f, {}});
        co_return;
    }
    if (!isFromWeb) {
        Log::Info("本地加载ab文件：{0}{1}", StreamingAssetsPath(), fileName);
        co_await LoadFromFileAsync(StreamingAssetsPath(), fileName, callback);
        co_return;
    }

    std::error_code ignored;
    if (!std::filesystem::exists(WriteablePath() + fileName, ignored)) {
        Download download(url() + UrlEncoded(fileName));
        while (download.IsRunning()) {
            Report(callback, WebResult::PROGRESS, {nullptr, nullptr, download.Progress(), {}});
            co_await NextFrame();
        }
        if (!download.Error().empty()) {
            ReportError(callback, download.Error());
            co_return;
        }
        Report(callback, WebResult::PROGRESS, {nullptr, nullptr, download.Progress(), {}});
        const std::string* digest = ListedDigest(*this, fileName);
        if (digest && !IsSameDigest(Md5(download.Bytes()), *digest)) {
            ReportError(callback,
                        fmt::format("{} was damaged during the download: its MD5 digest is wrong", fileName));
            co_return;
        }
        if (!WriteFile(WriteablePath(), fileName, download.Bytes())) {
            ReportError(callback, fmt::format("{} can't be written to the cache", fileName));
            co_return;
        }
    }
    co_await LoadFromFileAsync(WriteablePath(), fileName, callback);
}

Sequence BundleManager::LoadFromFileAsync(std::string path, std::string fileName, WebCallBack callback)
{
    std::future<ReadResult> reading = ReadFile(path + fileName);
    co_await Until(
        [&reading] { return reading.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    ReadResult read = reading.get();
    if (!read.content) {
        ReportError(callback, fmt::format("{} can't be opened: {}", fileName, read.problem));
        co_return;
    }
    Archive& archive = Open(path, fileName, std::move(*read.content));
    Report(callback, WebResult::OK, {&archive, nullptr, 0.0f, {}});
}

void BundleManager::checkMD5(std::string_view assetName)
{
    const std::string* digest = ListedDigest(*this, assetName);
    std::filesystem::path cached = WriteablePath() + std::string(assetName);
    std::error_code problem;
    if (!digest || !Archive::IsName(assetName) || !std::filesystem::exists(cached, problem))
        return;
    std::optional<std::string> bytes = StoredFiles::Read(cached);
    if (!bytes || Md5(*bytes) != *digest)
        std::filesystem::remove(cached, problem);
}

bool BundleManager::WriteFile(std::string_view path, std::string_view fileName, std::string_view data)
{
    std::string problem;
    if (StoredFiles::Write(fmt::format("{}{}", path, fileName), data, &problem))
        return true;
    Log::Error("{0}", problem);
    return false;
}

void BundleManager::unLoad(std::string_view fileName, bool unloadAllLoadedObjects)
{
    Archive::Close(fileName, unloadAllLoadedObjects);
}

const Template* BundleManager::LoadAsset(std::string_view bundleName, std::string_view assetName) const
{
    const Archive* archive = GetBundleFromName(bundleName);
    const Template* asset = archive ? archive->LoadTemplate(assetName) : nullptr;
    if (archive && !asset)
        Log::Error("can not find asset {0}", assetName);
    return asset;
}

Sequence BundleManager::LoadAssetAsync(std::string bundleName, std::string assetName, WebCallBack callback)
{
    const Archive* archive = GetBundleFromName(bundleName);
    if (!archive)
        co_return;
    Report(callback, WebResult::OK, {nullptr, archive->LoadTemplate(assetName), 0.0f, {}});
    co_await NextFrame();
}

void BundleManager::ReadAhead(const std::string& fileName)
{
    const std::string file = StreamingAssetsPath() + fileName;
    if (!Archive::Find(fileName) && !backgroundReads.contains(file))
        backgroundReads.emplace(file, StartReading(file));
}

Archive* BundleManager::OpenFile(const std::string& path, const std::string& fileName, std::string& problem)
{
    ReadResult read = ReadFile(path + fileName).get();
    problem = read.problem;
    return read.content ? &Open(path, fileName, std::move(*read.content)) : nullptr;
}

Archive* BundleManager::GetBundle(const std::string& path, const std::string& fileName)
{
    CheckDeps(path, fileName);
    if (Archive* known = GetBundleFromName(fileName))
        return known;
    std::string problem = "this isn't a valid name of an archive";
    Archive* opened = Archive::IsName(fileName) ? OpenFile(path, fileName, problem) : nullptr;
    if (!opened)
        Log::Error("{0} can't be opened: {1}", fileName, problem);
    return opened;
}

Archive* BundleManager::CheckDeps(const std::string& path, const std::string& fileName)
{
    if (!_cache_check_deps.insert(fileName).second)
        return nullptr;
    std::string problem;
    Archive* dependencies = GetBundleFromName(DEP_AB_STREAM_FULL_PATH);
    if (!dependencies)
        dependencies = OpenFile(path, std::string(DEP_AB_STREAM_FULL_PATH), problem);
    const Value* manifest = dependencies ? Library::Find("manifest", "AssetBundleManifest") : nullptr;
    if (!manifest)
        return dependencies;
    for (const auto& [archive, names] : manifest->Members()) {
        if (fileName.find(archive) == fileName.npos) // it may also contain a folder or a version
            continue;
        for (const Value& name : names.Items())
            if (!GetBundle(path, name.AsText()))
                Log::Error("load dep error: can not find {0}", name.AsText());
    }
    return dependencies;
}
