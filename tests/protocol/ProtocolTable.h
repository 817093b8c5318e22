// The game server's protocol, written down independently of the message classes, to test them against it.
// Each line has the opcode, the name, and then each field's number, name and type.
#pragma once

#include <string_view>

constexpr std::string_view protocol = R"(
101 C2R_Login; 1 DevVersion float; 2 Account string; 3 Password string; 90 RpcId int32
102 R2C_Login; 1 Result int32; 2 Address string; 3 Key int64; 90 RpcId int32; 91 Error int32; 92 Message string
103 C2G_LoginGate; 1 Key int64; 90 RpcId int32
104 G2C_LoginGate; 1 UserId int64; 90 RpcId int32; 91 Error int32; 92 Message string
105 G2C_SyncRankData; 1 RankData C_RankData
106 C_RankData; 1 Score int32; 2 ProtectScore int32; 3 Protect int32
107 C2G_Rename; 1 Name string
108 C2G_ChangeAvatar; 1 AvatarID int32
109 C_PlayerData; 1 AccountID int64; 2 Name string; 3 AvatarID int32; 4 NoramlFininshCount int32; 5 RankFininshCount int32; 6 LikeCount int32
110 G2C_SyncPlayerData; 1 PlayerData C_PlayerData; 2 ServerTime int64
111 C_BattleData; 1 AccountID int64; 2 Credit int32
112 D2C_InitFriendData; 1 Fans repeated C_FriendData; 2 Idols repeated C_FriendData; 90 RpcId int32; 91 ActorId int64
113 D2C_SyncFriendAdd; 1 IsFans int32; 2 CFriendData C_FriendData; 90 RpcId int32; 91 ActorId int64
114 D2C_SyncFriendRemove; 1 IsFans int32; 2 AccountID int64; 90 RpcId int32; 91 ActorId int64
115 C_FriendData; 1 AccountID int64; 2 Name string; 3 PlayerState int32; 4 AvatarID int32; 5 IdolCount int32; 6 FansCount int32; 7 LikeCount int32; 8 RankScore int32; 9 LastLoginTime int64; 10 UserID int64
116 C_NearFriendData; 1 CFriendData C_FriendData; 2 Distance double
117 C2G_MakeFriendReq; 1 TargetAccountID int64; 90 RpcId int32
118 G2C_MakeFriendAck; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
119 C2G_RemoveFriendReq; 1 TargetAccountID int64; 90 RpcId int32
120 G2C_RemoveFriendAck; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
121 C2G_SearchPlayerReq; 1 AccountID int64; 2 Name string; 90 RpcId int32
122 G2C_SearchPlayerAck; 1 SearchResults repeated C_FriendData; 90 RpcId int32; 91 Error int32; 92 Message string
123 D2C_SyncFriendPlayerState; 1 AccountID int64; 2 UserID int64; 3 PlayerState int32; 91 ActorId int64
124 G2C_SyncBattleData; 1 BattleData C_BattleData
125 C2G_QueryRankListReq; 90 RpcId int32
126 G2C_QueryRankListAck; 1 RankListDatas repeated RankListData; 90 RpcId int32; 91 Error int32; 92 Message string
127 RankListData; 1 PlayerData C_PlayerData; 2 Score int32
128 G2C_PlayerEnterGateTeam; 1 Gamer repeated C_MatchGamer; 2 MatchType int32
129 G2C_PlayerJoinGateTeam; 1 Gamer C_MatchGamer
130 G2C_PlayerLeaveGateTeam; 1 AccountID int64
131 C2G_PlayerLeaveGateTeam
132 G2C_GateTeamDismiss; 1 AccountID int64
133 G2C_GateTeamInvite; 1 GateTeamActorID int64; 2 SenderAccountID int64; 3 MatchType int32; 4 Key int64
134 D2C_GateTeamWorldInvite; 1 GateTeamActorID int64; 2 MatchType int32; 3 Key int64; 94 ActorId int64
135 C2G_GateTeamInviteOther; 1 UserID int64; 2 MatchType int32
136 C2G_JoinTeamReq; 1 GateTeamActorID int64; 2 Key int64; 90 RpcId int32
137 G2C_JoinTeamAck; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
138 G2C_SyncGateTeamState; 1 State int32
139 G2C_SyncTeamCharacterIDChange; 1 AccountID int64; 2 NewCharacterID int32; 3 NewHeadID int32; 94 ActorId int64
140 C2G_GateTeamBrocast; 2 Type int32; 3 LParam int64
141 G2C_Actor_GateTeamBrocast; 1 AccountID int64; 2 Type int32; 3 LParam int64; 94 ActorId int64
142 C_MatchGamer; 1 CharacterId int32; 2 IsMaster int32; 3 Data C_FriendData; 4 HeadId int32
143 C2G_AddLike; 1 TargetAccountID int64
144 D2C_HandleAddLike; 1 NewLikeCount int32; 2 SenderAccountID int64; 94 ActorId int64
145 C2G_SyncLocation; 1 Lat double; 2 Lng double
146 C2G_GetNearByReq; 90 RpcId int32
147 G2C_GetNearByAck; 1 Nears repeated C_NearFriendData; 90 RpcId int32; 91 Error int32; 92 Message string
148 G2C_ForceUpdate; 1 Type int32
149 D2C_SettleRank; 1 LastRankScore int32; 2 PositiveProtectScore int32; 3 FinishGameProtectScore int32; 4 ContinueProtectScore int32; 5 NewProtectScore int32; 6 AddRankScore int32; 7 AddRankMvpScore int32; 8 NewRankScore int32; 9 ProtectType int32; 94 ActorId int64
163 GamerInfo; 1 UserID int64; 2 IDInRoom int32; 3 Bundle GamerBundle; 4 IsBot int32; 5 BotDiffculty int32
164 MapInfo; 1 MapId int32; 2 RandomSeed int32
165 Actor_GamerEnterRoom_Ntt; 1 MyGamer GamerInfo; 2 Gamers repeated GamerInfo; 3 RoomId int64; 90 RpcId int32; 94 ActorId int64
166 Actor_MatchSucess_Ntt; 1 GamerID int64; 90 RpcId int32; 94 ActorId int64
167 MP2C_Actor_SwitchHost; 1 HostID int64; 90 RpcId int32; 94 ActorId int64
168 Actor_GamerJoinRoom_Ntt; 1 Gamer GamerInfo; 90 RpcId int32; 94 ActorId int64
169 MP2C_Actor_ModeVoteResult_Ntt; 1 Mode int32; 2 Score int32; 90 RpcId int32; 94 ActorId int64
170 MP2C_Actor_SyncModeVote_Ntt; 1 VoteData repeated int32; 90 RpcId int32; 94 ActorId int64
171 C2MP_Actor_SelectTeam_Ntt; 1 Team int32; 90 RpcId int32; 94 ActorId int64
172 C2MP_Actor_SelectMode_Ntt; 1 Mode int32; 90 RpcId int32; 94 ActorId int64
173 MP2C_Actor_SyncTeam_Ntt; 1 Team0 repeated int64; 2 Team1 repeated int64; 90 RpcId int32; 94 ActorId int64
174 GameInfo; 1 MapIdx int32
175 BattleInfo; 1 UserID int64; 2 Score int32; 3 KillCount int32; 4 KillSelfCount int32; 5 KillOurCount int32; 6 KilledCount int32
176 MP2C_Actor_SyncBattleInfo; 1 BattleInfos repeated BattleInfo; 2 Team0Score int32; 3 Team1Score int32; 90 RpcId int32; 94 ActorId int64
177 MP2C_SyncPowerUpGenerate; 1 TypeSeed int32; 2 PosSeed int32; 90 RpcId int32; 94 ActorId int64
178 C2C_PowerUpGet; 1 UserId int64; 2 Type int32; 3 PowerType int32; 90 RpcId int32; 94 ActorId int64
179 Actor_SyncGameState_Ntt; 1 GameState int32; 2 IParam int32; 3 LParam int64; 90 RpcId int32; 94 ActorId int64
180 MP2C_FinalActionStart; 90 RpcId int32; 94 ActorId int64
181 MP2C_GuideSwitchOpen; 90 RpcId int32; 94 ActorId int64
182 C2C_Actor_Brocast; 1 UserID int64; 2 Type int32; 3 IParams repeated int32; 4 FParams repeated float; 90 RpcId int32; 94 ActorId int64
183 C2MP_Actor_DashEnd; 1 UserID int64; 90 RpcId int32; 94 ActorId int64
184 C2C_Actor_SwitchGoldState; 1 UserID int64; 2 Handle int32; 3 HandleTimer int64; 90 RpcId int32; 94 ActorId int64
185 C2MP_Actor_Killed; 1 Killer int64; 2 Killed int64; 3 KillType int32; 4 IParams repeated int32; 5 FParams repeated float; 90 RpcId int32; 94 ActorId int64
186 MP2C_Actor_Kill; 1 Killer int64; 2 Killed int64; 3 KillType int32; 4 IParams repeated int32; 5 FParams repeated float; 90 RpcId int32; 94 ActorId int64
187 C2MP_Actor_SyncPR_Ntt; 1 UserID int64; 2 Data GamerData; 90 RpcId int32; 94 ActorId int64
188 MP2C_Actor_Revive; 1 UserId int64; 90 RpcId int32; 94 ActorId int64
189 GamerData; 1 X float; 2 Y float; 3 RX float; 4 RY float; 5 SX float; 6 SY float
190 SyncGamerData; 1 IDInRoom int32; 2 GamerData GamerData
191 GamerBundle; 1 AccountID int64; 2 Name string; 3 CharacterId int32; 4 HeadId int32
192 C2G_StartMatch; 1 GameMode int32; 2 MatchType int32; 3 Bundle GamerBundle; 90 RpcId int32
193 C2G_ChangeCharacterID; 1 CharacterId int32; 2 HeadId int32
194 G2C_MatchResult; 90 RpcId int32; 91 Error int32; 92 Result int32; 93 Message string
195 C2MH_CancleMatch; 90 RpcId int32
196 MH2C_CancleMatchResult; 90 RpcId int32; 91 Error int32; 92 Result int32; 93 Message string
197 MP2C_Actor_SyncPR_Ntt; 1 SyncGamerDatas repeated SyncGamerData; 90 RpcId int32; 94 ActorId int64
198 C2MP_Actor_LoadSceneOver_Ntt; 1 MapId int32; 90 RpcId int32; 94 ActorId int64
199 MP2C_Actor_MapChange_Ntt; 1 MapInfo MapInfo; 90 RpcId int32; 94 ActorId int64
200 C2MP_Actor_LevelCompleted_Ntt; 1 MapIdx int32; 90 RpcId int32; 94 ActorId int64
201 MP2C_Actor_LevelCompleted_Ntt; 1 UserID int64; 2 RankIdx int32; 90 RpcId int32; 94 ActorId int64
202 C2MP_Actor_LevelFailed_Ntt; 90 RpcId int32; 94 ActorId int64
203 MP2C_Actor_LevelFailed_Ntt; 1 UserID int64; 90 RpcId int32; 94 ActorId int64
204 C2G_LeaveGame_NttReq; 90 RpcId int32
205 G2C_LeaveGame_NttAck; 90 RpcId int32; 91 Error int32; 92 Message string
206 MP2C_Actor_LeaveGame_Ntt; 1 UserID int64; 90 RpcId int32; 94 ActorId int64
207 C2R_HeartBeat; 90 RpcId int32
208 R2C_HeartBeat; 90 RpcId int32; 91 Error int32; 92 Message string
209 C2G_SwitchHeartBeatState; 1 State int32
210 C2C_Actor_SwitchFouces; 1 UserId int64; 2 Fouces int32; 90 RpcId int32; 94 ActorId int64
211 C2G_Feedback_Ntt; 1 Contact string; 2 Suggestion string; 3 RamSize string; 4 OSV string
212 G2C_Actor_KickGamer_Ntt; 90 RpcId int32; 94 ActorId int64
213 MH2C_Actor_MatchingGamerChange_Ntt; 1 Count int32; 90 RpcId int32; 94 ActorId int64
214 G2C_MatchingGamerChange_Ntt; 1 Count int32
215 MatchRoomDetail; 1 MatchRoomId int64; 2 Name string; 3 GamerCount int32; 4 Master int64
216 MatchRoomBundle; 1 Detail MatchRoomDetail; 2 Gamers repeated MatchGamerBundle
217 MatchGamerBundle; 1 UserId int64; 2 Bundle GamerBundle
218 C2G_CreateMatchRoom_Req; 1 Name string; 90 RpcId int32
219 G2C_CreateMatchRoom_Ack; 1 Result int32; 2 Bundle MatchRoomBundle; 90 RpcId int32; 91 Error int32; 92 Message string
220 C2G_JoinMatchRoom_Req; 1 RoomID int64; 90 RpcId int32
221 G2C_JoinMatchRoom_Ack; 1 Result int32; 2 Bundle MatchRoomBundle; 90 RpcId int32; 91 Error int32; 92 Message string
222 C2G_LeaveMatchRoom_Req; 90 RpcId int32
223 G2C_LeaveMatchRoom_Ack; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
224 C2G_MatchRoomStart_Req; 90 RpcId int32
225 G2C_MatchRoomStart_Ack; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
226 C2G_GetMatchRoom_Req; 1 Page int32; 90 RpcId int32
227 G2C_GetMatchRoom_Ack; 1 Count int32; 2 Rooms repeated MatchRoomDetail; 90 RpcId int32; 91 Error int32; 92 Message string
228 MH2C_Actor_MatchRoomClose; 90 RpcId int32; 94 ActorId int64
229 MH2C_Actor_GamerJoin; 1 Bundle MatchGamerBundle; 90 RpcId int32; 94 ActorId int64
230 MH2C_Actor_GamerLeave; 1 UserId int64; 90 RpcId int32; 94 ActorId int64
231 C2G_TalkTo; 1 Type int32; 2 Words string; 3 TargetAccountID int64; 4 Param int64
232 D2C_TalkGet; 1 Type int32; 2 Words string; 3 Sender C_FriendData; 4 Time int64; 5 Param int64; 94 ActorId int64
241 C2G_EnterVoiceRoom_Req; 1 RoomId string; 90 RpcId int32
242 G2C_EnterVoiceRoom_Ack; 1 Result int32; 90 RpcId int32; 91 Error int32; 92 Message string
243 C2G_Voice; 1 Index int32; 2 Sound string
244 G2C_Voice; 1 AccountID int64; 2 Index int32; 3 Sound string
245 C2G_PutVoiceClip_Req; 1 FileId string; 2 Sound string; 3 IsLast int32; 90 RpcId int32
246 G2C_PutVoiceClip_Ack; 1 Result int32; 2 FileId string; 90 RpcId int32; 91 Error int32; 92 Message string
247 C2G_GetVoiceClip_Req; 1 FileId string; 2 From int32; 90 RpcId int32
248 G2C_GetVoiceClip_Ack; 1 Result int32; 2 Sound string; 3 IsLast int32; 90 RpcId int32; 91 Error int32; 92 Message string
249 C2G_VoiceMsg; 1 RoomId string; 2 FileId string
250 G2C_VoiceMsg; 1 AccountID int64; 2 FileId string
)";
