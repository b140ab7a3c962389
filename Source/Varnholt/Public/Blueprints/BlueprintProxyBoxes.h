#pragma once

#include "Containers/ArrayView.h"
#include "Containers/Map.h"
#include "UObject/WeakObjectPtr.h"

class AQPBlueprintProxy;
class UPrimitiveComponent;
class UStaticMeshComponent;

/** Shows to the player at this machine what was placed as a whole. */
class FBlueprintProxyBoxes
{
public:
	/** A box around each blueprint that one of the components touches now, and around no other. */
	void Update(TArrayView<const UPrimitiveComponent* const> detectors);
	void Clear();

private:
	TMap<TWeakObjectPtr<AQPBlueprintProxy>, TWeakObjectPtr<UStaticMeshComponent>> mBoxes;
};
