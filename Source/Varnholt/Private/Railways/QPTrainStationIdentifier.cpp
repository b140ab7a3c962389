#include "Railways/QPTrainStationIdentifier.h"

#include "Map/QPActorRepresentationManager.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "VarnholtLog.h"

AQPTrainStationIdentifier::AQPTrainStationIdentifier()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPTrainStationIdentifier::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrainStationIdentifier, mStation);
	DOREPLIFETIME(AQPTrainStationIdentifier, mTrackGraphID);
	DOREPLIFETIME(AQPTrainStationIdentifier, mStationName);
}

void AQPTrainStationIdentifier::BeginPlay()
{
	Super::BeginPlay();
	AddAsRepresentation();
}

void AQPTrainStationIdentifier::EndPlay(const EEndPlayReason::Type reason)
{
	RemoveAsRepresentation();
	Super::EndPlay(reason);
}

void AQPTrainStationIdentifier::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (mStation)
	{
		SetActorLocation(mStation->GetActorLocation());
	}
}

void AQPTrainStationIdentifier::SetStationName(const FText& name)
{
	if (!HasAuthority())
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::SetStationName, must be called on server."), *GetName());
		return;
	}
	mStationName = name;
	UpdateRepresentation();
	OnRep_StationName();
}

void AQPTrainStationIdentifier::OnRep_StationName()
{
	if (IsValid(mStation.Get()))
	{
		mStation->OnNameChanged();
	}
}

// Map and compass.

bool AQPTrainStationIdentifier::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->CreateAndAddNewRepresentation(this);
}

bool AQPTrainStationIdentifier::UpdateRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->UpdateRepresentationOfActor(this);
}

bool AQPTrainStationIdentifier::RemoveAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->RemoveRepresentationOfActor(this);
}

FVector AQPTrainStationIdentifier::GetRealActorLocation()
{
	return IsValid(mStation.Get()) ? mStation->GetActorLocation() : GetActorLocation();
}

UTexture2D* AQPTrainStationIdentifier::GetActorRepresentationTexture()
{
	return IsValid(mStation.Get()) ? mStation->GetDefaultRepresentationTexture() : nullptr;
}

UMaterialInterface* AQPTrainStationIdentifier::GetActorRepresentationCompassMaterial()
{
	return IsValid(mStation.Get()) ? mStation->GetCompassMaterial() : nullptr;
}

FLinearColor AQPTrainStationIdentifier::GetActorRepresentationColor()
{
	return IsValid(mStation.Get()) ? mStation->GetDefaultRepresentationColor() : FLinearColor::White;
}
