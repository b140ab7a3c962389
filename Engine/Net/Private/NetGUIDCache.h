#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Delegates/DelegateHandle.h"
#include "Misc/NetworkGuid.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"

class FHeldReferences;
class ULevel;
class UWorld;

/**
 * Name by which server and clients find the same asset, class, map actor or default subobject.
 *
 * - Assets, classes and the objects in them: `Path` is the full path.
 * - Objects in a level: `Level` is the name of the level, or empty for the persistent level. `Path` is the path inside the level.
 * - Objects inside an object that the server has created: `Below` is the GUID of the outer object. `Path` is the path inside it.
 */
struct FNetName
{
	FNetworkGUID Below;
	bool bInLevel = false;
	FString Level;
	/** Path of the object. Empty if the object is the level itself. */
	FString Path;

	friend ENGINE_API FArchive& operator<<(FArchive& archive, FNetName& name);
};

/** An object as a map key. A later object at the same address is a different key. */
struct FNetObjectKey
{
	FWeakObjectPtr Object;

	friend bool operator==(const FNetObjectKey& a, const FNetObjectKey& b)
	{
		return a.Object.HasSameIndexAndSerialNumber(b.Object);
	}
	friend uint32 GetTypeHash(const FNetObjectKey& key) { return GetTypeHash(key.Object); }
};

/**
 * Maps objects to GUIDs and back, for all connections of one net driver. Game thread only.
 *
 * The server assigns the GUIDs. Clients create the object for a GUID, or find it by name.
 */
class ENGINE_API FNetGUIDCache
{
public:
	explicit FNetGUIDCache(bool isServer);
	~FNetGUIDCache();
	FNetGUIDCache(const FNetGUIDCache&) = delete;
	FNetGUIDCache& operator=(const FNetGUIDCache&) = delete;

	/** Sets the world in which levels and map actors are looked up. */
	void SetWorld(UWorld* world);
	bool IsServer() const { return bIsServer; }

	/** Returns the GUID of an object. Only a server assigns new ones. Invalid if the object has none or cannot be replicated. */
	FNetworkGUID GetOrAssign(const UObject* object);
	/** Returns the GUID that the object already has. Invalid if it has none. */
	FNetworkGUID Find(const UObject* object) const;
	/** Returns the object with this GUID, or null if it does not exist here yet. On clients, this may load an asset. */
	UObject* Resolve(FNetworkGUID guid);

	/** Returns the name of the package from which a level was loaded. Empty for the persistent level. */
	static FString GetLevelName(const ULevel* level, const UWorld* world);
	/** Returns true if the object with this GUID is found by its name. Such objects have odd GUIDs. */
	static bool IsNamed(FNetworkGUID guid) { return guid.ObjectId & 1; }
	/**
	 * Client: returns true if the object is part of the game that the client has joined. The server may change only such objects. A
	 * malicious server could otherwise change class defaults, and with them the player's own games.
	 */
	bool IsInGame(const UObject* object) const;
	/** Client: returns true if the object is part of the world and can be destroyed. Returns false for classes and assets. */
	bool CanLeave(FNetworkGUID guid) const;
	/** Client: after a failed search for a named object, returns true if its level or outer object exists. */
	bool IsMissing(FNetworkGUID guid);
	/** Finds the name of an object. Returns false if the other side cannot find the object by name. */
	bool FindName(const UObject* object, FNetName& name);
	/** Returns the object with this name. Only clients load missing objects, because a server must not trust a client's names. */
	UObject* FindNamed(const FNetName& name);

	/** Client: stores the object that was created for a GUID. The next HealReferences call fills in references to it. */
	void Register(FNetworkGUID guid, UObject* object);
	/** Client: stores the name that belongs to a GUID. */
	void RegisterName(FNetworkGUID guid, FNetName name);
	/** Client: removes an object. References to the object are null until the server sends it again. */
	void Forget(FNetworkGUID guid);

	/** Client: references from replicated members to other objects. Some of these objects may not have arrived yet. */
	FHeldReferences& GetReferences() { return *References; }
	/** Client: fills in references whose targets have arrived, and calls the RepNotify functions of the changed members. */
	void HealReferences();

private:
	struct FKnownName : FNetName
	{
		/** True for an asset that does not exist on this computer. No further search for this asset is made. */
		bool bIsUnknown = false;
	};

	void Store(FNetworkGUID guid, const UObject* object);
	void DropDead();
	ULevel* FindLevel(const FString& name) const;
	void OnLevelAdded(ULevel* level, UWorld* world);
	void OnLevelRemoved(ULevel* level, UWorld* world);
	/** Removes an object from the cache and clears replicated references to it. Keeps its name, so that it can be found again. */
	void Leave(FNetworkGUID guid);

	const bool bIsServer;
	uint64 LastNumber = 0;
	TWeakObjectPtr<UWorld> World;
	TMap<FNetworkGUID, FWeakObjectPtr> Objects;
	TMap<FNetObjectKey, FNetworkGUID> Numbers;
	/** Position in Numbers at which the last call of DropDead stopped. */
	int32 NextToDrop = 0;

	// Client side
	TMap<FNetworkGUID, FKnownName> Names;
	/** GUIDs of named objects, by the GUID of the object that contains them. Key 0 stands for all levels. */
	TMap<FNetworkGUID, TArray<FNetworkGUID>> NamesBelow;
	TUniquePtr<FHeldReferences> References;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
