#include "Map/QPWarningIndicatorRepresentation.h"

#include "Map/QPActorRepresentationManager.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Net/Replication.h"
#include "Settings/QPCompassMaterialSettings.h"

void UQPWarningIndicatorRepresentation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPWarningIndicatorRepresentation, mIsWarningVisible);
	DOREPLIFETIME(UQPWarningIndicatorRepresentation, mWarningIndicatorColor);
}

void UQPWarningIndicatorRepresentation::UpdateRepresentation()
{
	Super::UpdateRepresentation();
	mWarningIndicatorColor = UQPCompassMaterialSettings::Get()->mWarningIconColor;
	mIsWarningVisible = IsWarningIndicatorVisible(GetRealActor(), mWarningIndicatorColor);
}

void UQPWarningIndicatorRepresentation::UpdateRepresentationCompassMaterial(
	UMaterialInstanceDynamic* material, APlayerController* player) const
{
	Super::UpdateRepresentationCompassMaterial(material, player);
	material->SetTextureParameterValue(
		TEXT("WarningIcon"), mIsWarningVisible ? UQPCompassMaterialSettings::Get()->mWarningIcon.LoadSynchronous() : nullptr);
	material->SetVectorParameterValue(TEXT("WarningColor"), mWarningIndicatorColor);
}

void UQPWarningIndicatorRepresentation::OnRep_Warning()
{
	if (AQPActorRepresentationManager* const manager = GetActorRepresentationManager())
	{
		manager->mOnActorRepresentationUpdated.Broadcast(this);
	}
}
