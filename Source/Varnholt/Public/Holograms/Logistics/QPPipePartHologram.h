#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPipePartHologram.generated.h"

/** Preview of a part for the end of a pipe or tube, such as an entrance. It can snap to a free end, or be placed freely. */
UCLASS()
class VARNHOLT_API AQPPipePartHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool CanNudgeHologram() const override;

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void CheckValidFloor() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Connection of the preview itself, or null if there is none */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapConnection;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponent;

private:
	UQPPipeConnectionComponentBase* FindEnd(const FHitResult& hitResult) const;
	void SnapToConnection(const UQPPipeConnectionComponentBase* connection, const FVector& aim);
};
