#include "Equipment/QPBeacon.h"

#include "Map/QPMapManager.h"
#include "Settings/QPMapCompassSettings.h"
#include "VarnholtLog.h"

void AQPBeacon::BeginPlay()
{
	Super::BeginPlay();
	AQPMapManager* const map = HasAuthority() ? AQPMapManager::Get(GetWorld()) : nullptr;
	if (!map)
	{
		return;
	}
	UE_LOG(LogMapManager, Display, TEXT("Trying to migrate beacon to map marker"));
	FMapMarker marker;
	marker.Location = GetActorLocation();
	marker.Color = GetRepresentationColor();
	marker.Name = GetRepresentationText().ToString();
	marker.CompassViewDistance = GetCompassViewDistance();
	marker.MapMarkerType = ERepresentationType::RT_Stamp;
	marker.IconID = UQPMapCompassSettings::Get()->mMigratedBeaconIconID;
	FMapMarker added;
	// Replaces the beacon by the map marker. If the map already has too many markers, the beacon stays.
	if (map->AddNewMapMarker(marker, added))
	{
		Destroy();
	}
}
