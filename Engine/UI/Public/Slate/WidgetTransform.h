#pragma once

#include "CoreMinimal.h"
#include "WidgetTransform.generated.h"

/** How a widget is moved, scaled, sheared and turned (in degrees) from its place. */
USTRUCT(BlueprintType)
struct FWidgetTransform
{
	GENERATED_BODY()

	bool operator==(const FWidgetTransform&) const = default;

	UPROPERTY(EditAnywhere)
	FVector2D Translation = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	FVector2D Scale = FVector2D::UnitVector;
	UPROPERTY(EditAnywhere)
	FVector2D Shear = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	float Angle = 0.f;
};
