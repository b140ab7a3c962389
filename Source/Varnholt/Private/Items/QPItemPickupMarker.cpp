#include "Items/QPItemPickupMarker.h"

#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Settings/QPCompassMaterialSettings.h"

AQPItemPickupMarker::AQPItemPickupMarker()
{
	bReplicates = true;
}

void AQPItemPickupMarker::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		AddAsRepresentation();
	}
}

void AQPItemPickupMarker::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPItemPickupMarker::SetItemDescriptor(TSubclassOf<UQPItemDescriptor> itemDescriptor)
{
	mItemDescriptor = itemDescriptor;
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPItemPickupMarker, mItemDescriptor, this);
	if (HasActorBegunPlay())
	{
		UpdateRepresentation();
	}
}

UTexture2D* AQPItemPickupMarker::GetActorRepresentationTexture()
{
	return mItemDescriptor ? UQPItemDescriptor::GetSmallIcon(mItemDescriptor) : nullptr;
}

UMaterialInterface* AQPItemPickupMarker::GetActorRepresentationCompassMaterial()
{
	// Pickups spawn this C++ class directly, so no Blueprint sets a material. Uses the one from the settings.
	return mCompassMaterialInstance ? mCompassMaterialInstance.Get()
									: UQPCompassMaterialSettings::Get()->mMarkerMaterial.LoadSynchronous();
}

FText AQPItemPickupMarker::GetActorRepresentationText()
{
	return mItemDescriptor ? UQPItemDescriptor::GetItemName(mItemDescriptor) : FText();
}

void AQPItemPickupMarker::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	FDoRepLifetimeParams pushed;
	pushed.bIsPushBased = true;
	DOREPLIFETIME_WITH_PARAMS(AQPItemPickupMarker, mItemDescriptor, pushed);
}
