#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableResourceSink.generated.h"

class AQPResourceSinkSubsystem;
class UQPInventoryComponent;
class UQPItemDescriptor;

/**
 * Destroys the items that belts bring, and earns points for them. The points of all sinks together earn coupons, which players can print at
 * any sink.
 */
UCLASS()
class VARNHOLT_API AQPBuildableResourceSink : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableResourceSink();
	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	void Destroyed() override;
	void Dismantle_Implementation() override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld) override;
	/** Takes items from one input after another. Skips the remaining inputs after an item that the sink does not accept. */
	void Factory_CollectInput_Implementation() override;
	bool CanProduce_Implementation() const override { return mProducingTimer > 0.f; }

	/** Server only. Moves up to numCoupons earned coupons into this building's inventory. Returns the number of moved coupons. */
	UFUNCTION(BlueprintCallable)
	int32 ClaimCoupons(int32 numCoupons);
	/** Server only. Gives the coupons in this building's inventory back to the resource sink subsystem. */
	UFUNCTION(BlueprintCallable)
	void ReturnUnclaimedCoupons();
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetCouponInventory() const { return mCouponInventory; }

protected:
	/** Leaves out the printed coupons, because they go back to the resource sink subsystem. */
	void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const override;

	UPROPERTY(EditDefaultsOnly, SaveGame)
	TObjectPtr<UQPInventoryComponent> mCouponInventory;
	/** Time to process one item, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mProcessingTime = 3.f;

private:
	UPROPERTY(Transient)
	TObjectPtr<AQPResourceSinkSubsystem> mResourceSinkSubsystem;
	UPROPERTY(Transient)
	TSubclassOf<UQPItemDescriptor> mCouponClass;
	UPROPERTY(SaveGame)
	float mProducingTimer = 0.f;
};
