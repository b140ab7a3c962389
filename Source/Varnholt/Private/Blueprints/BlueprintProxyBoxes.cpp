#include "Blueprints/BlueprintProxyBoxes.h"

#include "Blueprints/QPBlueprintProxy.h"
#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Holograms/QPHologramHelpers.h"

static UStaticMeshComponent* CreateBox(const AQPBlueprintProxy& proxy)
{
	const UBoxComponent* const bounds = proxy.GetBoundingBox();
	return FHologramHelpers::CreateBoxMeshComponent(
		proxy.GetRootComponent(), bounds->GetRelativeTransform(), bounds->GetUnscaledBoxExtent());
}

void FBlueprintProxyBoxes::Update(TArrayView<const UPrimitiveComponent* const> detectors)
{
	TSet<AQPBlueprintProxy*> found;
	for (const UPrimitiveComponent* const detector : detectors)
	{
		for (const FOverlapInfo& overlap : detector->GetOverlapInfos())
		{
			AQPBlueprintProxy* const proxy = Cast<AQPBlueprintProxy>(overlap.OverlapInfo.GetActor());
			if (IsValid(proxy))
			{
				found.Add(proxy);
			}
		}
	}
	for (auto known = mBoxes.CreateIterator(); known; ++known)
	{
		if (found.Remove(known->Key.Get()) == 0)
		{
			if (known->Value.IsValid())
			{
				known->Value->DestroyComponent();
			}
			known.RemoveCurrent();
		}
	}
	for (AQPBlueprintProxy* const proxy : found)
	{
		mBoxes.Add(proxy, CreateBox(*proxy));
	}
}

void FBlueprintProxyBoxes::Clear()
{
	Update({});
}
