// Passes of the factory tick, one after the other. Each pass ticks one kind of building in parallel.

#include "Async/ParallelFor.h"
#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "HAL/IConsoleManager.h"
#include "Machines/QPBuildableFactory.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

#pragma clang diagnostic ignored "-Winvalid-offsetof"

/** Offsets of the members that a building's Factory_Tick reads first. They are prefetched. */
struct FFetchedAhead
{
	static constexpr size_t LineOfMemory = 64;
	static constexpr uint16 Machine = offsetof(AQPBuildableFactory, mIsProductionPaused);
	static constexpr size_t Power = offsetof(UQPPowerInfoComponent, mHasPower);

	static_assert(sizeof(AQPBuildableFactory) - Machine <= 2 * LineOfMemory, "Of a machine, three lines are fetched at most");
	static_assert(
		offsetof(UQPPowerInfoComponent, mIsSimulated) - Power < sizeof(uint64), "The answer of the grid is read at once");
};

namespace
{
	constexpr uint32 TickVariableFlags = ECVF_RenderThreadSafe | ECVF_Scalability;

	TAutoConsoleVariable<int32> UseParallelTick(
		TEXT("t.UseParallelTick"), 1, TEXT("Enable / Disable All Tick Parallelization\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseParallelBuildableTick(TEXT("t.UseParallelBuildableTick"), 1,
		TEXT("Enable / Disable Factory Buildable Tick Parallelization\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> FactoryTickUnbalanced(TEXT("t.FactoryTickUnbalanced"), 1,
		TEXT("ZRT: Run factory parallel for loop in unbalanced mode \n0 = false, 1 = true"), TickVariableFlags);
	TAutoConsoleVariable<int32> ParallelTickGroupSize(TEXT("t.ParallelTickGroupSize"), 100,
		TEXT("Specify the quantity of groups to use when parallelizing ticks\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseGroupedBuildings(TEXT("t.UseGroupedParallelFactoryBuildingsTick"), 1,
		TEXT("Enable / Disable Grouping of factory buildings to create longer threads\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseGroupedAttachments(TEXT("t.UseGroupedParallelAttachmentsTick"), 1,
		TEXT("Enable / Disable Grouping of attachments to create longer threads\n"), TickVariableFlags);

	// These variables have no effect, but configuration files may set them. t.UseParallelTick and t.UseParallelBuildableTick apply instead.
	TAutoConsoleVariable<int32> UseParallelAttachmentTick(TEXT("t.UseParallelAttachmentTick"), 1,
		TEXT("Enable / Disable Conveyor Attachment Tick Parallelization\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseParallelConveyorTick(
		TEXT("t.UseParallelConveyorTick"), 1, TEXT("Enable / Disable Conveyor Tick Parallelization\n"), TickVariableFlags);

	constexpr int32 PrefetchDistance = 14;
	/** Maximum number of buildings that a worker thread ticks at a time. Small enough to spread the work evenly. */
	constexpr int32 LargestSlice = 200;
	/** Maximum number of groups into which buildings and conveyor lines are divided. Each group costs memory, even if it is empty. */
	constexpr int32 MostGroups = 10'000;

	void RunTasks(int32 count, EParallelForFlags flags, TFunctionRef<void(int32)> task)
	{
		ParallelFor(TEXT("ParallelFor Task"), count, 1, task, flags);
	}

	/** Prefetches what the next tick reads first: the object's first bytes and the members at offset `hotPlace`. */
	void Prefetch(const AQPBuildable* building, uint16 hotPlace)
	{
		__builtin_prefetch(building);
		const char* const hot = reinterpret_cast<const char*>(building) + hotPlace;
		__builtin_prefetch(hot);
		if (hotPlace != sizeof(AQPBuildable))
		{
			__builtin_prefetch(hot + 62);
			__builtin_prefetch(hot + 124);
		}
	}

	/** Prefetches the power info, which a machine's step reads first. The machine itself has to be in the cache already. */
	void PrefetchPower(const AQPBuildable* building, uint16 hotPlace)
	{
		if (hotPlace != sizeof(AQPBuildable))
		{
			if (const UQPPowerInfoComponent* const info = static_cast<const AQPBuildableFactory*>(building)->GetPowerInfo())
			{
				__builtin_prefetch(reinterpret_cast<const char*>(info) + FFetchedAhead::Power);
			}
		}
	}

	uint16 FindHotPlace(const AQPBuildable* building)
	{
		return building->IsA<AQPBuildableFactory>() ? FFetchedAhead::Machine : sizeof(AQPBuildable);
	}

	/** Ticks all buildings in `slices`, with one parallel task for each slice. */
	template <typename SlicesType, typename Tick>
	void RunPass(const SlicesType& slices, EParallelForFlags flags, const Tick& tick)
	{
		RunTasks(slices.Cuts.Num() - 1, flags,
			[&](int32 slice)
			{
				int32 index = slices.Cuts[slice];
				const int32 end = slices.Cuts[slice + 1];
				// Buildings are spread over the memory. Prefetching the next ones hides most of the waiting time.
				for (; index < end - PrefetchDistance; ++index)
				{
					Prefetch(slices.Order[index + PrefetchDistance], slices.HotPlaces[index + PrefetchDistance]);
					PrefetchPower(slices.Order[index + PrefetchDistance / 2], slices.HotPlaces[index + PrefetchDistance / 2]);
					tick(slices.Order[index]);
				}
				for (; index < end; ++index)
				{
					tick(slices.Order[index]);
				}
			});
	}

	void TickConveyors(const FQPConveyorLines& lines, float dt, EParallelForFlags flags)
	{
		// `dt` is 0 on a client that waits until the server's factory time has caught up.
		if (const TArray<AQPConveyorChainActor*>& chains = lines.GetChainsOfClient(); !chains.IsEmpty() && dt > 0)
		{
			RunTasks(chains.Num(), flags, [&](int32 index) { chains[index]->Factory_Tick(dt); });
		}
		if (lines.GetLines().IsEmpty())
		{
			return;
		}
		const TArray<FQPConveyorLines::FWorkerGroup>& groups = lines.GetWorkerGroups();
		RunTasks(groups.Num(), flags,
			[&](int32 group)
			{
				for (const FConveyorTickGroup* const line : groups[group].Lines)
				{
					line->ChainActor->Factory_Tick(dt);
				}
			});
	}

	/** Calls the function for all buildings that are connected directly, without a conveyor in between. */
	void ForEachJoined(const AQPBuildable* building, TFunctionRef<void(AQPBuildable*)> function)
	{
		building->ForEachComponent<UQPFactoryConnectionComponent>(false,
			[&](const UQPFactoryConnectionComponent* connection)
			{
				const UQPFactoryConnectionComponent* const other = connection->GetConnection();
				AQPBuildable* const neighbour = other ? other->GetOuterBuildable() : nullptr;
				if (neighbour && !neighbour->IsA<AQPBuildableConveyorBase>())
				{
					function(neighbour);
				}
			});
	}
}

template <typename T>
void AQPBuildableSubsystem::TTickSlices<T>::Update(const TArray<T*>& all, int32 sliceSize, const TSet<AQPBuildable*>& joined)
{
	if (!Exchange(IsDirty, false) && sliceSize == SliceSize)
	{
		return;
	}
	SliceSize = sliceSize;
	Order.Reset(all.Num());
	Cuts.Reset();
	Cuts.Add(0);
	const auto mayCut = [this]
	{
		if (Order.Num() - Cuts.Last() >= SliceSize)
		{
			Cuts.Add(Order.Num());
		}
	};

	// Adds rows of connected buildings first, so that one task ticks a whole row. Skips buildings that are not in `all`.
	TSet<AQPBuildable*> found;
	TArray<AQPBuildable*> row;
	for (AQPBuildable* const first : joined)
	{
		row.Reset();
		const auto add = [&](AQPBuildable* building)
		{
			if (!found.Contains(building))
			{
				found.Add(building);
				row.Add(building);
			}
		};
		add(first);
		for (int32 index = 0; index < row.Num(); ++index)
		{
			AQPBuildable* const building = row[index];
			if (all.IsValidIndex(building->mIndexInTicked) && all[building->mIndexInTicked] == building)
			{
				Order.Add(static_cast<T*>(building));
			}
			ForEachJoined(building, add);
		}
		mayCut();
	}
	for (T* const building : all)
	{
		if (found.IsEmpty() || !found.Contains(building))
		{
			Order.Add(building);
			mayCut();
		}
	}
	if (Cuts.Last() != Order.Num())
	{
		Cuts.Add(Order.Num());
	}
	HotPlaces.Reset(Order.Num());
	for (const T* const building : Order)
	{
		HotPlaces.Add(FindHotPlace(building));
	}
}

uint8 AQPBuildableSubsystem::mCurrentSubStep = 0;
uint8 AQPBuildableSubsystem::mCurrentSubStepMax = 0;

void AQPBuildableSubsystem::RegisterFactoryTickFunction(bool shouldRegister)
{
	check(!IsTemplate());
	if (!shouldRegister)
	{
		mFactoryTickFunction.UnRegisterTickFunction();
	}
	else if (mFactoryTickFunction.bCanEverTick)
	{
		mFactoryTickFunction.Target = this;
		mFactoryTickFunction.SetTickFunctionEnable(
			mFactoryTickFunction.bStartWithTickEnabled || mFactoryTickFunction.IsTickFunctionEnabled());
		mFactoryTickFunction.RegisterTickFunction(GetLevel());
	}
}

void AQPBuildableSubsystem::TickFactory(float dt, ELevelTick tickType)
{
	if (tickType == LEVELTICK_ViewportsOnly || !IsValid(this) || !GetWorld())
	{
		return;
	}
	const FFactorySteps steps = UQPFactoryTickSettings::CutTime(dt);
	mFactorySimulationTime += steps.Time;
	mCurrentSubStepMax = uint8(steps.Count - 1);
	for (int32 index = 0; index < steps.Count; ++index)
	{
		mCurrentSubStep = uint8(index);
		TickFactoryActors(steps.GetLength());
	}
}

void AQPBuildableSubsystem::TickFactoryActors(float dt)
{
	EParallelForFlags flags = EParallelForFlags::ForceSingleThread;
	if (UseParallelTick.GetValueOnGameThread() && UseParallelBuildableTick.GetValueOnGameThread())
	{
		flags = FactoryTickUnbalanced.GetValueOnGameThread() ? EParallelForFlags::Unbalanced : EParallelForFlags::None;
	}
	SetTickGroupCount(FMath::Clamp(ParallelTickGroupSize.GetValueOnGameThread(), 1, MostGroups));

	mConveyorLines->Update(mCurrentTickGroupCount);

	const auto getSliceSize = [this](int32 count, const TAutoConsoleVariable<int32>& isGrouped)
	{
		return isGrouped.GetValueOnGameThread()
				   ? FMath::Clamp(FMath::DivideAndRoundUp(count, mCurrentTickGroupCount), 1, LargestSlice)
				   : 1;
	};
	mFactoryBuildingSlices.Update(
		mFactoryBuildings, getSliceSize(mFactoryBuildings.Num(), UseGroupedBuildings), mJoinedBuildings);
	RunPass(mFactoryBuildingSlices, flags, [dt](AQPBuildable* building) { building->Factory_Tick(dt); });
	mConveyorAttachmentSlices.Update(
		mConveyorAttachments, getSliceSize(mConveyorAttachments.Num(), UseGroupedAttachments), mJoinedBuildings);
	RunPass(mConveyorAttachmentSlices, flags, [dt](AQPBuildableConveyorAttachment* attachment) { attachment->Factory_Tick(dt); });

	AQPConveyorChainSubsystem* const clock = AQPConveyorChainSubsystem::Get(GetWorld());
	if (!mConveyorLines->IsSimulated())
	{
		dt = clock ? clock->AdvanceClientTime(dt, !mConveyorLines->GetChainsOfClient().IsEmpty()) : 0.f;
	}
	else if (clock)
	{
		clock->AddServerTickTime(dt);
	}
	TickConveyors(*mConveyorLines, dt, flags);
}

void AQPBuildableSubsystem::SetTickGroupCount(int32 count)
{
	if (count != mCurrentTickGroupCount)
	{
		mCurrentTickGroupCount = count;
		UE_LOG(LogFactory, Log, TEXT("Num worker threads: %i"), FTaskGraphInterface::Get().GetNumWorkerThreads());
	}
}

// Assigning buildings to tick groups

void AQPBuildableSubsystem::AddJoinedBuildings(AQPBuildable* one, AQPBuildable* other)
{
	// Skips buildings that do not tick yet. AddToTickGroup calls this function again when they start to tick.
	for (AQPBuildable* const building : {one, other})
	{
		if (building->mIndexInTicked != INDEX_NONE)
		{
			mJoinedBuildings.Add(building);
			mFactoryBuildingSlices.IsDirty = true;
			mConveyorAttachmentSlices.IsDirty = true;
		}
	}
}

void AQPBuildableSubsystem::AddToTickGroup(AQPBuildable* buildable)
{
	check(buildable);
	if (AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(buildable))
	{
		mConveyorLines->AddConveyor(conveyor);
	}
	else if (AQPBuildableConveyorAttachment* const attachment = Cast<AQPBuildableConveyorAttachment>(buildable))
	{
		Enter(mConveyorAttachments, &AQPBuildable::mIndexInTicked, attachment);
		mConveyorAttachmentSlices.IsDirty = true;
	}
	else
	{
		Enter(mFactoryBuildings, &AQPBuildable::mIndexInTicked, buildable);
		mFactoryBuildingSlices.IsDirty = true;
	}
	if (buildable->mIndexInTicked != INDEX_NONE)
	{
		ForEachJoined(buildable, [&](AQPBuildable* neighbour) { AddJoinedBuildings(buildable, neighbour); });
	}
}

// Server operators search their logs for the exact text of these assertions, including the spaces.
// clang-format off
void AQPBuildableSubsystem::RemoveFromTickGroup(AQPBuildable* buildable)
{
	mJoinedBuildings.Remove(buildable);
	if (AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(buildable))
	{
		mConveyorLines->RemoveConveyor(conveyor);
	}
	else if (buildable->IsA<AQPBuildableConveyorAttachment>())
	{
		if (!Leave(mConveyorAttachments, &AQPBuildable::mIndexInTicked, buildable))
		{
			check(mConveyorAttachments.Contains( buildable ));
		}
		mConveyorAttachmentSlices.IsDirty = true;
	}
	else
	{
		if (!Leave(mFactoryBuildings, &AQPBuildable::mIndexInTicked, buildable))
		{
			check(mFactoryBuildings.Contains( buildable ));
		}
		mFactoryBuildingSlices.IsDirty = true;
	}
}
// clang-format on
