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

/** A cardinal direction, and its look on the compass. */
USTRUCT()
struct VARNHOLT_API FCompassCardinalDirection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FVector2D CardinalDirection = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<UTexture2D> CardinalDirectionTexture;
	/** Height of the texture above the middle of the compass strip. */
	UPROPERTY(EditAnywhere)
	float CompassHeightOffset = 0.f;
	UPROPERTY(EditAnywhere)
	FVector2D ImageSize = FVector2D::ZeroVector;
};

/** Look of the compass, the map and the map markers. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPMapCompassSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPMapCompassSettings* Get() { return GetDefault<UQPMapCompassSettings>(); }

	UFUNCTION(BlueprintPure)
	UStaticMesh* GetMapMarkerMesh() const;
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetMapMarkerDefaultMaterial() const;
	// Appearance of markers that a player has highlighted for the other players
	UFUNCTION(BlueprintPure)
	UStaticMesh* GetHighlightedMarkerMesh() const;
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetHighlightedMarkerMaterial() const;
	/** Null if the heights of the world have not been recorded. */
	UQPWorldHeightData* GetWorldHeightData() const;

	/** Range of heights that the map can show, in cm. */
	UPROPERTY(EditAnywhere, Config)
	float mLowestWorldLocation = -100000.f;
	UPROPERTY(EditAnywhere, Config)
	float mHighestWorldLocation = 100000.f;
	/** Distance up to which the compass shows each kind of actor. Kinds without an entry are visible from everywhere. */
	UPROPERTY(EditAnywhere, Config)
	TMap<ECompassViewDistance, float> mCompassViewDistances;
	UPROPERTY(EditAnywhere, Config)
	TArray<FCompassCardinalDirection> mCompassCardinalDirections;
	UPROPERTY(EditAnywhere, Config)
	FVector2D mCompassIconSize = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultStampIconID = 0;
	/** Icon of markers that were beacons in older saves. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMigratedBeaconIconID = 0;
	UPROPERTY(EditAnywhere, Config)
	FVector mHighlightMarkerMeshScale = FVector::OneVector;
	/** Message to a player who cannot add a marker, because there are too many. */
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
