#pragma once

#include "Map/QPMapMarker.h"
#include "UObject/Object.h"
#include "QPMapMarkerWrapper.generated.h"

class AActor;

/** Passes a marker to the map marker window. A wrapper is needed because each window is opened for an object. */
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
