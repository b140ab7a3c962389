#pragma once

#include "Engine/TextureRenderTarget2D.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "CanvasRenderTarget2D.generated.h"

class UCanvas;

DECLARE_DYNAMIC_DELEGATE_ThreeParams(FOnCanvasRenderTargetUpdate, UCanvas*, Canvas, int32, Width, int32, Height);

/** A texture that its owner draws on request. */
UCLASS()
class ENGINE_API UCanvasRenderTarget2D : public UTextureRenderTarget2D
{
	GENERATED_BODY()

public:
	/** Sizes below 1 are changed to 1. Returns null if the class is null. */
	static UCanvasRenderTarget2D* CreateCanvasRenderTarget2D(
		UObject* worldContext, TSubclassOf<UCanvasRenderTarget2D> type, int32 width = 1024, int32 height = 1024);

	/** Raises OnCanvasRenderTargetUpdate at once, so that the owner draws. */
	void UpdateResource() override;

	UPROPERTY(BlueprintAssignable)
	FOnCanvasRenderTargetUpdate OnCanvasRenderTargetUpdate;

private:
	UPROPERTY(Transient)
	TObjectPtr<UCanvas> Canvas;
};
