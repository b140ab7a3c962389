#include "Vehicles/QPDockingStationInfo.h"

#include "Map/QPActorRepresentationManager.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPVehicleRepresentations.h"

AQPDockingStationInfo::AQPDockingStationInfo()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPDockingStationInfo::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPDockingStationInfo, mStatus, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDockingStationInfo, mBuildingTag, pushed);
	DOREPLIFETIME_CONDITION(AQPDockingStationInfo, mLocation, COND_InitialOnly);
}

void AQPDockingStationInfo::Init(AQPBuildableDockingStation* station)
{
	mStation = station;
	mLocation = station->GetActorLocation();
	mActorRepresentationTexture = station->GetMapTexture();
	mDefaultRepresentationColor = station->GetDefaultRepresentationColor();
	mCompassMaterialInstance = station->GetDefaultCompassMaterial();
}

void AQPDockingStationInfo::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Older versions saved two infos for some stations. Keeps only the one that the station uses.
	if (IsValid(mStation.Get()) && (!mStation->GetInfo() || mStation->GetInfo() == this))
	{
		Init(mStation);
	}
	else
	{
		Destroy();
	}
}

void AQPDockingStationInfo::BeginPlay()
{
	Super::BeginPlay();
	if (!mStation || !mStation->GetBlueprintDesigner())
	{
		AddAsRepresentation();
	}
}

void AQPDockingStationInfo::EndPlay(const EEndPlayReason::Type reason)
{
	RemoveAsRepresentation();
	Super::EndPlay(reason);
}

void AQPDockingStationInfo::SetStationStatus(EDockingStationStatus status)
{
	if (status != mStatus)
	{
		mStatus = status;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDockingStationInfo, mStatus, this);
		OnRep_Status();
		UpdateRepresentation();
	}
}

void AQPDockingStationInfo::SetBuildingTag_Implementation(const FString& buildingTag)
{
	if (!buildingTag.Equals(mBuildingTag))
	{
		mBuildingTag = buildingTag;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDockingStationInfo, mBuildingTag, this);
		UpdateRepresentation();
	}
}

bool AQPDockingStationInfo::HasOwnName() const
{
	return mBuildingTag != GetDefault<AQPDockingStationInfo>()->mBuildingTag;
}

void AQPDockingStationInfo::SetActorRepresentationText(const FText& newText)
{
	mBuildingTag = newText.ToString();
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDockingStationInfo, mBuildingTag, this);
	UpdateRepresentation();
}

// Only the server creates the map marker.

bool AQPDockingStationInfo::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->CreateAndAddNewRepresentation(this, false, UQPVehicleDockingStationRepresentation::StaticClass());
}
