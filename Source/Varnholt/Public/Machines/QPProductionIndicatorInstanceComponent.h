#pragma once

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "QPProductionIndicatorInstanceComponent.generated.h"

enum class EProductionStatus : uint8;

/** How a light shows a status. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPIndicatorReaction
{
	GENERATED_BODY()

	/** One of those that its material knows. */
	UPROPERTY(EditAnywhere)
	int32 FlashingPattern = 0;
	UPROPERTY(EditAnywhere)
	FLinearColor mColor = FLinearColor(0, 0, 0, 0);
};

/** The light on a building that says how its work goes. All lights of a kind are drawn together. */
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
	/** After something else has changed how the component is drawn. */
	void ForceUpdateVisuals() { SetVisuals(mStatus); }

protected:
	/** Until the building has a status. */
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
