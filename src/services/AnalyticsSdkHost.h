// Starts the analytics SDK, once per run, and hands it what Reporter tells. It stands in the start-up scene.
#pragma once

#include "engine/object/Component.h"

#include <map>

// What an analytics SDK can be told. A platform that has one derives from this and sets it in the host.
class AnalyticsSdk {
public:
    using Attributes = std::map<std::string, std::string>;

    virtual ~AnalyticsSdk() = default;
    virtual void Start(const std::string& appKey, const std::string& channel) = 0;
    virtual void SetLogging(bool on) = 0;
    virtual void Event(const std::string& id) = 0;
    virtual void Event(const std::string& id, const std::string& label) = 0;
    virtual void Event(const std::string& id, const Attributes& attributes) = 0;
    virtual void SetUserLevel(int level) = 0;
    virtual void UseItem(const std::string& item, int count, double price) = 0;
    virtual void StartLevel(const std::string& name) = 0;
    virtual void FinishLevel(const std::string& name) = 0;
    virtual void FailLevel(const std::string& name) = 0;
};

class AnalyticsSdkHost : public Component {
public:
    static inline Ref<AnalyticsSdkHost> ins;
    static inline std::unique_ptr<AnalyticsSdk> sdk; // none on a platform without one: reports end here

    void OnCreated() override;
    void OnStart() override;

    // Each does nothing until the SDK runs.
    void Event(const std::string& id);
    void Event(const std::string& id, const std::string& label); // a plain event when the label is empty
    void Event(const std::string& id, const AnalyticsSdk::Attributes& attributes);
    void SetUserLevel(int lv); // also counts the use of a test item
    void RecordCdKeyFirst();
    void RecordCdKeyMulti();
    void StartLevel(const std::string& levelName); // levels without a name are not told
    void FinishLevel(const std::string& levelName);
    void FailLevel(const std::string& levelName);
    void UseItem(const std::string& itemId, int itemCount, double price);

    bool hasRun = false;
};
