#include "Customization/QPFactorySkinActorData.h"

void UQPFactorySkinActorData::GetSkinComponentDataForSkinActorData(TSubclassOf<UQPFactorySkinActorData> inClass,
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup>& out_skinToComponentGroupData)
{
	if (const UQPFactorySkinActorData* const defaults = inClass.GetDefaultObject())
	{
		out_skinToComponentGroupData = defaults->mSkinToComponentGroupData;
	}
}
