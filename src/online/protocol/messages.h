#pragma once

#include <variant>

#include "online/protocol/account_proof.h"

// All messages between a game and its server. Only the records of unreliable streams use the unreliable
// channel. A message that the game isn't allowed to send, or that names something unknown, is ignored.
namespace corvanta::protocol {

constexpr u16 version = 3;

constexpr size_t maxSessions = 16;
constexpr size_t maxMembers = 20;
constexpr u32 maxTracks = 18;             // as many as a profile has room for
constexpr size_t maxObjects = 48;         // in a session
constexpr size_t maxStreams = 32;         // of a member
constexpr size_t maxObjectBytes = 1208;   // 1,200 of contents, and the stamp and client id of a wrapper
constexpr size_t maxPayloadBytes = 2048;  // of a stream's record, and of a message between games
constexpr size_t maxGhostBytes = 20'480;
constexpr size_t maxPasswordBytes = 127;  // of a server
constexpr size_t bestTimesListed = 10;

using ClientId = u16;  // the global id
constexpr ClientId allPlayers = 1;
constexpr ClientId firstClientId = 256;
constexpr ClientId worldGhostOwner = 12345;  // never a game's
constexpr ClientId nobody = 0xFFFF;
constexpr bool isClientId(u32 id) { return id >= firstClientId && id < nobody && id != worldGhostOwner; }

constexpr u8 timeAttackKind = 20;  // stays open when it has started
constexpr u8 raceKind = 21;
constexpr u32 noLapTime = 0xFFFFFFFF;
constexpr u32 shortestLapMs = 10'000;  // a game that sends a shorter one is disconnected

using ObjectName = u32;  // the hash of its name
using Name = Text<15>;
using SessionName = Text<31>;
using RaceState = Text<256>;

enum class Refusal : u8 {
    NoServer,
    ServerPassword,
    Logon,
    ServerKey,
    Version,
    Clock,
    FrameRate,
    Full,
    Closed,
    NoSession,
    Count
};
const char* refusalText(Refusal reason);  // "no server", "server password", ...

// Who may write an object.
enum class Guard : u8 {
    Master,
    Lock,         // the holder of its lock
    MastersLock,  // the holder of its lock, which only the master gets while there is one
    OthersLock,   // the holder of another object's lock
    Count
};

enum class MailKind : u8 { Message, Headed, LobbyStatus, Count };  // the server treats all alike

struct StreamId {
    ClientId publisher = nobody;
    u16 number = 0;  // chosen by the publisher
    void fields(auto& io) { io(publisher, number); }
    bool operator==(const StreamId&) const = default;
};

struct Member {
    ClientId id = nobody;
    Name name = {};
    void fields(auto& io) { io(id, name); }
};

// What the creator of a session chooses.
struct SessionSetup {
    SessionName name = {};
    u8 kind = raceKind;
    u32 track = 0;
    u8 frameRate = 50;
    u8 places = maxMembers;  // held within 1 to 20
    Text<127> welcome = {};
    void fields(auto& io) { io(name, kind, track, frameRate, places, welcome); }
};

struct SessionEntry {
    SessionSetup setup = {};
    u8 members = 0;
    bool open = true;
    RaceState raceState = {};
    void fields(auto& io) { io(setup, members, open, raceState); }
};

struct BestTime {
    Name name = {};
    u32 milliseconds = noLapTime;
    void fields(auto& io) { io(name, milliseconds); }
};

// From a game, at any time.

// The first message, and the only one until it is answered. Answer: LoggedOn, or Refused and the connection's
// end.
struct Logon {
    Bytes<maxPasswordBytes> serverPassword = {};
    Text<63> account = {};  // empty: a guest
    AccountProof proof = {};
    Name guestName = {};
    void fields(auto& io) { io(serverPassword, account, proof, guestName); }
};

// Answer: Pong. The other members get MemberPing.
struct Ping {
    u64 sent = 0;         // by any clock of the game's
    u16 roundTripMs = 0;  // as the game last measured it
    void fields(auto& io) { io(sent, roundTripMs); }
};

struct ListSessions {};  // answer: SessionList

// Answer: BestTimes.
struct ListBestTimes {
    u32 track = 0;
    u8 frameRate = 50;
    void fields(auto& io) { io(track, frameRate); }
};

// CreateSession and JoinSession leave the session that the game is in. Answer: Entered and then WorldBest, or
// Refused.
struct CreateSession {
    SessionSetup setup = {};  // a number is added to a name that is taken
    void fields(auto& io) { io(setup); }
};
struct JoinSession {
    SessionName name = {};  // empty: the first that is open
    u8 frameRate = 50;
    void fields(auto& io) { io(name, frameRate); }
};

// From a member of a session.

struct LeaveSession {};  // no answer; what is on its way still arrives
struct StartSession {};  // from the creator or the master, after the options; all get SessionStarted
struct ClaimMaster {};   // answer: MasterIs; if the claim is granted, to all

// With the stepped clock: the game's session time, in every update from Entered until LeaveSession. All get
// SessionClock when the slowest game has moved on.
struct ClockReport {
    u64 microseconds = 0;
    void fields(auto& io) { io(microseconds); }
};

struct PostRaceState {
    RaceState text = {};
    void fields(auto& io) { io(text); }
};

// The receiver gets Mail.
struct SendMail {
    ClientId receiver = allPlayers;  // the group: all the others
    MailKind kind = MailKind::Message;
    Bytes<maxPayloadBytes> bytes = {};
    void fields(auto& io) { io(receiver, kind, bytes); }
};

// Where an object has lap times, as f32 in seconds.
struct LapTimes {
    u16 first = 0, stride = 0;  // bytes
    u8 count = 0;
    void fields(auto& io) { io(first, stride, count); }
};

// From the creator or the master, who is then subscribed. If the object exists with the same size, this is a
// write. Answer: ObjectPublished.
struct PublishObject {
    ObjectName name = 0;
    Guard guard = Guard::Master;
    ObjectName lock = 0;  // for OthersLock
    Bytes<maxObjectBytes> bytes = {};
    LapTimes lapTimes = {};
    void fields(auto& io) { io(name, guard, lock, bytes, lapTimes); }
};

// Answer: ObjectContents, as soon as the object exists. A subscriber gets them again after every write by
// another game.
struct RequestObject {
    ObjectName name = 0;
    bool subscribe = false;
    void fields(auto& io) { io(name, subscribe); }
};

struct WriteObject {
    ObjectName name = 0;
    Bytes<maxObjectBytes> bytes = {};
    void fields(auto& io) { io(name, bytes); }
};

// Answer: LockAnswer. It is a denial if there is no such lock.
struct RequestLock {
    ObjectName name = 0;
    void fields(auto& io) { io(name); }
};
struct ReleaseLock {
    ObjectName name = 0;
    void fields(auto& io) { io(name); }
};

// Answer: StreamRefused for a 33rd stream, otherwise none.
struct PublishStream {
    u16 number = 0;
    bool reliable = false;
    void fields(auto& io) { io(number, reliable); }
};
struct RemoveStream {
    u16 number = 0;
    void fields(auto& io) { io(number); }
};
struct SubscribeStream {
    StreamId stream = {};
    bool subscribe = true;  // false: ends the subscription
    void fields(auto& io) { io(stream, subscribe); }
};

// The stream's subscribers get StreamRecord. Records that arrive in one packet are passed on in one.
struct WriteStream {
    u16 number = 0;
    Bytes<maxPayloadBytes> bytes = {};
    void fields(auto& io) { io(number, bytes); }
};

// The ghost is kept for the next PostLapTime. Answer: GhostPosted.
struct PostGhost {
    Bytes<maxGhostBytes> bytes = {};
    void fields(auto& io) { io(bytes); }
};

// Answer: LapTimePosted. After a new best on the track, every session there gets WorldBest.
struct PostLapTime {
    u32 milliseconds = 0;
    void fields(auto& io) { io(milliseconds); }
};

struct FetchWorldGhost {};  // answer: WorldGhost

// From the server.

struct LoggedOn {
    Member you = {};
    bool guest = false;
    void fields(auto& io) { io(you, guest); }
};

struct Refused {
    Refusal reason = Refusal::Logon;
    void fields(auto& io) { io(reason); }
};

struct Pong {
    u64 sent = 0;
    bool inSession = false;
    u64 sessionMicroseconds = 0;
    void fields(auto& io) { io(sent, inSession, sessionMicroseconds); }
};

struct SessionList {
    List<SessionEntry, maxSessions> sessions = {};
    void fields(auto& io) { io(sessions); }
};

struct BestTimes {
    u32 track = 0;
    List<BestTime, bestTimesListed> times = {};
    void fields(auto& io) { io(track, times); }
};

struct Entered {
    SessionSetup setup = {};
    ClientId creator = nobody;  // nobody once he has left
    ClientId master = nobody;
    bool started = false;
    u64 sessionMicroseconds = 0;
    List<Member, maxMembers> members = {};  // in the order of their arrival, this game last
    void fields(auto& io) { io(setup, creator, master, started, sessionMicroseconds, members); }
};

struct MemberJoined {
    Member member = {};
    void fields(auto& io) { io(member); }
};

// The member's locks are free and his streams gone. If he was the master, MasterIs with `nobody` follows.
struct MemberLeft {
    ClientId id = nobody;
    void fields(auto& io) { io(id); }
};

struct MemberPing {
    ClientId id = nobody;
    u16 roundTripMs = 0;
    void fields(auto& io) { io(id, roundTripMs); }
};

struct MasterIs {
    ClientId id = nobody;
    void fields(auto& io) { io(id); }
};

struct SessionStarted {};

// With the stepped clock: the session time of the slowest member. A game goes on while that is at most one
// field behind.
struct SessionClock {
    u64 microseconds = 0;
    void fields(auto& io) { io(microseconds); }
};

struct Mail {
    ClientId sender = nobody;
    MailKind kind = MailKind::Message;
    Bytes<maxPayloadBytes> bytes = {};
    void fields(auto& io) { io(sender, kind, bytes); }
};

struct ObjectPublished {
    ObjectName name = 0;
    bool accepted = false;
    void fields(auto& io) { io(name, accepted); }
};

struct ObjectContents {
    ObjectName name = 0;
    bool requested = false;  // the answer to a RequestObject, not another game's write
    Bytes<maxObjectBytes> bytes = {};
    void fields(auto& io) { io(name, requested, bytes); }
};

struct LockAnswer {
    ObjectName name = 0;
    bool granted = false;
    void fields(auto& io) { io(name, granted); }
};

struct StreamRefused {
    u16 number = 0;
    void fields(auto& io) { io(number); }
};

struct StreamRecord {
    StreamId stream = {};
    Bytes<maxPayloadBytes> bytes = {};
    void fields(auto& io) { io(stream, bytes); }
};

struct GhostPosted {
    bool kept = false;  // not a guest's
    void fields(auto& io) { io(kept); }
};

struct LapTimePosted {
    bool stored = false;  // only an account's best
    void fields(auto& io) { io(stored); }
};

// The best time on the session's track at its frame rate.
struct WorldBest {
    BestTime best = {};
    void fields(auto& io) { io(best); }
};
struct WorldGhost {
    BestTime best = {};
    Bytes<maxGhostBytes> bytes = {};  // empty: the best time has none
    void fields(auto& io) { io(best, bytes); }
};

// A message's index in its list is its first byte. Any change here needs a new `version`.
using ToServer =
    std::variant<Logon, Ping, ListSessions, ListBestTimes, CreateSession, JoinSession, LeaveSession,
                 StartSession, ClaimMaster, ClockReport, PostRaceState, SendMail, PublishObject,
                 RequestObject, WriteObject, RequestLock, ReleaseLock, PublishStream, RemoveStream,
                 SubscribeStream, WriteStream, PostGhost, PostLapTime, FetchWorldGhost>;
using ToGame =
    std::variant<LoggedOn, Refused, Pong, SessionList, BestTimes, Entered, MemberJoined, MemberLeft,
                 MemberPing, MasterIs, SessionStarted, SessionClock, Mail, ObjectPublished, ObjectContents,
                 LockAnswer, StreamRefused, StreamRecord, GhostPosted, LapTimePosted, WorldBest, WorldGhost>;

}  // namespace corvanta::protocol
