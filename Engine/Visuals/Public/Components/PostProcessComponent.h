#pragma once

#include "Components/SceneComponent.h"
#include "Engine/Scene.h"
#include "PostProcessComponent.generated.h"

/** Post-processing settings for the area around the component. They have no effect, because nothing is drawn. */
UCLASS()
class ENGINE_API UPostProcessComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	UPROPERTY()
	FPostProcessSettings Settings;
	UPROPERTY()
	float Priority = 0.f;
	UPROPERTY()
	float BlendRadius = 100.f;
	UPROPERTY()
	float BlendWeight = 1.f;
	UPROPERTY()
	uint8 bEnabled : 1 = true;
	UPROPERTY()
	uint8 bUnbound : 1 = true;
};
