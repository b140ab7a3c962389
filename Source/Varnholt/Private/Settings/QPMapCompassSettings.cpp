#include "Settings/QPMapCompassSettings.h"

#include "Engine/StaticMesh.h"
#include "Map/QPWorldHeightData.h"
#include "Materials/MaterialInterface.h"

UStaticMesh* UQPMapCompassSettings::GetMapMarkerMesh() const
{
	return mMapMarkerMesh.LoadSynchronous();
}

UMaterialInterface* UQPMapCompassSettings::GetMapMarkerDefaultMaterial() const
{
	return mMapMarkerMaterial.LoadSynchronous();
}

UStaticMesh* UQPMapCompassSettings::GetHighlightedMarkerMesh() const
{
	return mHighlightedMarkerMesh.LoadSynchronous();
}

UMaterialInterface* UQPMapCompassSettings::GetHighlightedMarkerMaterial() const
{
	return mHighlightedMarkerMaterial.LoadSynchronous();
}

UQPWorldHeightData* UQPMapCompassSettings::GetWorldHeightData() const
{
	return mWorldHeightData.LoadSynchronous();
}
