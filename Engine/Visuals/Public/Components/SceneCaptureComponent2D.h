#pragma once

#include "Components/PrimitiveComponent.h"
#include "SceneCaptureComponent2D.generated.h"

class UTextureRenderTarget2D;

UENUM()
namespace ECameraProjectionMode
{
	enum Type : int
	{
		Perspective,
		Orthographic
	};
}

/** Data that a scene capture writes for each pixel. */
UENUM()
enum ESceneCaptureSource : int
{
	SCS_SceneColorHDR,
	SCS_SceneColorHDRNoAlpha,
	SCS_FinalColorLDR,
	SCS_SceneColorSceneDepth,
	SCS_SceneDepth,
	SCS_DeviceDepth,
	SCS_Normal,
	SCS_BaseColor
};

/** Camera for drawing the scene into a texture. Without a renderer, the texture stays empty, and draws are only counted. */
UCLASS(Abstract)
class ENGINE_API USceneCaptureComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	/** Adds all components of an actor to the components that are drawn. Can include those of its child actors. */
	void ShowOnlyActorComponents(AActor* actor, bool includeFromChildActors = false);
	void ClearShowOnlyComponents() { ShowOnlyComponents.Empty(); }

	UPROPERTY()
	uint8 bCaptureEveryFrame : 1 = true;
	UPROPERTY()
	uint8 bCaptureOnMovement : 1 = true;
	UPROPERTY()
	FString ProfilingEventName;
	TArray<TWeakObjectPtr<UPrimitiveComponent>> ShowOnlyComponents;
};

UCLASS()
class ENGINE_API USceneCaptureComponent2D : public USceneCaptureComponent
{
	GENERATED_BODY()

public:
	USceneCaptureComponent2D() { PrimaryComponentTick.bCanEverTick = true; }

	void CaptureScene() { ++NumCaptures; }
	int32 GetNumCaptures() const { return NumCaptures; }

	UPROPERTY()
	TEnumAsByte<ECameraProjectionMode::Type> ProjectionType = ECameraProjectionMode::Perspective;
	UPROPERTY()
	float OrthoWidth = 512.f;
	UPROPERTY()
	TObjectPtr<UTextureRenderTarget2D> TextureTarget;
	UPROPERTY()
	TEnumAsByte<ESceneCaptureSource> CaptureSource = SCS_SceneColorHDR;

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override
	{
		Super::TickComponent(deltaTime, tickType, thisTickFunction);
		if (bCaptureEveryFrame && IsVisible())
		{
			CaptureScene();
		}
	}

private:
	int32 NumCaptures = 0;
};
