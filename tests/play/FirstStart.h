// Continues from the lobby as after the first start of a new installation, for tests that skip the title
// screen.
#pragma once

#include "engine/data/StoredFiles.h"
#include "online/ConfigDyncmicClient.h"
#include "tools/link/Built.h"
#include "ui/framework/UIManager.h"

// Begins the lesson. With a server, the game has the configuration that we ship. The caller must run the game
// for a second before the first input, because the title screen ignores it.
inline void BeginFirstStart(bool hasServer = true)
{
    if (hasServer)
        ConfigDyncmicClient::Read(StoredFiles::Read(Built::ClientConfig).value_or(""));
    UIManager& ui = UIManager::Instance();
    ui.Start(ui.StartTeach());
}
