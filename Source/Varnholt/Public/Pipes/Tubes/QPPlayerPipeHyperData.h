#pragma once

#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPPlayerPipeHyperData.generated.h"

class AActor;

/** A piece's own record of a traveller, of whatever kind it is. Can be saved. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperDynamicPipeData
{
	GENERATED_BODY()

	/** The path of the kind, and the record. Marks the archive as damaged when the kind is none of pieces. */
	bool Serialize(FArchive& archive);

	FPipeHyperTravelData Data;
};

template <>
struct TStructOpsTypeTraits<FQPPipeHyperDynamicPipeData> : TStructOpsTypeTraitsBase2<FQPPipeHyperDynamicPipeData>
{
	enum
	{
		WithSerializer = true
	};
};

/**
 * A player's trip through tubes.
 *
 * It is simulated in steps of fixed length, so that every machine comes to the same place. What is seen lies between the last two steps.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPlayerPipeHyperData
{
	GENERATED_BODY()

	// After the last step.

	UPROPERTY(SaveGame)
	TObjectPtr<AActor> mTravelingPipeHyperReal;
	UPROPERTY(SaveGame)
	FQPPipeHyperDynamicPipeData mTravelingPipeHyperRealData;
	UPROPERTY(SaveGame)
	float mPipeProgressReal = 0;
	/** Positive towards the piece's second end. */
	UPROPERTY(SaveGame)
	float mPipeVelocityReal = 0;
	/** Where the traveller is and goes, in the world. */
	FVector mPipeLocationReal = FVector::ZeroVector;
	FVector mPipeDirectionReal = FVector::ZeroVector;
	float mPipeLengthReal = 0;

	// Before it.

	float mPipeProgressLast = 0;
	float mPipeVelocityLast = 0;
	FVector mPipeLocationLast = FVector::ZeroVector;
	FVector mPipeDirectionLast = FVector::ZeroVector;

	/** Too short for a step so far. */
	float mPendingSimulationTime = 0;
	float mTotalTravelDistanceReal = 0;
	/** The last piece that did not let the traveller in. */
	TWeakObjectPtr<AActor> mTurnedBackBy;

	// The way out. The connection stays known for a while after the trip.

	bool mIsEjecting = false;
	float mEjectDistance = 0;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionToEjectThrough;
	float mLastEjectTime = -UE_BIG_NUMBER;

	// What is seen.

	UPROPERTY(BlueprintReadOnly)
	float mPipeVelocity = 0;
	UPROPERTY(BlueprintReadOnly)
	FVector mPipeDirection = FVector::ZeroVector;
	/** For the camera. */
	FVector mSmoothedPipeVelocity = FVector::ZeroVector;
	FVector mSmoothedPipeLean = FVector::ZeroVector;

	// How tubes feel. Speeds in centimetres a second.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMinPipeSpeed = 300;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeGravityStrength = 1500;
	/** The share of its speed that a traveller loses in a second. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeFriction = 0.05f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeConstantAcceleration = 110;
	/** Bends slow down, for so many seconds. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeCurveDamping = 0.4f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeCurveDumpingTime = 0.05f;
	/** How far out of an open end a traveller flies before it falls. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeEjectOffset = 100;
	/** Seconds for which nobody gets back in where they came out. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeEntranceImmunityTime = 0.5f;
	/** Slower ones turn round by themselves. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMinManualControlVelocity = 3;
	/** How far ahead junctions are looked for. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMaxJunctionSearchDistance = 4000;

	/** The sharpest bend of the last moment, and how long it still counts. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mMaxCurveDiffThisFrame = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mMaxCurveDiffTimeLeft = 0;
	/** Below the least speed after braking, and growing back. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mPipeTempMinSpeed = 0;
};
