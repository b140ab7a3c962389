#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "QPBuildableRailroadBridge.generated.h"

class UQPSplineComponent;

/** A bridge along a curve, for tracks to lie on. Only the points of the curve are saved and sent. */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadBridge : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableRailroadBridge();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	float GetLength() const;
	/** For whoever builds it, before it begins to play. */
	void SetSplineData(const TArray<FSplinePointData>& points) { mSplineData = points; }

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPSplineComponent> mSplineComponent;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
};
