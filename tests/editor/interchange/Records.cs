// The records of a level file, as another program declares them. They must be in their own library, because level files
// contain the library's name.
using System;
using System.Collections.Generic;

namespace LevelEditor {
    [Serializable]
    public struct SerializableVector2 {
        public float X, Y;
    }

    [Serializable]
    public class SaveableLevelObjectEx {
        public float autoRotateSpeed;
        public float moveHDistance, moveHSpeed, moveHWaitStart, moveHWaitEnd;
        public int moveHEndType;
        public float moveVDistance, moveVSpeed, moveVWaitStart, moveVWaitEnd;
        public int moveVEndType;
        public float hideClampTime;
    }

    [Serializable]
    public class SaveableLevelObject {
        public float PositionX, PositionY;
        public float RotationX, RotationY, RotationZ;
        public float ScaleX, ScaleY, ScaleZ;
        public string ObjectID;
        public bool HasMirrorObject;
        public int PropsSeed = int.MinValue;
        public int NetworkID = -1;
        public SaveableLevelObjectEx extendInfo;
    }

    [Serializable]
    public class SaveableWeaponObject {
        public float PositionX, PositionY;
        public string weapon_name;
        public bool HasMirrorObject;
        public int NetworkID = -1;
    }

    [Serializable]
    public class SaveableNpcObject {
        public float PositionX, PositionY;
        public string name;
    }

    [Serializable]
    public class CustomLevel {
        public SerializableVector2[] SpawnPoints = new SerializableVector2[4];
        public List<SaveableLevelObject> PlacedObjects;
        public List<SaveableWeaponObject> PlacedWeapons;
        public List<SaveableNpcObject> NpcObjects;
        public float MapSize;
        public int Theme;
        public string Version;
        public int MapType;
    }
}
