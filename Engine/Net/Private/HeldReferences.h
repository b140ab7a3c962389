#pragma once

#include "NetGUIDCache.h"
#include "RepNotifies.h"
#include "RepValue.h"

/**
 * Object references in the members that a client has received. A reference is filled in when its target arrives, and set to null when the
 * target is removed.
 */
class FHeldReferences
{
public:
	/** Stores the references of a received member. Returns true if the caller must run the member's notify. */
	bool Replace(UObject* object, const TSharedRef<const FRepLayout>& layout, const FRepReader& reader, FNetGUIDCache& cache);

	/** Called when the object with this GUID may exist now. The next call of Heal searches for it. */
	void Expect(FNetworkGUID target) { Expected.Add(target); }
	/** Fills in references whose target objects exist now, and runs the notifies of the members that contain these references. */
	void Heal(FNetGUIDCache& cache);
	/** Sets all references to `object` to null, because the object is being removed. `target` is the GUID of the object. */
	void Empty(FNetworkGUID target, const UObject* object);

private:
	struct FHolder
	{
		TSharedRef<const FRepLayout> Layout;
		/** Places in the replicated object where it refers to other objects, grouped by member. */
		TArray<FRepPlace> Places;
	};

	void AddHolder(FNetworkGUID target, const FWeakObjectPtr& holder);
	/** Removes duplicates from `holders`, and objects that no longer refer to `target`. */
	void DropFormer(FNetworkGUID target, TArray<FWeakObjectPtr>& holders) const;
	bool IsHolder(const FWeakObjectPtr& object, FNetworkGUID target) const;
	void FillIn(const FNetObjectKey& key, FHolder& holder, FNetGUIDCache& cache, FRepNotifies& notifies);
	void DropDead();

	TMap<FNetObjectKey, FHolder> Holders;
	/** Objects that refer to each target. May contain duplicates, and objects that no longer refer to the target. */
	TMap<FNetworkGUID, TArray<FWeakObjectPtr>> HoldersOf;
	TSet<FNetworkGUID> Expected;
	/** GUIDs of objects that were not found although their outer is loaded. Each Heal searches for a few of them. */
	TSet<FNetworkGUID> Missing;
	int32 NextMissing = 0;
	int32 NumBeforeDrop = 1024;
};
