#pragma once

#include <memory>
#include <optional>

#include "career/contract.h"

namespace corvanta {

enum CommunicationFormat : i32 { Email, Fax, AnyCommunication };

enum Subject : i32 {
    InfoNone,
    InfoTakeTest,
    InfoBeginCS,
    InfoPracticeSessions,
    InfoPracticeResults,
    InfoPraise,
    InfoWarning,
    InfoJobOffer,
    InfoPromotion,
    InfoJobContract,
    InfoFired,
    InfoContractBeginning,
    InfoContractRenewal,
    InfoContractTermination,
    InfoTeamPerception,
    InfoChangePositionInTeam,
    InfoEndSeason,
    InfoEndCareer,
};

// The values that a message is made from, or those that it shows. Dates are days from today in the first
// case, and packed dates in the second.
struct CommunicationFields {
    enum Key : i32 {
        FormatKey,
        SenderKey,
        SubjectKey,
        MessageKey,
        ContractKey,
        PositionKey,
        LengthKey,
        ReasonKey,
        ReadKey,
        ValidKey,
        TimeKey,  // ms
        StringFieldKey,
        TrackKey,
        StartRoundKey,
        DaysToFaxKey,
        DaysToDateKey,
        DateKey,
        ContractStartDateKey,
        SessionDateKey,
        KeyCount,
    };

    i32 operator[](Key key) const { return numbers[key].value_or(0); }
    void set(Key key, i32 value) { numbers[key] = value; }
    void set(Key key, CareerDate date) { numbers[key] = i32(date.Packed()); }

    std::optional<i32> numbers[KeyCount];
    CareerName sender, text;
};

// What every kind of message has.
struct CommunicationHeader {
    i32 format = Email;
    CareerName sender;
    i32 subject = InfoNone;
    i32 message = 0;  // the number of its text among those for its kind
    i32 read = 0, valid = 0;
    CareerDate date;  // when it reaches the inbox
};

// A saved message.
struct CommunicationRecord : CommunicationHeader {
    i32 words[5] = {};  // their meaning depends on the kind
    CareerName text;
};
static_assert(sizeof(CommunicationRecord) == 108);

// An e-mail or a fax to the player. Its subject decides its class.
class Communication : public CommunicationHeader {
public:
    // Null for a subject that names no kind.
    static std::unique_ptr<Communication> Create(const CommunicationFields& fields);
    static std::unique_ptr<Communication> FromRecord(const CommunicationRecord& record);

    virtual ~Communication() = default;

    virtual bool needsReading() const { return false; }
    virtual bool isExpired() const { return false; }
    virtual bool startsToday() const { return false; }
    virtual StringRef stringField() const { return {}; }
    virtual std::optional<Contract> offeredContract() const { return {}; }
    virtual bool isInRange() const;  // false for a loaded message with impossible values

    void fillHeader(CommunicationFields& fields) const;
    virtual void fillBody(CommunicationFields& fields) const;
    virtual void writeRecord(CommunicationRecord& record) const;

protected:
    explicit Communication(const CommunicationFields& fields);
    explicit Communication(const CommunicationRecord& record);

    void drawMessage();  // 1, 2 or 3; 2 comes half of the time
};

}  // namespace corvanta
