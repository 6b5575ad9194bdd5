#pragma once
#include <string>
#include <vector>

namespace brawl {

/// A nation as profiles name it. The names are stored with users and compared letter by letter, also the misspelt ones.
struct FlagItem {
    std::string flag;
    std::string continent;  ///< a Chinese word, as tabs are named
    std::string icon;       ///< the flag's sprite
    int weight;             ///< higher ones stand first where one is picked
};

class Flag {
public:
    static const std::vector<FlagItem>& get_Data();
    /// None for a name that isn't listed.
    static const FlagItem* Find(const std::string& name);
};

struct IconItem {
    std::string name;
    std::string icon;  ///< the portrait's sprite
};

class Icon {
public:
    static const std::vector<IconItem>& get_Data();
    static const IconItem* Find(const std::string& name);
};

}  // namespace brawl
