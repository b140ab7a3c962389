#pragma once

#include "Online/QPStaticReplicatedActor.h"
#include "QPBundleRepProxy.generated.h"

/**
 * Replicates objects that are not actors, such as removed plants, to one remote player. Sends them in bundles. A bundle is a subobject that
 * replicates until the client has confirmed it. Therefore players who join a large world receive it step by step, and can already play.
 *
 * Owned by the player's controller. Subclasses decide what the player still needs, and how much is sent at the same time.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBundleRepProxy : public AQPStaticReplicatedActor
{
	GENERATED_BODY()
public:
	AQPBundleRepProxy();

protected:
	/** Creates a bundle, which is sent after this frame. Server only. */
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
