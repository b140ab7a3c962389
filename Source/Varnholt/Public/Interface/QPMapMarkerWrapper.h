#pragma once

#include "Map/QPMapMarker.h"
#include "UObject/Object.h"
#include "QPMapMarkerWrapper.generated.h"

class AActor;

/** What the window for a marker is about. */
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
	/** The player has just set it. */
	UFUNCTION(BlueprintPure)
	bool GetIsNewMarker() const { return mIsNewMarker; }
	/** Where it was set. */
	UFUNCTION(BlueprintPure)
	AActor* GetHitActor() const { return mHitActor; }

private:
	UPROPERTY()
	FMapMarker mMapMarker;
	bool mIsNewMarker = false;
	UPROPERTY(Transient)
	TObjectPtr<AActor> mHitActor;
};
