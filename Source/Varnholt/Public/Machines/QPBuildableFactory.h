#pragma once

#include "Buildables/QPBuildable.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "QPBuildableFactory.generated.h"

/**
 * A building that works in the factory pass.
 *
 * Clients are sent what only its window shows for as long as their player has that window open.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFactory : public AQPBuildable, public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	AQPBuildableFactory();

	void Factory_Tick(float dt) override;
	/** Takes items from the input connections. Factory workers, on the server. */
	UFUNCTION(BlueprintNativeEvent)
	void Factory_CollectInput();
	virtual void Factory_CollectInput_Implementation() {}

	/** While producing, as configured. */
	UFUNCTION(BlueprintPure)
	float GetDefaultProducingPowerConsumption() const { return mPowerConsumption; }
	/** How many stacks of a fluid one slot holds. */
	int32 GetFluidInventoryStackSizeMultiplier() const { return mFluidStackSizeMultiplier; }

	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 1;

private:
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
};
