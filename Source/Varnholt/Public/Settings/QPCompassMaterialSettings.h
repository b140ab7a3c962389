#pragma once

#include "Engine/DeveloperSettings.h"
#include "Engine/Texture2D.h"
#include "Internationalization/Text.h"
#include "Materials/MaterialInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCompassMaterialSettings.generated.h"

enum class EDockingStationStatus : uint8;
enum class EVehicleStatus : uint8;

/** What the compass draws for marks that no actor of the content stands behind. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPCompassMaterialSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPCompassMaterialSettings* Get() { return GetDefault<UQPCompassMaterialSettings>(); }

	/** Markers that players set by looking at a place. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mStampMaterial;
	/** The other markers. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mMarkerMaterial;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mPlayerPingCompassMaterial;
	/** Resource nodes that somebody has found. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mResourceCompassMaterial;
	/** What it is called on the compass. */
	UPROPERTY(EditAnywhere, Config)
	FText mPlayerPingText;

	/** On marks of what needs help. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UTexture2D> mWarningIcon;
	/** Where no other is given below. */
	UPROPERTY(EditAnywhere, Config)
	FLinearColor mWarningIconColor = FLinearColor(0.783538f, 0.291771f, 0.057805f);
	UPROPERTY(EditAnywhere, Config)
	TMap<EVehicleStatus, FLinearColor> mVehicleStatusWarningColors;
	UPROPERTY(EditAnywhere, Config)
	TMap<EDockingStationStatus, FLinearColor> mDockingStationWarningColors;
};
