#include "Engine/CanvasRenderTarget2D.h"

#include "Engine/Canvas.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"

UCanvasRenderTarget2D* UCanvasRenderTarget2D::CreateCanvasRenderTarget2D(
	UObject* worldContext, TSubclassOf<UCanvasRenderTarget2D> type, int32 width, int32 height)
{
	if (!type)
	{
		return nullptr;
	}
	UCanvasRenderTarget2D* const target =
		NewObject<UCanvasRenderTarget2D>(worldContext ? worldContext : GetTransientPackage(), type);
	target->InitAutoFormat(width, height);
	return target;
}

void UCanvasRenderTarget2D::UpdateResource()
{
	Super::UpdateResource();
	if (!Canvas)
	{
		Canvas = NewObject<UCanvas>(this);
	}
	Canvas->SizeX = SizeX;
	Canvas->SizeY = SizeY;
	OnCanvasRenderTargetUpdate.ExecuteIfBound(Canvas, SizeX, SizeY);
}
