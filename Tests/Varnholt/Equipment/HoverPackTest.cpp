#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleInterface.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Equipment/QPHoverPack.h"
#include "EquippedPlayers.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "RailwayBench.h"

namespace
{
	/** A wind turbine far away, and two poles of different height that are connected to it. */
	class HoverPack : public FEquippedPlayersTest
	{
	protected:
		void SetUp() override
		{
			FEquippedPlayersTest::SetUp();
			Wheel = Spawn(TEXT("Power/Build_WindWheel"), FVector(1500, 8000, 0));
			Near = Spawn(TEXT("Power/Build_LowPole"), FVector(500, 500, 0));
			Far = Spawn(TEXT("Power/Build_LowPole"), FVector(4500, 500, 700));
			for (AQPBuildable* const pole : {Near, Far})
			{
				UQPTestBlueprintFunctionLibrary::MakeConnectionBetweenComponents(GetPower(Wheel), GetPower(pole));
			}
			Pack = Wear<AQPHoverPack>(TEXT("Equipment/Desc_FloatPack"));
			ASSERT_TRUE(Pack);
			OwnPack = Bench.FindCopy(*Ann, Pack);
			SetBadLine();
			ASSERT_TRUE(PlayUntil([&] { return OwnPack->HasConnection(); }));
			Play(0.5f);
		}
		AQPBuildable* Spawn(const TCHAR* type, const FVector& place)
		{
			return Bench.Server->SpawnActor<AQPBuildable>(LoadSample<AActor>(type), place, FRotator::ZeroRotator);
		}
		static UQPPowerConnectionComponent* GetPower(AActor* building)
		{
			return building->FindComponentByClass<UQPPowerConnectionComponent>();
		}
		void HoldJump(bool isHeld)
		{
			Own->GetQPMovementComponent()->SetIsPressingJump(isHeld);
			isHeld ? Own->Jump() : Own->StopJumping();
		}
		void HoldCrouch(bool isHeld) { isHeld ? Own->Crouch() : Own->UnCrouch(); }
		bool IsHoveringAnywhere() const
		{
			return Own->GetQPMovementComponent()->IsHovering() || OnServer->GetQPMovementComponent()->IsHovering();
		}

		AQPBuildable* Wheel = nullptr;
		AQPBuildable* Near = nullptr;
		AQPBuildable* Far = nullptr;
		AQPHoverPack* Pack = nullptr;
		AQPHoverPack* OwnPack = nullptr;
	};
}

TEST_F(HoverPack, CarriesItsWearerFromPoleToPole)
{
	EXPECT_EQ(Pack->GetConnectedToComponent(), GetPower(Near));
	EXPECT_EQ(GetPower(Near)->GetPowerCircuit()->GetMaximumPowerConsumption(), 1) << "players read this if the fuse blows";
	HoldJump(true);
	Play(1.5f);
	HoldJump(false);
	EXPECT_EQ(OwnPack->GetCurrentHoverMode(), EHoverPackMode::HPM_Hover);
	EXPECT_EQ(Pack->GetCurrentHoverMode(), EHoverPackMode::HPM_Hover);
	const double height = Own->GetActorLocation().Z;
	EXPECT_GT(height, 400);
	Play(2, FVector::ForwardVector);
	EXPECT_GT(Own->GetActorLocation().Z, height - 10) << "it stays up without a key";

	// Up to the top of the first pole, and over to the other one
	HoldJump(true);
	Play(5, FVector::ForwardVector);
	EXPECT_EQ(Pack->GetConnectedToComponent(), GetPower(Far));
	EXPECT_EQ(GetPower(Near)->GetNumHiddenConnections(), 1) << "that of the wheel";
	EXPECT_LT(Own->GetActorLocation().Z, 3900) << "no higher than its power reaches";
	HoldJump(false);
	Play(1);
	const AQPHoverPack* const seen = Bench.FindCopy(*Ben, Pack);
	ASSERT_TRUE(seen);
	EXPECT_TRUE(PlayUntil([&] { return seen->GetCurrentHoverMode() == EHoverPackMode::HPM_Hover; }));

	// The crouch key lowers the player. Without the hover mode the player falls.
	HoldCrouch(true);
	ASSERT_TRUE(PlayUntil([&] { return Own->GetActorLocation().Z < 500; }));
	HoldCrouch(false);
	Ann->GetScreen().Tap(EKeys::C);
	Play(0.1f);
	EXPECT_TRUE(OwnPack->IsHoverActive()) << "only the second press ends it";
	Ann->GetScreen().Tap(EKeys::C);
	EXPECT_TRUE(PlayUntil([&] { return !IsHoveringAnywhere(); }, 1));
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 30));
	ExpectAgreement();

	// Taking the pack off also ends it.
	HoldJump(true);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsHovering(); }));
	HoldJump(false);
	Play(0.5f);
	EXPECT_TRUE(IsHoveringAnywhere());
	OnServer->GetEquipmentSlot(EEquipmentSlot::ES_BACK)->Empty();
	EXPECT_TRUE(PlayUntil([&] { return !IsHoveringAnywhere(); }, 1));
}

TEST_F(HoverPack, SlowsTheFallWhenThePowerFails)
{
	HoldJump(true);
	Play(5);
	ASSERT_GT(Own->GetActorLocation().Z, 2000);
	Wheel->Destroy();
	ASSERT_TRUE(PlayUntil([&] { return Pack->GetCurrentHoverMode() == EHoverPackMode::HPM_HoverSlowFall; }));
	Play(2);
	EXPECT_NEAR(Own->GetVelocity().Z, -300, 1);
	EXPECT_EQ(OwnPack->GetCurrentHoverMode(), EHoverPackMode::HPM_HoverSlowFall);
	EXPECT_NEAR(OwnPack->GetCurrentPowerLevel(), 2, 0.4f);
	HoldJump(false);
	EXPECT_TRUE(PlayUntil([&] { return !IsHoveringAnywhere(); }, 1));
	// When the power returns, the pack stops the fall of its wearer, although no key is pressed.
	UQPTestBlueprintFunctionLibrary::MakeConnectionBetweenComponents(
		GetPower(Spawn(TEXT("Power/Build_WindWheel"), FVector(1500, 8000, 0))), GetPower(Near));
	EXPECT_TRUE(PlayUntil([&] { return Pack->GetCurrentHoverMode() == EHoverPackMode::HPM_Hover; }, 2));
	HoldCrouch(true);
	EXPECT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 30));
	HoldCrouch(false);
	ExpectAgreement();
	EXPECT_EQ(Pack->GetCurrentPowerLevel(), 0);
}

TEST_F(HoverPack, IsFasterWhileItsWearerSprintsAndPutsDownPlayersWhoLeave)
{
	HoldJump(true);
	Play(1);
	HoldJump(false);
	EXPECT_GT(Pack->GetMaxSpeed(true), Pack->GetMaxSpeed(false));
	for (const bool isSprinting : {false, true})
	{
		Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(isSprinting, true, false);
		Play(1.5f, FVector::ForwardVector);
		EXPECT_NEAR(OnServer->GetVelocity().X, Pack->GetMaxSpeed(isSprinting), 50);
	}
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer->IsPossessed(); }, 200));
	EXPECT_TRUE(Bench.StepUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }));
}

TEST_F(HoverPack, LosesItsPowerFarFromThePoles)
{
	HoldJump(true);
	Play(1);
	HoldJump(false);
	bool hasWarned = false;
	for (float time = 0; time < 10 && OwnPack->HasConnection(); time += Frame)
	{
		Play(Frame, FVector::BackwardVector);
		hasWarned |= OwnPack->ShouldDisplayRangeWarning();
	}
	EXPECT_TRUE(hasWarned);
	EXPECT_FALSE(OwnPack->HasConnection());
}

TEST_F(HoverPack, FollowsTracksThatHavePower)
{
	Wheel->Destroy();
	ASSERT_TRUE(PlayUntil([&] { return !OwnPack->HasConnection(); }));
	const FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadTrack* const track = railway.LayOne(FVector(-9000, 800, 0), FVector(9000, 800, 0));
	Play(1);
	EXPECT_FALSE(Pack->HasConnection()) << "a track without a station";
	railway.AddStation(FVector(10600, 800, 0), FVector(1, 0, 0));
	ASSERT_TRUE(PlayUntil([&] { return OwnPack->HasConnection(); }));
	HoldJump(true);
	Play(1);
	HoldJump(false);
	Play(2, FVector::ForwardVector);
	EXPECT_TRUE(Own->GetQPMovementComponent()->IsHovering());
	EXPECT_NEAR(OwnPack->GetCurrentConnectionLocation().X, Own->GetActorLocation().X, 1);
	IQPDismantleInterface::Execute_Dismantle(track);
	EXPECT_TRUE(PlayUntil([&] { return !OwnPack->HasConnection(); }));
}

TEST_F(HoverPack, LiftsNobodyWithoutPower)
{
	Wheel->Destroy();
	ASSERT_TRUE(PlayUntil([&] { return !OwnPack->HasConnection(); }));
	Play(0.5f);
	// Ann's altered client claims that the pack has power.
	FQPPush push;
	push.bIsPower = true;
	push.Power.bIsThere = push.Power.bLifts = true;
	const int32 before = Corrections;
	Ann->Do([&] { Own->GetQPMovementComponent()->Push(push); });
	HoldJump(true);
	double highest = 0;
	PlayUntil([&] { return (highest = FMath::Max(highest, OnServer->GetActorLocation().Z)) > 300; }, 3);
	EXPECT_LT(highest, 250);
	EXPECT_GT(Corrections, before);
}
