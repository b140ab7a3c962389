#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "NetBench.h"
#include "PlayersGame.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann and Ben are clients. Their bodies stand beside each other. */
	class Revival : public testing::Test
	{
	protected:
		Revival()
		{
			Bench.StepUntil([&] { return IsTrueForAll([](const AQPCharacterPlayer&) { return true; }); });
		}

		AQPCharacterPlayer* GetBody(const FNetMachine& client) const
		{
			return Cast<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		/** Returns true if the condition holds for Ann's body on the server and on both clients. */
		bool IsTrueForAll(TFunctionRef<bool(const AQPCharacterPlayer&)> condition) const
		{
			AQPCharacterPlayer* const ann = GetBody(Ann);
			for (const AQPCharacterPlayer* const copy : {ann, Bench.FindCopy(Ann, ann), Bench.FindCopy(Ben, ann)})
			{
				if (!copy || !condition(*copy))
				{
					return false;
				}
			}
			return true;
		}
		/** Ben starts or stops using Ann's body, both on the server and on his client. */
		void Use(bool press) const
		{
			AQPCharacterPlayer* const ann = GetBody(Ann);
			AQPCharacterPlayer* const ben = GetBody(Ben);
			const TPair<AQPCharacterPlayer*, AQPCharacterPlayer*> machines[] = {
				{ann, ben}, {Bench.FindCopy(Ben, ann), Bench.FindCopy(Ben, ben)}};
			for (const auto& [target, user] : machines)
			{
				FUseState state;
				IQPUseableInterface::Execute_UpdateUseState(target, user, FVector::ZeroVector, nullptr, state);
				press ? IQPUseableInterface::Execute_OnUse(target, user, state)
					  : IQPUseableInterface::Execute_OnUseStop(target, user, state);
			}
		}
		/** Ben looks at Ann's body and presses or releases the use key. */
		void PressKey(bool press)
		{
			AQPCharacterPlayer* const ann = Bench.FindCopy(Ben, GetBody(Ann));
			AQPCharacterPlayer* const ben = Bench.FindCopy(Ben, GetBody(Ben));
			EXPECT_TRUE(Bench.StepUntil(
				[&]
				{
					FVector from;
					FRotator rotation;
					Ben.GetController()->GetPlayerViewPoint(from, rotation);
					Ben.GetController()->SetControlRotation(
						(ann->GetMesh3P()->GetBoneLocation(TEXT("Pelvis")) - from).Rotation());
					return ben->GetBestUsableActor() == ann && GetBody(Ben)->GetBestUsableActor() == GetBody(Ann);
				}));
			press ? Ben.GetScreen().Press(EKeys::E) : Ben.GetScreen().Release(EKeys::E);
		}
		void Kill()
		{
			GetBody(Ann)->GetHealthComponent()->Kill();
			EXPECT_TRUE(Bench.StepUntil(
				[&] {
					return IsTrueForAll(
						[](const AQPCharacterPlayer& body) { return !body.IsAliveAndWell() && body.IsRagdolled(); });
				}));
		}

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FNetMachine& Ann = Bench.AddClient();
		FNetMachine& Ben = Bench.AddClient();
	};

	class RevivalByAHost : public FJoinedPlayersTest
	{
	protected:
		RevivalByAHost() : FJoinedPlayersTest(TEXT("FlatGround"), EHost::Playing) {}
	};
}

TEST_F(Revival, IsReplicatedToAllPlayers)
{
	GetBody(Ann)->TakeDamage(30, FDamageEvent(), nullptr, nullptr);
	EXPECT_TRUE(Bench.StepUntil(
		[&] {
			return IsTrueForAll(
				[](const AQPCharacterPlayer& body) { return body.GetHealthComponent()->GetCurrentHealth() == 70; });
		}));
	Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return Ann.GetController()->IsMoveInputIgnored(); }));
	GetBody(Ben)->SetActorLocation(GetBody(Ann)->GetActorLocation() + FVector(200, 0, 50));

	// The body comes to rest in the same place everywhere.
	Bench.Settle(96);
	const FVector place = GetBody(Ann)->GetMesh3P()->GetBoneLocation(TEXT("Pelvis"));
	EXPECT_LT(place.Z, 60);
	EXPECT_TRUE(IsTrueForAll([&place](const AQPCharacterPlayer& body)
		{ return FVector::Dist(body.GetMesh3P()->GetBoneLocation(TEXT("Pelvis")), place) < 30; }));

	// Ben releases the key too early.
	PressKey(true);
	Bench.Step(96);
	EXPECT_GT(Bench.FindCopy(Ann, GetBody(Ann))->GetReviveProgress(), 0.5f);
	AQPCharacterPlayer* const ben = Bench.FindCopy(Ben, GetBody(Ben));
	EXPECT_EQ(
		IQPUseableInterface::Execute_GetLookAtDecription(ben->GetBestUsableActor(), ben, ben->GetCachedUseState()).ToString(),
		TEXT("Reviving..."));
	PressKey(false);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, GetBody(Ann))->GetReviveProgress() == 0; }, 1));
	Bench.Settle(64);
	EXPECT_FALSE(GetBody(Ann)->IsAliveAndWell());

	PressKey(true);
	EXPECT_TRUE(Bench.StepUntil([&]
		{ return IsTrueForAll([](const AQPCharacterPlayer& body) { return body.IsAliveAndWell() && !body.IsRagdolled(); }); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !Ann.GetController()->IsMoveInputIgnored(); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, GetBody(Ann))->IsFirstPerson(); }));
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 0.5f);
}

TEST_F(RevivalByAHost, HostsCanReviveClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPCharacterPlayer* const host = GetBody(Bench.Server);
	body->GetHealthComponent()->Kill();
	host->SetActorLocation(body->GetActorLocation() + FVector(200, 0, 50));
	Bench.Settle(96);
	const auto look = [&]
	{
		const FVector aim = body->GetMesh3P()->GetBoneLocation(TEXT("Pelvis"));
		Bench.Server.GetController()->SetControlRotation((aim - host->GetPawnViewLocation()).Rotation());
		return host->GetBestUsableActor() == body;
	};
	ASSERT_TRUE(Bench.StepUntil(look));
	Bench.Server.GetScreen().Press(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return body->IsAliveAndWell() && GetBody(ann)->IsAliveAndWell(); }));
	Bench.Server.GetScreen().Release(EKeys::E);

	*FindFProperty<FProperty>(body->GetClass(), TEXT("mReviveDuration"))->ContainerPtrToValuePtr<float>(body) = 0;
	body->GetHealthComponent()->Kill();
	Bench.Settle(96);
	ASSERT_TRUE(Bench.StepUntil(look));
	Bench.Server.GetScreen().Press(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return body->IsAliveAndWell(); }, 1));
}

TEST_F(Revival, WorksOnTopOfAMachine)
{
	constexpr double Top = 400;
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), FVector(3000, 0, 0), FRotator::ZeroRotator);
	GetBody(Ann)->TeleportTo(FVector(3000, 0, Top + 100), FRotator::ZeroRotator);
	GetBody(Ben)->TeleportTo(FVector(3150, 0, Top + 100), FRotator::ZeroRotator);
	Bench.Step(32);
	Kill();
	Bench.Settle(96);
	EXPECT_TRUE(
		IsTrueForAll([](const AQPCharacterPlayer& body) { return body.GetMesh3P()->GetBoneLocation(TEXT("Pelvis")).Z > Top; }));
	PressKey(true);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return IsTrueForAll([](const AQPCharacterPlayer& body) { return body.IsAliveAndWell(); }); }));
}

TEST_F(Revival, NeedsAPlayerNearby)
{
	Kill();
	Use(true);
	GetBody(Ben)->SetActorLocation(FVector(5000, 0, 100));
	Bench.Step(200);
	EXPECT_FALSE(GetBody(Ann)->IsAliveAndWell());
}

TEST_F(Revival, StopsWhenThePlayerHasRespawned)
{
	Kill();
	AController* const player = GetBody(Ann)->GetController();
	AQPCharacterPlayer* const old = GetBody(Ann);
	const AQPCharacterPlayer* const seenByBen = Bench.FindCopy(Ben, old);
	Use(true);
	EXPECT_TRUE(Bench.StepUntil([&] { return seenByBen->GetReviveProgress() > 0; }, 3));
	old->LeaveBehind();
	EXPECT_TRUE(Bench.StepUntil([&] { return seenByBen->GetReviveProgress() == 0; }, 1));
	player->UnPossess();
	old->Destroy();
	Bench.Server->GetAuthGameMode()->RestartPlayer(player);
	EXPECT_TRUE(Bench.StepUntil([&]
		{ return IsTrueForAll([](const AQPCharacterPlayer& body) { return body.IsAliveAndWell() && !body.IsRagdolled(); }); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return Ann.GetController()->GetPawn() == Bench.FindCopy(Ann, GetBody(Ann)); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !Ann.GetController()->IsMoveInputIgnored(); }));
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1.f);
}

TEST_F(Revival, BodiesOfDisconnectedPlayersAreKept)
{
	AQPCharacterPlayer* const ann = GetBody(Ann);
	ann->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))));
	// Ben looks away from Ann.
	GetBody(Ben)->SetActorLocation(ann->GetActorLocation() + GetBody(Ben)->GetActorForwardVector() * 500);
	const TWeakObjectPtr<AQPCharacterPlayer> body = ann;
	ann->GetController()->UnPossess();
	ann->GetHealthComponent()->Kill();
	EXPECT_TRUE(ann->GetInventory()->IsEmpty());
	EXPECT_TRUE(TActorIterator<AQPCrate>(Bench.Server));
	Bench.Step(32);
	ann->RevivePlayerWithFullHealth();
	EXPECT_FALSE(Bench.StepUntil([&] { return !body.IsValid(); }));
	ann->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return !body.IsValid(); })) << "nobody came";
}
