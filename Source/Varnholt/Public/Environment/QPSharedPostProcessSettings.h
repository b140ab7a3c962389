#pragma once

#include "Engine/Scene.h"
#include "UObject/Object.h"
#include "QPSharedPostProcessSettings.generated.h"

struct FPostProcessVolumeProperties;

/** How the picture is graded inside something, such as water or gas. Content has a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSharedPostProcessSettings : public UObject
{
	GENERATED_BODY()
public:
	/** As a volume with these settings answers. */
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
