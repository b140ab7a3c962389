#include "Settings/QPMapCompassSettings.h"

#include "Engine/StaticMesh.h"

UStaticMesh* UQPMapCompassSettings::GetMapMarkerMesh() const
{
	return mMapMarkerMesh.LoadSynchronous();
}
