#pragma once

#include "Engine/Scene.h"
#include "UObject/Object.h"
#include "QPSharedPostProcessSettings.generated.h"

struct FPostProcessVolumeProperties;

/** Post process settings for the view inside water, gas or similar. Each kind has a class in the game's `Content` folder. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSharedPostProcessSettings : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the properties for a post process volume that uses these settings. */
	FPostProcessVolumeProperties GetProperties() const;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FPostProcessSettings mPostProcessSettings;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mBlendRadius = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mBlendWeight = 1.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPriority = 1.1f;
};
