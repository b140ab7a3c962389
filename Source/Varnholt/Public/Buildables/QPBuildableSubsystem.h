#pragma once

#include "Buildables/QPBuildableOctree.h"
#include "FactoryTick/QPConveyorTickGroup.h"
#include "FactoryTick/QPFactoryTickFunction.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/UniquePtr.h"
#include "QPBuildableSubsystem.generated.h"

class AQPBuildable;
class AQPBuildableConveyorAttachment;
class AQPBuildableConveyorBase;
class AQPBuildableLightSource;
class AQPPlayerController;
enum class EParallelForFlags : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOccluderBuildingConstructed, AQPBuildable*, buildable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOccluderBuildingRemoved, AQPBuildable*, buildable);

/** How often something far away is ticked. */
USTRUCT()
struct FDistanceBasedTickRate
{
	GENERATED_BODY()

	/** Squared once play has begun. */
	UPROPERTY(EditDefaultsOnly)
	float Distance = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float TickRate = 0.f;
};

/**
 * Knows every building of the world and runs their ticks. Each machine has its own; nothing of it is replicated.
 *
 * Buildings add themselves as they begin play and take themselves out as they end it. All of this belongs to the game thread, but
 * for the questions about the running step, which buildings ask from the factory workers.
 */
UCLASS()
class VARNHOLT_API AQPBuildableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPBuildableSubsystem();

	/** Null for a world that is missing, going down, or not the game's. */
	static AQPBuildableSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPBuildableSubsystem* Get(const UObject* worldContext);

	// The registry (QPBuildableSubsystem.cpp).

	void AddBuildable(AQPBuildable* buildable);
	void RemoveBuildable(AQPBuildable* buildable);

	const TArray<TObjectPtr<AQPBuildable>>& GetAllBuildablesRef() const { return mBuildables; }
	/** Appends those of a class or below it, in the order of the registry. */
	UFUNCTION(BlueprintCallable)
	void GetTypedBuildable(TSubclassOf<AQPBuildable> type, TArray<AQPBuildable*>& out_buildables) const;
	/** Appends those whose boxes touch a cube around the place. */
	void GetNearestBuildables(TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius) const;
	/** Appends those that keep rain off and stand within that distance, whatever their height. */
	void GetOcclusionAffectingBuildebles(
		TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius, bool parallel = true) const;
	/** 0 inside the building's box. */
	static float GetDistanceSqToBoundingBox(const FVector& point, const AQPBuildable* buildable);

	AQPPlayerController* GetLocalPlayerController() const;
	/** Whether the player at this machine hosts the game. A dedicated server has no such player: see SimulatesConveyors. */
	bool IsServerSubSystem() const;

	float GetDistanceConsideredClose() const { return mDistanceConsideredClose; }
	int32 GetNumFactoriesNeededForCloseCheck() const { return mNumFactoriesNeededForCloseCheck; }

	// The factory tick (FactoryTick/QPFactoryTick.cpp).

	void RegisterFactoryTickFunction(bool shouldRegister);
	/** Cuts the frame's time into equal steps and runs them. */
	void TickFactory(float dt, ELevelTick tickType);
	/** Which step of the frame this is, from 0. Any thread. */
	static uint8 GetCurrentSubStepIteration() { return mCurrentSubStep; }
	static uint8 GetLastSubStepIteration() { return mCurrentSubStepMax; }
	/** For what buildings do once a frame. Any thread. */
	static bool IsLastFactorySubStep() { return mCurrentSubStep == mCurrentSubStepMax; }
	/** Seconds that this factory has run. */
	float GetFactorySimulationTime() const { return mFactorySimulationTime; }

	// Lines of conveyors (FactoryTick/QPConveyorTickGroups.cpp).

	void AddConveyor(AQPBuildableConveyorBase* conveyor);
	void RemoveConveyor(AQPBuildableConveyorBase* conveyor);
	/** Sorts a line anew after something was built into the middle of it. */
	void SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor);
	const TArray<TUniquePtr<FConveyorTickGroup>>& GetConveyorTickGroups() const { return mConveyorTickGroup; }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	bool ShouldSave_Implementation() const override { return true; }

	UPROPERTY(BlueprintAssignable)
	FOnOccluderBuildingConstructed mOnOccluderBuildingAdded;
	UPROPERTY(BlueprintAssignable)
	FOnOccluderBuildingRemoved mOnOccluderBuildingRemoved;

private:
	/** Things of one kind, dealt out to the workers in groups. Built again at the next tick after a change. */
	template <typename T>
	struct TTickGroups
	{
		TArray<TArray<T*>> Groups;
		bool IsDirty = true;

		/** Deals them out in turn, if anything has changed. */
		void Update(const TArray<T*>& all, int32 groupCount)
		{
			if (Exchange(IsDirty, false))
			{
				Clear(groupCount);
				for (int32 index = 0; index < all.Num(); ++index)
				{
					Groups[index % groupCount].Add(all[index]);
				}
			}
		}
		void Clear(int32 groupCount)
		{
			Groups.SetNum(groupCount);
			for (TArray<T*>& group : Groups)
			{
				group.Reset();
			}
		}
	};

	void TickFactoryActors(float dt);
	void TickConveyors(float dt, EParallelForFlags flags);
	void SetTickGroupCount(int32 count);
	void AddToTickGroup(AQPBuildable* buildable);
	void RemoveFromTickGroup(AQPBuildable* buildable);

	/** Whether belts move here: on a host, a dedicated server and in a game of one's own. */
	bool SimulatesConveyors() const;
	void AssignConveyorTickOrder(int32 bucket);
	/** True when the line is gone with its last conveyor. */
	bool RemoveConveyorFromBucket(AQPBuildableConveyorBase* conveyor);
	void RemoveAndSplitConveyorBucket(AQPBuildableConveyorBase* conveyor);
	void RemoveConveyorBucket(int32 bucket);
	void RebuildConveyorBucketGroups(bool balanceLoad);

	static uint8 mCurrentSubStep;
	static uint8 mCurrentSubStepMax;

	/** How near a building has to be for a place to count as near a base, and how many of them it takes. */
	UPROPERTY(EditDefaultsOnly)
	float mDistanceConsideredClose = 15000.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumFactoriesNeededForCloseCheck = 5;

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
	FQPBuildableOctree mBuildableOctree;
	TArray<AQPBuildableLightSource*> mLightSources;
	TArray<AQPBuildable*> mOccluderBuildables;

	TArray<AQPBuildable*> mFactoryBuildings;
	TTickGroups<AQPBuildable> mFactoryBuildingGroups;
	TArray<AQPBuildableConveyorAttachment*> mConveyorAttachments;
	TTickGroups<AQPBuildableConveyorAttachment> mConveyorAttachmentGroups;

	/** A conveyor's bucket id is an index here. */
	TArray<TUniquePtr<FConveyorTickGroup>> mConveyorTickGroup;
	TTickGroups<FConveyorTickGroup> mConveyorBucketGroups;
	/** Lines that one building feeds stay together for good, whatever their loads. */
	TMap<const AQPBuildable*, int32> mBuildableToSharedBucketIndexMap;

	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;
	UPROPERTY(EditDefaultsOnly)
	TArray<FDistanceBasedTickRate> mDistanceBasedTickRate;
	int32 mCurrentTickGroupCount = 0;
	float mFactorySimulationTime = 0.f;
};
