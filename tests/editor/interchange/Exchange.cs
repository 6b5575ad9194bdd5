// Writes level files with the runtime's own serializer, and checks level files from the game.
//   write FOLDER   writes each sample level to a file
//   check FOLDER   reads the files with the same names, and compares all values with the sample levels
//   bench COUNT    measures how many milliseconds reading and writing a level with COUNT objects takes
using System;
using System.Collections;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.Runtime.Serialization.Formatters.Binary;
using System.Text;
using LevelEditor;

static class Exchange {
    static int Main(string[] arguments) {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        if (arguments[0] == "bench") return Bench(int.Parse(arguments[1]));
        int different = 0;
        foreach (var sample in Samples()) {
            string path = Path.Combine(arguments[1], sample.Key + ".bin");
            if (arguments[0] == "write") {
                File.WriteAllBytes(path, Write(sample.Value));
                continue;
            }
            bool same = Describe(Read(File.ReadAllBytes(path))) == Describe(sample.Value);
            Console.WriteLine((same ? "same       " : "DIFFERENT  ") + path);
            if (!same) different++;
        }
        return different;
    }

    static Dictionary<string, CustomLevel> Samples() {
        return new Dictionary<string, CustomLevel> { { "empty", Empty() }, { "arena", Arena() }, { "many", Many(40) } };
    }

    static CustomLevel Empty() {
        return new CustomLevel {
            PlacedObjects = new List<SaveableLevelObject>(), PlacedWeapons = new List<SaveableWeaponObject>(),
            NpcObjects = new List<SaveableNpcObject>(), Version = ""
        };
    }

    /// Creates a level with all kinds of records and values: mirrored pairs, settings, repeated texts, characters
    /// beyond ASCII, and extreme numbers.
    static CustomLevel Arena() {
        var level = Empty();
        level.SpawnPoints[0] = new SerializableVector2 { X = -7, Y = 4 };
        level.SpawnPoints[3] = new SerializableVector2 { X = 7.25f, Y = -0.1f };
        string ground = "GROUND";
        level.PlacedObjects.Add(new SaveableLevelObject {
            PositionX = 4, PositionY = -7, RotationX = 60, RotationY = 180, RotationZ = 180, ScaleX = 1, ScaleY = 3,
            ScaleZ = 2, ObjectID = ground, HasMirrorObject = true, PropsSeed = 0, NetworkID = 0
        });
        level.PlacedObjects.Add(new SaveableLevelObject {
            PositionX = 4, PositionY = 7, ScaleX = 1, ScaleY = 3, ScaleZ = 2, ObjectID = ground, NetworkID = 1
        });
        level.PlacedObjects.Add(new SaveableLevelObject {
            PositionX = 1e-30f, PositionY = float.MaxValue, ObjectID = "平台",
            extendInfo = new SaveableLevelObjectEx {
                autoRotateSpeed = 90, moveHDistance = 3, moveHSpeed = 1.5f, moveHWaitStart = 0.1f, moveHWaitEnd = 0.2f,
                moveHEndType = 2, moveVDistance = 4, moveVSpeed = 2.5f, moveVWaitStart = 0.3f, moveVWaitEnd = 0.4f,
                moveVEndType = -1, hideClampTime = 5
            }
        });
        level.PlacedWeapons.Add(new SaveableWeaponObject {
            PositionX = 2, PositionY = -1, weapon_name = "guns/pistol", HasMirrorObject = true, NetworkID = 2
        });
        level.PlacedWeapons.Add(new SaveableWeaponObject { PositionX = 2, PositionY = 1, weapon_name = "guns/pistol" });
        level.NpcObjects.Add(new SaveableNpcObject { PositionX = -7, PositionY = 4, name = "NPC" });
        level.MapSize = 12.5f;
        level.Theme = 3;
        level.Version = "1.0.7";
        level.MapType = 1;
        return level;
    }

    /// Creates a level with a list that is shorter than its array, and with a list that is null.
    static CustomLevel Many(int count) {
        var level = Empty();
        for (int i = 0; i < count; i++) {
            level.PlacedObjects.Add(new SaveableLevelObject {
                PositionX = i * 0.25f, PositionY = -i, RotationX = i % 360, ScaleX = 1, ScaleY = 1, ScaleZ = 1,
                ObjectID = "object" + i % 7, PropsSeed = i, NetworkID = i
            });
        }
        level.NpcObjects = null;
        level.MapSize = 10;
        return level;
    }

    static byte[] Write(CustomLevel level) {
        var stream = new MemoryStream();
        new BinaryFormatter().Serialize(stream, level);
        return stream.ToArray();
    }

    static CustomLevel Read(byte[] bytes) {
        return (CustomLevel)new BinaryFormatter().Deserialize(new MemoryStream(bytes));
    }

    /// Returns the names and values of all fields as text. An empty list or text has the same description as null.
    static string Describe(object value) {
        if (value == null) return "";
        if (value is float) return ((float)value).ToString("R");
        if (value is string || value.GetType().IsPrimitive) return value.ToString();
        var text = new StringBuilder();
        if (value is IEnumerable) {
            foreach (object item in (IEnumerable)value) text.Append("[" + Describe(item) + "]\n");
        } else {
            foreach (var field in value.GetType().GetFields()) {
                text.Append(field.Name + "=" + Describe(field.GetValue(value)) + ";");
            }
        }
        return text.ToString();
    }

    static int Bench(int count) {
        var level = Many(count);
        byte[] bytes = Write(level);
        Console.WriteLine("write " + MeasureMedian(() => Write(level)));
        Console.WriteLine("read " + MeasureMedian(() => Read(bytes)));
        return 0;
    }

    /// Returns the median time of many runs. Before measuring, runs the action 50 times, so that the runtime has
    /// compiled all code.
    static string MeasureMedian(Action action) {
        for (int i = 0; i < 50; i++) action();
        var times = new List<double>();
        for (int i = 0; i < 101; i++) {
            var watch = Stopwatch.StartNew();
            action();
            times.Add(watch.Elapsed.TotalMilliseconds);
        }
        times.Sort();
        return times[times.Count / 2].ToString("F4");
    }
}
