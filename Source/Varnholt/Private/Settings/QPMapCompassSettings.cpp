#include "Settings/QPMapCompassSettings.h"

#include "Engine/StaticMesh.h"
#include "Map/QPWorldHeightData.h"

UStaticMesh* UQPMapCompassSettings::GetMapMarkerMesh() const
{
	return mMapMarkerMesh.LoadSynchronous();
}

UQPWorldHeightData* UQPMapCompassSettings::GetWorldHeightData() const
{
	return mWorldHeightData.LoadSynchronous();
}
