#include "Character/QPCharacterPlayer.h"
#include "EngineUtils.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPGasMask.h"
#include "Equipment/QPJetPack.h"
#include "Equipment/QPTapeData.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "SampleContent.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

namespace
{
	template <typename T>
	T* GetTool(const AQPCharacterPlayer* body, EEquipmentSlot place)
	{
		return Cast<T>(body->GetEquipmentInSlot(place));
	}
	template <typename T>
	T* Wear(AQPCharacterPlayer* body, EEquipmentSlot place, const TCHAR* item)
	{
		body->GetEquipmentSlot(place)->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment"), item)));
		return GetTool<T>(body, place);
	}
	int32 CountItems(const AQPCharacterPlayer* body, const TCHAR* item)
	{
		return body->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(item));
	}
}

TEST(SavedEquipment, KeepsFuelFilterTimeAndMusicPosition)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		auto* const body = CastChecked<AQPCharacterPlayer>(
			world->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Players/BP_Player")), FVector(0, 0, 100), FRotator::ZeroRotator));
		world.Step(0.1f, 10);
		body->GetInventory()->AddStack(FInventoryStack(3, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))));
		body->GetInventory()->AddStack(FInventoryStack(2, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_AirFilter"))));
		auto* const box = Wear<AQPEquipmentBoomBox>(body, EEquipmentSlot::ES_ARMS, TEXT("Desc_MusicBox"));
		auto* const mask = Wear<AQPGasMask>(body, EEquipmentSlot::ES_HEAD, TEXT("Desc_GasMask"));
		auto* const pack = Wear<AQPJetPack>(body, EEquipmentSlot::ES_BACK, TEXT("Desc_RocketPack"));
		ASSERT_TRUE(box && mask && pack && Wear<AQPEquipment>(body, EEquipmentSlot::ES_LEGS, TEXT("Desc_SpringBoots")));
		box->GetBoomBoxPlayer()->LoadTapeNow(LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp")));
		box->GetBoomBoxPlayer()->PlayNow();
		// Allows the box to play, as if the player was present.
		box->GetBoomBoxPlayer()->SetPlaybackAllowedByEquipStatus(true);
		world.Step(0.1f, 5);
		const UQPDamageType* const gas = GetDefault<UQPDamageType>(LoadSample<UQPDamageType>(TEXT("Players/Damage_Gas")));
		EXPECT_EQ(mask->AdjustDamage(5, gas, nullptr, nullptr), 0);
		world.Step(0.1f, 1);
		EXPECT_EQ(mask->GetFilterCountdown(), 240);
		mask->AdjustDamage(5, gas, nullptr, nullptr);
		world.Step(0.1f, 1);
		EXPECT_GT(pack->GetCurrentFuel(), 0.1f);
		EXPECT_LT(pack->GetCurrentFuel(), 0.5f);
		world.Save(TEXT("Tools"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Tools"));
	const TActorIterator<AQPCharacterPlayer> found(world);
	ASSERT_TRUE(found);
	AQPCharacterPlayer* const body = *found;
	world.Step(0.1f, 1);
	body->ReEquipExistingEquipment();
	world.Step(0.1f, 1);
	const auto* const box = GetTool<AQPEquipmentBoomBox>(body, EEquipmentSlot::ES_ARMS);
	ASSERT_TRUE(box && box->GetBoomBoxPlayer());
	EXPECT_TRUE(GetTool<AQPEquipment>(body, EEquipmentSlot::ES_LEGS)->IsEquipped());
	EXPECT_TRUE(box->GetBoomBoxPlayer()->GetCurrentTape());
	EXPECT_TRUE(box->GetBoomBoxPlayer()->IsPlaybackEnabled());
	EXPECT_EQ(box->GetBoomBoxPlayer()->GetCurrentSongIndex(), 0);
	EXPECT_NEAR(box->GetBoomBoxPlayer()->GetSongOffset(), 0.9f, 0.3f);
	int32 numBoxes = 0;
	for (const AQPBoomBoxPlayer* const one : TActorRange<AQPBoomBoxPlayer>(world))
	{
		numBoxes += one != nullptr;
	}
	EXPECT_EQ(numBoxes, 1);
	EXPECT_EQ(GetTool<AQPGasMask>(body, EEquipmentSlot::ES_HEAD)->GetFilterCountdown(), 235);
	EXPECT_EQ(CountItems(body, TEXT("Equipment/Desc_AirFilter")), 1);
	// A mask that is taken off keeps the rest of its filter.
	UQPInventoryComponentEquipment* const head = body->GetEquipmentSlot(EEquipmentSlot::ES_HEAD);
	const FInventoryStack taken = head->GetStackFromIndex(0);
	head->RemoveAllFromIndex(0);
	world.Step(0.1f, 1);
	head->AddStack(taken);
	world.Step(0.1f, 1);
	EXPECT_EQ(GetTool<AQPGasMask>(body, EEquipmentSlot::ES_HEAD)->GetFilterCountdown(), 235);
	world.Step(0.1f, 20);
	EXPECT_FLOAT_EQ(GetTool<AQPJetPack>(body, EEquipmentSlot::ES_BACK)->GetCurrentFuel(), 0.5f);
	EXPECT_EQ(CountItems(body, TEXT("Items/Desc_Coal")), 2) << "paid once";
}
