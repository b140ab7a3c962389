#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPipePartHologram.generated.h"

/** The preview of a piece for the end of a pipe or tube, like an entrance: at such an end, or freely. */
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

	/** Its own; null when it has none. */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapConnection;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponent;

private:
	UQPPipeConnectionComponentBase* FindEnd(const FHitResult& hitResult) const;
	void SnapToConnection(const UQPPipeConnectionComponentBase* connection, const FVector& aim);
};
