#pragma once

#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPBuildablePipeHyper.generated.h"

/** A tube that players travel through. */
UCLASS()
class VARNHOLT_API AQPBuildablePipeHyper : public AQPBuildablePipeBase, public IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeHyper();

	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType_Implementation() override;

	TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) override;
	float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;
	void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) override;
	bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) override;
	UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) override;
};
