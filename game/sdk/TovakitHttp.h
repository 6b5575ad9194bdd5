#pragma once
#include <string>

namespace brawl::Tovakit {

/// Sends web requests and waits for the answer. The whole game stands still until the answer arrives.
class http {
public:
    /// Sends JSON, and returns the body of the answer, whatever its status is. Throws an exception if the server
    /// doesn't answer.
    static std::string Post(const std::string& url, const std::string& json);
};

}  // namespace brawl::Tovakit
