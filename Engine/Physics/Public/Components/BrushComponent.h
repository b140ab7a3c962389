#pragma once

#include "Components/PrimitiveComponent.h"
#include "BrushComponent.generated.h"

/** Shape of a volume: a box or a convex hull. Has a body even if its collision is disabled. */
UCLASS()
class ENGINE_API UBrushComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UBrushComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UBodySetup* GetBodySetup() override { return BrushBodySetup; }
	bool ShouldCreatePhysicsState() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

	UPROPERTY()
	TObjectPtr<UBodySetup> BrushBodySetup;
};
