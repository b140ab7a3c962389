#pragma once

#include "Engine/DeveloperSettings.h"
#include "Engine/Texture2D.h"
#include "Internationalization/Text.h"
#include "Materials/MaterialInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCompassMaterialSettings.generated.h"

enum class EDockingStationStatus : uint8;
enum class ESelfDrivingLocomotiveError : uint8;
enum class ETrainStatus : uint8;
enum class EVehicleStatus : uint8;

/** Materials and texts of the compass. Actors with a compass material of their own use that material instead. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPCompassMaterialSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPCompassMaterialSettings* Get() { return GetDefault<UQPCompassMaterialSettings>(); }

	/** Material of markers that players set by looking at a location in the world. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mStampMaterial;
	/** Material of all other markers. Player pings are not markers. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mMarkerMaterial;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mPlayerPingCompassMaterial;
	UPROPERTY(EditAnywhere, Config)
	FText mPlayerPingText;

	// Resource nodes that have been found

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mResourceCompassMaterial;
	/** Material of the center of a resource well. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mFrackingNodeCompassMaterial;
	/** Material of an icon that stands for several nodes. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mClusterResourceCompassMaterial;
	/** Text format with two parameters: the distance to the player in meters, and the name of the resource. */
	UPROPERTY(EditAnywhere, Config)
	FText mResourceNodeDistanceToPlayerText;
	/** Material of the effect around the icon of a node that a scanner has just found. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mResourceScannerPingEffectMaterial;
	UPROPERTY(EditAnywhere, Config)
	FVector2f mResourceScannerPingEffectImageSize = FVector2f(400.f, 400.f);
	/** In seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mResourceScannerPingEffectLoopTime = 0.5f;
	/** In seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mResourceScannerPingEffectTotalTime = 2.f;
	UPROPERTY(EditAnywhere, Config)
	float mResourceCompassDistanceNearScale = 1.5f;
	/** Scale of the icon of a node at mResourceMaxCompassDistance or farther away. */
	UPROPERTY(EditAnywhere, Config)
	float mResourceCompassDistanceFarScale = 0.5f;
	/** Distance at which the icon reaches its smallest scale, in cm. */
	UPROPERTY(EditAnywhere, Config)
	float mResourceMaxCompassDistance = 50000.f;

	/** Shown on the icons of vehicles, stations and trains that have a problem. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UTexture2D> mWarningIcon;
	/** Color of the warning icon for every status that has no color in the members below. */
	UPROPERTY(EditAnywhere, Config)
	FLinearColor mWarningIconColor = FLinearColor(0.783538f, 0.291771f, 0.057805f);
	UPROPERTY(EditAnywhere, Config)
	TMap<EVehicleStatus, FLinearColor> mVehicleStatusWarningColors;
	UPROPERTY(EditAnywhere, Config)
	TMap<EDockingStationStatus, FLinearColor> mDockingStationWarningColors;
	UPROPERTY(EditAnywhere, Config)
	TMap<ETrainStatus, FLinearColor> mTrainStatusWarningColors;
	/** Colors for errors of self-driving trains. They replace the color in mTrainStatusWarningColors. */
	UPROPERTY(EditAnywhere, Config)
	TMap<ESelfDrivingLocomotiveError, FLinearColor> mTrainSelfDrivingErrorWarningColorOverrides;
};
