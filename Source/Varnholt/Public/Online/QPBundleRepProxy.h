#pragma once

#include "Online/QPStaticReplicatedActor.h"
#include "QPBundleRepProxy.generated.h"

/**
 * Replicates objects that are not actors, such as removed plants, to one remote player.
 *
 * The objects are sent in bundles. A bundle is a subobject that is replicated until the client has confirmed it. Players who join a large
 * world can therefore already play while they receive the objects step by step.
 *
 * Owned by the player's controller. Subclasses decide which objects the player still needs, and how many bundles are sent at the same time.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBundleRepProxy : public AQPStaticReplicatedActor
{
	GENERATED_BODY()
public:
	AQPBundleRepProxy();

protected:
	/** Server: creates an empty bundle. The caller has to fill it in the same frame, before it is sent. */
	template <typename T>
	T* AddBundle(TArray<TObjectPtr<T>>& bundles)
	{
		T* const bundle = NewObject<T>(this);
		bundles.Add(bundle);
		AddReplicatedSubObject(bundle);
		return bundle;
	}
	/** Server: removes a bundle that the client has confirmed. Ignores other objects, because a client can send any reference. */
	template <typename T>
	void RetireBundle(TArray<TObjectPtr<T>>& bundles, T* bundle)
	{
		if (bundles.Remove(bundle) > 0)
		{
			RemoveReplicatedSubObject(bundle);
		}
	}
};
