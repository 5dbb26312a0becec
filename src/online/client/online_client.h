#pragma once

#include <optional>

#include "online/client/client_objects.h"
#include "online/client/client_streams.h"
#include "online/client/roster.h"
#include "online/client/session_time.h"
#include "online/community_thread.h"

namespace corvanta {

// One game's connection to a server, and its session there. No function but WaitUntil waits for an answer:
// Update handles all that arrives. The client checks what the server says, and disconnects from one that
// talks nonsense.
//
// online_client.cpp has the connection and the clocks, client_session.cpp the sessions and their messages.
class OnlineClient {
public:
    enum class Stage { Offline, Connecting, Online, Entering, InSession, Lost };

    struct Credentials {
        String serverPassword = {};
        String account = {};  // empty: a guest
        String password = {};
        String guestName = {};
    };

    // OnEntered is called after the Update that entered a session, so it may wait. OnLeft is called by the
    // next Reset.
    class SessionObserver {
    public:
        virtual void OnEntered(const protocol::SessionSetup& setup, bool creator) = 0;
        virtual void OnLeft() = 0;

    protected:
        ~SessionObserver() = default;
    };

    explicit OnlineClient(std::unique_ptr<Transport> transport, SessionObserver* sessionObserver = nullptr);
    ~OnlineClient();

    // The client that NetworkSystem, g_Clients, g_pCommunityThread and new shared objects use; null if there
    // is none.
    static OnlineClient* Current() { return current; }
    static void SetCurrent(OnlineClient* client);

    void Connect(StringRef address, u16 port, const Credentials& credentials);
    void Disconnect();
    void Create(const protocol::SessionSetup& setup);
    void Join(StringRef name, u8 frameRate);  // keeps asking for 10 s while there is no such session
    void Leave();                             // also a session that it is entering
    void Reset();                             // leaves, and forgets the handler

    void Update();  // a callback can't wait: within one this only sends
    // False after `limit` seconds, and when the connection or the session has ended.
    bool WaitUntil(const std::function<bool()>& done, f32 limit);

    Stage GetStage() const { return stage; }
    bool IsConnected() const { return stage == Stage::Online || stage == Stage::Entering || InSession(); }
    bool IsBusy() const { return stage == Stage::Connecting || stage == Stage::Entering; }
    bool InSession() const { return stage == Stage::InSession; }
    NetworkSystem::ConnectionStatus ConnectionStatus() const;
    std::optional<protocol::Refusal> LastRefusal() const { return refusal; }  // of the last attempt

    struct Session {
        protocol::SessionSetup setup = {};
        bool created = false;  // by this game, or inherited before it started
        bool started = false;
        u32 master = noClient;  // global
        bool resourcesUsable = false;
        String lastLeaver = {};
        f32 leftAt = 0;  // s of the session
    };
    const Session& GetSession() const { return session; }
    bool IsMaster() const { return InSession() && session.master == roster[Roster::self].globalId; }
    f32 SessionSeconds() const;
    void SetResourcesUsable(bool usable) { session.resourcesUsable = usable && InSession(); }
    void ClaimMaster();
    void SendMail(u32 receiver, protocol::MailKind kind, std::span<const u8> bytes);

    // The server's lists as they last arrived; null until then. They stay up to date for as long as they are
    // asked for.
    const protocol::SessionList* Sessions();
    const protocol::BestTimes* BestTimes(u32 track, u8 frameRate);

    ServerChannel channel;
    Roster roster;
    ClientObjects objects{channel};
    ClientStreams streams{channel};
    CommunityThread community{*this};
    NetworkSystem::NetworkEventHandler* handler = nullptr;
    bool gameRulesOn = false;

private:
    // A list that the server sends when it is asked.
    template <class List>
    struct Listing {
        std::optional<List> list;
        std::optional<u64> askedAt;
    };

    u64 Microseconds() const;  // by the clock that the session's time follows
    bool HasPassed(std::optional<u64>& since, u64 interval) const;  // if so, the interval begins again
    void TakeEvents();
    void TakePacket(const platform::net::Event& event);
    void LogOn(std::span<const u8> identity);  // of the link
    void CheckDeadlines();
    void KeepInStep();
    void Refuse(protocol::Refusal reason);
    void Close(Stage next);
    void LoseConnection(NetworkSystem::ConnectionStatus status);
    void BeginEntering();
    u32 OtherMember(protocol::ClientId id) const;  // the local id; noClient for this game and unknown ids
    void ForgetSession();

    // These are false for a message that no sound server sends.
    bool Dispatch(const protocol::ToGame& message);
    bool Take(const protocol::LoggedOn& message);
    bool Take(const protocol::Refused& message);
    bool Take(const protocol::Pong& message);
    bool Take(const protocol::SessionList& message);
    bool Take(const protocol::BestTimes& message);
    bool Take(const protocol::Entered& message);
    bool Take(const protocol::MemberJoined& message);
    void TakeInSession(const protocol::MemberLeft& message);
    void TakeInSession(const protocol::MemberPing& message);
    void TakeInSession(const protocol::MasterIs& message);
    void TakeInSession(const protocol::SessionStarted& message);
    void TakeInSession(const protocol::SessionClock& message);
    void TakeInSession(const protocol::Mail& message);

    static inline OnlineClient* current = nullptr;

    SessionObserver* const observer;
    Stage stage = Stage::Offline;
    NetworkSystem::ConnectionStatus loss = NetworkSystem::C_Offline;  // why the stage is Lost
    std::optional<protocol::Refusal> refusal;
    Credentials logon;  // until they are sent
    u64 deadline = 0;   // of connecting or entering, by the transport's clock
    bool updating = false;

    struct Entry {
        std::optional<protocol::JoinSession> join;
        std::optional<u64> refusedAt;  // during the pause before the next try
        int abandoned = 0;             // earlier requests whose answers are still to come
        bool unannounced = false;      // OnEntered is still to be called
        bool observed = false;         // OnLeft is still to be called
    } entry;
    Session session;

    struct Clocks {
        u64 arrival = 0;  // of the packet that is being read
        std::optional<u64> pingedAt;
        SessionTime sessionTime;
        // The stepped clock.
        u64 reported = 0, slowest = 0;     // session times
        u64 pacedGame = 0, pacedReal = 0;  // when it was last held to real time
    } clocks;

    Listing<protocol::SessionList> sessionList;
    Listing<protocol::BestTimes> bestTimes;
    u32 bestTimesTrack = 0;
};

}  // namespace corvanta
