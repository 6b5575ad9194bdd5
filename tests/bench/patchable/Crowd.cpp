/*
 * Steps 300 members one after the other; RunFrame keeps one crowd across its calls and advances it
 * by 20 steps each time.
 */
#include "tests/bench/patchable/Crowd.h"

namespace brawl::bench {

Crowd::Crowd() {
    // Numbers 0, 10, 20 and so on become leaders.
    for (int i = 0; i < 300; ++i)
        members.push_back(i % 10 ? std::make_unique<Member>(*this, i) : std::make_unique<Leader>(*this, i));
}
void Crowd::Step() {
    for (const auto& member : members) member->Step();
}
const std::vector<std::unique_ptr<Member>>& Crowd::get_members() const { return members; }

}  // namespace brawl::bench

extern "C" void RunFrame() {
    static brawl::bench::Crowd crowd;
    for (int i = 0; i < 20; ++i) crowd.Step();
}
