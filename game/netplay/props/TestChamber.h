#pragma once
#include "game/Engine.h"

namespace brawl {

// A test scene for the movement of objects on other devices. The receiver copies the movement of the sender from a few
// delayed messages per second. See samples/scenes/test_chamber.json.

class TestChamberSyncObjectSender : public Component {
public:
    void Start() override;
    Vector3 GetNewPositionPackage();
    void FakeRandomMovement();
    void AssignNewDestination();

private:
    Vector3 mDestination;
};

class TestChamberSyncObjectReciever : public Component {
public:
    void Update() override;
    void AssignNewPoint(Vector3 newPos, Vector3 rot);

private:
    Vector3 mEndPos, distanceToTravel, targetAngle;
    double timeOfLastPackage = 0;
    float timeBetweenPackages = 0, angledToTravel = 0, speed = 0, rotationSpeed = 0;
};

class TestChamberSyncHandler : public Component {
public:
    uint32_t m_SimulatedMS = 0;  ///< simulated delay of the messages, in milliseconds
    uint32_t m_MessagesPerSecond = 2;

    void Start() override;
    void LateUpdate() override;
    Routine SendPackageWithMS(Vector3 pos, Vector3 rot, uint32_t milliSeconds);

private:
    float mSendRate = 0, mCurrentSendTick = 0;
    Vector3 mLocalPositionDiff;
    Ref<TestChamberSyncObjectReciever> mRecieverObject;
    Ref<TestChamberSyncObjectSender> mSenderObject;
};

}  // namespace brawl
