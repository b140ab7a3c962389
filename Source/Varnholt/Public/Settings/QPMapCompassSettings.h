#pragma once

#include "Engine/DeveloperSettings.h"
#include "Internationalization/Text.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPMapCompassSettings.generated.h"

class UStaticMesh;

/** How the map and its markers look. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPMapCompassSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPMapCompassSettings* Get() { return GetDefault<UQPMapCompassSettings>(); }

	/** What stands in the world where a marker is. */
	UFUNCTION(BlueprintPure)
	UStaticMesh* GetMapMarkerMesh() const;

	/** Between these heights lies all that the map can show. */
	UPROPERTY(EditAnywhere, Config)
	float mLowestWorldLocation = -100000.f;
	UPROPERTY(EditAnywhere, Config)
	float mHighestWorldLocation = 100000.f;
	/** Of markers that players have just set. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultStampIconID = 0;
	/** When there are too many. */
	UPROPERTY(EditAnywhere, Config)
	FText mMapMarkerFailedToAddMessage;

protected:
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UStaticMesh> mMapMarkerMesh;
};
