// Tables on the report server into which all devices merge what they have found.
#pragma once

#include <algorithm>
#include <deque>
#include <unordered_map>

#include "base/Parse.h"
#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

// Two reports at once would merge into the same old table, and one of them be lost: the next waits.
class ReportTurns {
public:
    using Callback = WebGLBaseProfile::ReportCallback;
    using Report = std::function<void(const Callback& done)>;

    // The owner stays while its report is under way, not while it waits.
    void Add(const std::shared_ptr<void>& owner, Report report, Callback callback);

private:
    void Next(const std::shared_ptr<void>& owner);

    std::deque<std::pair<Report, Callback>> waiting;
    bool isBusy = false;
};

struct AllDeviceLines {
    std::vector<std::string> summary, ignored;  // what counts; the names that testers want left out
};

// "{name}_summary" and "{name}_ignore", each with a header.
struct AllDeviceTable {
    const char *name, *header, *ignoreHeader;

    // Fetches both files, has their lines changed and sends them back. When one couldn't be fetched, neither
    // is touched.
    void Update(std::function<void(AllDeviceLines&)> merge,
                const WebGLBaseProfile::ReportCallback& callback) const;
};

// A record is a line of the summary. It has
//     static constexpr size_t FewestFields
//     static Record Read(fields), std::string Write() const
//     std::string Key() const         records of the same key are one
//     const std::string& Name() const what to leave out is told by this
//     const std::string& Mark() const where a tester writes "【ignore】"
//     void Add(const Record& newer)
template <class Record>
void MergeRecords(AllDeviceLines& files, const std::vector<Record>& fresh) {
    std::vector<Record> records;
    std::unordered_map<std::string, std::vector<size_t>> places;
    auto add = [&](const Record& record) {
        places[record.Key()].push_back(records.size());
        records.push_back(record);
    };
    for (const std::string& line : files.summary)
        if (const auto fields = base::Split(line, ','); fields.size() >= Record::FewestFields)
            add(Record::Read(fields));
    for (const Record& record : fresh) {
        const auto known = places.find(record.Key());
        if (known == places.end())
            add(record);
        else
            for (const size_t place : known->second) records[place].Add(record);
    }

    OrderedMap<std::string, bool> ignored;
    for (const std::string& name : files.ignored) ignored[name] = true;
    files.summary.clear();
    for (size_t i = records.size(); i-- > 0;) {
        const Record& record = records[i];
        if (ignored.Find(record.Name())) continue;
        if (record.Mark().starts_with("【ignore】"))
            ignored[record.Name()] = true;
        else
            files.summary.push_back(record.Write());
    }
    std::reverse(files.summary.begin(), files.summary.end());
    files.ignored.clear();
    for (const auto& [name, isIgnored] : ignored) files.ignored.push_back(name);
}

}  // namespace QelEngine::WebGL
