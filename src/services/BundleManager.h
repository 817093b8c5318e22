// Opens the content archives and hands out what is in them. They come with the app, or in web mode from the
// resource server, cached beside the player's files. Either way "md5.txt" names them and their digests.
#pragma once

#include "engine/data/Archive.h"
#include "engine/object/Singleton.h"
#include "services/WebResult.h"

#include <set>

class BundleManager : public Singleton<BundleManager> {
public:
    static constexpr std::string_view DEP_AB_STREAM_FULL_PATH =
        "AssetBundles"; // the archive of all dependencies

    // File name and expected digest, in the order in which they are opened.
    std::vector<std::pair<std::string, std::string>> filesMD5;
    int needLoadAssetCount = 1000; // how many archives the start opens, once the list is read

    // The start: reads the list, then opens every archive in it. Each archive answers exactly once with OK or
    // ERROR; a list that can't be read, or names none, answers with one ERROR.
    Sequence startLoad(WebCallBack callback);
    Sequence getFileMD5(WebCallBack callback);
    Sequence loadBundle(std::string fileName, WebCallBack callback);
    Sequence LoadFromFileAsync(std::string path, std::string fileName, WebCallBack callback);
    void checkMD5(std::string_view assetName); // deletes a stale cached copy
    bool WriteFile(std::string_view path, std::string_view fileName, std::string_view data);

    // Open archives. Names in them are those of templates.
    Archive* GetBundleFromName(std::string_view fileName) const { return Archive::Find(fileName); }
    void unLoad(std::string_view fileName, bool unloadAllLoadedObjects);
    const Template* LoadAsset(std::string_view bundleName, std::string_view assetName) const;
    // Answers OK with the asset, and ends a frame later, when what the answer made has started. An archive
    // that isn't open answers nothing.
    Sequence LoadAssetAsync(std::string bundleName, std::string assetName, WebCallBack callback);

    // One archive with all that it depends on, at once.
    Archive* GetBundle(const std::string& path, const std::string& fileName);
    Archive* CheckDeps(const std::string& path, const std::string& fileName);

    static inline std::string packageFolder; // the app's own assets; found beside the program when empty
    static std::string WriteablePath();
    static std::string StreamingAssetsPath();
    static std::string WWWStreamingAssetsPath() { return StreamingAssetsPath(); }
    static std::string url();

    void OnCreated() override;
    void OnDestroyed() override;

    // Begins to read one that came with the app, in the background, for whoever opens it later.
    static void ReadAhead(const std::string& fileName);
    // At once; none when it can't be read, and `problem` says why.
    static Archive* OpenFile(const std::string& path, const std::string& fileName, std::string& problem);

private:
    std::set<std::string, std::less<>> _cache_check_deps;
};
