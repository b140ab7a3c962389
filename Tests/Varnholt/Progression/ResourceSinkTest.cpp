#include "EngineUtils.h"
#include "ProgressingPlayers.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "ScreenKeys.h"
#include "UObject/Property.h"

namespace
{
	constexpr EResourceSinkTrack Usual = EResourceSinkTrack::RST_Default;
	constexpr EResourceSinkTrack Finds = EResourceSinkTrack::RST_Exploration;

	class ResourceSink : public FProgressingPlayersTest
	{
	protected:
		AQPResourceSinkSubsystem& Get(UWorld* world) const { return *AQPResourceSinkSubsystem::Get(world); }
		int32 CountVouchers(const FNetMachine& client) const
		{
			return OnServer(client)->GetInventory()->GetNumItems(Get(Bench.Server).GetCouponClass());
		}
	};
}

TEST_F(ResourceSink, CountsEveryItemOnce)
{
	constexpr int32 NumSinks = 100;
	for (int32 index = 0; index < NumSinks; ++index)
	{
		const AQPBuildableResourceSink* const sink =
			Build<AQPBuildableResourceSink>(TEXT("Progression/Build_ExchangeSink"), FVector(index * 600, 5000, 0));
		Feed(*sink, 0, TEXT("Items/Desc_IronPlate"), 10);
		Feed(*sink, 1, TEXT("Items/Desc_IronPlate"), 10);
	}
	const AQPBuildableResourceSink* const last =
		Build<AQPBuildableResourceSink>(TEXT("Progression/Build_ExchangeSink"), FVector(0, 9000, 0));
	Feed(*last, 0, TEXT("Items/Desc_Stone"), 10);
	const int64 all = NumSinks * 2 * 10 * 6;
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ben).GetNumTotalPoints(Usual) >= all; }, 20.f))
		<< Get(Ben).GetNumTotalPoints(Usual);
	EXPECT_EQ(Get(Bench.Server).GetNumTotalPoints(Usual), all);
	// The first two coupons cost 1000 points each, and all others 2000.
	EXPECT_TRUE(
		Bench.StepUntil([&] { return Get(Ben).GetNumCoupons() == 7 && Get(Ben).GetNumPointsToNextCoupon(Usual) == 2000; }));
	EXPECT_FALSE(last->IsProducing());
	// The other sinks continue for a moment.
	const AQPBuildableResourceSink* const first = *TActorIterator<AQPBuildableResourceSink>(Bench.Server);
	EXPECT_TRUE(first->IsProducing());
	EXPECT_TRUE(Bench.StepUntil([&] { return !first->IsProducing(); }, 4.f));
}

TEST_F(ResourceSink, CouponsCanBeClaimedAndSpentOnlyOnce)
{
	AQPResourceSinkSubsystem& server = Get(Bench.Server);
	AQPBuildableResourceSink* const sink =
		Build<AQPBuildableResourceSink>(TEXT("Progression/Build_ExchangeSink"), FVector(1000, 0, 0));
	AQPBuildableResourceSinkShop* const shop =
		Build<AQPBuildableResourceSinkShop>(TEXT("Progression/Build_VoucherShop"), FVector(1000, 1000, 0));
	server.AddResourceSinkCoupons(5, false, ECouponSource::CS_None);

	// Both players claim all coupons in one frame.
	USampleProgressRequests& ann = Open(Ann, sink);
	USampleProgressRequests& ben = Open(Ben, sink);
	ann.Server_ClaimCoupons(5);
	ben.Server_ClaimCoupons(5);
	Bench.Settle(Second);
	EXPECT_EQ(sink->GetCouponInventory()->GetNumItems(server.GetCouponClass()), 5);
	EXPECT_EQ(server.GetNumCoupons(), 0);
	USampleRequests::Get(GetBody(Ann))
		->Server_TakeAll(Bench.FindCopy(Ann, sink->GetCouponInventory()), GetBody(Ann)->GetInventory());
	EXPECT_TRUE(Bench.StepUntil([&] { return CountVouchers(Ann) == 5; }));

	const TSubclassOf<UQPSchematic> frames = LoadSample<UQPSchematic>(TEXT("Progression/Shop_Frames"));
	const TSubclassOf<UQPSchematic> starter = LoadSample<UQPSchematic>(TEXT("Progression/Shop_Starter"));
	const auto getStock = [shop](const TCHAR* item)
	{ return shop->GetShopInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(item)); };
	Open(Ann, shop);
	Open(Ben, shop);
	// Schematics are sold and paid only once, even if they are requested twice. Ben has no voucher.
	ann.Server_BuyInShop({starter, starter});
	ann.Server_BuyInShop({starter});
	ann.Server_BuyInShop({starter});
	ann.Server_BuyInShop({frames, frames});
	ann.Server_BuyInShop({frames, starter});
	ben.Server_BuyInShop({frames});
	EXPECT_TRUE(Bench.StepUntil([&] { return getStock(TEXT("Items/Desc_PlateFrame")) == 10; }));
	Bench.Settle(Second);
	EXPECT_EQ(getStock(TEXT("Items/Desc_PlateFrame")), 10);
	EXPECT_EQ(getStock(TEXT("Items/Desc_Concrete")), 50);
	EXPECT_EQ(CountVouchers(Ann), 2);
	EXPECT_TRUE(AQPSchematicManager::Get(Ben.GetWorld())->IsSchematicPurchased(starter));

	// There is room for five more frames, but not for ten.
	UQPInventoryComponent* const stock = shop->GetShopInventory();
	const TSubclassOf<UQPItemDescriptor> frame = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_PlateFrame"));
	stock->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(frame) - 15, frame));
	stock->AddStack(FInventoryStack(100000, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Concrete"))), true);
	EXPECT_TRUE(shop->CanInventoryFitPlannedPurchase({frames}));
	EXPECT_FALSE(shop->CanInventoryFitPlannedPurchase({frames, frames}));

	// Unclaimed coupons of a dismantled sink go back to all sinks.
	server.AddResourceSinkCoupons(3, false, ECouponSource::CS_None);
	EXPECT_EQ(sink->ClaimCoupons(5), 3);
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(sink, refund, true);
	EXPECT_TRUE(refund.IsEmpty());
	IQPDismantleInterface::Execute_Dismantle(sink);
	EXPECT_EQ(server.GetNumCoupons(), 3);
}

TEST_F(ResourceSink, SpecialItemsUnlockTheirReward)
{
	AQPResourceSinkSubsystem& server = Get(Bench.Server);
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(Bench.Server.GetWorld());
	TArray<TSubclassOf<UQPItemDescriptor>> refused;
	server.mOnItemFailedToSink.AddLambda([&](TSubclassOf<UQPItemDescriptor> item) { refused.Add(item); });
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	EXPECT_FALSE(server.AddPoints_ThreadSafe(stone));
	EXPECT_FALSE(server.AddPoints_ThreadSafe(stone));
	{
		// This item has a price, but must not be discarded.
		const TSubclassOf<UQPItemDescriptor> frame = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_PlateFrame"));
		const FBoolProperty* const canBeDiscarded =
			FindFProperty<FBoolProperty>(UQPItemDescriptor::StaticClass(), TEXT("mCanBeDiscarded"));
		const TGuardValue<bool> guard(*canBeDiscarded->ContainerPtrToValuePtr<bool>(frame.GetDefaultObject()), false);
		EXPECT_FALSE(server.AddPoints_ThreadSafe(frame));
	}
	EXPECT_TRUE(server.AddPoints_ThreadSafe(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RedBerry"))));
	EXPECT_TRUE(server.AddPoints_ThreadSafe(server.GetCouponClass()));
	Bench.StepUntil([] { return false; }, 1.5f);
	EXPECT_EQ(refused.Num(), 2) << "each is told once";
	EXPECT_TRUE(schematics->IsSchematicPurchased(LoadSample<UQPSchematic>(TEXT("Progression/Reward_Berry"))));
	EXPECT_TRUE(schematics->IsSchematicPurchased(LoadSample<UQPSchematic>(TEXT("Progression/Reward_Voucher"))));
	EXPECT_EQ(server.GetNumTotalPoints(Finds), 100);
	EXPECT_FLOAT_EQ(server.GetProgressionTowardsNextCoupon(Finds), 0.1f);
}

TEST_F(ResourceSink, ShopSellsACheckmarkToEachPlayer)
{
	AActor* const shop = Build<AActor>(TEXT("Progression/Build_VoucherShop"), FVector(1000, 1000, 0));
	for (const FNetMachine* const buyer : {&Ann, &Ben})
	{
		OnServer(*buyer)->GetInventory()->AddStack(FInventoryStack(3, Get(Bench.Server).GetCouponClass()));
		OpenThing(Bench, *buyer, shop);
		PressOnScreen(Bench, *buyer, TEXT("Buy First Camper"));
		EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(*buyer).Contains(TEXT("Buy First Camper")); }));
		EXPECT_EQ(CountVouchers(*buyer), 0);
	}
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(Ann);
	EXPECT_TRUE(Bench.StepUntil(
		[&] {
			return unlocks->DoesPlayerHaveCheckmarkUnlocked(TEXT("Ann")) && unlocks->DoesPlayerHaveCheckmarkUnlocked(TEXT("Ben"));
		}));
}
