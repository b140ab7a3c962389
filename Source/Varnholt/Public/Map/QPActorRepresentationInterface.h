#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPActorRepresentationInterface.generated.h"

class UMaterialInterface;
class UTexture2D;

/** What a mark on the map stands for: players can hide each kind. */
UENUM(BlueprintType)
enum class ERepresentationType : uint8
{
	RT_Default = 0,
	RT_Crate = 2,
	RT_Hub = 3,
	RT_Player = 5,
	RT_SpaceElevator = 6,
	RT_StartingPod = 7,
	RT_Train = 10,
	RT_TrainStation = 11,
	RT_Vehicle = 12,
	RT_VehicleDockingStation = 13,
	RT_DronePort = 14,
	RT_Drone = 15,
	RT_Portal = 18,
	RT_DeathCrate = 19,
	RT_DismantleCrate = 20,
	/** A marker that players set. */
	RT_Stamp = 21
};

/** How an actor uncovers the map around it. */
UENUM(BlueprintType)
enum class EFogOfWarRevealType : uint8
{
	FOWRT_None,
	FOWRT_Static,
	FOWRT_StaticNoGradient,
	FOWRT_Dynamic
};

/** From how far the compass shows something. */
UENUM(BlueprintType)
enum class ECompassViewDistance : uint8
{
	CVD_Off,
	CVD_Near,
	CVD_Mid,
	CVD_Far,
	CVD_Always
};

UINTERFACE()
class VARNHOLT_API UQPActorRepresentationInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor with a mark on map and compass. It puts the mark there on the server, and says here what it looks like. */
class VARNHOLT_API IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	virtual bool AddAsRepresentation() { return false; }
	virtual bool UpdateRepresentation() { return false; }
	virtual bool RemoveAsRepresentation() { return false; }

	/** It never moves. */
	virtual bool IsActorStatic() { return false; }
	virtual FVector GetRealActorLocation() { return FVector::ZeroVector; }
	virtual FRotator GetRealActorRotation() { return FRotator::ZeroRotator; }

	virtual UTexture2D* GetActorRepresentationTexture() { return nullptr; }
	virtual UMaterialInterface* GetActorRepresentationCompassMaterial() { return nullptr; }
	virtual FText GetActorRepresentationText() { return FText(); }
	virtual void SetActorRepresentationText(const FText& newText) {}
	virtual FLinearColor GetActorRepresentationColor() { return FLinearColor::White; }
	virtual void SetActorRepresentationColor(FLinearColor newColor) {}
	virtual ERepresentationType GetActorRepresentationType() { return ERepresentationType::RT_Default; }

	virtual bool GetActorShouldShowInCompass() { return false; }
	virtual bool GetActorShouldShowOnMap() { return false; }
	virtual EFogOfWarRevealType GetActorFogOfWarRevealType() { return EFogOfWarRevealType::FOWRT_None; }
	virtual float GetActorFogOfWarRevealRadius() { return 0.f; }
	virtual ECompassViewDistance GetActorCompassViewDistance() { return ECompassViewDistance::CVD_Always; }
	virtual void SetActorCompassViewDistance(ECompassViewDistance compassViewDistance) {}
};
