#pragma once
#include <string>

namespace brawl::Tovakit {

/// Web requests for those who can't go on without the answer. The game stands still meanwhile.
class http {
public:
    /// Sends JSON and returns the answer's body, whatever its status. Throws when there is no answer.
    static std::string Post(const std::string& Url, const std::string& jsonParas);
};

}  // namespace brawl::Tovakit
