/*
 * Owns the members, which keep a reference to their crowd, so it must stay in place.
 */
#pragma once
#include <memory>
#include <vector>

#include "tests/bench/patchable/Member.h"

namespace brawl::bench {

class Crowd {
public:
    Crowd();
    void Step();
    const std::vector<std::unique_ptr<Member>>& get_members() const;

private:
    std::vector<std::unique_ptr<Member>> members;
};

}  // namespace brawl::bench
