#include "Conveyors/QPConveyorItemSubsystem.h"

#include "Async/ParallelFor.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorBeltVisibilityMesh.h"
#include "Conveyors/QPConveyorInstanceMeshBucket.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameEngine.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemDescriptor.h"
#include "Settings/QPGameUserSettings.h"

namespace
{
	TAutoConsoleVariable<int32> Frequency(TEXT("ZRT.Conveyor.Frequency"), 0, TEXT("0 : full fps"), ECVF_Scalability);
	TAutoConsoleVariable<float> DiscardTime(
		TEXT("ZRT.Conveyor.DiscardTime"), 2.f, TEXT("Time to consider belts relevant"), ECVF_Scalability);
	TAutoConsoleVariable<float> MaxDrawDistance(TEXT("ZRT.Conveyor.MaxDrawDistance"), 20'000.f, TEXT("ZRT"), ECVF_Scalability);
	TAutoConsoleVariable<int32> ForceWriteInLinear(TEXT("zrt.conveyor.renderer.ForceWriteInLinear"), 0,
		TEXT("Force write step to linear instead of parallel for, will still run asnyc.\n"), ECVF_Default);

	constexpr int32 NumTasks = 16;
}

AQPConveyorItemSubsystem::AQPConveyorItemSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	// Runs after AQPBuildableSubsystem has moved the items in this frame.
	PrimaryActorTick.TickGroup = TG_PostPhysics;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
}

AQPConveyorItemSubsystem* AQPConveyorItemSubsystem::Get(const UWorld* world)
{
	const bool isSeen = world && !world->IsNetMode(NM_DedicatedServer);
	const AQPWorldSettings* const settings = isSeen ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetConveyorItemSubsystem() : nullptr;
}

float AQPConveyorItemSubsystem::GetMaxDrawDistance()
{
	return MaxDrawDistance.GetValueOnGameThread();
}

void AQPConveyorItemSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		static const FString option(TEXT("QP.ConveyorVisualQuality"));
		FOptionUpdated listener;
		listener.BindDynamic(this, &AQPConveyorItemSubsystem::OnVisualQualityUpdated);
		settings->SubscribeToDynamicOptionUpdate(option, listener);
		OnVisualQualityUpdated(option);
	}
}

void AQPConveyorItemSubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	for (const auto& entry : mEntries)
	{
		UQPItemDescriptor::SetItemEncountered(entry.Key, INDEX_NONE);
	}
	Super::EndPlay(reason);
}

void AQPConveyorItemSubsystem::OnVisualQualityUpdated(FString option)
{
	constexpr float Distances[] = {60.f, 30.f, 15.f, 6.f};
	const int32 quality = UQPGameUserSettings::GetQPGameUserSettings()->GetIntOptionValue(option);
	mPlaceDistance = Distances[FMath::Clamp(quality, 0, 3)];
}

void AQPConveyorItemSubsystem::FollowConsoleVariables()
{
	const int32 perSecond = Frequency.GetValueOnGameThread();
	const float interval = perSecond > 0 ? 1.f / float(perSecond) : 0.f;
	if (GetActorTickInterval() != interval)
	{
		UE_LOG(LogTemp, Warning, TEXT("TargetTickRate %f"), interval);
		SetActorTickInterval(interval);
	}
	if (Exchange(mMaxDrawDistance, GetMaxDrawDistance()) != GetMaxDrawDistance())
	{
		for (AQPBuildableConveyorBase* const conveyor : TActorRange<AQPBuildableConveyorBase>(GetWorld()))
		{
			conveyor->UpdateDrawDistance();
		}
	}
}

void AQPConveyorItemSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	FollowConsoleVariables();
	const APlayerController* const player = GetWorld()->GetFirstPlayerController();
	const APawn* const pawn = player ? player->GetPawn() : nullptr;
	if (!pawn || (mActiveConveyorBelts.IsEmpty() && mEntries.IsEmpty()))
	{
		return;
	}

	const TArray<UQPConveyorBeltVisibilityMesh*> belts = FindVisibleBelts(pawn->GetActorLocation());
	TArray<FSeenItem> items[NumTasks];
	const bool isLinear = ForceWriteInLinear.GetValueOnGameThread() == 1;
	ParallelFor(
		NumTasks,
		[&](int32 task)
		{
			for (int32 index = task; index < belts.Num(); index += NumTasks)
			{
				FindItems(belts[index], dt, items[task]);
			}
		},
		isLinear ? EParallelForFlags::ForceSingleThread : EParallelForFlags::None);

	for (const TArray<FSeenItem>& found : items)
	{
		for (const FSeenItem& item : found)
		{
			FConveyorItemRenderEntry& entry = FindOrAddEntry(item.ItemClass);
			entry.Current.Add(item.Current);
			entry.Previous.Add(item.Previous);
		}
	}
	for (auto& entry : mEntries)
	{
		Draw(entry.Value);
	}
}

FConveyorItemRenderEntry& AQPConveyorItemSubsystem::FindOrAddEntry(TSubclassOf<UQPItemDescriptor> itemClass)
{
	if (FConveyorItemRenderEntry* const known = mEntries.Find(itemClass))
	{
		return *known;
	}
	FConveyorItemRenderEntry& entry = mEntries.Add(itemClass);
	entry.Mesh = UQPItemDescriptor::GetItemMesh(itemClass);
	if (entry.Mesh)
	{
		UQPItemDescriptor::SetItemEncountered(itemClass, mEntries.Num() - 1);
	}
	return entry;
}

TArray<UQPConveyorBeltVisibilityMesh*> AQPConveyorItemSubsystem::FindVisibleBelts(const FVector& viewer)
{
	const float discardTime = DiscardTime.GetValueOnGameThread();
	const double reach = GetMaxDrawDistance();
	TArray<UQPConveyorBeltVisibilityMesh*> belts;
	mActiveConveyorBelts.RemoveAllSwap(
		[&](UQPConveyorBeltVisibilityMesh* belt)
		{
			if (!IsValid(belt) || !belt->GetConveyor() || !belt->WasRecentlyRendered(discardTime) ||
				UQPGameEngine::IsUsingLegacyConveyorRenderer())
			{
				if (belt)
				{
					belt->SetRelevant(false);
				}
				return true;
			}
			if (belt->Bounds.ComputeSquaredDistanceFromBoxToPoint(viewer) < FMath::Square(reach))
			{
				belts.Add(belt);
			}
			return false;
		},
		false);
	return belts;
}

void AQPConveyorItemSubsystem::FindItems(UQPConveyorBeltVisibilityMesh* belt, float dt, TArray<FSeenItem>& out_items) const
{
	const AQPBuildableConveyorBase* const conveyor = belt->GetConveyor();
	const TArray<FConveyorBeltItem> items = conveyor->GetItems();
	const TArray<float> offsetsBefore = belt->NoteOffsets(items);
	const float longestWay = dt * conveyor->GetSpeed();
	belt->SetPlaceDistance(mPlaceDistance);
	int32 before = 0;
	for (const FConveyorBeltItem& item : items)
	{
		// On clients, items can have a negative offset: they wait until there is room at the start.
		if (!item.Item.IsValid() || item.Offset < 0)
		{
			continue;
		}
		// Finds the item's old offset. Items only move forward, so it is the first one that is not greater than item.Offset.
		while (offsetsBefore.IsValidIndex(before) && offsetsBefore[before] > item.Offset)
		{
			++before;
		}
		const float way = offsetsBefore.IsValidIndex(before) ? item.Offset - offsetsBefore[before] : longestWay;
		const FRenderTransform current(FTransform3f(belt->GetPlace(item.Offset)));
		const FRenderTransform previous(FTransform3f(belt->GetPlace(item.Offset - FMath::Min(way, longestWay))));
		out_items.Add({item.Item.GetItemClass(), current, previous});
		if (conveyor->GetIsConveyorLift() && mLiftHandleItemDesc)
		{
			out_items.Add({mLiftHandleItemDesc, current, previous});
		}
	}
}

void AQPConveyorItemSubsystem::Draw(FConveyorItemRenderEntry& entry)
{
	constexpr int32 Size = UQPConveyorInstanceMeshBucket::NumInstances;
	const int32 count = entry.Mesh ? entry.Current.Num() : 0;
	while (entry.Buckets.Num() * Size < count)
	{
		UQPConveyorInstanceMeshBucket* const bucket = NewObject<UQPConveyorInstanceMeshBucket>(this);
		bucket->SetupAttachment(RootComponent);
		bucket->Init(entry.Mesh);
		bucket->RegisterComponent();
		entry.Buckets.Add(bucket);
	}
	for (int32 index = 0; index < entry.Buckets.Num(); ++index)
	{
		const int32 first = FMath::Min(index * Size, count);
		const int32 size = FMath::Min(count - first, Size);
		entry.Buckets[index]->SubmitToGPU({entry.Current.GetData() + first, size}, {entry.Previous.GetData() + first, size});
	}
	entry.Current.Reset();
	entry.Previous.Reset();
}
