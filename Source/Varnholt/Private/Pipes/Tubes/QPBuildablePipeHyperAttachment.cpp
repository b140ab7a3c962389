#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"

#include "Holograms/Logistics/QPPipeHyperAttachmentHologram.h"
#include "Items/QPBuildingDescriptor.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

AQPBuildablePipeHyperAttachment::AQPBuildablePipeHyperAttachment(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipeHyperAttachmentHologram::StaticClass();
	mConnection0 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("Connection0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("Connection1"));
	mConnection1->SetupAttachment(RootComponent);
}

void AQPBuildablePipeHyperAttachment::GetDismantleRefund_Implementation(
	TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const
{
	Super::GetDismantleRefund_Implementation(out_refund, noBuildCostEnabled);
	if (!mBuiltWithPipelineRecipe || mBuiltWithPipelineCostMultiplier <= 0 || noBuildCostEnabled)
	{
		return;
	}
	const TArray<FItemAmount> products = UQPRecipe::GetProducts(mBuiltWithPipelineRecipe);
	const TCHAR* fault = nullptr;
	if (products.IsEmpty())
	{
		fault = TEXT("does not have any products");
	}
	else if (!products[0].ItemClass || !products[0].ItemClass->IsChildOf<UQPBuildDescriptor>())
	{
		fault = TEXT("the product is not a buildable descriptor");
	}
	else
	{
		const TSubclassOf<AQPBuildable> building = GetBuildableClassFromRecipe(mBuiltWithPipelineRecipe);
		fault = building && building->IsChildOf<AQPBuildablePipeBase>()
					? nullptr
					: TEXT("the produced buildable is not a AQPBuildablePipeBase");
	}
	if (fault)
	{
		UE_LOG(LogGame, Warning, TEXT("Invalid mBuiltWithPipelineRecipe recipe, %s"), fault);
		return;
	}
	for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(mBuiltWithPipelineRecipe))
	{
		out_refund.Emplace(ingredient.Amount * mBuiltWithPipelineCostMultiplier, ingredient.ItemClass);
	}
}
