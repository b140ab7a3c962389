#pragma once

#include "Internationalization/Text.h"
#include "Styling/SlateBrush.h"
#include "QPCompassEntry.generated.h"

class UQPActorRepresentation;

/** One mark on the compass: a direction of the world, or something on the map. AQPHUD keeps them, the compass widget reads them. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FCompassEntry
{
	GENERATED_BODY()

	// Where and how it is drawn in this frame.

	/** 0 at the left end of the strip, 1 at the right one. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Offset = 0.f;
	/** 0 while it is not to be seen. */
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
	/** Something that moves around the icon. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateBrush EffectBrush;
	/** Only the one next to the middle has its name shown. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bShouldShowName = false;
	bool bShowEffect = true;
	/** From the camera. */
	float Distance = 0.f;

	// What it is.

	/** Null for a direction of the world. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPActorRepresentation> RepresentingActor;
	/** Of the world. */
	FVector2D Direction = FVector2D::ZeroVector;
	float FixedDistance = 0.f;
	/** Farther away it is not shown; negative for always. */
	float MaxViewDistance = -1.f;
	bool bVisible = true;
	/** The player hides everything of its kind. */
	bool bFilteredOut = false;
	bool bCanShowName = true;
	/** It stays at the end of the strip when it is behind the player. */
	bool bIsImportant = false;
	bool bNeedsDynamicScale = false;
	bool bNeedsDynamicText = false;
	bool bHasEffect = false;
	/** Seconds since the effect began. */
	float EffectTime = 0.f;

	// The widget measures each text once.

	bool bTextMetricsValid = false;
	FVector2f TextSize = FVector2f(0.f, 0.f);
};
