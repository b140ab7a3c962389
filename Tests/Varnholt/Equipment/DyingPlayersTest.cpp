#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPResourceMiner.h"
#include "EquippedPlayers.h"
#include "Framework/QPGameState.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerState.h"
#include "Resources/QPResourceNode.h"

namespace
{
	/** The server kills Ann. Until her client is told, it still sends calls for a dead player. */
	class DyingPlayers : public FEquippedPlayersTest
	{
	protected:
		void SetUp() override
		{
			FEquippedPlayersTest::SetUp();
			Rifle = Wear(TEXT("Equipment/Desc_Rifle"));
			ASSERT_TRUE(Rifle);
			SetBadLine();
		}

		bool HasRifleInHandsEverywhere() const
		{
			for (const AQPCharacterPlayer* const body : {OnServer, Own, Seen})
			{
				const AQPEquipment* const held = body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
				if (!held || !held->IsEquipped() || !held->IsA(Rifle->GetClass()))
				{
					return false;
				}
			}
			return true;
		}
		void DieAndComeBack()
		{
			OnServer->GetHealthComponent()->Kill();
			ASSERT_TRUE(PlayUntil([&] { return !Own->IsAliveAndWell(); }));
			Ann->GetScreen().Release(EKeys::E);
			Play(1);
			OnServer->RevivePlayerWithFullHealth();
			ASSERT_TRUE(PlayUntil([&] { return Own->IsAliveAndWell(); }));
		}

		AQPEquipment* Rifle = nullptr;
	};
}

TEST_F(DyingPlayers, HoldTheirWeaponAgainAfterRevival)
{
	AQPResourceNode* const iron =
		Bench.Server->SpawnActor<AQPResourceNode>(LoadClass<AQPResourceNode>(nullptr, TEXT("/Game/World/Node_Iron.Node_Iron_C")),
			OnServer->GetActorLocation() - FVector(0, 0, OnServer->GetDefaultHalfHeight()), FRotator::ZeroRotator);
	GetController(*Ann)->SetControlRotation(FRotator(-80, 0, 0));
	ASSERT_TRUE(PlayUntil([&] { return Own->GetBestUsableActor() && Own->GetBestUsableActor() == Bench.FindCopy(*Ann, iron); }));
	Ann->GetScreen().Press(EKeys::E);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetActiveResourceMiner()->IsMining(); }));
	DieAndComeBack();
	EXPECT_TRUE(PlayUntil([&] { return HasRifleInHandsEverywhere(); })) << "mining";

	Ann->GetScreen().Tap(EKeys::P);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->HasHolsteredEquipment(); }));
	DieAndComeBack();
	EXPECT_TRUE(PlayUntil([&] { return HasRifleInHandsEverywhere(); })) << "taking photos";
}

TEST_F(DyingPlayers, CanStillShareMarkersAndChangeRules)
{
	OnServer->GetHealthComponent()->Kill();
	FMapMarker spring;
	spring.Name = TEXT("Spring");
	Ann->Do(
		[&]
		{
			AQPMapManager::Get(*Ann)->AddNewMapMarker(spring, spring);
			GetState(*Ann)->SetPublicTodoList(TEXT("Bring water"));
			GetState(*Ann)->SetGodMode(true);
			GetState(*Ann)->SetKeepInventory(EPlayerKeepInventoryMode::Keep_Everything);
		});
	Play(8);
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
	{
		TArray<FMapMarker> markers;
		AQPMapManager::Get(world)->GetMapMarkers(markers);
		EXPECT_EQ(markers.Num(), 1);
		EXPECT_EQ(AQPGameState::Find(world)->GetPublicTodoList(), TEXT("Bring water"));
	}
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetPlayerRules().GodMode, GetState(*Ann)->GetPlayerRules().GodMode);
	EXPECT_EQ(FindOnServer(TEXT("Ann"))->GetKeepInventoryMode(), EPlayerKeepInventoryMode::Keep_Everything);
}
