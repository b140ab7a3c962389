#pragma once

#include "Internationalization/Text.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPPipeHyperJunctionInfo.generated.h"

class AQPBuildablePipeHyperJunction;
class UQPPipeConnectionComponentBase;

/** What players wrote on an exit. */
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
	/** Taken by those who choose none. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	bool bDefaultRoute = false;
};

/** The junction that a traveller comes to next. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPendingHyperJunctionInfo
{
	GENERATED_BODY()

	/** Null while there is none within sight. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<AQPBuildablePipeHyperJunction> mJunction;
	/** Where it will come in. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionEnteredThrough;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mDistanceToJunction = 0;
	/** How far the traveller had come when that was measured. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mLastJunctionCheckDistance = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TArray<FQPPipeHyperJunctionConnectionInfo> mAvailableOutputConnections;
};

/** Which exit a player chose for a way into a junction. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPipeHyperConnectionHistoryEntry
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> ConnectionEnteredThrough;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> PickedOutputConnection;
};
