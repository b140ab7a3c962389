#pragma once

#include "Components/PrimitiveComponent.h"
#include "BrushComponent.generated.h"

/** Shape of a volume: a box or convex hull. Always has a body. */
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
