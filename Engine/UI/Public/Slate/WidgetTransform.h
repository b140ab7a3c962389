#pragma once

#include "CoreMinimal.h"
#include "WidgetTransform.generated.h"

/** Translation, scale, shear and rotation (in degrees) of a widget, relative to its position in the layout. */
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
