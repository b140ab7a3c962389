#include "Map/QPMapMarkerRepresentation.h"

#include "Engine/Texture2D.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Materials/MaterialInterface.h"
#include "Settings/QPCompassMaterialSettings.h"

void UQPMapMarkerRepresentation::SetupMapMarkerRepresentation(const FMapMarker& mapMarker, bool isHighlighted)
{
	mMapMarker = mapMarker;
	mIsHighlighted = isHighlighted;
	SetupActorRepresentation(nullptr, true);
}

void UQPMapMarkerRepresentation::UpdateRepresentation()
{
	const UQPCompassMaterialSettings* const materials = UQPCompassMaterialSettings::Get();
	const bool isStamp = mMapMarker.MapMarkerType == ERepresentationType::RT_Stamp;
	mActorLocation = mMapMarker.Location;
	mRepresentationText = FText::AsCultureInvariant(mMapMarker.Name);
	mRepresentationCompassMaterial = (isStamp ? materials->mStampMaterial : materials->mMarkerMaterial).LoadSynchronous();
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(this);
	mRepresentationTexture = icons ? Cast<UTexture2D>(icons->GetIconTextureFromIconID(mMapMarker.IconID)) : nullptr;
	mRepresentationColor = mMapMarker.Color;
	mRepresentationType = mMapMarker.MapMarkerType;
	mCompassViewDistance = mIsHighlighted ? ECompassViewDistance::CVD_Always : mMapMarker.CompassViewDistance;
	mShouldShowInCompass = mCompassViewDistance != ECompassViewDistance::CVD_Off;
	mShouldShowOnMap = true;
}
