// One rule of the back end about client versions: whom it concerns, and what it offers or forbids them.
#pragma once

#include <optional>
#include <string>

struct GameVersion {
    int LowVersion = 0;     // the rule concerns clients from here
    int LatestVersion = 0;  // to here, both included
    std::string UpdateContent;
    std::string DownLoadUrl;
    std::optional<std::string> VersionChannel;  // empty: every sales channel; none: no player at all
    int Ban = 0;                                // above 0: these versions are withdrawn
    int ForceUpdate = 0;

    bool Matches(int clientVersion) const { return LowVersion <= clientVersion && clientVersion <= LatestVersion; }

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("LowVersion", LowVersion);
        fields("LatestVersion", LatestVersion);
        fields("UpdateContent", UpdateContent);
        fields("DownLoadUrl", DownLoadUrl);
        fields("VersionChannel", VersionChannel);
        fields("Ban", Ban);
        fields("ForceUpdate", ForceUpdate);
    }
};
