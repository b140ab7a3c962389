#pragma once

#include "Containers/ArrayView.h"
#include "Containers/Map.h"
#include "UObject/WeakObjectPtr.h"

class AQPBlueprintProxy;
class UPrimitiveComponent;
class UStaticMeshComponent;

/** Shows the player on this computer a box around each placed blueprint that is near a preview */
class FBlueprintProxyBoxes
{
public:
	/** Shows a box around each placed blueprint that overlaps one of these components, and removes all other boxes. */
	void Update(TArrayView<const UPrimitiveComponent* const> detectors);
	void Clear();

private:
	TMap<TWeakObjectPtr<AQPBlueprintProxy>, TWeakObjectPtr<UStaticMeshComponent>> mBoxes;
};
