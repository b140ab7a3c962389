#include "Railways/QPTrainStationIdentifier.h"

#include "Engine/World.h"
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
	if (HasAuthority() && (!mStation || !mStation->GetBlueprintDesigner()))
	{
		AddAsRepresentation();
	}
}

void AQPTrainStationIdentifier::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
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
	TellStation();
	ForceNetUpdate();
}

void AQPTrainStationIdentifier::TellStation()
{
	if (IsValid(mStation.Get()))
	{
		mStation->OnNameChanged();
	}
}

// Marker of the station on map and compass

FVector AQPTrainStationIdentifier::GetRealActorLocation()
{
	return mStation ? mStation->GetActorLocation() : GetActorLocation();
}

UTexture2D* AQPTrainStationIdentifier::GetActorRepresentationTexture()
{
	return mStation ? mStation->GetDefaultRepresentationTexture() : nullptr;
}

UMaterialInterface* AQPTrainStationIdentifier::GetActorRepresentationCompassMaterial()
{
	return mStation ? mStation->GetCompassMaterial() : nullptr;
}

FText AQPTrainStationIdentifier::GetActorRepresentationText()
{
	return mStation ? mStation->GetRepresentationText() : FText();
}

void AQPTrainStationIdentifier::SetActorRepresentationText(const FText& newText)
{
	if (mStation)
	{
		mStation->SetRepresentationText(newText);
	}
}

FLinearColor AQPTrainStationIdentifier::GetActorRepresentationColor()
{
	return mStation ? mStation->GetDefaultRepresentationColor() : FLinearColor::White;
}
