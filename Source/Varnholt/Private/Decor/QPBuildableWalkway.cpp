#include "Decor/QPBuildableWalkway.h"

#include "Holograms/Structures/QPWalkwayHologram.h"

AQPBuildableWalkway::AQPBuildableWalkway(const FObjectInitializer& initializer) : Super(initializer)
{
	mDisableSnapOn.Top = mDisableSnapOn.Bottom = true;
	mHologramClass = AQPWalkwayHologram::StaticClass();
	mManagedByLightweightBuildableSubsystem = true;
}
