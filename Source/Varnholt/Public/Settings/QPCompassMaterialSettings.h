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
	/** What it is called on the compass. */
	UPROPERTY(EditAnywhere, Config)
	FText mPlayerPingText;

	// Resource nodes that somebody has found.

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mResourceCompassMaterial;
	/** The middle of a well. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mFrackingNodeCompassMaterial;
	/** Several nodes in one mark. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mClusterResourceCompassMaterial;
	/** Takes the metres to the player, and the name. */
	UPROPERTY(EditAnywhere, Config)
	FText mResourceNodeDistanceToPlayerText;
	/** Drawn around a mark that a scanner has just found: how large, and for how many seconds each time and in all. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mResourceScannerPingEffectMaterial;
	UPROPERTY(EditAnywhere, Config)
	FVector2f mResourceScannerPingEffectImageSize = FVector2f(400.f, 400.f);
	UPROPERTY(EditAnywhere, Config)
	float mResourceScannerPingEffectLoopTime = 0.5f;
	UPROPERTY(EditAnywhere, Config)
	float mResourceScannerPingEffectTotalTime = 2.f;
	/** The size of marks at the player's feet, and from the distance below on. */
	UPROPERTY(EditAnywhere, Config)
	float mResourceCompassDistanceNearScale = 1.5f;
	UPROPERTY(EditAnywhere, Config)
	float mResourceCompassDistanceFarScale = 0.5f;
	UPROPERTY(EditAnywhere, Config)
	float mResourceMaxCompassDistance = 50000.f;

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
	UPROPERTY(EditAnywhere, Config)
	TMap<ETrainStatus, FLinearColor> mTrainStatusWarningColors;
	/** In place of the above, for trains that drive themselves. */
	UPROPERTY(EditAnywhere, Config)
	TMap<ESelfDrivingLocomotiveError, FLinearColor> mTrainSelfDrivingErrorWarningColorOverrides;
};
