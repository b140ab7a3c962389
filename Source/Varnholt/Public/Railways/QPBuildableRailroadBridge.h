#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "QPBuildableRailroadBridge.generated.h"

class UQPSplineComponent;

/** A bridge along a spline, on which tracks can lie. Only the spline points are saved and replicated. */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadBridge : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableRailroadBridge();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	float GetLength() const;
	/** Has to be called before BeginPlay. */
	void SetSplineData(const TArray<FSplinePointData>& points) { mSplineData = points; }

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPSplineComponent> mSplineComponent;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
};
