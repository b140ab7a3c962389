#include "Common/QPBuildGunModeDescriptor.h"

#include "Common/QPClassDefaults.h"

FText UQPBuildGunModeDescriptor::GetDisplayName(TSubclassOf<UQPBuildGunModeDescriptor> inClass)
{
	const UQPBuildGunModeDescriptor* const defaults =
		FindClassDefaultsOrWarn(inClass, TEXT("QPBuildGunModeDescriptor::GetDisplayName"));
	return defaults ? defaults->mDisplayName : FText();
}
