#pragma once

#include "Buildables/QPBuildable.h"
#include "Math/IntVector.h"
#include "QPBuildableBlueprintDesigner.generated.h"

class UBoxComponent;

/** A room in which players draw a blueprint by building it. Its floor lies a metre above its own place. */
UCLASS()
class VARNHOLT_API AQPBuildableBlueprintDesigner : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableBlueprintDesigner();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** In cells of 8 m. */
	const FIntVector& GetBlueprintDimensions() const { return mDimensions; }
	FVector GetBlueprintDesignerSize() const { return FVector(mDimensions) * CellSize; }
	/** Its top is the floor. */
	UBoxComponent* GetCollisionComponent() const { return mCollisionComponent; }
	/** Of the floor's top, above its own place. */
	double GetFloorHeight() const;

	bool IsLocationInsideDesigner(const FVector& location) const;
	/** Along the edge at any height, or inside on the floor. */
	bool IsTransformOnPerimeterOfDesigner(const FTransform& transform) const;

	/** Server: whoever builds in it says so. */
	void OnBuildableConstructedInsideDesigner(AQPBuildable* buildable) { mBuildables.AddUnique(buildable); }
	const TArray<TObjectPtr<AQPBuildable>>& GetBuildables() const { return mBuildables; }

protected:
	static constexpr double CellSize = 800.;

	UPROPERTY(EditDefaultsOnly)
	FIntVector mDimensions = FIntVector(8, 8, 8);
	UPROPERTY()
	TObjectPtr<UBoxComponent> mCollisionComponent;

private:
	FVector GetFloorCenter() const { return GetActorLocation() + FVector(0, 0, 100); }

	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
};
