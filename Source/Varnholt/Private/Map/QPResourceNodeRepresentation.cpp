#include "Map/QPResourceNodeRepresentation.h"

#include "Resources/QPResourceNodeBase.h"
#include "Resources/QPResourceNodeFrackingCore.h"
#include "Settings/QPCompassMaterialSettings.h"

void UQPResourceNodeRepresentation::SetupResourceNodeRepresentation(AQPResourceNodeBase* resourceNode)
{
	mResourceNode = resourceNode;
	SetupActorRepresentation(resourceNode, true);
}

static bool IsNodeOccupied(const AQPResourceNodeBase* node)
{
	const AQPResourceNodeFrackingCore* const core = Cast<AQPResourceNodeFrackingCore>(node);
	return core ? core->IsAllSatellitesOccupied() : IsValid(node) && node->IsOccupied();
}

void UQPResourceNodeRepresentation::SetNodes(const TArray<TObjectPtr<AQPResourceNodeBase>>& nodes)
{
	mIsCluster = nodes.Num() > 1;
	mResourceNode = nodes.Num() == 1 ? nodes[0] : nullptr;
	mIsOccupied = !nodes.ContainsByPredicate([](const AQPResourceNodeBase* node) { return !IsNodeOccupied(node); });
	mRepresentationCompassMaterial = UQPCompassMaterialSettings::Get()->mResourceCompassMaterial.LoadSynchronous();
}

void UQPResourceNodeRepresentation::UpdateRepresentation()
{
	const TSubclassOf<UQPResourceDescriptor> resource = mResourceNode->GetResourceClass();
	mActorLocation = mResourceNode->GetActorLocation();
	mRepresentationText = mResourceNode->GetResourceName();
	mRepresentationTexture = UQPResourceDescriptor::GetCompasTexture(resource);
	mRepresentationColor = UQPResourceDescriptor::GetPingColor(resource);
	mRepresentationCompassMaterial = UQPCompassMaterialSettings::Get()->mResourceCompassMaterial.LoadSynchronous();
	mCompassViewDistance = ECompassViewDistance::CVD_Always;
	mShouldShowInCompass = true;
	mShouldShowOnMap = true;
}

bool UQPResourceNodeRepresentation::IsOccupied() const
{
	return mIsCluster ? mIsOccupied : IsNodeOccupied(mResourceNode);
}
