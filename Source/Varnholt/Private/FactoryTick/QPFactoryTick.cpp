// The passes of the factory tick: each kind of building in a parallel pass of its own, one pass after the other.

#include "Async/ParallelFor.h"
#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Engine/World.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "HAL/IConsoleManager.h"
#include "VarnholtLog.h"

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
	TAutoConsoleVariable<int32> UseGroupedConveyors(TEXT("t.UseGroupedParallelConveyorsTick"), 1,
		TEXT("Enable / Disable Grouping of conveyors to create longer threads\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseConveyorLoadBalancing(TEXT("t.UseParallelConveyorLoadBalancing"), 1,
		TEXT("Enable / Disable load balancing across conveyor groups\n"), TickVariableFlags);

	// Kept for configurations that name them; the two switches above decide for all passes.
	TAutoConsoleVariable<int32> UseParallelAttachmentTick(TEXT("t.UseParallelAttachmentTick"), 1,
		TEXT("Enable / Disable Conveyor Attachment Tick Parallelization\n"), TickVariableFlags);
	TAutoConsoleVariable<int32> UseParallelConveyorTick(
		TEXT("t.UseParallelConveyorTick"), 1, TEXT("Enable / Disable Conveyor Tick Parallelization\n"), TickVariableFlags);

	// For the pipes, which have a tick of their own.
	TAutoConsoleVariable<int32> UseParallelPipeSimulation(TEXT("t.UseParallelPipeSimulation"), 1,
		TEXT("ZRT: Enable / Disable All Pipe Simulation Parallelization\n"), TickVariableFlags);

	/** Without configuration, steps as a machine of ordinary speed can run them. */
	constexpr float DefaultStep = 0.05f;
	constexpr int32 DefaultStepCount = 5;
	constexpr int32 PrefetchDistance = 8;
	constexpr int32 PieceSize = 200;
	/** Steps are counted in a byte. */
	constexpr int32 MostSteps = 256;

	void RunTasks(int32 count, EParallelForFlags flags, TFunctionRef<void(int32)> task)
	{
		ParallelFor(TEXT("ParallelFor Task"), count, 1, task, flags);
	}

	/** Ticks everything of one kind: a group at a time, so that a worker has a long run of work, or each thing by itself. */
	template <typename T, typename Tick>
	void RunPass(
		const TArray<T*>& all, const TArray<TArray<T*>>& groups, bool isGrouped, EParallelForFlags flags, const Tick& tick)
	{
		if (!isGrouped)
		{
			RunTasks(all.Num(), flags, [&](int32 index) { tick(all[index]); });
			return;
		}
		// Things are dealt out in turn: where there are few, the last groups are empty. Large groups go to the workers in pieces, so that
		// none of them waits long for the last ones.
		const int32 groupCount = FMath::Min(groups.Num(), all.Num());
		int32 pieceBits = 0;
		while (all.Num() > (groupCount * PieceSize) << pieceBits)
		{
			++pieceBits;
		}
		RunTasks(groupCount << pieceBits, flags,
			[&](int32 task)
			{
				const TArray<T*>& items = groups[task >> pieceBits];
				const int32 piece = task & ((1 << pieceBits) - 1);
				int32 index = (items.Num() * piece) >> pieceBits;
				const int32 end = (items.Num() * (piece + 1)) >> pieceBits;
				// Buildings lie all over the memory: fetching those to come hides most of the wait for them.
				for (; index < end - PrefetchDistance; ++index)
				{
					__builtin_prefetch(items[index + PrefetchDistance]);
					tick(items[index]);
				}
				for (; index < end; ++index)
				{
					tick(items[index]);
				}
			});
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
	const UQPFactoryTickSettings* const settings = GetDefault<UQPFactoryTickSettings>();
	const float longestStep = settings->mMaxFactoryDeltaTime > 0.f ? settings->mMaxFactoryDeltaTime : DefaultStep;
	const int32 mostSteps = settings->mMaxSubsteps >= 1 ? FMath::Min(settings->mMaxSubsteps, MostSteps) : DefaultStepCount;

	const float time = FMath::Min(float(mostSteps) * longestStep, dt);
	mFactorySimulationTime += time;
	const int32 stepCount = FMath::Max(FMath::Min(FMath::CeilToInt(time / longestStep), mostSteps), 1);
	mCurrentSubStepMax = uint8(stepCount - 1);
	const float step = time / float(stepCount);
	for (int32 index = 0; index < stepCount; ++index)
	{
		mCurrentSubStep = uint8(index);
		TickFactoryActors(step);
	}
}

void AQPBuildableSubsystem::TickFactoryActors(float dt)
{
	EParallelForFlags flags = EParallelForFlags::ForceSingleThread;
	if (UseParallelTick.GetValueOnGameThread() && UseParallelBuildableTick.GetValueOnGameThread())
	{
		flags = FactoryTickUnbalanced.GetValueOnGameThread() ? EParallelForFlags::Unbalanced : EParallelForFlags::None;
	}
	SetTickGroupCount(FMath::Max(1, ParallelTickGroupSize.GetValueOnGameThread()));

	const bool areBuildingsGrouped = UseGroupedBuildings.GetValueOnGameThread() != 0;
	if (areBuildingsGrouped)
	{
		mFactoryBuildingGroups.Update(mFactoryBuildings, mCurrentTickGroupCount);
	}
	RunPass(mFactoryBuildings, mFactoryBuildingGroups.Groups, areBuildingsGrouped, flags,
		[dt](AQPBuildable* building) { building->Factory_Tick(dt); });

	const bool areAttachmentsGrouped = UseGroupedAttachments.GetValueOnGameThread() != 0;
	if (areAttachmentsGrouped)
	{
		mConveyorAttachmentGroups.Update(mConveyorAttachments, mCurrentTickGroupCount);
	}
	RunPass(mConveyorAttachments, mConveyorAttachmentGroups.Groups, areAttachmentsGrouped, flags,
		[dt](AQPBuildableConveyorAttachment* attachment) { attachment->Factory_Tick(dt); });

	AQPConveyorChainSubsystem* const chains = AQPConveyorChainSubsystem::Get(GetWorld());
	if (chains && SimulatesConveyors())
	{
		chains->AddServerTickTime(dt);
	}
	else if (chains)
	{
		chains->AdvanceClientTime(dt);
	}
	TickConveyors(dt, flags);
}

void AQPBuildableSubsystem::TickConveyors(float dt, EParallelForFlags flags)
{
	if (mConveyorTickGroup.IsEmpty())
	{
		return;
	}
	const bool canSaveUpTicks = !GetWorld()->IsNetMode(NM_Client);
	const auto tickLine = [dt, canSaveUpTicks](const FConveyorTickGroup& line)
	{
		for (AQPBuildableConveyorBase* const conveyor : line.Conveyors)
		{
			if (canSaveUpTicks && conveyor->IsStalled())
			{
				conveyor->AddStalledTime(dt);
			}
			else
			{
				conveyor->Factory_Tick(dt);
			}
		}
	};

	if (!UseGroupedConveyors.GetValueOnGameThread())
	{
		RunTasks(mConveyorTickGroup.Num(), flags, [&](int32 index) { tickLine(*mConveyorTickGroup[index]); });
		return;
	}
	if (mConveyorBucketGroups.IsDirty)
	{
		RebuildConveyorBucketGroups(UseConveyorLoadBalancing.GetValueOnGameThread() != 0);
	}
	RunTasks(mConveyorBucketGroups.Groups.Num(), flags,
		[&](int32 group)
		{
			for (const FConveyorTickGroup* const line : mConveyorBucketGroups.Groups[group])
			{
				tickLine(*line);
			}
		});
}

void AQPBuildableSubsystem::SetTickGroupCount(int32 count)
{
	if (count != mCurrentTickGroupCount)
	{
		mFactoryBuildingGroups.IsDirty = true;
		mConveyorAttachmentGroups.IsDirty = true;
		mConveyorBucketGroups.IsDirty = true;
		mCurrentTickGroupCount = count;
		UE_LOG(LogFactory, Log, TEXT("Num worker threads: %i"), FTaskGraphInterface::Get().GetNumWorkerThreads());
	}
}

// Who is ticked in which pass.

void AQPBuildableSubsystem::AddToTickGroup(AQPBuildable* buildable)
{
	check(buildable);
	if (AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(buildable))
	{
		mConveyorBucketGroups.IsDirty = true;
		AddConveyor(conveyor);
	}
	else if (AQPBuildableConveyorAttachment* const attachment = Cast<AQPBuildableConveyorAttachment>(buildable))
	{
		Enter(mConveyorAttachments, &AQPBuildable::mIndexInTicked, attachment);
		mConveyorAttachmentGroups.IsDirty = true;
	}
	else
	{
		Enter(mFactoryBuildings, &AQPBuildable::mIndexInTicked, buildable);
		mFactoryBuildingGroups.IsDirty = true;
	}
}

// clang-format off
void AQPBuildableSubsystem::RemoveFromTickGroup(AQPBuildable* buildable)
{
	if (AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(buildable))
	{
		RemoveConveyor(conveyor);
		mConveyorBucketGroups.IsDirty = true;
	}
	else if (buildable->IsA<AQPBuildableConveyorAttachment>())
	{
		if (!Leave(mConveyorAttachments, &AQPBuildable::mIndexInTicked, buildable))
		{
			check(mConveyorAttachments.Contains( buildable ));
		}
		mConveyorAttachmentGroups.IsDirty = true;
	}
	else
	{
		if (!Leave(mFactoryBuildings, &AQPBuildable::mIndexInTicked, buildable))
		{
			check(mFactoryBuildings.Contains( buildable ));
		}
		mFactoryBuildingGroups.IsDirty = true;
	}
}
// clang-format on
