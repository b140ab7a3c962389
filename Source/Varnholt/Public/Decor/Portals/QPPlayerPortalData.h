#pragma once

#include "CoreMinimal.h"
#include "QPPlayerPortalData.generated.h"

class AQPBuildablePortalBase;

/** State of a player's trip through a pair of portals. Times are world times in seconds. */
USTRUCT(BlueprintType)
struct FQPPlayerPortalData
{
	GENERATED_BODY()

	/** True while the player is between the portals. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool Valid = false;
	// Portals at the two ends of the trip. Null for a portal that was dismantled during the trip.
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePortalBase> SourcePortal;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePortalBase> DestinationPortal;

	UPROPERTY(SaveGame, BlueprintReadOnly)
	FTransform PortalExitTransform;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FVector PortalExitVelocity = FVector::ZeroVector;
	/** View direction at the exit. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FVector PortalExitDirection = FVector::ZeroVector;

	UPROPERTY(SaveGame, BlueprintReadOnly)
	double PortalEnterWorldTime = 0;
	/** Minimum and maximum duration of the trip, in seconds. Between them, it ends once the world around the exit is loaded. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double MinPortalTime = 0;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double MaxPortalTime = 30;
	/** In km. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double TotalPortalDistance = 0;
	/** World time at which the player last came out of a portal. 0 if the player has never used one. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float PortalExitWorldTime = 0;

	/** True if the world around the exit portal is loaded on this computer. */
	bool IsStreamingComplete = false;
	/** True if the world around the exit portal is loaded on the traveling player's computer. */
	bool IsStreamingConfirmed = false;
};
