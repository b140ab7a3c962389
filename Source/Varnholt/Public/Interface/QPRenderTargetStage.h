#pragma once

#include "GameFramework/Actor.h"
#include "PixelFormat.h"
#include "QPRenderTargetStage.generated.h"

class USceneCaptureComponent2D;
class UTextureRenderTarget2D;
struct FItemView;

/** A small stage with a camera. Blueprints place objects on the stage, and menus show the camera's picture of them. */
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
	/** Texture that receives the picture. Null until the stage has created it or a Blueprint has assigned one. */
	UFUNCTION(BlueprintPure)
	UTextureRenderTarget2D* GetRenderTarget() const;
	UFUNCTION(BlueprintPure)
	USceneComponent* GetStage() const { return mStage; }
	/** Has to be called after adding components to the stage. Otherwise, the camera does not show them. */
	UFUNCTION(BlueprintCallable)
	void UpdateRenderedComponents();

	/** Sets the distance between the camera and the stage. The direction stays the one in the class defaults. */
	UFUNCTION(BlueprintCallable)
	void SetPreviewDistance(float distance);
	UFUNCTION(BlueprintCallable)
	void SetView(const FItemView& view);

private:
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeX = 512;
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeY = 512;
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EPixelFormat> mDynamicPixelFormat = PF_B8G8R8A8;
	/** True if this actor creates its own render target. Otherwise a Blueprint has to assign one. */
	UPROPERTY(EditDefaultsOnly)
	bool mDynamicRenderTarget = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USceneCaptureComponent2D> mSceneCaptureComponent;
	UPROPERTY()
	TObjectPtr<USceneComponent> mStage;
};
