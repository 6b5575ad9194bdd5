#include "game/netplay/props/TestChamber.h"

namespace brawl {

// --- The sender. Other code must move it, for example by calling FakeRandomMovement in each frame

void TestChamberSyncObjectSender::Start() { mDestination = {0, 5, 0}; }
Vector3 TestChamberSyncObjectSender::GetNewPositionPackage() { return get_object()->get_position(); }
void TestChamberSyncObjectSender::FakeRandomMovement() {
    get_object()->set_position(Lerp(get_object()->get_position(), mDestination, Time::get_deltaTime() * 10));
}
void TestChamberSyncObjectSender::AssignNewDestination() {
    float distance = Clamp(mDestination.z + Random::Range(-2, 2), -20, 20);
    mDestination = {0, distance, distance};
}

// --- The receiver. It continues at the last speed until the next message arrives

void TestChamberSyncObjectReciever::AssignNewPoint(Vector3 newPos, Vector3 rot) {
    double now = Time::get_time();
    float elapsed = static_cast<float>(now - timeOfLastPackage);
    if (elapsed > 0) timeBetweenPackages = elapsed;  // two messages may arrive in the same frame
    timeOfLastPackage = now;
    mEndPos = newPos;
    distanceToTravel = newPos - get_object()->get_position();
    angledToTravel = Angle(get_object()->get_up(), rot);
    targetAngle = rot;
    speed = timeBetweenPackages > 0 ? distanceToTravel.get_magnitude() / timeBetweenPackages : 0;
    rotationSpeed = timeBetweenPackages > 0 ? angledToTravel / timeBetweenPackages : 0;
}

void TestChamberSyncObjectReciever::Update() {
    const Ref<SceneObject>& self = get_object();
    self->set_position(self->get_position() + distanceToTravel.get_normalized() * (speed * Time::get_deltaTime()));
    if (rotationSpeed == 0) return;
    constexpr float kSpeedShare = 0.573f;  // share of the speed that would complete the turn by the next message
    float maxAngle = rotationSpeed * kSpeedShare * Time::get_deltaTime();
    float remainingAngle = SignedAngle(self->get_up(), targetAngle, Vector3::right);
    Vector3 up = Quaternion::AngleAxis(Clamp(remainingAngle, -maxAngle, maxAngle), Vector3::right) * self->get_up();
    self->set_rotation(Quaternion::LookRotation(Cross(self->get_right(), up), up));
}

// --- Sending positions with a delay

void TestChamberSyncHandler::Start() {
    mRecieverObject = Scene::FindFirst<TestChamberSyncObjectReciever>();
    mSenderObject = Scene::FindFirst<TestChamberSyncObjectSender>();
    mLocalPositionDiff = mRecieverObject->get_object()->get_position() - mSenderObject->get_object()->get_position();
}

void TestChamberSyncHandler::LateUpdate() {
    mSendRate = 1 / static_cast<float>(m_MessagesPerSecond);
    mCurrentSendTick += Time::get_deltaTime();
    if (!Time::Reached(mCurrentSendTick, mSendRate)) return;
    mCurrentSendTick = 0;
    StartRoutine(SendPackageWithMS(mSenderObject->GetNewPositionPackage(), mSenderObject->get_object()->get_up(),
                                   m_SimulatedMS));
}

Routine TestChamberSyncHandler::SendPackageWithMS(Vector3 pos, Vector3 rot, uint32_t milliSeconds) {
    co_await RealSeconds{static_cast<float>(milliSeconds) / 1000};
    mRecieverObject->AssignNewPoint(pos + mLocalPositionDiff, rot);
}

}  // namespace brawl
