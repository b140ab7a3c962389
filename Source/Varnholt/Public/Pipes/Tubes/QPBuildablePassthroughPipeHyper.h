#pragma once

#include "Pipes/QPBuildablePassthroughBase.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPBuildablePassthroughPipeHyper.generated.h"

class UQPPipeConnectionComponentHyper;

/** Leads a tube through a floor. */
UCLASS()
class VARNHOLT_API AQPBuildablePassthroughPipeHyper : public AQPBuildablePassthroughBase, public IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePassthroughPipeHyper();

	void BeginPlay() override;

	TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) override;
	float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;
	void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) override;
	bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) override;
	UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) override;

	UQPPipeConnectionComponentHyper* GetTopConnection() const { return mConnection0; }
	UQPPipeConnectionComponentHyper* GetBottomConnection() const { return mConnection1; }

private:
	/** Returns the direction from top to bottom in world space. */
	FVector GetWayDirection() const;

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPPipeConnectionComponentHyper> mConnection0;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPPipeConnectionComponentHyper> mConnection1;
};
