#pragma once

#include "Containers/ArrayView.h"
#include "Containers/Map.h"
#include "UObject/WeakObjectPtr.h"

class AQPBlueprintProxy;
class UPrimitiveComponent;
class UStaticMeshComponent;

/** Boxes that show the placed blueprints near a preview to the player on this computer */
class FBlueprintProxyBoxes
{
public:
	/** Shows a box around each blueprint that overlaps a detector, and removes all other boxes. */
	void Update(TArrayView<const UPrimitiveComponent* const> detectors);
	void Clear();

private:
	TMap<TWeakObjectPtr<AQPBlueprintProxy>, TWeakObjectPtr<UStaticMeshComponent>> mBoxes;
};
