#include "Character/QPCharacterPlayer.h"
#include "ContentBench.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Player/QPPlayerCinematicDriver.h"
#include "Player/QPPlayerState.h"
#include "PlayersGame.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Cinematic, PlayersNeedNoPerson)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Scene.json"), R"({
		"Equip_Hat": { "parent": "QPEquipment", "mEquipmentSlot": "ES_HEAD" },
		"Desc_Hat": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Hat", "mStackSize": "SS_ONE" },
		"BP_Hero": {
			"parent": "BP_Player",
			"mCinematicControlled": true,
			"mCinematicPlayerSettings": { "PlayerName": "Hero", "DefaultInventoryItems": [{ "ItemClass": "Desc_Hat", "Amount": 1 }] }
		}
	})");
	FTestWorld world{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
	AQPCharacterPlayer* const hero = world->SpawnActor<AQPCharacterPlayer>(
		LoadClass<AQPCharacterPlayer>(nullptr, TEXT("/Test/BP_Hero.BP_Hero_C")), FVector(0, 0, 97), FRotator::ZeroRotator);
	const TWeakObjectPtr<AQPPlayerState> player = hero->GetControllingPlayerState();
	ASSERT_TRUE(player.IsValid());
	EXPECT_EQ(player->GetPlayerName(), TEXT("Hero"));
	EXPECT_EQ(hero->GetCameraMode(), ECameraMode::ECM_ThirdPerson);
	EXPECT_TRUE(hero->GetEquipmentInSlot(EEquipmentSlot::ES_HEAD));
	EXPECT_FALSE(IQPSaveInterface::Execute_ShouldSave(hero));

	// The scene moves it; it walks along, and stops with it.
	world.Step(1.f / 64, 32);
	for (int32 frame = 0; frame < 64; ++frame)
	{
		hero->SetActorLocation(FVector(0, 5 * frame, hero->GetActorLocation().Z));
		world.Step();
	}
	EXPECT_GT(hero->GetVelocity().Y, 200);
	EXPECT_NEAR(hero->GetViewRotation().Yaw, 90, 1);
	world.Step(1.f / 64, 64);
	EXPECT_TRUE(hero->GetVelocity().IsZero());

	hero->GetCinematicDriver()->mWantsToCrouch = true;
	world.Step(1.f / 64, 2);
	EXPECT_TRUE(hero->bIsCrouched);

	hero->DestroyCinematicDriver();
	EXPECT_FALSE(player.IsValid());
	EXPECT_FALSE(hero->IsPlayerOnline());
}
