#pragma once

#include "Components/ShapeComponent.h"
#include "BoxComponent.generated.h"

/** Collision shape of a box. The box extent is half the size of the box. */
UCLASS()
class ENGINE_API UBoxComponent : public UShapeComponent
{
	GENERATED_BODY()

public:
	void SetBoxExtent(FVector extent, bool updateOverlaps = true);
	void InitBoxExtent(const FVector& extent) { BoxExtent = extent; }
	FVector GetUnscaledBoxExtent() const { return BoxExtent; }
	FVector GetScaledBoxExtent() const { return BoxExtent * GetComponentScale().GetAbs(); }
	FCollisionShape GetCollisionShape(float inflation = 0.f) const override;

protected:
	FCollisionShape GetUnscaledShape() const override { return FCollisionShape::MakeBox(BoxExtent); }

	UPROPERTY()
	FVector BoxExtent = FVector(32);
};
