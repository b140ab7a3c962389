#pragma once

#include "CoreMinimal.h"
#include "QPPlayerPortalData.generated.h"

class AQPBuildablePortalBase;

/** A player's way through a pair of portals. Times are seconds of the world. */
USTRUCT(BlueprintType)
struct FQPPlayerPortalData
{
	GENERATED_BODY()

	/** The player is between the two. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool Valid = false;
	// Either may be taken down meanwhile.
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePortalBase> SourcePortal;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePortalBase> DestinationPortal;

	UPROPERTY(SaveGame, BlueprintReadOnly)
	FTransform PortalExitTransform;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FVector PortalExitVelocity = FVector::ZeroVector;
	/** Where the player looks then. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FVector PortalExitDirection = FVector::ZeroVector;

	UPROPERTY(SaveGame, BlueprintReadOnly)
	double PortalEnterWorldTime = 0;
	/** It takes no less than that, and no more, whatever the player's machine says. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double MinPortalTime = 0;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double MaxPortalTime = 30;
	/** Kilometres. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	double TotalPortalDistance = 0;
	/** The last time that the player came out of one; 0 for never. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float PortalExitWorldTime = 0;

	// The world around the exit is there: on this machine, and on the player's own as the server knows.
	bool IsStreamingComplete = false;
	bool IsStreamingConfirmed = false;
};
