#include "Map/QPResourceNodeRepresentation.h"

#include "Resources/QPResourceNodeBase.h"
#include "Settings/QPCompassMaterialSettings.h"

void UQPResourceNodeRepresentation::SetupResourceNodeRepresentation(AQPResourceNodeBase* resourceNode)
{
	mResourceNode = resourceNode;
	SetupActorRepresentation(resourceNode, true);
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
	return IsValid(mResourceNode) && mResourceNode->IsOccupied();
}
