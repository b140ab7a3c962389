#pragma once

#include "GameFramework/Actor.h"
#include "PixelFormat.h"
#include "QPRenderTargetStage.generated.h"

class USceneCaptureComponent2D;
class UTextureRenderTarget2D;
struct FItemView;

/** A small stage with a camera. Content places objects on the stage, and menus show the camera's picture of them. */
UCLASS()
class VARNHOLT_API AQPRenderTargetStage : public AActor
{
	GENERATED_BODY()
public:
	AQPRenderTargetStage();
	void BeginPlay() override;

	/** Captures a new picture in every frame until EndCapture. */
	UFUNCTION(BlueprintCallable)
	void BeginCapture();
	UFUNCTION(BlueprintCallable)
	void EndCapture();
	UFUNCTION(BlueprintCallable)
	void CaptureOnce();
	/** Null if neither content nor the stage has created one. */
	UFUNCTION(BlueprintPure)
	UTextureRenderTarget2D* GetRenderTarget() const;
	UFUNCTION(BlueprintPure)
	USceneComponent* GetStage() const { return mStage; }
	/** Updates the list of components that the camera shows to the present components of the stage. */
	UFUNCTION(BlueprintCallable)
	void UpdateRenderedComponents();

	/** Sets the camera's distance from the stage. The direction is taken from the class defaults. */
	UFUNCTION(BlueprintCallable)
	void SetPreviewDistance(float distance);
	UFUNCTION(BlueprintCallable)
	void SetView(const FItemView& view);

private:
	/** Size of the render target that the stage creates. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeX = 512;
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeY = 512;
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EPixelFormat> mDynamicPixelFormat = PF_B8G8R8A8;
	/** True if the stage creates its own render target. Otherwise content has to assign one. */
	UPROPERTY(EditDefaultsOnly)
	bool mDynamicRenderTarget = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USceneCaptureComponent2D> mSceneCaptureComponent;
	UPROPERTY()
	TObjectPtr<USceneComponent> mStage;
};
