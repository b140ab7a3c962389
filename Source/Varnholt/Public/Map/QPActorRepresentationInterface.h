#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPActorRepresentationInterface.generated.h"

class UMaterialInterface;
class UTexture2D;

/** Kind of icon on the map and the compass. Players can hide each kind. */
UENUM(BlueprintType)
enum class ERepresentationType : uint8
{
	RT_Default = 0,
	RT_Crate = 2,
	RT_Hub = 3,
	RT_Player = 5,
	RT_SpaceElevator = 6,
	RT_StartingPod = 7,
	RT_RadarTower = 8,
	RT_Resource = 9,
	RT_Train = 10,
	RT_TrainStation = 11,
	RT_Vehicle = 12,
	RT_VehicleDockingStation = 13,
	RT_DronePort = 14,
	RT_Drone = 15,
	RT_Portal = 18,
	RT_DeathCrate = 19,
	RT_DismantleCrate = 20,
	/** A marker that a player has set. */
	RT_Stamp = 21
};

/** How an actor reveals the map around it. */
UENUM(BlueprintType)
enum class EFogOfWarRevealType : uint8
{
	FOWRT_None,
	FOWRT_Static,
	FOWRT_StaticNoGradient,
	FOWRT_Dynamic
};

/** Maximum distance at which the compass shows an actor. */
UENUM(BlueprintType)
enum class ECompassViewDistance : uint8
{
	CVD_Off,
	CVD_Near,
	CVD_Mid,
	CVD_Far,
	CVD_Always
};

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPActorRepresentationInterface : public UInterface
{
	GENERATED_BODY()
};

/** Defines the icon, text and color of an actor on the map and compass (UQPActorRepresentation). */
class VARNHOLT_API IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	// These functions return false on clients, which receive the representation from the server.

	UFUNCTION(BlueprintPure)
	virtual bool AddAsRepresentation();
	UFUNCTION(BlueprintPure)
	virtual bool UpdateRepresentation();
	UFUNCTION(BlueprintPure)
	virtual bool RemoveAsRepresentation();

	UFUNCTION(BlueprintPure)
	virtual bool IsActorStatic() { return false; }
	UFUNCTION(BlueprintPure)
	virtual FVector GetRealActorLocation() { return FVector::ZeroVector; }
	UFUNCTION(BlueprintPure)
	virtual FRotator GetRealActorRotation() { return FRotator::ZeroRotator; }

	UFUNCTION(BlueprintPure)
	virtual UTexture2D* GetActorRepresentationTexture() { return nullptr; }
	UFUNCTION(BlueprintPure)
	virtual UMaterialInterface* GetActorRepresentationCompassMaterial() { return nullptr; }
	UFUNCTION(BlueprintPure)
	virtual FText GetActorRepresentationText() { return FText(); }
	UFUNCTION(BlueprintPure)
	virtual void SetActorRepresentationText(const FText& newText) {}
	UFUNCTION(BlueprintPure)
	virtual FLinearColor GetActorRepresentationColor() { return FLinearColor::White; }
	UFUNCTION(BlueprintPure)
	virtual void SetActorRepresentationColor(FLinearColor newColor) {}
	UFUNCTION(BlueprintPure)
	virtual ERepresentationType GetActorRepresentationType() { return ERepresentationType::RT_Default; }

	UFUNCTION(BlueprintPure)
	virtual bool GetActorShouldShowInCompass() { return false; }
	UFUNCTION(BlueprintPure)
	virtual bool GetActorShouldShowOnMap() { return false; }
	UFUNCTION(BlueprintPure)
	virtual EFogOfWarRevealType GetActorFogOfWarRevealType() { return EFogOfWarRevealType::FOWRT_None; }
	UFUNCTION(BlueprintPure)
	virtual float GetActorFogOfWarRevealRadius() { return 0.f; }
	UFUNCTION(BlueprintPure)
	virtual ECompassViewDistance GetActorCompassViewDistance() { return ECompassViewDistance::CVD_Always; }
	UFUNCTION(BlueprintPure)
	virtual void SetActorCompassViewDistance(ECompassViewDistance compassViewDistance) {}
};
