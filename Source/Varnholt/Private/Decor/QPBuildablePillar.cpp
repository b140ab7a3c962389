#include "Decor/QPBuildablePillar.h"

#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"

AQPBuildablePillar::AQPBuildablePillar(const FObjectInitializer& initializer) : Super(initializer)
{
	mManagedByLightweightBuildableSubsystem = true;
}

void AQPBuildablePillar::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	constexpr int32 SwatchesOfGroups = 31;
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	FFactoryCustomizationData& look = GetCustomizationData_Native();
	if (mLegacySwatch && saveVersion < SwatchesOfGroups && look.SwatchDesc == mLegacySwatch)
	{
		look.SwatchDesc = GetDefaultSwatchCustomizationOverride(this);
	}
}
