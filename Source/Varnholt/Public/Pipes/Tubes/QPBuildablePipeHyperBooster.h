#pragma once

#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPTubeWay.h"
#include "QPBuildablePipeHyperBooster.generated.h"

class USplineComponent;

/** Accelerates travelers at its center. Without power, the booster turns travelers back. */
UCLASS()
class VARNHOLT_API AQPBuildablePipeHyperBooster : public AQPBuildablePipeHyperAttachment, public IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeHyperBooster(const FObjectInitializer& initializer = FObjectInitializer::Get());

	bool CanProduce_Implementation() const override;
	float GetProducingPowerConsumptionBase() const override;

	TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) override;
	EPipeHyperEnterResult OnPipeEnterReal(AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough,
		FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint) override;
	float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;
	void OnPipeMoveStep(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float stepLength,
		const FPlayerPipeHyperData& travel, float& inout_velocity, float& inout_tempMinSpeed) override;
	void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) override;
	bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) override;
	UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) override;
	void OnPipeExitReal(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;

protected:
	void Factory_TickProducing(float dt) override;
	/** Updates the power consumption, which is higher while a player is inside the booster. */
	void UpdateTargetConsumption();

	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayerBoosted_Cosmetic(AQPCharacterPlayer* player);

	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float ActivePowerConsumption = 0;
	/** Speed that the booster adds to a traveler, in cm/s. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float PipeVelocityBoostImpulse = 0;

private:
	FQPTubeWay GetWay() const;
	bool IsCaught(const AQPCharacterPlayer& player) const;

	TArray<TWeakObjectPtr<AQPCharacterPlayer>> mTravelingPlayers;
};
