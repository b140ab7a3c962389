#pragma once

#include "Components/PrimitiveComponent.h"
#include "ShapeComponent.generated.h"

/** A simple shape that is met but not seen. Triggers, unless their profile says otherwise. */
UCLASS(Abstract)
class ENGINE_API UShapeComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UShapeComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UBodySetup* GetBodySetup() override;
	FColor ShapeColor = FColor(223, 149, 157, 255);

protected:
	/** The shape's size has changed: body, bounds and overlaps follow. */
	void OnShapeChanged(bool updateOverlaps);
	virtual void FillBodySetup(UBodySetup& setup) const {}

	UPROPERTY(Transient)
	TObjectPtr<UBodySetup> ShapeBodySetup;
};
