#pragma once
#include <string>
#include <vector>

namespace brawl {

/// A nation that players can choose for their profile. The names are stored with the users and compared exactly, so
/// misspelt names must stay as they are.
struct FlagItem {
    std::string flag;
    std::string continent;  ///< tab of the nation picker: a continent's Chinese name, or a text without a tab
    std::string icon;       ///< name of the sprite that shows the flag
    int weight;             ///< nations with a higher weight are listed first
};

class Flag {
public:
    static const std::vector<FlagItem>& get_Data();
    /// Returns null for an unknown name.
    static const FlagItem* Find(const std::string& name);
};

struct IconItem {
    std::string name;
    std::string icon;  ///< name of the sprite that shows the portrait
};

class Icon {
public:
    static const std::vector<IconItem>& get_Data();
    static const IconItem* Find(const std::string& name);
};

}  // namespace brawl
