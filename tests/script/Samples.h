#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/script/LuaValue.h"
#include "engine/types/EventList.h"

// These small classes contain examples of all kinds of members that scripts can use.

namespace brawl {

enum class Gait { Stand, Walk = 4, Run };

/// A sample struct. Scripts receive it as a table.
struct SCRIPT Stop {
    std::string name;
    engine::Vector3 place;
    engine::Ref<engine::SceneObject> sign;

    SCRIPT void Rename(const std::string& newName);
    SCRIPT float get_height() const;
};

/// A sample class whose objects belong to scripts and C++ code together.
class SCRIPT Parcel {
public:
    SCRIPT Parcel(const std::string& content, int weight = 1);
    virtual ~Parcel();
    SCRIPT virtual std::string Describe() const;

    SCRIPT std::string content;
    SCRIPT int weight;

    static int aliveCount;
};

class SCRIPT Letter : public Parcel {
public:
    SCRIPT explicit Letter(const std::string& text);
    SCRIPT std::string Describe() const override;
    SCRIPT int get_pages() const;
};

/// An abstract class. Functions of scripts receive copies of its derived objects.
class SCRIPT Luggage {
public:
    virtual ~Luggage() = default;
    SCRIPT virtual int get_weight() const = 0;
};

class SCRIPT Suitcase : public Luggage {
public:
    SCRIPT int get_weight() const override;
};

struct RefusalError : std::runtime_error {
    explicit RefusalError(int code);
    int code;
};

namespace Post {

class SCRIPT Walker : public engine::Component {
public:
    SCRIPT int steps = 0;
    SCRIPT uint8_t luck = 0;
    SCRIPT bool tired = false;
    SCRIPT std::string title;
    SCRIPT Gait gait = Gait::Stand;
    SCRIPT std::vector<int> marks;
    SCRIPT std::vector<Stop> stops;
    SCRIPT engine::Ref<Walker> partner;
    SCRIPT std::shared_ptr<Parcel> parcel;
    SCRIPT engine::Callback<int> onStep;
    SCRIPT std::function<int(int, engine::Vector3)> calculateScore;
    SCRIPT std::function<int(const Luggage&)> weigh;
    SCRIPT engine::CallbackList<std::string> listeners;
    SCRIPT engine::EventList onArrival;
    int secret = 7;

    SCRIPT static engine::Ref<Walker> instance;
    SCRIPT static int AddOne(int number);

    SCRIPT float get_speed() const;
    SCRIPT void set_speed(float newSpeed);

    SCRIPT std::string Move(int steps);
    SCRIPT std::string Move(const std::string& placeName);
    SCRIPT std::string Move(engine::Vector3 position);
    SCRIPT std::string Move(engine::Ref<Walker> target);
    SCRIPT std::string Move(int steps, bool isFast);

    SCRIPT std::string Greet(const std::string& name, const std::string& greeting = "Hello", int times = 1);
    SCRIPT bool MeasureStepLength(int scale, out<int> length, out<std::string> unit);
    SCRIPT void DoubleNumber(int& number);
    SCRIPT void ThrowRefusalError(int code);
    /// Returns the weight of the new parcel, or -1 if there is none.
    SCRIPT int TakeParcel(std::shared_ptr<Parcel> newParcel);
    // If a script passes nil, the overload with the list is called.
    SCRIPT int Sum(bool isIgnored);
    SCRIPT int Sum(std::vector<int> numbers);
    SCRIPT std::string DescribeRoute(const std::vector<Stop>& route);
    SCRIPT const std::vector<int>& get_trail() const;
    SCRIPT void StoreFunction(engine::LuaFunction function, engine::LuaTable table);
    SCRIPT int CallStoredFunction(int number);
    SCRIPT float MultiplyForce(float force, int times);
    SCRIPT engine::Routine Rest(int frameCount);
    void NotForScripts();

    engine::LuaFunction storedFunction;

private:
    float speed = 1;
};

}  // namespace Post
}  // namespace brawl
