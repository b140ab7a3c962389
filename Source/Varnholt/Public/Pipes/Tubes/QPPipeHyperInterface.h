#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/StructOnScope.h"
#include "QPPipeHyperInterface.generated.h"

class AQPCharacterPlayer;
class UQPPipeConnectionComponentBase;
struct FPlayerPipeHyperData;

/** Data that a piece of tube keeps for one traveler. Pieces derive their own types. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperBasePipeData
{
	GENERATED_BODY()
};

using FPipeHyperTravelData = TStructOnScope<FQPPipeHyperBasePipeData>;

enum class EPipeHyperEnterResult : uint8
{
	/** The traveler enters the tube piece. */
	PHER_Enter,
	/** The traveler turns back. */
	PHER_Bounce,
	/** The traveler leaves the tubes through the connection that they have reached. */
	PHER_Eject,
	/** The traveler falls out at the current location. */
	PHER_ForceExit
};

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPPipeHyperInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * A piece of tube through which players travel: a path between connections.
 *
 * Only describes the path. The player's movement component moves the player (QPCharacterMovementPipe.cpp). Distances are measured from the
 * first end of the piece, in cm. All functions can be called without a player.
 */
class VARNHOLT_API IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	/** Returns the exits that a player can reach from enteredThrough, each with the length of the path to it. */
	virtual TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) = 0;
	/** Called when a player enters the tube piece. `hint` is the data from FindDistanceClosestToWorldLocation, or empty. */
	virtual EPipeHyperEnterResult OnPipeEnterReal(AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough,
		FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint)
	{
		return EPipeHyperEnterResult::PHER_Enter;
	}
	virtual float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) = 0;
	/** Called after each movement step of a player in the tube. Implementations can change the player's speed. */
	virtual void OnPipeMoveStep(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float stepLength,
		const FPlayerPipeHyperData& travel, float& inout_velocity, float& inout_tempMinSpeed)
	{
	}
	/** Returns location and direction in world space. The direction points to the second end of the tube piece. */
	virtual void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) = 0;
	/** Finds the point of the path closest to the location. Returns false if the location is outside the tube piece. */
	virtual bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) = 0;
	/**
	 * Returns the connection that a player at this distance has reached, or null. May increase inout_exitOffset, in cm, to eject the player
	 * farther from an exit.
	 */
	virtual UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) = 0;
	virtual void OnPipeExitReal(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) {}
};

UINTERFACE()
class VARNHOLT_API UQPPipeHyperAttachmentSnapTargetInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by buildings onto which boosters and junctions can be built. */
class VARNHOLT_API IQPPipeHyperAttachmentSnapTargetInterface
{
	GENERATED_BODY()
};
