#include "Components/PrimitiveComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "VarnholtLog.h"

void UQPBlueprintFunctionLibrary::ShowOutline(UPrimitiveComponent* comp, EOutlineColor color)
{
	if (!IsValid(comp))
	{
		UE_LOG(LogGame, Warning, TEXT("Trying to show the outline for a invalid primitive component"));
		return;
	}
	comp->SetRenderCustomDepth(true);
	comp->SetCustomDepthStencilValue(int32(color));
}

void UQPBlueprintFunctionLibrary::HideOutline(UPrimitiveComponent* comp)
{
	if (!IsValid(comp))
	{
		UE_LOG(LogGame, Warning, TEXT("Trying to hide the outline for a invalid primitive component"));
		return;
	}
	comp->SetRenderCustomDepth(false);
	comp->SetCustomDepthStencilValue(0);
}
