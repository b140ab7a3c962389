#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/StructOnScope.h"
#include "QPPipeHyperInterface.generated.h"

class AQPCharacterPlayer;
class UQPPipeConnectionComponentBase;
struct FPlayerPipeHyperData;

/** What a piece of tube keeps for one traveller. Pieces derive their own kinds. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperBasePipeData
{
	GENERATED_BODY()
};

using FPipeHyperTravelData = TStructOnScope<FQPPipeHyperBasePipeData>;

enum class EPipeHyperEnterResult : uint8
{
	/** The traveller goes on in the piece. */
	PHER_Enter,
	/** Turns back. */
	PHER_Bounce,
	/** Leaves the tubes by the connection that it came to. */
	PHER_Eject,
	/** Falls out, where it is. */
	PHER_ForceExit
};

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPPipeHyperInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * A piece of tube, as travellers see it: a way of some length between connections.
 *
 * The traveller does the moving (QPCharacterMovementPipe.cpp). Distances are measured from the piece's first end, in centimetres. Player
 * may be null.
 */
class VARNHOLT_API IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	/** Where somebody who comes in there may leave, and how long the way is. */
	virtual TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) = 0;
	/** The hint is what FindDistanceClosestToWorldLocation said of the traveller, or empty. */
	virtual EPipeHyperEnterResult OnPipeEnterReal(AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough,
		FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint)
	{
		return EPipeHyperEnterResult::PHER_Enter;
	}
	virtual float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) = 0;
	/** After each step of the traveller. The piece may change its speed. */
	virtual void OnPipeMoveStep(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float stepLength,
		const FPlayerPipeHyperData& travel, float& inout_velocity, float& inout_tempMinSpeed)
	{
	}
	/** In the world. The direction leads to the second end. */
	virtual void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) = 0;
	/** False when the place does not belong to the piece. */
	virtual bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) = 0;
	/** The connection that somebody at that distance has reached; null on the way between them. */
	virtual UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) = 0;
	virtual void OnPipeExitReal(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) {}
};

UINTERFACE()
class VARNHOLT_API UQPPipeHyperAttachmentSnapTargetInterface : public UInterface
{
	GENERATED_BODY()
};

/** Boosters and junctions may be built onto it. */
class VARNHOLT_API IQPPipeHyperAttachmentSnapTargetInterface
{
	GENERATED_BODY()
};
