#include "Decor/QPBuildableStair.h"

#include "Holograms/Structures/QPStairHologram.h"

AQPBuildableStair::AQPBuildableStair()
{
	mHologramClass = AQPStairHologram::StaticClass();
	mManagedByLightweightBuildableSubsystem = true;
}
