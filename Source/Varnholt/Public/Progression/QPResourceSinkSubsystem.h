#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/Queue.h"
#include "Engine/TimerHandle.h"
#include "Templates/SubclassOf.h"
#include "QPResourceSinkSubsystem.generated.h"

class AQPCharacterPlayer;
class UDataTable;
class UQPInventoryComponent;
class UQPItemDescriptor;
class UQPSchematic;

/** Kind of points that an item is worth. The points of each kind are counted separately. Both kinds earn coupons. */
UENUM(BlueprintType)
enum class EResourceSinkTrack : uint8
{
	RST_Default,
	RST_Exploration,
	RST_MAX UMETA(Hidden)
};

UENUM(BlueprintType)
enum class ECouponSource : uint8
{
	CS_None,
	CS_DefaultTrack,
	CS_ExplorationTrack
};

USTRUCT()
struct VARNHOLT_API FResourceSinkValuePair32
{
	GENERATED_BODY()

	UPROPERTY()
	EResourceSinkTrack TrackType = EResourceSinkTrack::RST_Default;
	UPROPERTY()
	int32 Value = 0;
};

/** Points that were earned in each minute, oldest first. */
USTRUCT()
struct VARNHOLT_API FResourceSinkHistory
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<int32> Values;
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnItemFailedToSink, TSubclassOf<UQPItemDescriptor>);

/**
 * Rewards players for giving items away: items earn points, points earn coupons, and players spend coupons in the shop.
 *
 * Sinks call AddPoints_ThreadSafe() on factory worker threads. Everything else runs on the game thread, which adds the new points once per
 * second. Only the server has the shop's prices. Points, levels and coupons are replicated.
 */
UCLASS()
class VARNHOLT_API AQPResourceSinkSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPResourceSinkSubsystem();

	static AQPResourceSinkSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPResourceSinkSubsystem* Get(const UObject* worldContext);

	void BeginPlay() override;
	void Tick(float dt) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Called on factory worker threads

	/** Returns true if the item is worth points and can be destroyed. Refused items are reported later by mOnItemFailedToSink. */
	bool IsAccepted_ThreadSafe(TSubclassOf<UQPItemDescriptor> item);
	/** Adds the points for an item that the caller destroys. Returns false and does nothing if the item is not accepted. */
	bool AddPoints_ThreadSafe(TSubclassOf<UQPItemDescriptor> item);

	// Coupons that players have earned, but not taken out of a resource sink yet

	UFUNCTION(BlueprintPure)
	int32 GetNumCoupons() const { return mNumResourceSinkCoupons; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void AddResourceSinkCoupons(int32 numCoupons, bool sendTelemetryData, ECouponSource couponSource);
	/** Server only. Removes up to numCoupons coupons. Returns the number of removed coupons. */
	int32 RemoveResourceSinkCoupons(int32 numCoupons);
	/** Null on clients. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetCouponClass() const { return mCouponClass; }
	int32 GetNumTotalCouponsFromSource(ECouponSource source) const;

	// Points and levels. With each level, players earn one coupon

	UFUNCTION(BlueprintPure)
	int64 GetNumTotalPoints(EResourceSinkTrack resourceSinkTrack) const { return mTotalPoints[int32(resourceSinkTrack)]; }
	int32 GetCurrentPointLevel(EResourceSinkTrack track) const { return mCurrentPointLevels[int32(track)]; }
	/** Returns how many points players must have earned in total to complete the level. Maximum int64 if there is no such level. */
	int64 GetRequiredPointsForLevel(EResourceSinkTrack track, int32 level) const;
	UFUNCTION(BlueprintPure)
	int64 GetNumPointsToNextCoupon(EResourceSinkTrack resourceSinkTrack) const;
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetProgressionTowardsNextCoupon(EResourceSinkTrack resourceSinkTrack) const;
	/** Returns true if players have earned a coupon since the last call. */
	UFUNCTION(BlueprintCallable)
	bool HasTrackGivenCouponSinceLastCheck(EResourceSinkTrack resourceSinkTrack);
	UFUNCTION(BlueprintPure)
	TArray<int32> GetGlobalPointHistory(EResourceSinkTrack resourceSinkTrack) const;
	/** Returns false if the item is worth no points. */
	UFUNCTION(BlueprintPure)
	bool FindResourceSinkPointsForItem(
		TSubclassOf<UQPItemDescriptor> itemDescriptor, int32& out_numPoints, EResourceSinkTrack& out_itemTrack) const;
	int32 GetResourceSinkPointsForItem(TSubclassOf<UQPItemDescriptor> item) const;

	// Shop (QPResourceSinkShopping.cpp)

	/** Returns the cost in coupons. Costs in other items are not supported, and are only logged. */
	UFUNCTION(BlueprintPure)
	int32 GetCostOfSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematics) const;
	UFUNCTION(BlueprintPure)
	bool CanAffordResourceSinkSchematics(
		UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics) const;
	/** Server only. Purchases all schematics. If one of them cannot be purchased, returns false and takes no coupons. */
	UFUNCTION(BlueprintCallable)
	bool PurchaseResourceSinkSchematics(
		UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics);
	/** Gives the reward for the first item of this class in a sink. Later calls do nothing. Game thread only, like TriggerCyberCoupon(). */
	UFUNCTION(BlueprintCallable)
	void TriggerCustomReward(TSubclassOf<UQPItemDescriptor> item);
	UFUNCTION(BlueprintCallable)
	void TriggerCyberCoupon();

	/** Called on the server when resource sinks refuse an item class for the first time in this world. */
	FOnItemFailedToSink mOnItemFailedToSink;

private:
	static constexpr int32 NumTracks = int32(EResourceSinkTrack::RST_MAX);

	void SetupPointData(EResourceSinkTrack track, const UDataTable* table);
	void SetupRewardLevelData(EResourceSinkTrack track, const UDataTable* table);
	void InitCouponClass();
	void HandleQueuedPoints();
	void HandleQueuedFailedItems();
	void CalculateLevel();
	/** Called once per minute. */
	void CalculateAccumulatedPointsPastInterval();
	bool CanPurchase(const AQPCharacterPlayer* buyer, TSubclassOf<UQPSchematic> schematic) const;
	void TellOfPurchase(const AQPCharacterPlayer* buyer, TSubclassOf<UQPSchematic> schematic) const;

	UPROPERTY(Transient)
	TSubclassOf<UQPItemDescriptor> mCouponClass;
	UPROPERTY(SaveGame, Replicated)
	TArray<int64> mTotalPoints;
	UPROPERTY(SaveGame, Replicated)
	TArray<int32> mCurrentPointLevels;
	UPROPERTY(Transient)
	TArray<int32> mLastSeenPointLevel;
	UPROPERTY(SaveGame, Replicated)
	int32 mNumResourceSinkCoupons = 0;
	UPROPERTY(SaveGame, Replicated)
	TArray<FResourceSinkHistory> mGlobalPointHistoryValues;
	/** Item classes that sinks have refused, in the order of the first refusal. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPItemDescriptor>> mItemsFailedToSink;
	UPROPERTY(SaveGame)
	bool mIsCouponEverSunk = false;
	UPROPERTY(Transient)
	TSet<TSubclassOf<UQPItemDescriptor>> mNotYetSunkenItemsWithCustomReward;
	UPROPERTY(SaveGame)
	TSet<TSubclassOf<UQPItemDescriptor>> mSunkenItemsWithCustomReward;
	/** Must not change after the first factory tick, because worker threads read it without a lock. */
	UPROPERTY(Transient)
	TMap<TSubclassOf<UQPItemDescriptor>, FResourceSinkValuePair32> mCachedResourceSinkPoints;

	/** These three members are only for loading older saves, which had no separate values for each EResourceSinkTrack. */
	UPROPERTY(SaveGame)
	int64 mTotalResourceSinkPoints = 0;
	UPROPERTY(SaveGame)
	int32 mCurrentPointLevel = 0;
	UPROPERTY(SaveGame)
	TArray<int32> mGlobalPointHistory;

	TQueue<FResourceSinkValuePair32, EQueueMode::Mpsc> mQueuedPoints;
	TQueue<TSubclassOf<UQPItemDescriptor>, EQueueMode::Mpsc> mQueuedFailedItems;
	/** Points earned in the current minute. */
	int32 mAccumulatedPoints[NumTracks] = {};
	/** Total number of points that players must have earned to reach each level in the reward table. */
	TArray<int64> mRequiredPointsPerLevel[NumTracks];
	/** Points for each level beyond the reward table; 0 if there are no such levels. */
	int64 mRepeatingLevelIncrement[NumTracks] = {};
	int32 mGlobalHistorySize = 0;
	FTimerHandle mGlobalHistoryTimerHandle;
};
