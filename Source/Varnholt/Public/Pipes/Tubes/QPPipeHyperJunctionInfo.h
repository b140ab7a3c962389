#pragma once

#include "Internationalization/Text.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPPipeHyperJunctionInfo.generated.h"

class AQPBuildablePipeHyperJunction;
class UQPPipeConnectionComponentBase;

/** Label and settings that players have given to an exit. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPipeHyperJunctionConnectionInfo
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere, BlueprintReadWrite, SaveGame)
	TObjectPtr<UQPPipeConnectionComponentBase> Connection;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	FText ConnectionLabel;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	int32 ConnectionIconIndex = 0;
	/** True if travelers who choose no exit take this one. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	bool bDefaultRoute = false;
};

/** Next hypertube junction that a traveling player will reach */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPendingHyperJunctionInfo
{
	GENERATED_BODY()

	/** Null if there is no junction within the search distance. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePipeHyperJunction> mJunction;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionEnteredThrough;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mDistanceToJunction = 0;
	/** Distance that the player had traveled at the time of the last search for a junction. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mLastJunctionCheckDistance = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TArray<FQPPipeHyperJunctionConnectionInfo> mAvailableOutputConnections;
};

/** Exit that a player has chosen at a junction, and the connection through which the player entered. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPipeHyperConnectionHistoryEntry
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> ConnectionEnteredThrough;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> PickedOutputConnection;
};
