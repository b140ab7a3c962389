#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "UObject/SoftObjectPtr.h"
#include "QPWorldPartitionContentBundle.generated.h"

/** Content that a module adds to a map. It is removed together with the module. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPWorldPartitionContentBundle : public UObject
{
	GENERATED_BODY()
public:
	FSimpleMulticastDelegate& OnBeginDestroy() { return mOnBeginDestroy; }
	void BeginDestroy() override
	{
		mOnBeginDestroy.Broadcast();
		Super::BeginDestroy();
	}

private:
	FSimpleMulticastDelegate mOnBeginDestroy;
};

/** Stores the content bundles that modules have added to a world. */
UCLASS()
class VARNHOLT_API UQPWorldPartitionContentBundleSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	TMap<TSoftObjectPtr<UQPWorldPartitionContentBundle>, TObjectPtr<UQPWorldPartitionContentBundle>> mActiveContentBundles;
};
