#pragma once

#include "Online/QPStaticReplicatedActor.h"
#include "QPBundleRepProxy.generated.h"

/**
 * Tells one remote player about things that are no actors, in bundles: objects below this one that replicate until the player's machine
 * has confirmed them. So those who join a large world get it step by step, and can play meanwhile.
 *
 * The player's controller owns it. Subclasses decide what the player lacks, and how much may be under way at a time.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBundleRepProxy : public AQPStaticReplicatedActor
{
	GENERATED_BODY()
public:
	AQPBundleRepProxy();

protected:
	/** Server: it goes out after this frame. */
	template <typename T>
	T* AddBundle(TArray<TObjectPtr<T>>& bundles)
	{
		T* const bundle = NewObject<T>(this);
		bundles.Add(bundle);
		AddReplicatedSubObject(bundle);
		return bundle;
	}
	/** Server: it has arrived. Clients may name any object, so only those count that are pending. */
	template <typename T>
	void RetireBundle(TArray<TObjectPtr<T>>& bundles, T* bundle)
	{
		if (bundles.Remove(bundle) > 0)
		{
			RemoveReplicatedSubObject(bundle);
		}
	}
};
