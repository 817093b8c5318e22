#include "protocol/messages/MessageKind.h"

#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/CustomRoomMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/MessageCodec.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"

namespace {

template <class Message>
MessageKind Describe(std::string_view name)
{
    MessageKind kind;
    kind.opcode = Message::opcode;
    kind.name = name;
    kind.type = &typeid(Message);
    kind.encode = [](const void* message, std::string& onto) {
        MessageCodec::Write(onto, *static_cast<const Message*>(message));
    };
    kind.decode = [](std::string_view body, void* message, std::string* problem) {
        Message& into = *static_cast<Message*>(message);
        MessageCodec::Reset(into);
        try {
            MessageCodec::Read(MessageCodec::Reader(body.data(), body.size()), into);
            return true;
        } catch (const protozero::exception& damage) {
            if (problem)
                *problem = damage.what();
            return false;
        }
    };
    kind.dump = [](const void* message) { return MessageCodec::Dump(*static_cast<const Message*>(message)); };
    static Message received;
    kind.received = &received;
    if constexpr (std::is_base_of_v<Reply, Message>)
        kind.receivedReply = &received;
    return kind;
}

constexpr int FirstOpcode = 101;
constexpr int LastOpcode = 250;

std::array<MessageKind, LastOpcode - FirstOpcode + 1> DescribeAll()
{
    std::array<MessageKind, LastOpcode - FirstOpcode + 1> kinds;
#define DESCRIBE(Message) kinds[Message::opcode - FirstOpcode] = Describe<Message>(#Message);
    FIELDS_EACH(
        DESCRIBE, C2R_Login, R2C_Login, C2G_LoginGate, G2C_LoginGate, G2C_SyncRankData, C_RankData,
        C2G_Rename, C2G_ChangeAvatar, C_PlayerData, G2C_SyncPlayerData, C_BattleData, D2C_InitFriendData,
        D2C_SyncFriendAdd, D2C_SyncFriendRemove, C_FriendData, C_NearFriendData, C2G_MakeFriendReq,
        G2C_MakeFriendAck, C2G_RemoveFriendReq, G2C_RemoveFriendAck, C2G_SearchPlayerReq, G2C_SearchPlayerAck,
        D2C_SyncFriendPlayerState, G2C_SyncBattleData, C2G_QueryRankListReq, G2C_QueryRankListAck,
        RankListData, G2C_PlayerEnterGateTeam, G2C_PlayerJoinGateTeam, G2C_PlayerLeaveGateTeam,
        C2G_PlayerLeaveGateTeam, G2C_GateTeamDismiss, G2C_GateTeamInvite, D2C_GateTeamWorldInvite,
        C2G_GateTeamInviteOther, C2G_JoinTeamReq, G2C_JoinTeamAck, G2C_SyncGateTeamState,
        G2C_SyncTeamCharacterIDChange, C2G_GateTeamBrocast, G2C_Actor_GateTeamBrocast, C_MatchGamer,
        C2G_AddLike, D2C_HandleAddLike, C2G_SyncLocation, C2G_GetNearByReq, G2C_GetNearByAck, G2C_ForceUpdate,
        D2C_SettleRank, GamerInfo, MapInfo, Actor_GamerEnterRoom_Ntt, Actor_MatchSucess_Ntt,
        MP2C_Actor_SwitchHost, Actor_GamerJoinRoom_Ntt, MP2C_Actor_ModeVoteResult_Ntt,
        MP2C_Actor_SyncModeVote_Ntt, C2MP_Actor_SelectTeam_Ntt, C2MP_Actor_SelectMode_Ntt,
        MP2C_Actor_SyncTeam_Ntt, GameInfo, BattleInfo, MP2C_Actor_SyncBattleInfo, MP2C_SyncPowerUpGenerate,
        C2C_PowerUpGet, Actor_SyncGameState_Ntt, MP2C_FinalActionStart, MP2C_GuideSwitchOpen,
        C2C_Actor_Brocast, C2MP_Actor_DashEnd, C2C_Actor_SwitchGoldState, C2MP_Actor_Killed, MP2C_Actor_Kill,
        C2MP_Actor_SyncPR_Ntt, MP2C_Actor_Revive, GamerData, SyncGamerData, GamerBundle, C2G_StartMatch,
        C2G_ChangeCharacterID, G2C_MatchResult, C2MH_CancleMatch, MH2C_CancleMatchResult,
        MP2C_Actor_SyncPR_Ntt, C2MP_Actor_LoadSceneOver_Ntt, MP2C_Actor_MapChange_Ntt,
        C2MP_Actor_LevelCompleted_Ntt, MP2C_Actor_LevelCompleted_Ntt, C2MP_Actor_LevelFailed_Ntt,
        MP2C_Actor_LevelFailed_Ntt, C2G_LeaveGame_NttReq, G2C_LeaveGame_NttAck, MP2C_Actor_LeaveGame_Ntt,
        C2R_HeartBeat, R2C_HeartBeat, C2G_SwitchHeartBeatState, C2C_Actor_SwitchFouces, C2G_Feedback_Ntt,
        G2C_Actor_KickGamer_Ntt, MH2C_Actor_MatchingGamerChange_Ntt, G2C_MatchingGamerChange_Ntt,
        MatchRoomDetail, MatchRoomBundle, MatchGamerBundle, C2G_CreateMatchRoom_Req, G2C_CreateMatchRoom_Ack,
        C2G_JoinMatchRoom_Req, G2C_JoinMatchRoom_Ack, C2G_LeaveMatchRoom_Req, G2C_LeaveMatchRoom_Ack,
        C2G_MatchRoomStart_Req, G2C_MatchRoomStart_Ack, C2G_GetMatchRoom_Req, G2C_GetMatchRoom_Ack,
        MH2C_Actor_MatchRoomClose, MH2C_Actor_GamerJoin, MH2C_Actor_GamerLeave, C2G_TalkTo, D2C_TalkGet,
        C2G_EnterVoiceRoom_Req, G2C_EnterVoiceRoom_Ack, C2G_Voice, G2C_Voice, C2G_PutVoiceClip_Req,
        G2C_PutVoiceClip_Ack, C2G_GetVoiceClip_Req, G2C_GetVoiceClip_Ack, C2G_VoiceMsg, G2C_VoiceMsg)
#undef DESCRIBE
    return kinds;
}

} // namespace

const MessageKind* MessageKind::Find(int opcode)
{
    static const auto kinds = DescribeAll();
    if (opcode < FirstOpcode || opcode > LastOpcode)
        return nullptr;
    const MessageKind& kind = kinds[size_t(opcode - FirstOpcode)];
    return kind.opcode ? &kind : nullptr;
}
