#pragma once

#include "Misc/NetworkGuid.h"
#include "UObject/WeakObjectPtr.h"

class UWorld;

/**
 * Which object goes by which number, for all connections of one driver. Game thread.
 *
 * The server gives out the numbers. A client gets them with the objects (Register) or with names that it looks up itself.
 */
class FNetGUIDCache
{
public:
	/** Levels and what was placed in them are looked up in that world. */
	explicit FNetGUIDCache(bool isServer);
	~FNetGUIDCache();
	void SetWorld(UWorld* world);

	/** The object's number. The server gives one to whatever may cross the line; invalid for all else. */
	FNetworkGUID GetOrAssign(const UObject* object);
	/** The number that the object has already, or an invalid one. */
	FNetworkGUID Find(const UObject* object) const;
	/** Null while there is no such object. */
	UObject* Resolve(FNetworkGUID guid);

	/** Client: this object was made for that number. */
	void Register(FNetworkGUID guid, UObject* object);
	/** Client: the object leaves. Members that refer to it read null, and heal when one of the same number is registered. */
	void Forget(FNetworkGUID guid);
	/** Client, behind each update and once in each frame: fills in references whose targets have come, then runs their notifies. */
	void HealReferences();

private:
	TWeakObjectPtr<UWorld> World;
	bool bIsServer;
};
