#pragma once
#include "engine/types/Curve.h"
#include "engine/types/Vector.h"

namespace brawl::bench {

class Crowd;

/// Written like a component of the game: many small methods that ask each other.
class Member {
public:
    Member(Crowd& crowd, int number);
    virtual ~Member();

    virtual void Step();
    engine::Vector3 get_position() const;
    bool get_isTired() const;

protected:
    virtual float get_strength() const;
    engine::Vector3 position, velocity;

private:
    void LookAround();
    void Push(const Member& from);
    void Move();
    float HeightForce(float height) const;

    Crowd& crowd;
    engine::Curve force;
    float energy = 1;
    int number;
};

class Leader : public Member {
public:
    using Member::Member;
    void Step() override;

protected:
    float get_strength() const override;
};

}  // namespace brawl::bench
