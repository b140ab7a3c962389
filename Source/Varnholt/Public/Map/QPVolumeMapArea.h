#pragma once

#include "GameFramework/Volume.h"
#include "Templates/SubclassOf.h"
#include "QPVolumeMapArea.generated.h"

class UPrimitiveComponent;
class UQPMapArea;
struct FHitResult;

/** A part of a level that counts as visited once a player was inside. Used for areas that the map's area texture does not distinguish. */
UCLASS()
class VARNHOLT_API AQPVolumeMapArea : public AVolume
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPMapArea> GetMapArea() const { return mMapArea; }

private:
	UFUNCTION()
	void OnPawnEntered(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent,
		int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult);

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPMapArea> mMapArea;
};
