#pragma once

#include "Map/QPMapMarker.h"
#include "UObject/Object.h"
#include "QPMapMarkerWrapper.generated.h"

class AActor;

/** The marker that the map marker window shows. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPMapMarkerWrapper : public UObject
{
	GENERATED_BODY()
public:
	void Setup(const FMapMarker& mapMarker, bool isNewMarker, AActor* hitActor)
	{
		mMapMarker = mapMarker;
		mIsNewMarker = isNewMarker;
		mHitActor = hitActor;
	}

	UFUNCTION(BlueprintPure)
	FMapMarker GetMapMarker() const { return mMapMarker; }
	/** True if the player has just placed the marker. */
	UFUNCTION(BlueprintPure)
	bool GetIsNewMarker() const { return mIsNewMarker; }
	/** Actor on which the marker was placed. */
	UFUNCTION(BlueprintPure)
	AActor* GetHitActor() const { return mHitActor; }

private:
	UPROPERTY()
	FMapMarker mMapMarker;
	bool mIsNewMarker = false;
	UPROPERTY(Transient)
	TObjectPtr<AActor> mHitActor;
};
