#pragma once

#include "Pipes/QPBuildablePipelineAttachment.h"
#include "QPBuildablePipelinePump.generated.h"

/** Lifts fluid while it has power. Without any lift it is a valve, which lets fluid through in one direction, as much as players say. */
UCLASS()
class VARNHOLT_API AQPBuildablePipelinePump : public AQPBuildablePipelineAttachment
{
	GENERATED_BODY()
public:
	AQPBuildablePipelinePump(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	bool CanProduce_Implementation() const override { return Super::CanProduce_Implementation() && mFluidBox.Content > 0; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Metres. */
	UFUNCTION(BlueprintPure)
	float GetMaxHeadLift() const { return mMaxPressure; }
	UFUNCTION(BlueprintPure)
	float GetDesignHeadLift() const { return mDesignPressure; }
	/** Cubic metres a second, as far as the pipes beside it go. */
	UFUNCTION(BlueprintPure)
	float GetDefaultFlowLimit() const { return mDefaultFlowLimit; }
	/** What the player set; negative for none. */
	UFUNCTION(BlueprintPure)
	float GetUserFlowLimit() const { return mUserFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return mUserFlowLimit >= 0 ? FMath::Min(mUserFlowLimit, mDefaultFlowLimit) : mDefaultFlowLimit; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void SetUserFlowLimit(float rate);

protected:
	void Factory_TickProducing(float dt) override;

	UPROPERTY(EditDefaultsOnly)
	float mMaxPressure = 22;
	UPROPERTY(EditDefaultsOnly)
	float mDesignPressure = 20;

private:
	void UpdateDefaultFlowLimit();

	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	float mDefaultFlowLimit = FFluidBox::DEFAULT_FLOW_LIMIT;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	float mUserFlowLimit = -1;
	bool mHasPumped = false;
};
