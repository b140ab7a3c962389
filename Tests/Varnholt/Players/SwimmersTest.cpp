#include "Character/QPCharacterMovementComponent.h"
#include "Core/TestHooks.h"
#include "Engine/DamageEvents.h"
#include "EngineUtils.h"
#include "GameFramework/DamageType.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Storage/QPCrate.h"

// Texts on a client's screen about swimming, damage and death

namespace
{
	class Swimmers : public FJoinedPlayersTest
	{
	protected:
		Swimmers() : FJoinedPlayersTest(TEXT("Hills")), Ann(Join(TEXT("Ann"))) {}

		AQPCharacterPlayer* GetServerBody() const { return FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>(); }
		void PutInto(double height)
		{
			GetServerBody()->TeleportTo(FVector(20000, 10000, height), FRotator::ZeroRotator);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetCharacterMovement()->IsSwimming(); }));
		}

		FNetMachine& Ann;
	};

	class SwimmingBuilders : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		SwimmingBuilders() : FJoinedPlayersTest(TEXT("Hills"), GetParam()) {}
	};
	INSTANTIATE_TEST_SUITE_P(, SwimmingBuilders, testing::ValuesIn(BothHosts));
}

TEST_F(Swimmers, FloatAndAreToldWhatTheyCannotDo)
{
	ExpectOnScreen(Bench, Ann, TEXT("Q: Build"));
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_StunRod"))));
	Ann.GetScreen().Tap(EKeys::Tab);
	PressOnScreen(Bench, Ann, TEXT("Hold Stun Rod"));
	Ann.GetScreen().Tap(EKeys::Tab);
	ExpectOnScreen(Bench, Ann, TEXT("Use the tool"));
	PutInto(-340);
	ExpectOnScreen(Bench, Ann, TEXT("You are swimming"));
	const FLogCapture log;
	Ann.GetScreen().Tap(EKeys::H);
	Bench.Step(8);
	EXPECT_FALSE(log.Contains(TEXT("never equipped"))) << "the water has emptied her hands already";
	Ann.GetScreen().Press(EKeys::W);
	Bench.Step(640);
	Ann.GetScreen().Release(EKeys::W);
	// After a jump out of the water, the player lands below the surface.
	Ann.GetScreen().Tap(EKeys::SpaceBar);
	ExpectOnScreen(Bench, Ann, TEXT("You are under water"));
	ExpectOnScreen(Bench, Ann, TEXT("You are swimming"));
	EXPECT_TRUE(GetBody(Ann)->GetCharacterMovement()->IsSwimming());
	EXPECT_EQ(GetServerBody()->GetHealthPercentage(), 1.f) << "whoever swims keeps the head above water";
	const FString screen = ReadScreen(Ann);
	EXPECT_TRUE(screen.Contains(TEXT("Tab: Inventory"))) << screen;
	EXPECT_FALSE(screen.Contains(TEXT("Build,")) || screen.Contains(TEXT("Search"))) << screen;
}

TEST_F(Swimmers, AreNotThrownFarByCountlessJumps)
{
	PutInto(-340);
	Ann.GetScreen().Press(EKeys::W);
	Bench.Step(Second / 2);
	Ann.GetScreen().Release(EKeys::W);
	AQPCharacterPlayer& own = *GetBody(Ann);
	const double before = own.GetCharacterMovement()->GetPredictionData_Client()->CurrentTimeStamp;
	int32 numEffects = 0;
	Bench.CountCalls(Bench.Server, TEXT("Multicast_PlayJumpEffects"), numEffects);
	// An altered client slides, and then jumps in every second of many moves that take no time.
	TArray<FCharacterMove> moves;
	for (int32 index = 0; index < 480; ++index)
	{
		FCharacterMove& move = moves.AddDefaulted_GetRef();
		move.TimeStamp = before + index * 1e-9 + 1e-9;
		move.Flags = index % 2 ? 0x81 : 0x80;
		if (moves.Num() == 24)
		{
			own.ServerMove(moves);
			moves.Reset();
		}
	}
	double fastest = 0;
	for (int32 frame = 0; frame < 8; ++frame)
	{
		Bench.Step();
		fastest = FMath::Max(fastest, GetServerBody()->GetVelocity().Size());
	}
	EXPECT_GT(numEffects, 0);
	EXPECT_LT(numEffects, 9);
	EXPECT_LT(fastest, 15000);
}

TEST_F(Swimmers, AreToldWhatHurtAndKilledThem)
{
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))));
	const FVector shore = GetServerBody()->GetActorLocation();
	for (int32 seconds = 0; seconds < 12; ++seconds)
	{
		PutInto(-1000);
		Bench.Step(32);
	}
	ExpectOnScreen(Bench, Ann, TEXT("You are hurt: drowning"));
	// One hit is enough to kill, so the client has not received any damage message before.
	GetServerBody()->TakeDamage(
		1000, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Fall"))), nullptr, GetServerBody());
	ExpectOnScreen(Bench, Ann, TEXT("You have died. Cause: a fall"));
	// Nobody has to dive for the crate.
	Ann.GetScreen().Tap(EKeys::E);
	const AQPCrate* crate = nullptr;
	const auto findCrate = [&]
	{
		for (const AQPCrate* const each : TActorRange<AQPCrate>(Bench.Server))
		{
			crate = each;
		}
		return crate != nullptr;
	};
	ASSERT_TRUE(Bench.StepUntil(findCrate));
	EXPECT_LT(FVector::Dist(crate->GetActorLocation(), shore), 300);
}

TEST_P(SwimmingBuilders, HaveNoBuildGunEquippedBackAshore)
{
	FNetMachine& player = GetParam() == EHost::Playing ? Bench.Server : Join(TEXT("Ann"));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return GetBody(player)->GetBuildGun() && GetBody(player)->GetCharacterMovement()->IsWalking(); }));
	AQPCharacterPlayer* const onServer = Bench.Server->GetGameState()->PlayerArray[0]->GetPawn<AQPCharacterPlayer>();
	const FVector shore = onServer->GetActorLocation();
	player.GetScreen().Tap(EKeys::Q);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(player)->IsBuildGunEquipped(); }));
	onServer->TeleportTo(FVector(20000, 10000, -340), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(player)->GetCharacterMovement()->IsSwimming(); }));
	onServer->TeleportTo(shore, FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(player)->GetCharacterMovement()->IsWalking(); }));
	Bench.Settle();
	EXPECT_FALSE(GetBody(player)->IsBuildGunEquipped());
	player.GetScreen().Tap(EKeys::Q);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(player)->IsBuildGunEquipped(); }))
		<< "on land, the build gun can be taken out again";
}

TEST_F(Swimmers, DelayedRequestsDoNotEquipTheBuildGunAshore)
{
	ASSERT_TRUE(
		Bench.StepUntil([&] { return GetBody(Ann)->GetBuildGun() && GetBody(Ann)->GetCharacterMovement()->IsWalking(); }));
	const FVector shore = GetServerBody()->GetActorLocation();
	// The server receives the request when Ann is already in the water.
	Bench.HoldCalls(Ann, TEXT("Server_SetOverrideEquipment"));
	Ann.GetScreen().Tap(EKeys::Q);
	Bench.Step(2);
	PutInto(-340);
	Bench.ReleaseCalls(Ann);
	Bench.Settle();
	GetServerBody()->TeleportTo(shore, FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetCharacterMovement()->IsWalking(); }));
	Bench.Settle();
	EXPECT_FALSE(GetBody(Ann)->IsBuildGunEquipped());
}
