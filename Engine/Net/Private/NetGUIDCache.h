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
 * How both sides know an object that neither made for the other: its names below whatever they have in common.
 *
 * That is an object made by the server (`Below`), a level of the world (`Level`, empty for the persistent one), or nothing: then
 * the path is that of an asset, a class, or something inside one.
 */
struct FNetName
{
	FNetworkGUID Below;
	bool bInLevel = false;
	FString Level;
	/** Empty for a level itself. */
	FString Path;

	friend ENGINE_API FArchive& operator<<(FArchive& archive, FNetName& name);
};

/** An object as a key of maps: no later object in the same place is taken for it. */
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
 * Which object goes by which number, for all connections of one driver. Game thread.
 *
 * The server gives out the numbers. A client gets them with the objects that are made for it, or with names that it looks up.
 */
class ENGINE_API FNetGUIDCache
{
public:
	explicit FNetGUIDCache(bool isServer);
	~FNetGUIDCache();
	FNetGUIDCache(const FNetGUIDCache&) = delete;
	FNetGUIDCache& operator=(const FNetGUIDCache&) = delete;

	/** Levels and what was placed in them are looked up there. */
	void SetWorld(UWorld* world);
	bool IsServer() const { return bIsServer; }

	/** The object's number. The server gives one to whatever may cross the line; invalid for all else. */
	FNetworkGUID GetOrAssign(const UObject* object);
	/** The number that the object has already, or an invalid one. */
	FNetworkGUID Find(const UObject* object) const;
	/** Null while there is no such object. A client may load an asset for it. */
	UObject* Resolve(FNetworkGUID guid);

	/** The package that a level comes from, whatever it is called in this game; empty for the persistent level. */
	static FString GetLevelName(const ULevel* level, const UWorld* world);
	/** Objects that go by a name have odd numbers. */
	static bool IsNamed(FNetworkGUID guid) { return guid.ObjectId & 1; }
	/** Client: false for classes and assets, which never leave. */
	bool CanLeave(FNetworkGUID guid) const;
	/** Client: what the object should lie in is there, and it is not. */
	bool IsMissing(FNetworkGUID guid);
	/** False for an object that the other side cannot know by a name. */
	bool FindName(const UObject* object, FNetName& name);
	/** The object of that name. Only a client loads what is not in memory: a server does not let others choose what it loads. */
	UObject* FindNamed(const FNetName& name);

	/** Client: this object was made for that number. References to it heal. */
	void Register(FNetworkGUID guid, UObject* object);
	/** Client: this is the name behind a number. */
	void RegisterName(FNetworkGUID guid, FNetName name);
	/** Client: the object leaves. Members that refer to it, or to something below it, read null until it returns. */
	void Forget(FNetworkGUID guid);

	/** Client: what received members refer to. */
	FHeldReferences& GetReferences() { return *References; }
	/** Client, behind each update: fills in references whose targets have come, and runs the notifies of their members. */
	void HealReferences();

private:
	struct FKnownName : FNetName
	{
		/** An asset that this machine does not have is not searched again. */
		bool bIsUnknown = false;
	};

	void Store(FNetworkGUID guid, const UObject* object);
	void DropDead();
	ULevel* FindLevel(const FString& name) const;
	void OnLevelAdded(ULevel* level, UWorld* world);
	void OnLevelRemoved(ULevel* level, UWorld* world);
	/** The object leaves; its number stays known. */
	void Leave(FNetworkGUID guid);

	const bool bIsServer;
	uint64 LastNumber = 0;
	TWeakObjectPtr<UWorld> World;
	TMap<FNetworkGUID, FWeakObjectPtr> Objects;
	TMap<FNetObjectKey, FNetworkGUID> Numbers;
	/** Entries of dead objects go by turns. */
	int32 NextToDrop = 0;

	// Client.
	TMap<FNetworkGUID, FKnownName> Names;
	/** The numbers of names below an object, by its number; those in levels by 0. */
	TMap<FNetworkGUID, TArray<FNetworkGUID>> NamesBelow;
	TUniquePtr<FHeldReferences> References;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
