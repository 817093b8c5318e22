// Local events between the menus and controllers of this client.
#pragma once

#include "engine/data/Fields.h"
#include "online/EventBus.h"

NAMED_ENUM(ClientListenerType, None,
           RemoteOperationMsg, // const UserInfo&: the player of a copied fighter that has ended a dash
           ChangeName,         // const std::string&: new name of this client's player
           ChangeHead,         // int: new avatar of this client's player
           ChangeLanguage,     // no data
           ChangeConfig)       // no data; the client configuration has arrived

using ClientMsgListener = Events<ClientListenerType>;
