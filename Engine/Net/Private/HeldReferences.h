#pragma once

#include "NetGUIDCache.h"
#include "RepNotifies.h"
#include "RepValue.h"

/**
 * What the received members of a client's objects refer to, so that a reference can be filled in when its target comes, and emptied
 * when it leaves.
 */
class FHeldReferences
{
public:
	/**
	 * A member was read: its references are those that the reader found. True if one of the old ones had been emptied, so that the
	 * member has changed even if it looks the same.
	 */
	bool Replace(UObject* object, const TSharedRef<const FRepLayout>& layout, const FRepReader& reader, FNetGUIDCache& cache);

	/** The target of that number may have come: the next Heal looks. */
	void Expect(FNetworkGUID target) { Expected.Add(target); }
	/** Fills in what has come, and runs the notifies of the members. */
	void Heal(FNetGUIDCache& cache);
	/** Members that refer to this object under that number read null from now on. */
	void Empty(FNetworkGUID target, const UObject* object);

private:
	struct FHolder
	{
		TSharedRef<const FRepLayout> Layout;
		/** Places of one member stand together. */
		TArray<FRepPlace> Places;
	};

	void AddHolder(FNetworkGUID target, const FWeakObjectPtr& holder);
	/** Takes out those that no longer refer to the target, and those that are listed twice. */
	void DropFormer(FNetworkGUID target, TArray<FWeakObjectPtr>& holders) const;
	bool IsHolder(const FWeakObjectPtr& object, FNetworkGUID target) const;
	void FillIn(const FNetObjectKey& key, FHolder& holder, FNetGUIDCache& cache, FRepNotifies& notifies);
	void DropDead();

	TMap<FNetObjectKey, FHolder> Holders;
	/** Who refers to a target. Some may have stopped, or stand there twice. */
	TMap<FNetworkGUID, TArray<FWeakObjectPtr>> HoldersOf;
	TSet<FNetworkGUID> Expected;
	/** Names that nothing has, although what it should lie in is there. They are tried again, a few at a time. */
	TSet<FNetworkGUID> Missing;
	int32 NextMissing = 0;
	int32 NumBeforeDrop = 1024;
};
