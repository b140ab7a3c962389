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
	/** Creates an empty bundle. The caller has to fill it in the same frame, because it is sent at the end of the frame. Server only. */
	template <typename T>
	T* AddBundle(TArray<TObjectPtr<T>>& bundles)
	{
		T* const bundle = NewObject<T>(this);
		bundles.Add(bundle);
		AddReplicatedSubObject(bundle);
		return bundle;
	}
	/**
	 * Removes a bundle that the client has confirmed. Ignores objects that are not pending, because clients can name any object. Server
	 * only.
	 */
	template <typename T>
	void RetireBundle(TArray<TObjectPtr<T>>& bundles, T* bundle)
	{
		if (bundles.Remove(bundle) > 0)
		{
			RemoveReplicatedSubObject(bundle);
		}
	}
};
