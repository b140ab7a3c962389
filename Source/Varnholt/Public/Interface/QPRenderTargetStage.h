#pragma once

#include "GameFramework/Actor.h"
#include "PixelFormat.h"
#include "QPRenderTargetStage.generated.h"

class USceneCaptureComponent2D;
class UTextureRenderTarget2D;
struct FItemView;

/** A small photo studio: content puts things on the stage, and menus show the picture that the camera takes of them. */
UCLASS()
class VARNHOLT_API AQPRenderTargetStage : public AActor
{
	GENERATED_BODY()
public:
	AQPRenderTargetStage();
	void BeginPlay() override;

	/** A new picture in every frame, until EndCapture. */
	UFUNCTION(BlueprintCallable)
	void BeginCapture();
	UFUNCTION(BlueprintCallable)
	void EndCapture();
	UFUNCTION(BlueprintCallable)
	void CaptureOnce();
	/** Null when neither content nor the stage has made one. */
	UFUNCTION(BlueprintPure)
	UTextureRenderTarget2D* GetRenderTarget() const;
	UFUNCTION(BlueprintPure)
	USceneComponent* GetStage() const { return mStage; }
	/** Whatever is part of the stage now is seen, if the camera looks at a list. */
	UFUNCTION(BlueprintCallable)
	void UpdateRenderedComponents();

	/** Along the line on which the camera was set up. */
	UFUNCTION(BlueprintCallable)
	void SetPreviewDistance(float distance);
	UFUNCTION(BlueprintCallable)
	void SetView(const FItemView& view);

private:
	/** Of the picture that the stage makes for itself. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeX = 512;
	UPROPERTY(EditDefaultsOnly)
	int32 mDynamicRenderTargetSizeY = 512;
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EPixelFormat> mDynamicPixelFormat = PF_B8G8R8A8;
	/** Otherwise the content gives the camera one. */
	UPROPERTY(EditDefaultsOnly)
	bool mDynamicRenderTarget = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USceneCaptureComponent2D> mSceneCaptureComponent;
	UPROPERTY()
	TObjectPtr<USceneComponent> mStage;
};
