#pragma once

#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCrashSiteDebris.generated.h"

class AQPCrashSiteDebrisActor;
class AQPDropPod;

/** Where an item of the cargo lies, as the site sees it. */
USTRUCT()
struct VARNHOLT_API FSimulatedItemDropTransform
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FTransform ItemDropTransform;
};

/** The place where a drop pod came down. Maps say what lies where. */
UCLASS()
class VARNHOLT_API AQPCrashSiteDebris : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCrashSiteDebris();

	/** Each takes one item of the pod's cargo. */
	const TArray<FSimulatedItemDropTransform>& GetItemDropLocations() const { return mSavedItemDropSpawnLocations; }

	bool ShouldSave_Implementation() const override { return true; }
	/** Never to be asked. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPDropPod> mLinkedDropPod;
	UPROPERTY(EditAnywhere)
	TArray<TSoftObjectPtr<AQPCrashSiteDebrisActor>> mSavedSimulatedDebrisActors;
	UPROPERTY(EditAnywhere)
	TArray<FSimulatedItemDropTransform> mSavedItemDropSpawnLocations;
};
