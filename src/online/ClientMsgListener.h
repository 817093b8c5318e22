// What menus and controllers tell each other on this device.
#pragma once

#include "engine/data/Fields.h"
#include "online/EventBus.h"

NAMED_ENUM(ClientListenerType, None,
           RemoteOperationMsg, // const UserInfo&: a fighter has worked out its dash
           ChangeName,         // const std::string&: the own player's new name
           ChangeHead,         // int: his new avatar
           ChangeLanguage,     // nothing
           ChangeConfig)       // nothing: the operators' configuration has come

using ClientMsgListener = Events<ClientListenerType>;
