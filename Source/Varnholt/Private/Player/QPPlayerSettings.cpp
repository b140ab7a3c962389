#include "Player/QPPlayerSettings.h"

#include "Logging/LogMacros.h"

void UQPPlayerSettings::PostInitProperties()
{
	Super::PostInitProperties();
	const auto takeCount = [this](const TCHAR* key, int32& inout_count)
	{
		if (inout_count < 0)
		{
			UE_LOG(LogConfig, Error, TEXT("[%s], %s: there cannot be %i slots"), *GetClass()->GetPathName(), key, inout_count);
			inout_count = 0;
		}
	};
	takeCount(TEXT("mDefaultPlayerInventorySlots"), mDefaultPlayerInventorySlots);
	takeCount(TEXT("mDefaultArmEquipmentSlots"), mDefaultArmEquipmentSlots);
	takeCount(TEXT("mDefaultUploadSlots"), mDefaultUploadSlots);
}
