#pragma once

#include "Containers/Queue.h"
#include "Engine/TimerHandle.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPResourceSinkSubsystem.generated.h"

class AQPCharacterPlayer;
class UDataTable;
class UQPInventoryComponent;
class UQPItemDescriptor;
class UQPSchematic;

/** Points of one kind, which earn coupons of their own. */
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

/** Points of each minute, the oldest first. */
USTRUCT()
struct VARNHOLT_API FResourceSinkHistory
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<int32> Values;
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnItemFailedToSink, TSubclassOf<UQPItemDescriptor>);

/**
 * Pays for what players give away: items become points, points become coupons, and coupons buy what the shop sells.
 *
 * Sinks hand in items from factory workers (`AddPoints_ThreadSafe`). All else happens on the game thread, and once a second the
 * points that have come in are counted. The server alone knows prices; clients see points, levels and coupons.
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

	// Factory workers.

	/** Whether the item is worth anything and may go. What is refused is remembered, and told once. */
	bool IsAccepted_ThreadSafe(TSubclassOf<UQPItemDescriptor> item);
	/** The item is gone for good. False, and nothing happens, when it is not accepted. */
	bool AddPoints_ThreadSafe(TSubclassOf<UQPItemDescriptor> item);

	// Coupons that are earned and lie in no inventory yet.

	UFUNCTION(BlueprintPure)
	int32 GetNumCoupons() const { return mNumResourceSinkCoupons; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void AddResourceSinkCoupons(int32 numCoupons, bool sendTelemetryData, ECouponSource couponSource);
	/** Server. As many as there are; says how many. */
	int32 RemoveResourceSinkCoupons(int32 numCoupons);
	/** Null on clients. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetCouponClass() const { return mCouponClass; }
	int32 GetNumTotalCouponsFromSource(ECouponSource source) const;

	// Points and levels. Each level has brought one coupon.

	UFUNCTION(BlueprintPure)
	int64 GetNumTotalPoints(EResourceSinkTrack resourceSinkTrack) const { return mTotalPoints[int32(resourceSinkTrack)]; }
	int32 GetCurrentPointLevel(EResourceSinkTrack track) const { return mCurrentPointLevels[int32(track)]; }
	/** In all, for the level after this one. Never, where the ladder ends. */
	int64 GetRequiredPointsForLevel(EResourceSinkTrack track, int32 level) const;
	UFUNCTION(BlueprintPure)
	int64 GetNumPointsToNextCoupon(EResourceSinkTrack resourceSinkTrack) const;
	/** 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetProgressionTowardsNextCoupon(EResourceSinkTrack resourceSinkTrack) const;
	/** True once for each rise. */
	UFUNCTION(BlueprintCallable)
	bool HasTrackGivenCouponSinceLastCheck(EResourceSinkTrack resourceSinkTrack);
	UFUNCTION(BlueprintPure)
	TArray<int32> GetGlobalPointHistory(EResourceSinkTrack resourceSinkTrack) const;
	/** False for what is worth nothing. */
	UFUNCTION(BlueprintPure)
	bool FindResourceSinkPointsForItem(
		TSubclassOf<UQPItemDescriptor> itemDescriptor, int32& out_numPoints, EResourceSinkTrack& out_itemTrack) const;
	int32 GetResourceSinkPointsForItem(TSubclassOf<UQPItemDescriptor> item) const;

	// The shop (QPResourceSinkShopping.cpp).

	/** In coupons; whatever else one of them costs is told in the log. */
	UFUNCTION(BlueprintPure)
	int32 GetCostOfSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematics) const;
	UFUNCTION(BlueprintPure)
	bool CanAffordResourceSinkSchematics(
		UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics) const;
	/** Server. All or nothing: false, and nothing is paid, when one of them cannot be had. */
	UFUNCTION(BlueprintCallable)
	bool PurchaseResourceSinkSchematics(
		UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics);
	/** For the first of its kind that went. Game thread, as the next one. */
	UFUNCTION(BlueprintCallable)
	void TriggerCustomReward(TSubclassOf<UQPItemDescriptor> item);
	UFUNCTION(BlueprintCallable)
	void TriggerCyberCoupon();

	/** Server: the first time for each item. */
	FOnItemFailedToSink mOnItemFailedToSink;

private:
	static constexpr int32 NumTracks = int32(EResourceSinkTrack::RST_MAX);

	void SetupPointData(EResourceSinkTrack track, const UDataTable* table);
	void SetupRewardLevelData(EResourceSinkTrack track, const UDataTable* table);
	void InitCouponClass();
	void HandleQueuedPoints();
	void HandleQueuedFailedItems();
	void CalculateLevel();
	/** Each minute. */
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
	/** In the order in which they were refused for the first time. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPItemDescriptor>> mItemsFailedToSink;
	UPROPERTY(SaveGame)
	bool mIsCouponEverSunk = false;
	UPROPERTY(Transient)
	TSet<TSubclassOf<UQPItemDescriptor>> mNotYetSunkenItemsWithCustomReward;
	UPROPERTY(SaveGame)
	TSet<TSubclassOf<UQPItemDescriptor>> mSunkenItemsWithCustomReward;
	/** Changes only before the first step of the factory. */
	UPROPERTY(Transient)
	TMap<TSubclassOf<UQPItemDescriptor>, FResourceSinkValuePair32> mCachedResourceSinkPoints;

	/** Of old saves, which knew one kind of points. */
	UPROPERTY(SaveGame)
	int64 mTotalResourceSinkPoints = 0;
	UPROPERTY(SaveGame)
	int32 mCurrentPointLevel = 0;
	UPROPERTY(SaveGame)
	TArray<int32> mGlobalPointHistory;

	TQueue<FResourceSinkValuePair32, EQueueMode::Mpsc> mQueuedPoints;
	TQueue<TSubclassOf<UQPItemDescriptor>, EQueueMode::Mpsc> mQueuedFailedItems;
	/** Of the running minute. */
	int32 mAccumulatedPoints[NumTracks] = {};
	/** In all, for each level of the table... */
	TArray<int64> mRequiredPointsPerLevel[NumTracks];
	/** ...and for each one after those. 0 where there are none. */
	int64 mRepeatingLevelIncrement[NumTracks] = {};
	int32 mGlobalHistorySize = 0;
	FTimerHandle mGlobalHistoryTimerHandle;
};
