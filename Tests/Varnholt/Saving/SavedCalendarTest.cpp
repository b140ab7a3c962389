#include "SavedGame.h"

#include "Character/QPCharacterPlayer.h"
#include "Decor/QPBuildableCalendar.h"
#include "Environment/QPEventSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Misc/CommandLine.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleContent.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

namespace
{
	AQPBuildableCalendar* PutUp(UWorld* world)
	{
		return CastChecked<AQPBuildableCalendar>(
			world->SpawnActor<AActor>(LoadClass<AActor>(nullptr, TEXT("/Game/Building/Build_DoorCalendar.Build_DoorCalendar_C")),
				FVector::ZeroVector, FRotator::ZeroRotator));
	}
	TArray<const UQPUnlock*> GetGifts(const AQPBuildableCalendar* calendar)
	{
		TArray<const UQPUnlock*> gifts;
		for (int32 door = 1; door <= calendar->GetNumberOfSlotsInCalendar(); ++door)
		{
			gifts.Add(calendar->GetUnlockOnSlot(door));
		}
		return gifts;
	}
}

TEST(Calendar, GiftsCannotBeTakenTwiceByRebuildingIt)
{
	TArray<const UQPUnlock*> gifts;
	int32 numPockets = 0;
	const int32 left = 1;
	const int32 taken = 5;
	const int32 closed = 2;
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPBuildableCalendar* calendar = PutUp(world);
		ASSERT_EQ(calendar->GetNumberOfSlotsInCalendar(), 25);
		gifts = GetGifts(calendar);
		const TSet<const UQPUnlock*> different(gifts);
		EXPECT_EQ(different.Num(), 25) << "20 of their own, and 5 that were drawn";
		EXPECT_FALSE(different.Contains(nullptr));
		EXPECT_TRUE(calendar->GetInventory()->IsEmpty()) << "nobody takes anything from behind closed doors";

		numPockets = AQPUnlockSubsystem::Get(world)->GetNumTotalInventorySlots();
		for (const int32 door : {0, 26, left, left, taken, 24, 24})
		{
			calendar->OpenSlot(door);
		}
		EXPECT_EQ(AQPUnlockSubsystem::Get(world)->GetNumTotalInventorySlots(), ++numPockets);
		FInventoryStack stack;
		EXPECT_FALSE(calendar->GetContentOnSlot(closed, stack));
		EXPECT_TRUE(calendar->GetContentOnSlot(left, stack));
		EXPECT_EQ(stack.NumItems, Cast<UQPUnlockGiveItem>(gifts[left - 1])->GetItemsToGive()[0].Amount);
		EXPECT_TRUE(calendar->GetContentOnSlot(taken, stack));
		EXPECT_EQ(stack.NumItems, Cast<UQPUnlockGiveItem>(gifts[taken - 1])->GetItemsToGive()[0].Amount)
			<< "also more than a stack";
		calendar->GetInventory()->RemoveAllFromIndex(taken - 1);

		// Items of players must not take the slot of the next gift.
		UQPInventoryComponent* const doors = calendar->GetInventory();
		UQPInventoryComponent* const pockets = UQPInventoryLibrary::CreateInventoryComponent(calendar, TEXT("Pockets"));
		pockets->AddStack(stack);
		EXPECT_FALSE(UQPInventoryLibrary::MoveInventoryItem(pockets, 0, doors, closed - 1));
		EXPECT_FALSE(UQPInventoryLibrary::MoveInventoryItem(doors, left - 1, doors, closed - 1));
		doors->SplitStackAtIdx(left - 1, 1);
		doors->SortInventory();
		EXPECT_TRUE(doors->IsIndexEmpty(closed - 1));
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(calendar, refund, false);
		EXPECT_TRUE(refund.IsEmpty());
		IQPDismantleInterface::Execute_Dismantle(calendar);
		world.Step();
		PutUp(world);
		world.Save(TEXT("Christmas"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Christmas"));
	const AQPBuildableCalendar* const calendar = PutUp(world);
	EXPECT_EQ(GetGifts(calendar), gifts);
	EXPECT_EQ(AQPUnlockSubsystem::Get(world)->GetNumTotalInventorySlots(), numPockets);
	for (int32 door = 1; door <= 25; ++door)
	{
		EXPECT_EQ(calendar->IsSlotOpened(door), door == left || door == taken || door == 24) << door;
		EXPECT_EQ(calendar->GetInventory()->IsIndexEmpty(door - 1), door != left) << door;
	}
}

TEST(Calendar, OpensTheNextDoorAtMidnight)
{
	const FString before = FCommandLine::Get();
	FCommandLine::Set(TEXT("-Christmas=23"));
	{
		const FSavedWorld world(TEXT("FlatGround"));
		const AQPEventSubsystem* const events = AQPEventSubsystem::Get(world);
		EXPECT_FALSE(events->CanOpenCalendarSlot(EEvents::EV_Christmas, 24));
		FCommandLine::Set(TEXT("-Christmas=24"));
		EXPECT_TRUE(events->CanOpenCalendarSlot(EEvents::EV_Christmas, 24));
	}
	FCommandLine::Set(before);
}

/** Research that ended on the last evening of a season and was not claimed waits for the next season. The research desk stays usable. */
TEST(SavedResearch, UnclaimedSeasonalResearchDoesNotBlockOtherResearch)
{
	const FString before = FCommandLine::Get();
	const auto find = [](const TCHAR* name) { return LoadSample<UQPSchematic>(TEXT("Progression"), name); };
	const TSubclassOf<UQPSchematic> wreath = find(TEXT("Research_Wreath"));
	const auto play =
		[&](const TCHAR* season, const TCHAR* options, TFunctionRef<void(AQPResearchManager&, APlayerController*)> act)
	{
		FCommandLine::Set(season);
		FSavedWorld world(TEXT("FlatGround"), options);
		const FTestPlayer ann(world);
		ASSERT_TRUE(world.StepUntil([&] { return AQPCharacterPlayer::FindBody(ann->GetPawn()) != nullptr; }));
		act(*AQPResearchManager::Get(world), ann.Get());
		world.StepUntil([&] { return AQPResearchManager::Get(world)->IsResearchComplete(wreath); });
		world.Save(TEXT("Wreath"));
	};
	play(TEXT("-Christmas=23"), TEXT(""),
		[&](AQPResearchManager& research, APlayerController* ann)
		{
			for (const FItemAmount& cost : UQPSchematic::GetCost(wreath))
			{
				AQPCharacterPlayer::FindBody(ann->GetPawn())
					->GetInventory()
					->AddStack(FInventoryStack(cost.Amount, cost.ItemClass));
			}
			research.InitiateResearch(ann, wreath, LoadSample<UQPResearchTree>(TEXT("Progression/Tree_Gifts")));
			EXPECT_FALSE(research.CanResearchBeInitiated(find(TEXT("Research_Plates"))));
		});
	play(TEXT("-DisableSeasonalEvents"), TEXT("?loadgame=Wreath"),
		[&](AQPResearchManager& research, APlayerController*)
		{ EXPECT_TRUE(research.CanResearchBeInitiated(find(TEXT("Research_Plates")))); });
	play(TEXT("-Christmas=1"), TEXT("?loadgame=Wreath"),
		[&](AQPResearchManager& research, APlayerController* ann)
		{
			research.ClaimResearchResults(ann, wreath);
			EXPECT_TRUE(AQPSchematicManager::Get(ann->GetWorld())->IsSchematicPurchased(wreath));
		});
	FCommandLine::Set(before);
}
