#pragma once

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "QPProductionIndicatorInstanceComponent.generated.h"

enum class EProductionStatus : uint8;

/** How a light shows a status. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPIndicatorReaction
{
	GENERATED_BODY()

	/** Index of a flashing pattern in the material. */
	UPROPERTY(EditAnywhere)
	int32 FlashingPattern = 0;
	UPROPERTY(EditAnywhere)
	FLinearColor mColor = FLinearColor(0, 0, 0, 0);
};

/** Light on a building that shows its production status. All lights of the same kind are drawn as instances. */
UCLASS()
class VARNHOLT_API UQPProductionIndicatorInstanceComponent : public UQPColoredInstanceMeshProxy
{
	GENERATED_BODY()
public:
	UQPProductionIndicatorInstanceComponent();

	void BeginPlay() override;
	bool TakesCustomization() const override { return false; }
	UFUNCTION()
	void OnProductionStatusChanged(EProductionStatus newStatus);
	void SetVisuals(EProductionStatus status);
	/** Applies the current status to the light again, for example after the build effect has ended. */
	void ForceUpdateVisuals() { SetVisuals(mStatus); }

protected:
	/** Appearance of the light until the building has a status. */
	UPROPERTY(EditDefaultsOnly)
	FQPIndicatorReaction mStateNoneData;
	UPROPERTY(EditDefaultsOnly)
	FQPIndicatorReaction mStateActiveData;
	UPROPERTY(EditDefaultsOnly)
	FQPIndicatorReaction mStateActiveWithCrystalData;
	UPROPERTY(EditDefaultsOnly)
	FQPIndicatorReaction mStateErrorData;
	UPROPERTY(EditDefaultsOnly)
	FQPIndicatorReaction mStateStandbyData;

private:
	EProductionStatus mStatus{};
};
