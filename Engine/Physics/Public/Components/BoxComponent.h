#pragma once

#include "Components/ShapeComponent.h"
#include "BoxComponent.generated.h"

/** A box. The extent is half its size. */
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
