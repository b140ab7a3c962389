#pragma once

#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPPlayerPipeHyperData.generated.h"

class AActor;

/** Data that a tube piece keeps for a traveler, of any type derived from FQPPipeHyperBasePipeData. Can be saved. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperDynamicPipeData
{
	GENERATED_BODY()

	/** Serializes the path of the struct type in `Data`, then its values. An unknown path sets the archive's error flag. */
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
 * State of a player's trip through tubes.
 *
 * Simulated in steps of fixed length, so that server and clients agree. The displayed state lies between the last two steps.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPlayerPipeHyperData
{
	GENERATED_BODY()

	// State after the last simulated step of the trip

	UPROPERTY(SaveGame)
	TObjectPtr<AActor> mTravelingPipeHyperReal;
	UPROPERTY(SaveGame)
	FQPPipeHyperDynamicPipeData mTravelingPipeHyperRealData;
	UPROPERTY(SaveGame)
	float mPipeProgressReal = 0;
	/** Speed along the tube piece. Positive towards the second end of the tube piece. */
	UPROPERTY(SaveGame)
	float mPipeVelocityReal = 0;
	/** Location and direction of the traveler in world space. */
	FVector mPipeLocationReal = FVector::ZeroVector;
	FVector mPipeDirectionReal = FVector::ZeroVector;
	float mPipeLengthReal = 0;

	// State before the last simulated step of the trip

	float mPipeProgressLast = 0;
	float mPipeVelocityLast = 0;
	FVector mPipeLocationLast = FVector::ZeroVector;
	FVector mPipeDirectionLast = FVector::ZeroVector;

	/** Time that is left over after the last simulation step, in seconds. Shorter than one step. */
	float mPendingSimulationTime = 0;
	float mTotalTravelDistanceReal = 0;
	/** Last tube piece that turned the traveler back. */
	TWeakObjectPtr<AActor> mTurnedBackBy;

	// Leaving the tubes. mConnectionToEjectThrough stays set after the trip, so that the player cannot reenter there immediately.

	bool mIsEjecting = false;
	float mEjectDistance = 0;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionToEjectThrough;
	double mLastEjectTime = -UE_BIG_NUMBER;

	// Displayed values, interpolated between the last two simulation steps

	UPROPERTY(BlueprintReadOnly)
	float mPipeVelocity = 0;
	UPROPERTY(BlueprintReadOnly)
	FVector mPipeDirection = FVector::ZeroVector;
	/** Smoothed values for the movement of the camera. */
	FVector mSmoothedPipeVelocity = FVector::ZeroVector;
	FVector mSmoothedPipeLean = FVector::ZeroVector;

	// Settings. Speeds are in cm/s.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMinPipeSpeed = 300;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeGravityStrength = 1500;
	/** Fraction of the speed that a traveler loses per second. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeFriction = 0.05f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeConstantAcceleration = 110;
	/** Strength with which bends slow a traveler down. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeCurveDamping = 0.4f;
	/** Duration for which a bend slows the traveler down, in seconds. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeCurveDumpingTime = 0.05f;
	/** Distance that a traveler flies out of an open end before falling, in cm. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeEjectOffset = 100;
	/** Seconds for which players cannot reenter a tube at the end where they came out. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPipeEntranceImmunityTime = 0.5f;
	/** Below this speed, pushing against the direction of travel turns the traveler around. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMinManualControlVelocity = 3;
	/** Maximum distance at which junctions ahead of the traveler are found, in cm. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMaxJunctionSearchDistance = 4000;

	/** Sharpness of the bend that slows the traveler down. Reset to 0 when mMaxCurveDiffTimeLeft is over. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mMaxCurveDiffThisFrame = 0;
	/** Seconds for which the bend in mMaxCurveDiffThisFrame still slows the traveler down. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mMaxCurveDiffTimeLeft = 0;
	/** Current minimum speed. Usually equal to mMinPipeSpeed, but braking and bends lower it for a while. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mPipeTempMinSpeed = 0;
};
