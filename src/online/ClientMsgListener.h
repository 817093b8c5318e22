// Local events between the menus and controllers of this client.
#pragma once

#include "engine/data/Fields.h"
#include "online/EventBus.h"

NAMED_ENUM(ClientListenerType, None,
           RemoteOperationMsg, // const UserInfo&: the copy of this player's fighter has ended a dash
           ChangeName,         // const std::string&: the own player's new name
           ChangeHead,         // int: the own player's new avatar
           ChangeLanguage,     // no data
           ChangeConfig)       // no data; the client configuration has arrived

using ClientMsgListener = Events<ClientListenerType>;
