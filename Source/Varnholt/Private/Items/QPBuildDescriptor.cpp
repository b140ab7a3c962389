#include "Items/QPBuildDescriptor.h"

#include "BuildGun/QPBuildCategory.h"
#include "Common/QPClassDefaults.h"
#include "Holograms/QPHologram.h"

UQPBuildDescriptor::UQPBuildDescriptor()
{
	mForm = EResourceForm::RF_INVALID;
}

TSubclassOf<UQPBuildCategory> UQPBuildDescriptor::GetBuildCategory(TSubclassOf<UQPBuildDescriptor> inClass)
{
	const UQPBuildDescriptor* const thing = FindClassDefaultsOrWarn(inClass, TEXT("QPBuildDescriptor::GetBuildCategory"));
	return thing ? thing->mCategory.Get() : nullptr;
}

float UQPBuildDescriptor::GetBuildMenuPriority(TSubclassOf<UQPBuildDescriptor> inClass)
{
	const UQPBuildDescriptor* const thing = FindClassDefaultsOrWarn(inClass, TEXT("QPBuildDescriptor::GetBuildMenuPriority"));
	return thing ? thing->mMenuPriority : 0;
}

TSubclassOf<AActor> UQPBuildDescriptor::GetBuildClass(TSubclassOf<UQPBuildDescriptor> inClass)
{
	const UQPBuildDescriptor* const thing = FindClassDefaults(inClass, TEXT("QPBuildDescriptor::GetBuildClass"));
	return thing ? thing->GetBuildClassInternal() : nullptr;
}

TSubclassOf<AQPHologram> UQPBuildDescriptor::GetHologramClass(TSubclassOf<UQPBuildDescriptor> inClass)
{
	const UQPBuildDescriptor* const thing = FindClassDefaults(inClass, TEXT("QPBuildDescriptor::GetHologramClass"));
	return thing ? thing->GetHologramClassInternal() : nullptr;
}

TSubclassOf<AQPHologram> UQPBuildDescriptor::GetHologramClassInternal() const
{
	return nullptr;
}

TSubclassOf<AActor> UQPBuildDescriptor::GetBuildClassInternal() const
{
	return nullptr;
}
