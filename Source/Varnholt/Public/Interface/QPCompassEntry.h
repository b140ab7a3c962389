#pragma once

#include "Internationalization/Text.h"
#include "Styling/SlateBrush.h"
#include "QPCompassEntry.generated.h"

class UQPActorRepresentation;

/**
 * An icon or text on the compass: a cardinal direction, or something that is also shown on the map. Owned by AQPHUD, drawn by the compass
 * widget.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FCompassEntry
{
	GENERATED_BODY()

	// Position and look, updated in each frame

	/** Position on the compass strip: 0 at the left end, 1 at the right end. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Offset = 0.f;
	/** Opacity of the entry. 0 if the entry is hidden. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Alpha = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float HeightAlignment = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Scale = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText Text;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateBrush Brush;
	/** Animated effect around the icon. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateBrush EffectBrush;
	/** True only for the entry nearest to the middle of the compass. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bShouldShowName = false;
	bool bShowEffect = true;
	/** Distance from the camera, in cm. */
	float Distance = 0.f;

	// Object or direction that the entry shows

	/** Null for a cardinal direction. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPActorRepresentation> RepresentingActor;
	/** Cardinal direction in world space. Unused if RepresentingActor is set. */
	FVector2D Direction = FVector2D::ZeroVector;
	float FixedDistance = 0.f;
	/** Maximum distance in cm at which the entry is visible. Negative for no limit. */
	float MaxViewDistance = -1.f;
	bool bVisible = true;
	/** True if the player's filters hide this type of entry. */
	bool bFilteredOut = false;
	bool bCanShowName = true;
	/** True if the entry stays visible at the end of the compass when its direction is outside of the view. */
	bool bIsImportant = false;
	bool bNeedsDynamicScale = false;
	bool bNeedsDynamicText = false;
	bool bHasEffect = false;
	/** Seconds since the animated effect around the icon started. */
	float EffectTime = 0.f;

	// Size of the text, measured by the compass widget whenever the text has changed

	bool bTextMetricsValid = false;
	FVector2f TextSize = FVector2f(0.f, 0.f);
};
