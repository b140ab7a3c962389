#include "Progression/QPResourceSinkSubsystem.h"

#include "Async/Async.h"
#include "DisplayDebugHelpers.h"
#include "DJSONObject.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"
#include "Metrovane.h"
#include "Net/Replication.h"
#include "Progression/QPResourceSinkSettings.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

static constexpr EResourceSinkTrack AllTracks[] = {EResourceSinkTrack::RST_Default, EResourceSinkTrack::RST_Exploration};

AQPResourceSinkSubsystem::AQPResourceSinkSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 1.f;
	mGlobalHistorySize = FMath::Max(UQPResourceSinkSettings::Get()->mNumGlobalHistoryPoints, 0);
	mTotalPoints.SetNumZeroed(NumTracks);
	mCurrentPointLevels.SetNumZeroed(NumTracks);
	mLastSeenPointLevel.SetNumZeroed(NumTracks);
	mGlobalPointHistoryValues.SetNum(NumTracks);
	for (FResourceSinkHistory& history : mGlobalPointHistoryValues)
	{
		history.Values.SetNumZeroed(mGlobalHistorySize);
	}
}

AQPResourceSinkSubsystem* AQPResourceSinkSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetResourceSinkSubsystem() : nullptr;
}

AQPResourceSinkSubsystem* AQPResourceSinkSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetResourceSinkSubsystem() : nullptr;
}

// Point values of items, and reward levels

void AQPResourceSinkSubsystem::BeginPlay()
{
	Super::BeginPlay();
	SetupRewardLevelData(EResourceSinkTrack::RST_Default, UQPResourceSinkSettings::GetRewardLevelsDataTable());
	SetupRewardLevelData(EResourceSinkTrack::RST_Exploration, UQPResourceSinkSettings::GetExplorationRewardLevelsDataTable());
	SetupPointData(EResourceSinkTrack::RST_Default, UQPResourceSinkSettings::GetPointsDataTable());
	SetupPointData(EResourceSinkTrack::RST_Exploration, UQPResourceSinkSettings::GetExplorationPointsDataTable());
	if (HasAuthority())
	{
		constexpr float Minute = 60.f;
		GetWorldTimerManager().SetTimer(
			mGlobalHistoryTimerHandle, this, &AQPResourceSinkSubsystem::CalculateAccumulatedPointsPastInterval, Minute, true);
		for (const EResourceSinkTrack track : AllTracks)
		{
			// Corrects the total points, because the points required for the current level may have changed since saving.
			const int32 level = GetCurrentPointLevel(track);
			const int64 least = level > 0 ? GetRequiredPointsForLevel(track, level - 1) : 0;
			const int64 most = GetRequiredPointsForLevel(track, level);
			int64& total = mTotalPoints[int32(track)];
			total = FMath::Max(FMath::Min(total, most), least == TNumericLimits<int64>::Max() ? total : least);
		}
		InitCouponClass();
		for (const auto& [item, schematic] : UQPResourceSinkSettings::Get()->mCustomRewards)
		{
			if (!mSunkenItemsWithCustomReward.Contains(item))
			{
				mNotYetSunkenItemsWithCustomReward.Add(item);
			}
		}
	}
	mLastSeenPointLevel = mCurrentPointLevels;
}

void AQPResourceSinkSubsystem::InitCouponClass()
{
	mCouponClass = UQPResourceSinkSettings::GetCouponClass();
	checkf(mCouponClass, TEXT("Couldn't load resource sink coupon class"));
}

void AQPResourceSinkSubsystem::SetupPointData(EResourceSinkTrack track, const UDataTable* table)
{
	if (!table)
	{
		return;
	}
	table->ForeachRow<FResourceSinkPointsData>(TEXT("SetupPointData"),
		[&](const FName&, const FResourceSinkPointsData& row)
		{
			const int32 own = row.OverriddenResourceSinkPoints;
			const int32 price = own == 0 || own == -1 ? row.Points : own;
			if (row.ItemClass && price != 0 && !mCachedResourceSinkPoints.Contains(row.ItemClass))
			{
				mCachedResourceSinkPoints.Add(row.ItemClass, {track, price});
			}
		});
}

void AQPResourceSinkSubsystem::SetupRewardLevelData(EResourceSinkTrack track, const UDataTable* table)
{
	if (!table)
	{
		return;
	}
	TArray<int64>& levels = mRequiredPointsPerLevel[int32(track)];
	int64 sum = 0;
	table->ForeachRow<FResourceSinkRewardLevelsData>(TEXT("SetupRewardLevelData"),
		[&](const FName&, const FResourceSinkRewardLevelsData& row)
		{
			for (int32 repeat = 0; repeat < row.NumRepeats; ++repeat)
			{
				sum += row.RequiredPoints;
				levels.Add(sum);
			}
		});
	const int64 step = levels.Num() > 1 ? levels.Last() - levels.Last(1) : 0;
	UE_CLOG(step <= 0, LogResourceSink, Warning,
		TEXT("%s: the last two of its %d levels lead no further; there are no coupons after those."), *table->GetName(),
		levels.Num());
	mRepeatingLevelIncrement[int32(track)] = FMath::Max<int64>(step, 0);
}

int64 AQPResourceSinkSubsystem::GetRequiredPointsForLevel(EResourceSinkTrack track, int32 level) const
{
	const TArray<int64>& levels = mRequiredPointsPerLevel[int32(track)];
	const int64 step = mRepeatingLevelIncrement[int32(track)];
	if (levels.IsValidIndex(level))
	{
		return levels[level];
	}
	return step > 0 ? levels.Last() + (level - levels.Num() + 1) * step : TNumericLimits<int64>::Max();
}

bool AQPResourceSinkSubsystem::FindResourceSinkPointsForItem(
	TSubclassOf<UQPItemDescriptor> itemDescriptor, int32& out_numPoints, EResourceSinkTrack& out_itemTrack) const
{
	const FResourceSinkValuePair32* const price = mCachedResourceSinkPoints.Find(itemDescriptor);
	if (price)
	{
		out_numPoints = price->Value;
		out_itemTrack = price->TrackType;
	}
	return price != nullptr;
}

int32 AQPResourceSinkSubsystem::GetResourceSinkPointsForItem(TSubclassOf<UQPItemDescriptor> item) const
{
	const FResourceSinkValuePair32* const price = mCachedResourceSinkPoints.Find(item);
	return price ? price->Value : 0;
}

int64 AQPResourceSinkSubsystem::GetNumPointsToNextCoupon(EResourceSinkTrack resourceSinkTrack) const
{
	return GetRequiredPointsForLevel(resourceSinkTrack, GetCurrentPointLevel(resourceSinkTrack)) -
		   GetNumTotalPoints(resourceSinkTrack);
}

float AQPResourceSinkSubsystem::GetProgressionTowardsNextCoupon(EResourceSinkTrack resourceSinkTrack) const
{
	const int32 level = GetCurrentPointLevel(resourceSinkTrack);
	const double next = double(GetRequiredPointsForLevel(resourceSinkTrack, level));
	const double previous = level > 0 ? double(GetRequiredPointsForLevel(resourceSinkTrack, level - 1)) : 0;
	const double span = next - previous;
	const double done = double(GetNumTotalPoints(resourceSinkTrack)) - previous;
	return FMath::IsNearlyZero(span) ? (done >= span ? 1.f : 0.f) : float(done / span);
}

bool AQPResourceSinkSubsystem::HasTrackGivenCouponSinceLastCheck(EResourceSinkTrack resourceSinkTrack)
{
	const int32 level = GetCurrentPointLevel(resourceSinkTrack);
	return level > Exchange(mLastSeenPointLevel[int32(resourceSinkTrack)], level);
}

TArray<int32> AQPResourceSinkSubsystem::GetGlobalPointHistory(EResourceSinkTrack resourceSinkTrack) const
{
	return mGlobalPointHistoryValues[int32(resourceSinkTrack)].Values;
}

// Destroying items to earn points

bool AQPResourceSinkSubsystem::IsAccepted_ThreadSafe(TSubclassOf<UQPItemDescriptor> item)
{
	if (!HasAuthority())
	{
		return false;
	}
	if (GetResourceSinkPointsForItem(item) > 0 && UQPItemDescriptor::CanBeDiscarded(item))
	{
		return true;
	}
	if (!mItemsFailedToSink.Contains(item))
	{
		mQueuedFailedItems.Enqueue(item);
	}
	return false;
}

bool AQPResourceSinkSubsystem::AddPoints_ThreadSafe(TSubclassOf<UQPItemDescriptor> item)
{
	if (!IsAccepted_ThreadSafe(item))
	{
		return false;
	}
	const auto onGameThread = [this](auto&& grant)
	{
		AsyncTask(ENamedThreads::GameThread,
			[self = TWeakObjectPtr<AQPResourceSinkSubsystem>(this), grant]
			{
				if (AQPResourceSinkSubsystem* const subsystem = self.Get())
				{
					grant(*subsystem);
				}
			});
	};
	if (!mIsCouponEverSunk && item == mCouponClass)
	{
		onGameThread([](AQPResourceSinkSubsystem& subsystem) { subsystem.TriggerCyberCoupon(); });
	}
	if (mNotYetSunkenItemsWithCustomReward.Contains(item))
	{
		onGameThread([item](AQPResourceSinkSubsystem& subsystem) { subsystem.TriggerCustomReward(item); });
	}
	const FResourceSinkValuePair32& price = mCachedResourceSinkPoints[item];
	UE_LOG(LogResourceSink, VeryVerbose, TEXT("Resource sink collected item %s worth %d points on track %s"),
		*UQPItemDescriptor::GetItemName(item).ToString(), price.Value,
		*StaticEnum<EResourceSinkTrack>()->GetNameStringByValue(int64(price.TrackType)));
	mQueuedPoints.Enqueue(price);
	return true;
}

void AQPResourceSinkSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	HandleQueuedPoints();
	HandleQueuedFailedItems();
}

void AQPResourceSinkSubsystem::HandleQueuedPoints()
{
	bool hasAny = false;
	for (FResourceSinkValuePair32 points; mQueuedPoints.Dequeue(points); hasAny = true)
	{
		mTotalPoints[int32(points.TrackType)] += points.Value;
		int32& minute = mAccumulatedPoints[int32(points.TrackType)];
		minute = int32(FMath::Min<int64>(int64(minute) + points.Value, TNumericLimits<int32>::Max()));
	}
	if (hasAny)
	{
		CalculateLevel();
	}
}

void AQPResourceSinkSubsystem::CalculateLevel()
{
	for (const EResourceSinkTrack track : AllTracks)
	{
		int32& level = mCurrentPointLevels[int32(track)];
		while (GetNumTotalPoints(track) >= GetRequiredPointsForLevel(track, level))
		{
			++level;
			AddResourceSinkCoupons(1, true,
				track == EResourceSinkTrack::RST_Default ? ECouponSource::CS_DefaultTrack : ECouponSource::CS_ExplorationTrack);
			UE_LOG(LogResourceSink, Verbose,
				TEXT("Unlocked new level(%d) for track %s, num coupons: %d, Accumulated points: %lld"), level,
				*StaticEnum<EResourceSinkTrack>()->GetNameStringByValue(int64(track)), mNumResourceSinkCoupons,
				GetNumTotalPoints(track));
		}
	}
}

void AQPResourceSinkSubsystem::HandleQueuedFailedItems()
{
	for (TSubclassOf<UQPItemDescriptor> item; mQueuedFailedItems.Dequeue(item);)
	{
		if (AQPGameState::Find(GetWorld()) && !mItemsFailedToSink.Contains(item))
		{
			mOnItemFailedToSink.Broadcast(item);
			mItemsFailedToSink.Add(item);
		}
	}
}

void AQPResourceSinkSubsystem::CalculateAccumulatedPointsPastInterval()
{
	HandleQueuedPoints();
	for (int32 track = 0; track < NumTracks && mGlobalHistorySize > 0; ++track)
	{
		TArray<int32>& values = mGlobalPointHistoryValues[track].Values;
		values.Add(mAccumulatedPoints[track]);
		if (values.Num() > mGlobalHistorySize)
		{
			values.RemoveAt(0, values.Num() - mGlobalHistorySize);
		}
		mAccumulatedPoints[track] = 0;
	}
}

void AQPResourceSinkSubsystem::AddResourceSinkCoupons(int32 numCoupons, bool sendTelemetryData, ECouponSource couponSource)
{
	if (!HasAuthority())
	{
		return;
	}
	mNumResourceSinkCoupons =
		int32(FMath::Clamp<int64>(int64(mNumResourceSinkCoupons) + numCoupons, 0, TNumericLimits<int32>::Max()));
	UMetrovane* const telemetry = sendTelemetryData ? UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()) : nullptr;
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr)
	{
		event->AddIntegerField(TEXT("num_coupons"), numCoupons);
		event->AddIntegerField(TEXT("total_coupons"), GetNumTotalCouponsFromSource(couponSource));
		event->AddStringField(TEXT("source"), StaticEnum<ECouponSource>()->GetNameStringByValue(int64(couponSource)));
		telemetry->SubmitJSONObject(TEXT("coupon_acquired"), event);
		event->MarkAsGarbage();
	}
}

int32 AQPResourceSinkSubsystem::RemoveResourceSinkCoupons(int32 numCoupons)
{
	const int32 removed = HasAuthority() ? FMath::Clamp(numCoupons, 0, mNumResourceSinkCoupons) : 0;
	mNumResourceSinkCoupons -= removed;
	return removed;
}

int32 AQPResourceSinkSubsystem::GetNumTotalCouponsFromSource(ECouponSource source) const
{
	switch (source)
	{
	case ECouponSource::CS_DefaultTrack:
		return GetCurrentPointLevel(EResourceSinkTrack::RST_Default);
	case ECouponSource::CS_ExplorationTrack:
		return GetCurrentPointLevel(EResourceSinkTrack::RST_Exploration);
	default:
		return 0;
	}
}

// Saving and replication

void AQPResourceSinkSubsystem::PreSaveGame_Implementation(int32, int32)
{
	// Queued points have to be saved, because their items are already destroyed.
	HandleQueuedPoints();
}

void AQPResourceSinkSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32)
{
	// A damaged save can contain fewer values.
	mTotalPoints.SetNumZeroed(NumTracks);
	mCurrentPointLevels.SetNumZeroed(NumTracks);
	mGlobalPointHistoryValues.SetNum(NumTracks);
	constexpr int32 FirstVersionWithTracks = 32;
	if (saveVersion < FirstVersionWithTracks)
	{
		for (int32& value : mGlobalPointHistory)
		{
			value = value < 0 ? TNumericLimits<int32>::Max() : value;
		}
		constexpr int32 track = int32(EResourceSinkTrack::RST_Default);
		mCurrentPointLevels[track] = mCurrentPointLevel;
		mTotalPoints[track] = mTotalResourceSinkPoints;
		mGlobalPointHistoryValues[track].Values = mGlobalPointHistory;
	}
	for (int32& level : mCurrentPointLevels)
	{
		// From an impossible level, CalculateLevel would count through billions of others.
		level = FMath::Clamp(level, 0, TNumericLimits<int32>::Max() / 2);
	}
}

void AQPResourceSinkSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("ResourceSink")))
	{
		return;
	}
	const auto draw = [&](const FString& line)
	{
		canvas->DrawText(UEngine::GetTinyFont(), line, 0.f, yPos);
		yPos += 10.f;
	};
	canvas->SetDrawColor(FColor::White);
	draw(GetName());
	draw(FString::Printf(TEXT("Coupons: %d"), mNumResourceSinkCoupons));
	for (const EResourceSinkTrack track : AllTracks)
	{
		draw(FString::Printf(TEXT("Points: %lld"), GetNumTotalPoints(track)));
		draw(FString::Printf(TEXT("Point level: %d"), GetCurrentPointLevel(track)));
		draw(FString::Printf(TEXT("Points to next coupon: %lld"), GetNumPointsToNextCoupon(track)));
		draw(FString::Printf(TEXT("Progression to next coupon: %f"), GetProgressionTowardsNextCoupon(track)));
		draw(TEXT("Point History:"));
		const TArray<int32>& history = mGlobalPointHistoryValues[int32(track)].Values;
		for (int32 index = 0; index < history.Num(); ++index)
		{
			draw(FString::Printf(TEXT("Index: %d Points per minute: %d"), index, history[index]));
		}
	}
	if (GetWorldTimerManager().IsTimerActive(mGlobalHistoryTimerHandle))
	{
		draw(
			FString::Printf(TEXT("History timer left: %f"), GetWorldTimerManager().GetTimerRemaining(mGlobalHistoryTimerHandle)));
	}
	draw(FString::Printf(TEXT("History size: %d"), mGlobalHistorySize));
}

void AQPResourceSinkSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceSinkSubsystem, mTotalPoints);
	DOREPLIFETIME(AQPResourceSinkSubsystem, mCurrentPointLevels);
	DOREPLIFETIME(AQPResourceSinkSubsystem, mNumResourceSinkCoupons);
	DOREPLIFETIME(AQPResourceSinkSubsystem, mGlobalPointHistoryValues);
}
