/*
 * Holds the fixed tables of nations and portraits for user profiles and finds an entry by its icon
 * name. Each table is built at the first call of its get_Data and then stays unchanged, so
 * references and pointers to its entries remain valid while the program runs. Find hands its table
 * to FindByIcon, which builds a hash index over it once and answers later calls from that index.
 * The order of a table therefore doesn't matter for a search. An unknown name gives null, which
 * the caller has to check.
 */
#include "game/social_ui/core/Flag.h"

#include <unordered_map>

namespace brawl {

/// Finds the item with this icon name. Returns null if there is none.
template <class Item>
static const Item* FindByIcon(const std::vector<Item>& items, const std::string& name) {
    // A static variable in a function template exists once per instantiation, so nations and
    // portraits get separate indexes. The index is filled from the vector of the first call, and
    // later calls ignore their "items" argument. This works because FlagItem and IconItem have one
    // table each. A second table with the same item type would need an index of its own.
    static const std::unordered_map<std::string, const Item*> index = [&items] {
        // The lambda runs immediately and only once, so it can capture "items" by reference. If
        // several threads arrive at the same time, C++ lets the others wait until the index is
        // complete.
        std::unordered_map<std::string, const Item*> itemsByIcon;
        // The index stores addresses of the vector's elements, not copies. The table must not grow
        // or be reordered after this, because the pointers would then lead to freed memory or to
        // other entries. If two items had the same icon, the later one would replace the earlier
        // one.
        for (const Item& item : items) itemsByIcon[item.icon] = &item;
        return itemsByIcon;
    }();
    // The comparison is exact, including case and spaces: "China" finds an entry, but "china" and
    // "China " don't.
    auto found = index.find(name);
    return found == index.end() ? nullptr : found->second;
}

// Searches the icon column, not the flag column. Both hold the same text in each row, so a stored
// nation name is found as well. If a row gets a sprite name that differs from its nation name, a
// search for the nation name no longer finds it.
const FlagItem* Flag::Find(const std::string& name) { return FindByIcon(get_Data(), name); }
// Expects the full sprite name, such as "img_touxiang_b07". The short form "b07" gives null.
const IconItem* Icon::Find(const std::string& name) { return FindByIcon(get_Data(), name); }

// Generates the portraits from two numbered series instead of listing them: 15 of series a, from
// 00 to 14, and then 13 of series b, from 01 to 13. This makes 28 entries in that order.
const std::vector<IconItem>& Icon::get_Data() {
    // Keeping the vector static is necessary for the callers, since they get a reference to it and
    // FindByIcon keeps pointers into it.
    static const std::vector<IconItem> data = [] {
        std::vector<IconItem> items;
        auto add = [&](char series, int first, int last) {
            // Both limits are included, so a series has last - first + 1 portraits.
            for (int number = first; number <= last; ++number) {
                std::string name = "img_touxiang_";
                name += series;
                // Writes the number with two digits, as the sprite names need the leading zero: 7
                // gives "07", and 14 gives 14 / 10 = 1 and 14 % 10 = 4, so "14". This is correct
                // for 0 to 99. For 100, the first character would be the one after '9'.
                name += static_cast<char>('0' + number / 10);
                name += static_cast<char>('0' + number % 10);
                // Name and icon are the same text, so Icon::Find accepts either of them.
                items.push_back({name, name});
            }
        };
        // Series a begins with 0. Its first portrait, "img_touxiang_a00", is ImgFmt::DefaultPhoto,
        // so it must stay in the table for the default portrait to be found.
        add('a', 0, 14);
        // Series b begins with 1, so a search for "img_touxiang_b00" gives null.
        add('b', 1, 13);
        return items;
    }();
    return data;
}

// Georgia is listed in the Americas and Dominica in Europe on purpose. The nation picker shows them in these tabs.
const std::vector<FlagItem>& Flag::get_Data() {
    // The values in a row are flag, continent, icon and weight. Three rows have a weight other
    // than 0: "btn_nation_none" with 9999, "United Nations" with 999 and "Afghanistan" with 1, so
    // they come before the others in this order when sorted by weight. "United Nations" is also
    // ImgFmt::DefaultNation, so renaming or removing it would leave the default without a flag.
    // Russia and Turkey have their own Chinese names in place of a continent.
    static const std::vector<FlagItem> kData{
        {"Afghanistan", "亚洲", "Afghanistan", 1},
        {"Albania", "欧洲", "Albania", 0},
        {"Algeria", "非洲", "Algeria", 0},
        {"Andorra", "欧洲", "Andorra", 0},
        {"Angola", "非洲", "Angola", 0},
        {"Antigua and Barbuda", "美洲", "Antigua and Barbuda", 0},
        {"Argentina", "美洲", "Argentina", 0},
        {"Armenia", "亚洲", "Armenia", 0},
        {"Australia", "大洋洲", "Australia", 0},
        {"Austria", "欧洲", "Austria", 0},
        {"Azerbaijan", "欧洲", "Azerbaijan", 0},
        {"Bahamas", "美洲", "Bahamas", 0},
        {"Bahrain", "亚洲", "Bahrain", 0},
        {"Bangladesh", "亚洲", "Bangladesh", 0},
        {"Barbados", "美洲", "Barbados", 0},
        {"Belarus", "欧洲", "Belarus", 0},
        {"Belgium", "欧洲", "Belgium", 0},
        {"Belize", "美洲", "Belize", 0},
        {"Benin", "非洲", "Benin", 0},
        {"Bhutan", "亚洲", "Bhutan", 0},
        {"Bolivia", "美洲", "Bolivia", 0},
        {"Bosnia and Herzegovina", "欧洲", "Bosnia and Herzegovina", 0},
        {"Botswana", "非洲", "Botswana", 0},
        {"Brazil", "美洲", "Brazil", 0},
        {"Brunei", "亚洲", "Brunei", 0},
        {"Bulgaria", "欧洲", "Bulgaria", 0},
        {"Burkina Faso", "非洲", "Burkina Faso", 0},
        {"Burundi", "非洲", "Burundi", 0},
        {"Cabo Verde", "非洲", "Cabo Verde", 0},
        {"Cameroon", "非洲", "Cameroon", 0},
        {"Canada", "美洲", "Canada", 0},
        {"Central African Republic", "非洲", "Central African Republic", 0},
        {"Chad", "非洲", "Chad", 0},
        {"Chile", "美洲", "Chile", 0},
        {"China", "亚洲", "China", 0},
        {"Coate d'lvoire", "非洲", "Coate d'lvoire", 0},
        {"Colombia", "美洲", "Colombia", 0},
        {"Comoros", "非洲", "Comoros", 0},
        {"Congo", "非洲", "Congo", 0},
        {"Costa Rica", "美洲", "Costa Rica", 0},
        {"Croatia", "欧洲", "Croatia", 0},
        {"Cuba", "美洲", "Cuba", 0},
        {"Cyprus", "亚洲", "Cyprus", 0},
        {"Czech", "欧洲", "Czech", 0},
        {"Democratic Republic of the Congo", "非洲", "Democratic Republic of the Congo", 0},
        {"Denmark", "欧洲", "Denmark", 0},
        {"Djibouti", "非洲", "Djibouti", 0},
        {"Dominica", "欧洲", "Dominica", 0},
        {"Dominican Republic", "美洲", "Dominican Republic", 0},
        {"Ecuador", "美洲", "Ecuador", 0},
        {"Egypt", "非洲", "Egypt", 0},
        {"EI Salvador", "美洲", "EI Salvador", 0},
        {"Equatorial Guinea", "非洲", "Equatorial Guinea", 0},
        {"Eritrea", "非洲", "Eritrea", 0},
        {"Estonia", "欧洲", "Estonia", 0},
        {"Ethiopia", "非洲", "Ethiopia", 0},
        {"Fiji", "大洋洲", "Fiji", 0},
        {"Finland", "欧洲", "Finland", 0},
        {"France", "欧洲", "France", 0},
        {"Gabon", "非洲", "Gabon", 0},
        {"Gambia", "非洲", "Gambia", 0},
        {"Georgia", "美洲", "Georgia", 0},
        {"Germany", "欧洲", "Germany", 0},
        {"Ghana", "非洲", "Ghana", 0},
        {"Greece", "欧洲", "Greece", 0},
        {"Grenada", "美洲", "Grenada", 0},
        {"Guatemala", "美洲", "Guatemala", 0},
        {"Guinea-Bissau", "非洲", "Guinea-Bissau", 0},
        {"Guinea", "非洲", "Guinea", 0},
        {"Guyana", "美洲", "Guyana", 0},
        {"Haiti", "美洲", "Haiti", 0},
        {"Honduras", "美洲", "Honduras", 0},
        {"Hungary", "欧洲", "Hungary", 0},
        {"Iceland", "欧洲", "Iceland", 0},
        {"India", "亚洲", "India", 0},
        {"Indonesia", "亚洲", "Indonesia", 0},
        {"Iran", "亚洲", "Iran", 0},
        {"Iraq", "亚洲", "Iraq", 0},
        {"Ireland", "欧洲", "Ireland", 0},
        {"Israel", "亚洲", "Israel", 0},
        {"Italy", "欧洲", "Italy", 0},
        {"Jamaica", "美洲", "Jamaica", 0},
        {"Japan", "亚洲", "Japan", 0},
        {"Jordan", "亚洲", "Jordan", 0},
        {"Kampuchea (Cambodia)", "亚洲", "Kampuchea (Cambodia)", 0},
        {"Kazakstan", "亚洲", "Kazakstan", 0},
        {"Kenya", "非洲", "Kenya", 0},
        {"Kiribati", "大洋洲", "Kiribati", 0},
        {"Korea", "亚洲", "Korea", 0},
        {"Kuwait", "亚洲", "Kuwait", 0},
        {"Kyrgyzstan", "亚洲", "Kyrgyzstan", 0},
        {"Laos", "亚洲", "Laos", 0},
        {"Latvia", "欧洲", "Latvia", 0},
        {"Lebanon", "亚洲", "Lebanon", 0},
        {"Lesotho", "非洲", "Lesotho", 0},
        {"Liberia", "非洲", "Liberia", 0},
        {"Libya", "非洲", "Libya", 0},
        {"Liechtenstein", "欧洲", "Liechtenstein", 0},
        {"Lithuania", "欧洲", "Lithuania", 0},
        {"Luxembourg", "欧洲", "Luxembourg", 0},
        {"Madagascar", "非洲", "Madagascar", 0},
        {"Malawi", "非洲", "Malawi", 0},
        {"Malaysia", "亚洲", "Malaysia", 0},
        {"Maldives", "亚洲", "Maldives", 0},
        {"Mali", "非洲", "Mali", 0},
        {"Malta", "欧洲", "Malta", 0},
        {"Marshall Islands", "大洋洲", "Marshall Islands", 0},
        {"Mauritania", "非洲", "Mauritania", 0},
        {"Mauritius", "非洲", "Mauritius", 0},
        {"Mexico", "美洲", "Mexico", 0},
        {"Micromesia", "大洋洲", "Micromesia", 0},
        {"Moldova", "欧洲", "Moldova", 0},
        {"Monaco", "欧洲", "Monaco", 0},
        {"Mongolia", "亚洲", "Mongolia", 0},
        {"Montenegro", "欧洲", "Montenegro", 0},
        {"Morocco", "非洲", "Morocco", 0},
        {"Mozambique", "非洲", "Mozambique", 0},
        {"Myanmar", "亚洲", "Myanmar", 0},
        {"Namibia", "非洲", "Namibia", 0},
        {"Nauru", "大洋洲", "Nauru", 0},
        {"Nepal", "亚洲", "Nepal", 0},
        {"Netherlands", "欧洲", "Netherlands", 0},
        {"New Zealand", "大洋洲", "New Zealand", 0},
        {"Nicaragua", "美洲", "Nicaragua", 0},
        {"Niger", "非洲", "Niger", 0},
        {"Nigeria", "非洲", "Nigeria", 0},
        {"North Korea", "亚洲", "North Korea", 0},
        {"Norway", "欧洲", "Norway", 0},
        {"Oman", "亚洲", "Oman", 0},
        {"Pakistan", "亚洲", "Pakistan", 0},
        {"Palau", "大洋洲", "Palau", 0},
        {"Palestine", "亚洲", "Palestine", 0},
        {"Panama", "美洲", "Panama", 0},
        {"Papua New Cuinea", "大洋洲", "Papua New Cuinea", 0},
        {"Paraguay", "美洲", "Paraguay", 0},
        {"Peru", "美洲", "Peru", 0},
        {"Philippines", "亚洲", "Philippines", 0},
        {"Poland", "欧洲", "Poland", 0},
        {"Portugal", "欧洲", "Portugal", 0},
        {"Qatar", "亚洲", "Qatar", 0},
        {"Romania", "欧洲", "Romania", 0},
        {"Russia", "俄罗斯", "Russia", 0},
        {"Rwanda", "非洲", "Rwanda", 0},
        {"Saint Kitts and Nevis", "美洲", "Saint Kitts and Nevis", 0},
        {"Saint Lucia", "美洲", "Saint Lucia", 0},
        {"Saint Vincent and the Grenadines", "美洲", "Saint Vincent and the Grenadines", 0},
        {"Samoa", "大洋洲", "Samoa", 0},
        {"San Marino", "欧洲", "San Marino", 0},
        {"Sao Tome and Principe", "非洲", "Sao Tome and Principe", 0},
        {"Saudi Arabia", "亚洲", "Saudi Arabia", 0},
        {"Senegal", "非洲", "Senegal", 0},
        {"Serbia", "欧洲", "Serbia", 0},
        {"Seychelles", "非洲", "Seychelles", 0},
        {"Sierra Leone", "非洲", "Sierra Leone", 0},
        {"Singapore", "亚洲", "Singapore", 0},
        {"Slovakia", "欧洲", "Slovakia", 0},
        {"Slovenia", "欧洲", "Slovenia", 0},
        {"Solomon Islands", "大洋洲", "Solomon Islands", 0},
        {"Somali", "非洲", "Somali", 0},
        {"South Africa", "非洲", "South Africa", 0},
        {"Spain", "欧洲", "Spain", 0},
        {"Sri Lanka", "亚洲", "Sri Lanka", 0},
        {"Sudan", "非洲", "Sudan", 0},
        {"Suriname", "美洲", "Suriname", 0},
        {"Swaziland", "非洲", "Swaziland", 0},
        {"Sweden", "欧洲", "Sweden", 0},
        {"Switzerland", "欧洲", "Switzerland", 0},
        {"Syrian Arab Republic", "亚洲", "Syrian Arab Republic", 0},
        {"Tajikstan", "亚洲", "Tajikstan", 0},
        {"Tanzania", "非洲", "Tanzania", 0},
        {"Thailand", "亚洲", "Thailand", 0},
        {"The former Yugoslav Republic of Macedonia", "欧洲", "The former Yugoslav Republic of Macedonia", 0},
        {"Timor Leste", "亚洲", "Timor Leste", 0},
        {"Togo", "非洲", "Togo", 0},
        {"Tonga", "大洋洲", "Tonga", 0},
        {"Trinidad and Tobago", "美洲", "Trinidad and Tobago", 0},
        {"Tunisia", "非洲", "Tunisia", 0},
        {"Turkey", "土耳其", "Turkey", 0},
        {"Turkmenistan", "亚洲", "Turkmenistan", 0},
        {"Tuvalu", "大洋洲", "Tuvalu", 0},
        {"Uganda", "非洲", "Uganda", 0},
        {"Ukraine", "欧洲", "Ukraine", 0},
        {"United Arab Emirates", "亚洲", "United Arab Emirates", 0},
        {"United Kingdom", "欧洲", "United Kingdom", 0},
        {"United Nations", "其他", "United Nations", 999},
        {"United States of America", "美洲", "United States of America", 0},
        {"Uruguay", "美洲", "Uruguay", 0},
        {"Uzbekistan", "亚洲", "Uzbekistan", 0},
        {"Vanuatu", "大洋洲", "Vanuatu", 0},
        {"Vatican City", "欧洲", "Vatican City", 0},
        {"Venezuela", "美洲", "Venezuela", 0},
        {"Vietnam", "亚洲", "Vietnam", 0},
        {"Yemen", "亚洲", "Yemen", 0},
        {"Zambia", "非洲", "Zambia", 0},
        {"Zimbabwe", "非洲", "Zimbabwe", 0},
        {"btn_nation_none", "其他", "btn_nation_none", 9999},
    };
    // The table keeps its written order here. Whoever lists the nations by weight has to sort a
    // copy or pointers, because the vector is const.
    return kData;
}

}  // namespace brawl
