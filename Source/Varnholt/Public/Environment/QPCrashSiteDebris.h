#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCrashSiteDebris.generated.h"

class AQPCrashSiteDebrisActor;
class AQPDropPod;

/** Place for an item of the cargo, relative to the crash site. */
USTRUCT()
struct VARNHOLT_API FSimulatedItemDropTransform
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FTransform ItemDropTransform;
};

/** Site where a drop pod crashed. The map defines what lies where. */
UCLASS()
class VARNHOLT_API AQPCrashSiteDebris : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCrashSiteDebris();

	/** Each place holds one item of the drop pod's cargo. */
	const TArray<FSimulatedItemDropTransform>& GetItemDropLocations() const { return mSavedItemDropSpawnLocations; }

	bool ShouldSave_Implementation() const override { return true; }
	/** Must not be called. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPDropPod> mLinkedDropPod;
	UPROPERTY(EditAnywhere)
	TArray<TSoftObjectPtr<AQPCrashSiteDebrisActor>> mSavedSimulatedDebrisActors;
	UPROPERTY(EditAnywhere)
	TArray<FSimulatedItemDropTransform> mSavedItemDropSpawnLocations;
};
