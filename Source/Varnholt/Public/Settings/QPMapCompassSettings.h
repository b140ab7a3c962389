#pragma once

#include "Engine/DeveloperSettings.h"
#include "Internationalization/Text.h"
#include "Map/QPActorRepresentationInterface.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPMapCompassSettings.generated.h"

class UMaterialInterface;
class UQPWorldHeightData;
class UStaticMesh;
class UTexture2D;

/** A direction of the world, and how the compass shows it. */
USTRUCT()
struct VARNHOLT_API FCompassCardinalDirection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FVector2D CardinalDirection = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<UTexture2D> CardinalDirectionTexture;
	/** Above the middle of the strip. */
	UPROPERTY(EditAnywhere)
	float CompassHeightOffset = 0.f;
	UPROPERTY(EditAnywhere)
	FVector2D ImageSize = FVector2D::ZeroVector;
};

/** How compass, map and its markers look. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPMapCompassSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPMapCompassSettings* Get() { return GetDefault<UQPMapCompassSettings>(); }

	/** What stands in the world where a marker is. */
	UFUNCTION(BlueprintPure)
	UStaticMesh* GetMapMarkerMesh() const;
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetMapMarkerDefaultMaterial() const;
	// What stands where a player points at something.
	UFUNCTION(BlueprintPure)
	UStaticMesh* GetHighlightedMarkerMesh() const;
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetHighlightedMarkerMaterial() const;
	/** Null where nobody has measured the ground. */
	UQPWorldHeightData* GetWorldHeightData() const;

	/** Between these heights lies all that the map can show. */
	UPROPERTY(EditAnywhere, Config)
	float mLowestWorldLocation = -100000.f;
	UPROPERTY(EditAnywhere, Config)
	float mHighestWorldLocation = 100000.f;
	/** From how far the compass shows each kind; those without an entry from everywhere. */
	UPROPERTY(EditAnywhere, Config)
	TMap<ECompassViewDistance, float> mCompassViewDistances;
	UPROPERTY(EditAnywhere, Config)
	TArray<FCompassCardinalDirection> mCompassCardinalDirections;
	UPROPERTY(EditAnywhere, Config)
	FVector2D mCompassIconSize = FVector2D::ZeroVector;
	/** Of markers that players have just set. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultStampIconID = 0;
	/** Of markers that were beacons in older saves. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMigratedBeaconIconID = 0;
	UPROPERTY(EditAnywhere, Config)
	FVector mHighlightMarkerMeshScale = FVector::OneVector;
	/** When there are too many. */
	UPROPERTY(EditAnywhere, Config)
	FText mMapMarkerFailedToAddMessage;

protected:
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UStaticMesh> mMapMarkerMesh;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mMapMarkerMaterial;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UStaticMesh> mHighlightedMarkerMesh;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UMaterialInterface> mHighlightedMarkerMaterial;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UQPWorldHeightData> mWorldHeightData;
};
