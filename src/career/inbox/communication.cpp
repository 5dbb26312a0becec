#include "career/inbox/communication.h"

#include "career/career_calendar.h"
#include "career/career_player.h"
#include "core/time.h"
#include "platform/numbers.h"
#include "ui/draw/time_texts.h"

namespace corvanta {
namespace {

using Fields = CommunicationFields;
using Record = CommunicationRecord;
using enum Fields::Key;

CareerDate careerToday() { return CareerCalendar::Get().today; }
CareerDate dateOfWord(i32 word) { return CareerDate(u32(word)); }

struct InfoCommunication : Communication {
    explicit InfoCommunication(const Fields& fields) : Communication(fields) {
        if (subject == InfoEndSeason || subject == InfoEndCareer)
            date.AddDays(fields[DaysToDateKey]);
    }
    explicit InfoCommunication(const Record& record) : Communication(record) {}
};

struct TestCommunication : Communication {
    explicit TestCommunication(const Fields& fields)
        : Communication(fields), sessionDate(date.Plus(fields[DateKey])), track(fields[TrackKey]) {}
    explicit TestCommunication(const Record& record)
        : Communication(record), sessionDate(dateOfWord(record.words[0])), track(record.words[1]) {}

    bool needsReading() const override { return !read; }
    bool isExpired() const override {
        return date.GetYear() < careerToday().GetYear() && date.GetMonth() < careerToday().GetMonth();
    }
    bool isInRange() const override {
        return Communication::isInRange() && sessionDate.IsValid() && track >= 0 && track < seasonLength;
    }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.set(SessionDateKey, sessionDate);
        fields.set(TrackKey, track);
    }
    void writeRecord(Record& record) const override {
        record = {*this, {i32(sessionDate.Packed()), track}, {}};
    }

    CareerDate sessionDate;
    i32 track;
};

struct PracticeResultsCommunication : Communication {
    explicit PracticeResultsCommunication(const Fields& fields)
        : Communication(fields),
          sessionDate(date.Plus(fields[DaysToDateKey])),
          text(formatTime(CareerPlayer::Get().testTime).text) {}
    explicit PracticeResultsCommunication(const Record& record)
        : Communication(record), sessionDate(dateOfWord(record.words[0])), text(record.text) {}

    StringRef stringField() const override { return text; }
    bool isInRange() const override {
        return Communication::isInRange() && sessionDate.IsValid() && text.ends();
    }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.set(SessionDateKey, sessionDate);
        fields.set(TimeKey, ReadMilliseconds(text));
    }
    void writeRecord(Record& record) const override { record = {*this, {i32(sessionDate.Packed())}, text}; }

    CareerDate sessionDate;
    CareerName text;  // the player's time
};

struct JobOfferCommunication : Communication {
    explicit JobOfferCommunication(const Fields& fields)
        : Communication(fields), daysToFax(fields[DaysToFaxKey]), startRound(fields[StartRoundKey]) {
        date.AddDays(fields[DaysToDateKey]);
    }
    explicit JobOfferCommunication(const Record& record)
        : Communication(record), daysToFax(record.words[0]), startRound(record.words[1]) {}

    bool needsReading() const override { return valid && !read; }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.set(DaysToFaxKey, daysToFax);
        fields.set(StartRoundKey, startRound);
    }
    void writeRecord(Record& record) const override { record = {*this, {daysToFax, startRound}, {}}; }

    i32 daysToFax, startRound;
};

struct PromotionCommunication : Communication {
    explicit PromotionCommunication(const Fields& fields)
        : Communication(fields), position(fields[PositionKey]), text(fields.text) {}
    explicit PromotionCommunication(const Record& record)
        : Communication(record), position(record.words[0]), text(record.text) {}

    bool needsReading() const override { return !read; }
    StringRef stringField() const override { return text; }
    bool isInRange() const override {
        return Communication::isInRange() && (isSeat(position) || position == NoSeat) && text.ends();
    }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.set(PositionKey, position);
    }
    void writeRecord(Record& record) const override { record = {*this, {position}, text}; }

    i32 position;
    CareerName text;
};

struct JobContractCommunication : Communication {
    explicit JobContractCommunication(const Fields& fields)
        : Communication(fields),
          terms{sender, fields[PositionKey], fields[ContractKey], fields[LengthKey],
                date.Plus(fields[ContractStartDateKey])},
          startRound(fields[StartRoundKey]) {
        date.AddDays(fields[DaysToDateKey]);
        drawMessage();
    }
    explicit JobContractCommunication(const Record& record)
        : Communication(record),
          terms{sender, record.words[1], record.words[0], record.words[2], dateOfWord(record.words[3])},
          startRound(record.words[4]) {}

    bool needsReading() const override { return valid && !read; }
    bool isExpired() const override { return terms.date < careerToday(); }
    bool startsToday() const override { return terms.date == careerToday(); }
    std::optional<Contract> offeredContract() const override { return terms; }
    bool isInRange() const override { return Communication::isInRange() && terms.IsValid(); }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.numbers[MessageKey].reset();
        fields.set(ContractKey, terms.type);
        fields.set(PositionKey, terms.position);
        fields.set(LengthKey, terms.length);
        fields.set(ContractStartDateKey, terms.date);
        fields.set(StartRoundKey, startRound);
    }
    void writeRecord(Record& record) const override {
        record = {
            *this, {terms.type, terms.position, terms.length, i32(terms.date.Packed()), startRound}, {}};
    }

    Contract terms;  // with the sender
    i32 startRound;
};

struct ContractBeginningCommunication : Communication {
    explicit ContractBeginningCommunication(const Fields& fields)
        : Communication(fields), position(fields[PositionKey]) {}
    explicit ContractBeginningCommunication(const Record& record)
        : Communication(record), position(record.words[0]) {}

    bool isInRange() const override {
        return Communication::isInRange() && (isSeat(position) || position == NoSeat);
    }
    void fillBody(Fields& fields) const override {
        Communication::fillBody(fields);
        fields.set(PositionKey, position);
    }
    void writeRecord(Record& record) const override { record = {*this, {position}, {}}; }

    i32 position;
};

struct FiredCommunication : Communication {
    explicit FiredCommunication(const Fields& fields) : Communication(fields) { drawMessage(); }
    explicit FiredCommunication(const Record& record) : Communication(record) {}

    bool needsReading() const override { return !read; }
};

std::unique_ptr<Communication> makeOfSubject(i32 subject, const auto& source) {
    switch (subject) {
        case InfoTakeTest:
        case InfoBeginCS:
            return std::make_unique<TestCommunication>(source);
        case InfoPracticeResults:
            return std::make_unique<PracticeResultsCommunication>(source);
        case InfoJobOffer:
        case InfoContractRenewal:
            return std::make_unique<JobOfferCommunication>(source);
        case InfoPromotion:
        case InfoChangePositionInTeam:
            return std::make_unique<PromotionCommunication>(source);
        case InfoJobContract:
            return std::make_unique<JobContractCommunication>(source);
        case InfoFired:
            return std::make_unique<FiredCommunication>(source);
        case InfoContractBeginning:
            return std::make_unique<ContractBeginningCommunication>(source);
        default:
            return subject > InfoNone && subject <= InfoEndCareer
                       ? std::make_unique<InfoCommunication>(source)
                       : nullptr;
    }
}

}  // namespace

std::unique_ptr<Communication> Communication::Create(const CommunicationFields& fields) {
    return makeOfSubject(fields[SubjectKey], fields);
}

std::unique_ptr<Communication> Communication::FromRecord(const CommunicationRecord& record) {
    return makeOfSubject(record.subject, record);
}

Communication::Communication(const CommunicationFields& fields)
    : CommunicationHeader{.format = fields[FormatKey],
                          .sender = fields.sender,
                          .subject = fields[SubjectKey],
                          .message = fields[MessageKey],
                          .valid = 1,
                          .date = careerToday()} {
    platform::seedRandom(Now());
}

Communication::Communication(const CommunicationRecord& record) : CommunicationHeader(record) {
    read = read != 0;
}

void Communication::drawMessage() { message = i32(platform::nextRandom() / 0x1p30 + 0.5) + 1; }

bool Communication::isInRange() const { return sender.ends() && date.IsValid(); }

void Communication::fillHeader(CommunicationFields& fields) const {
    Communication::fillBody(fields);
    fields.set(DateKey, date);
    fields.set(FormatKey, format);
    fields.set(ReadKey, read);
}

void Communication::fillBody(CommunicationFields& fields) const {
    fields.set(SubjectKey, subject);
    fields.set(MessageKey, message);
    fields.set(ValidKey, valid);
}

void Communication::writeRecord(CommunicationRecord& record) const { record = {*this, {}, {}}; }

}  // namespace corvanta
