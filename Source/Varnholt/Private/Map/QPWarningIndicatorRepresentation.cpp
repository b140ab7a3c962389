#include "Map/QPWarningIndicatorRepresentation.h"

#include "Materials/MaterialInstanceDynamic.h"
#include "Settings/QPCompassMaterialSettings.h"

void UQPWarningIndicatorRepresentation::UpdateRepresentation()
{
	Super::UpdateRepresentation();
	mWarningIndicatorColor = UQPCompassMaterialSettings::Get()->mWarningIconColor;
	mIsWarningVisible = IsWarningIndicatorVisible(GetRealActor(), mWarningIndicatorColor);
}

void UQPWarningIndicatorRepresentation::UpdateRepresentationCompassMaterial(
	UMaterialInstanceDynamic* material, APlayerController* player) const
{
	Super::UpdateRepresentationCompassMaterial(material, player);
	material->SetTextureParameterValue(
		TEXT("WarningIcon"), mIsWarningVisible ? UQPCompassMaterialSettings::Get()->mWarningIcon.LoadSynchronous() : nullptr);
	material->SetVectorParameterValue(TEXT("WarningColor"), mWarningIndicatorColor);
}

void UQPWarningIndicatorRepresentation::SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info)
{
	Super::SerializeLooks(archive, info);
	archive.SerializeBits(&mIsWarningVisible, 1);
	archive << mWarningIndicatorColor;
}
