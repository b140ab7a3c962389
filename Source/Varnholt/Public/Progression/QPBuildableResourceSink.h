#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableResourceSink.generated.h"

class AQPResourceSinkSubsystem;
class UQPInventoryComponent;
class UQPItemDescriptor;

/** Takes every item that belts bring, for points. Players have the coupons printed here that all sinks together have earned. */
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
	/** What cannot be sunk stays on its belt, and the other belts wait. */
	void Factory_CollectInput_Implementation() override;
	bool CanProduce_Implementation() const override { return mProducingTimer > 0.f; }

	/** Server. As many as there are and fit; says how many. */
	UFUNCTION(BlueprintCallable)
	int32 ClaimCoupons(int32 numCoupons);
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void ReturnUnclaimedCoupons();
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetCouponInventory() const { return mCouponInventory; }

protected:
	/** Printed coupons go back to where all sinks have them from. */
	void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const override;

	UPROPERTY(EditDefaultsOnly, SaveGame)
	TObjectPtr<UQPInventoryComponent> mCouponInventory;
	/** Seconds that it works on each item. */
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
