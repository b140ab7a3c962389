#include "FactoryTick/QPOptimizationSettings.h"

#include "Materials/MaterialInterface.h"

FVector2D UQPOptimizationSettings::GetCullDistanceByCategory(EDistanceCullCategory category, float scale) const
{
	const FCullSettings* const settings = mCullDistances.Find(category);
	return settings ? FVector2D(settings->mMinDistance, settings->mMaxDistance) * scale : FVector2D(-1, -1);
}

UMaterialInterface* UQPOptimizationSettings::GetScalabilityMaterial(UMaterialInterface* material) const
{
	const TSoftObjectPtr<UMaterialInterface>* const cheaper = mMaterialSwapList.Find(material);
	UMaterialInterface* const loaded = cheaper ? cheaper->Get() : nullptr;
	return IsValid(loaded) ? loaded : material;
}

TMap<UMaterialInterface*, UMaterialInterface*> UQPOptimizationSettings::LoadScalabilityMaterials() const
{
	TMap<UMaterialInterface*, UMaterialInterface*> pairs;
	for (const auto& [usual, cheaper] : mMaterialSwapList)
	{
		UMaterialInterface* const from = usual.LoadSynchronous();
		UMaterialInterface* const to = cheaper.LoadSynchronous();
		if (from && to)
		{
			pairs.Add(from, to);
		}
	}
	return pairs;
}
