#pragma once

#include <functional>

#include "core/text/string.h"
#include "online/object_id.h"

// The online module as the game sees it: plain calls to OnlineClient::Current(). Without the module, a
// connection or a session they do nothing and answer 0, false, noClient or an invalid id.
//
// A client has two ids. The global one is given by the server, and is the same in all games. The local one
// indexes g_Clients: 0 is this game, 1 the group of all players, 2 to 20 are the others. They never overlap,
// and every function here takes either.
namespace corvanta {

constexpr u32 noClient = 0xFFFF;

struct ClientRecord {
    f32 ping = 0;  // s, to the server and back
    u32 globalId = noClient;
    String name;
    i32 status = 0;  // of the client's last LobbySendStatusMessage
};

// By local id. An id that is not in use has an empty record.
struct ClientTable {
    static constexpr u32 size = 21;
    const ClientRecord& operator[](u32 client) const;
};
inline constexpr ClientTable g_Clients;

class NetworkSystem {
public:
    enum ConnectionStatus : i32 { C_Offline, C_Connected, C_Failing, C_Failed, C_Disconnected, C_Closed };
    enum StaticClientGroup : u32 { AllPlayers = 1 };
    enum LobbyStatus : i32 { InGame = 82, LeftGame = 99 };

    static constexpr f32 waitLimit = 10;         // s
    static constexpr f32 optionsWaitLimit = 30;  // s that a joiner waits for the host's options

    // Called on the main thread, within UpdateNetworkData or a wait. Clients are named by their local ids.
    class NetworkEventHandler {
    public:
        virtual ~NetworkEventHandler() = default;
        virtual void OnClientJoined(u32 /*client*/) {}
        virtual void OnClientStatus(u32 /*client*/, i32 /*status*/) {}
        virtual void OnMasterChanged(u32 /*client*/) {}  // the server has named a new one
        virtual void OnConnectionLost() {}
        virtual void OnClientLeft(u32 /*client*/) {}  // still valid, and still master, during the call
        virtual void OnMessage(u32 /*sender*/, const void* /*data*/, u32 /*size*/) {}    // 4 bytes or more
        virtual void OnGhostData(u32 /*sender*/, const void* /*data*/, u32 /*size*/) {}  // 12 bytes or more
    };

    // What the module calls on entering and on leaving the session of a time attack.
    struct TimeAttackHooks {
        void (*setupNetworkResource)(bool creator) = nullptr;
        void (*doLeaveRace)() = nullptr;
    };
    static void SetTimeAttackHooks(TimeAttackHooks hooks);

    // Going online. Functions that wait print why they failed.
    static void SetClientName(StringRef name);  // of a guest
    static void EnableIOPNetworkSupport();
    static void DisableIOPNetworkSupport();
    static i32 InitialiseGASInterface();  // 1
    static void ShutdownGASInterface();
    // Connects and logs on. An empty address and the port 0 stand for those of the settings.
    static bool ConnectGAS(StringRef address, u16 port, StringRef password);
    static void DisconnectGAS();
    static i32 CreateSession(i32 sessionType, StringRef name);  // the game kind, or 0
    static i32 ExpandSession(i32 sessionType, StringRef name);  // joins; sets the game's kind and track
    static void
    ResetClientState();  // leaves the session, forgets all buffers, deletes the two option wrappers

    static void UpdateNetworkData();  // sends what waits, and handles what has arrived
    // Pump and sleep. False after the limit, in seconds, or when the connection or the session is lost.
    static bool WaitUntil(const std::function<bool()>& done, f32 limit = waitLimit);
    static bool WaitForObjectCreation(bool wait);  // all that were published or requested exist
    static bool WaitForObjectDelivery(bool wait);  // all requests are answered
    static bool WaitForInitClientGroups();         // false without a session

    static ConnectionStatus GetConnectionStatus();
    static i32 CheckForNetErrors();                     // 1 while all is well
    static void SignalConnectionProblem(bool problem);  // leaves the session
    static i32 GetNetResourceStatus();                  // 1 in a session, until it is set to false
    static void SetNetResourceStatus(bool usable);
    static f32 GetRouterLatency();  // s, to the server and back
    static f32 GetSessionTime();    // s; the same in all games, and never goes back
    static void NetGameRulesOnOff(bool on);
    static bool GetNetGameRulesOnOff();
    static void CollectStats(f32 since);  // restarts the count of packets and bytes

    // The session's members.
    static bool InSession();
    static i32 GetNumberOfClients();  // including this game
    static u32 GetMyClientId() { return 0; }
    static StringRef GetClientName();
    static bool IsCreator();
    static bool IsMaster();
    static u32 GetMasterClientId();             // local; noClient while there is none
    static void SetAsMaster();                  // asks the server; IsMaster is true once it agrees
    static bool SetMasterClientId(u32 client);  // only the server names one: true if it has named this client
    static u32 ClientId2GlobalClientId(u32 client);
    static u32 GlobalClientId2ClientId(u32 client);
    static bool ClientIsValid(u32 client);  // false for the group
    static u32 ClientGroup2ClientId(u32 group);
    static u32 ClientGroup2GlobalClientId(u32 group);
    static void BroadcastMyCreation() {}  // the server keeps every game's list of members current
    static void RequestClientIdentities() {}

    // Reliable and in order; the data is copied at once. Messages to the group reach all the others.
    static void SetNetHandler(NetworkEventHandler* handler);            // null for none
    static void SendMessage(u32 receiver, const void* data, u32 size);  // its first word is its type
    static void SendTinyMessage(u32 receiver, u32 type);
    static void SendGhostData(u32 receiver, const void* data, u32 size);
    static void LobbySendStatusMessage(u32 receiver, i32 status, u32 client);  // sets the own record, too
};

// Shared objects of up to 1,200 bytes. The module writes into the buffer of a request or a subscription until
// ForgetGASBuffer or the session's end, but only contents of exactly the given size. It checks nothing else.
object_id_t PublishGASObject(const void* data, u32 size, StringRef name);  // the creator or the master
object_id_t PublishGASObjectForGroup(const void* data, u32 size, StringRef name, u32 group);
object_id_t GASObjectId(HString name);
void RequestGASObject(void* buffer, u32 size, HString name);    // its newest contents, as soon as it exists
void SubscribeGASObject(void* buffer, u32 size, HString name);  // as RequestGASObject, and every later write
void ForgetGASBuffer(const void* buffer);                       // of objects and streams

// Streams: their publisher writes, and each subscriber's buffer gets the newest record.
enum class StreamKind {
    Unreliable,  // records of one size; those of one frame are sent together, and none replaces a newer one
    Reliable,    // packets of up to that size
};
object_id_t PublishGASStream(const void* record, u32 size, StreamKind kind = StreamKind::Unreliable);
// With `bytesReceived`, shorter packets are taken too: it gets their size, and the next packet waits until it
// is 0.
void SubscribeGASStream(object_id_t stream, void* buffer, u32 size, u32* bytesReceived = nullptr);
void UnsubscribeGASStream(object_id_t stream);
void RemovePublishedStream(object_id_t stream);

void GASObjectSendWithPayload(object_id_t objectOrStream, const void* data, u32 size);
void GASBufferFlush();  // sends what waits; UpdateNetworkData and the frame's end do so too

// Who a client is, as a mode's messages say it.
struct ClientIdentity {
    u32 globalId = noClient;
    char name[28] = {};
};
static_assert(sizeof(ClientIdentity) == 32);

class GASInterface {
public:
    ClientIdentity OwnIdentity() const;
    bool ClientReadId(const void* block, ClientIdentity& identity) const;  // false if not a member
    void StatsEnd() const;                                                 // stops the counting
};
const GASInterface* GAS();
void OutputStats();

inline String GAS_password;  // of the server; set from the settings when the module is linked

}  // namespace corvanta
