#include "Map/QPResourceNodeRepresentation.h"

#include "Materials/MaterialInstanceDynamic.h"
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
	mRepresentationText = !nodes.IsEmpty() && IsValid(nodes[0].Get()) ? nodes[0]->GetResourceName() : FText();
	ChooseCompassMaterial();
}

void UQPResourceNodeRepresentation::UpdateRepresentation()
{
	const TSubclassOf<UQPResourceDescriptor> resource = mResourceNode->GetResourceClass();
	mActorLocation = mResourceNode->GetActorLocation();
	mRepresentationText = mResourceNode->GetResourceName();
	mRepresentationTexture = UQPResourceDescriptor::GetCompasTexture(resource);
	mRepresentationColor = UQPResourceDescriptor::GetPingColor(resource);
	ChooseCompassMaterial();
	mCompassViewDistance = ECompassViewDistance::CVD_Always;
	mShouldShowInCompass = true;
	mShouldShowOnMap = true;
}

bool UQPResourceNodeRepresentation::IsOccupied() const
{
	return mIsCluster ? mIsOccupied : IsNodeOccupied(mResourceNode);
}

void UQPResourceNodeRepresentation::ChooseCompassMaterial()
{
	const UQPCompassMaterialSettings* const settings = UQPCompassMaterialSettings::Get();
	const bool isWell = mResourceNode && mResourceNode->GetResourceNodeType() == EResourceNodeType::FrackingCore;
	const TSoftObjectPtr<UMaterialInterface>& own = mIsCluster ? settings->mClusterResourceCompassMaterial
													: isWell   ? settings->mFrackingNodeCompassMaterial
															   : settings->mResourceCompassMaterial;
	mRepresentationCompassMaterial = (own.IsNull() ? settings->mResourceCompassMaterial : own).LoadSynchronous();
}

float UQPResourceNodeRepresentation::CalculateCompassRepresentationScale(APlayerController*, float distance) const
{
	const UQPCompassMaterialSettings* const settings = UQPCompassMaterialSettings::Get();
	const float share = FMath::Clamp(distance / FMath::Max(settings->mResourceMaxCompassDistance, 1.f), 0.f, 1.f);
	return FMath::Lerp(settings->mResourceCompassDistanceNearScale, settings->mResourceCompassDistanceFarScale, share);
}

FText UQPResourceNodeRepresentation::GetDynamicCompassRepresentationText(APlayerController*, float distance) const
{
	const FText& pattern = UQPCompassMaterialSettings::Get()->mResourceNodeDistanceToPlayerText;
	return pattern.IsEmpty()
			   ? GetRepresentationText()
			   : FText::Format(pattern, FText::AsNumber(FMath::RoundToInt(distance / 100)), GetRepresentationText());
}

UMaterialInterface* UQPResourceNodeRepresentation::GetRepresentationCompassEffectMaterial() const
{
	return UQPCompassMaterialSettings::Get()->mResourceScannerPingEffectMaterial.LoadSynchronous();
}

FVector2D UQPResourceNodeRepresentation::GetRepresentationCompassEffectSize() const
{
	return FVector2D(UQPCompassMaterialSettings::Get()->mResourceScannerPingEffectImageSize);
}

bool UQPResourceNodeRepresentation::UpdateRepresentationCompassEffectMaterial(
	UMaterialInstanceDynamic* material, APlayerController*, float, float time) const
{
	const UQPCompassMaterialSettings* const settings = UQPCompassMaterialSettings::Get();
	const float loop = FMath::Max(settings->mResourceScannerPingEffectLoopTime, 0.01f);
	material->SetScalarParameterValue(TEXT("Progress"), FMath::Fmod(time, loop) / loop);
	return time < settings->mResourceScannerPingEffectTotalTime;
}
