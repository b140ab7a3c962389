#include "Character/QPCharacterMovementComponent.h"
#include "Components/CapsuleComponent.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "UseKey.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	/** Ann and Ben have joined over bad connections. A cart stands between them. */
	class Seats : public FJoinedPlayersTest
	{
	protected:
		void SetUp() override
		{
			Content.Write(TEXT("Cart.json"), R"({
				"Cart": {
					"parent": "QPVehicle",
					"components": { "VehicleMesh": { "SkeletalMesh": "/Game/Vehicles/Mesh_Truck.Mesh_Truck" } },
					"mDriverSeatSocket": "Seat",
					"mDriverExitOffset": [0, -200, 100],
					"mMappingContext": "/Game/Input/Keys_Truck.Keys_Truck"
				}
			})");
			Ann = &Join(TEXT("Ann"));
			Ben = &Join(TEXT("Ben"));
			AnnsBody = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
			BensBody = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
			Cart = Bench.Server->SpawnActor<AQPVehicle>(
				LoadClass<AQPVehicle>(nullptr, TEXT("/Test/Cart.Cart_C")), FVector(500, 0, 10), FRotator::ZeroRotator);
			ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, Cart) && Bench.FindCopy(*Ben, Cart); }));
			Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
		}

		/** Tells whether the server or a client shows another driver in the cart. Empty if all of them agree on `driver`. */
		FString FindDisagreement(AQPCharacterPlayer* driver)
		{
			for (const FNetMachine* const machine : {static_cast<const FNetMachine*>(nullptr),
					 static_cast<const FNetMachine*>(Ann), static_cast<const FNetMachine*>(Ben)})
			{
				const FString name = !machine ? TEXT("The server") : machine == Ann ? TEXT("Ann") : TEXT("Ben");
				const auto copy = [&](auto* original)
				{ return machine && original ? Bench.FindCopy(*machine, original) : original; };
				const AQPVehicle* const cart = copy(Cart);
				if (!cart || cart->GetDriver() != copy(driver))
				{
					return name + TEXT(" has another driver in the cart");
				}
				for (AQPCharacterPlayer* const body : {AnnsBody, BensBody})
				{
					const AQPCharacterPlayer* const seen = copy(body);
					const FString whose = name + (body == AnnsBody ? TEXT(" has Ann's body ") : TEXT(" has Ben's body "));
					const bool sits = body == driver;
					if (!seen || seen->GetDrivenVehicle() != (sits ? cart : nullptr))
					{
						return whose + TEXT("in another seat");
					}
					if ((seen->GetAttachParentActor() == cart) != sits)
					{
						return whose + TEXT("in another place");
					}
					if (seen->GetCapsuleComponent()->IsPhysicsStateCreated() == sits)
					{
						return whose + TEXT("in the way, or not in it");
					}
					if (seen->IsHidden() != sits)
					{
						return whose + TEXT("visible in the cart, or hidden outside");
					}
					if (!sits && FVector::Dist(seen->GetActorLocation(), body->GetActorLocation()) > 1)
					{
						return whose + TEXT("standing elsewhere");
					}
				}
			}
			return FString();
		}
		void ExpectAgreementOn(AQPCharacterPlayer* driver)
		{
			Bench.StepUntil([&] { return FindDisagreement(driver).IsEmpty(); }, 5);
			EXPECT_EQ(FindDisagreement(driver), TEXT(""));
		}
		/** Returns true if the player's keys move the player's own body. */
		bool CanWalk(FNetMachine& machine, AQPCharacterPlayer* body)
		{
			const FVector before = body->GetActorLocation();
			machine.GetScreen().Press(EKeys::W);
			Bench.Step(Second);
			machine.GetScreen().Release(EKeys::W);
			const double way = FVector::Dist2D(before, body->GetActorLocation());
			Bench.Step(Second);
			const AQPCharacterPlayer* const own = Bench.FindCopy(machine, body);
			return way > 100 && FVector::Dist(own->GetActorLocation(), body->GetActorLocation()) < 5;
		}

		FContentFolder Content{TEXT("/Test/")};
		FNetMachine* Ann = nullptr;
		FNetMachine* Ben = nullptr;
		AQPCharacterPlayer* AnnsBody = nullptr;
		AQPCharacterPlayer* BensBody = nullptr;
		AQPVehicle* Cart = nullptr;
	};
}

TEST_F(Seats, OnlyOneOfTwoPlayersCanTakeASeat)
{
	for (const FNetMachine* const machine : {Ann, Ben})
	{
		LookAtThing(Bench, *machine, Cart);
	}
	// Both players press the key in the same frame.
	for (const auto& [machine, body] : {TPair<FNetMachine*, AQPCharacterPlayer*>{Ann, AnnsBody}, {Ben, BensBody}})
	{
		machine->GetScreen().Press(EKeys::E);
	}
	Bench.Step();
	for (const auto& [machine, body] : {TPair<FNetMachine*, AQPCharacterPlayer*>{Ann, AnnsBody}, {Ben, BensBody}})
	{
		EXPECT_TRUE(Bench.FindCopy(*machine, body)->mIsCurrentlyTryingToEnterVehicle);
		machine->GetScreen().Release(EKeys::E);
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return Cart->GetDriver() != nullptr; }));
	if (Cart->GetDriver() == BensBody)
	{
		// The server has received Ben's key first. From here on, the driver is called Ann.
		std::swap(Ann, Ben);
		std::swap(AnnsBody, BensBody);
	}
	ExpectAgreementOn(AnnsBody);
	Bench.Settle(Second);
	EXPECT_FALSE(Bench.FindCopy(*Ann, AnnsBody)->mIsCurrentlyTryingToEnterVehicle);
	EXPECT_FALSE(Bench.FindCopy(*Ben, BensBody)->mIsCurrentlyTryingToEnterVehicle);
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(Cart)) << "from under her";
	ExpectOnScreen(Bench, *Ben, TEXT("Somebody is already sitting in the"));

	// All clients know who is driving, and Ann's keys control the cart.
	EXPECT_EQ(AnnsBody->GetQPPlayerController(), Cart->GetController());
	EXPECT_EQ(Bench.FindCopy(*Ben, AnnsBody)->GetControllingPlayerState()->GetPlayerName(), GetState(*Ann)->GetPlayerName());
	EXPECT_TRUE(Bench.FindCopy(*Ann, AnnsBody)->IsLocallyControlled());
	EXPECT_FALSE(Bench.FindCopy(*Ben, AnnsBody)->IsLocallyControlled());
	EXPECT_EQ(GetController(*Ann)->GetControlledCharacter(), Bench.FindCopy(*Ann, AnnsBody));
	// Ben turns around, because the cart is in front of him.
	GetController(*Ben)->SetControlRotation(
		FRotator(0, (BensBody->GetActorLocation() - Cart->GetActorLocation()).Rotation().Yaw, 0));
	EXPECT_TRUE(CanWalk(*Ben, BensBody));

	// A player who joins later also sees the driver.
	FNetMachine& cid = Join(TEXT("Cid"));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const AQPVehicle* const cart = Bench.FindCopy(cid, Cart);
			const AQPCharacterPlayer* const body = Bench.FindCopy(cid, AnnsBody);
			return cart && body && cart->GetDriver() == body && body->GetAttachParentActor() == cart;
		}));

	Ann->GetScreen().Tap(EKeys::E);
	ExpectAgreementOn(nullptr);
	EXPECT_TRUE(CanWalk(*Ann, AnnsBody));
	EXPECT_GT(FVector::Dist2D(AnnsBody->GetActorLocation(), Cart->GetActorLocation()), 100);
}

TEST_F(Seats, PlayersCanAlwaysLeaveTheirSeat)
{
	const struct
	{
		const TCHAR* Name;
		TFunction<void()> Leave;
		int32 FramesInSeat;
	} ways[] = {
		{TEXT("in the same frame"), [&] { Cart->DriverLeave(); }, 0},
		{TEXT("in the next frame"), [&] { Cart->DriverLeave(); }, 1},
		{TEXT("thrown over"), [&] { AnnsBody->RagdollCharacter(true); }, 32},
		{TEXT("with the vehicle gone"), [&] { Cart->Destroy(); }, 32},
	};
	for (const auto& way : ways)
	{
		SCOPED_TRACE(FString(way.Name));
		ASSERT_TRUE(Cart->DriverEnter(AnnsBody));
		Bench.Step(way.FramesInSeat);
		const TWeakObjectPtr<AQPVehicle> cart(Cart);
		way.Leave();
		Bench.Step(Second);
		if (cart.IsValid())
		{
			ExpectAgreementOn(nullptr);
		}
		EXPECT_TRUE(Bench.StepUntil([&] { return !AnnsBody->IsRagdolled(); }));
		Bench.Step(Second / 2);
		EXPECT_TRUE(CanWalk(*Ann, AnnsBody));
	}
}

/** The client learns that Ann has left the first cart when she already sits in the second one, which has the same keys. */
TEST_F(Seats, ExitKeyWorksAfterSwitchingVehiclesWithLag)
{
	AQPVehicle* const second =
		Bench.Server->SpawnActor<AQPVehicle>(Cart->GetClass(), FVector(500, 800, 10), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, second) != nullptr; }));
	const auto isAtWheel = [&](AQPVehicle* cart) { return GetController(*Ann)->GetPawn() == Bench.FindCopy(*Ann, cart); };
	ASSERT_TRUE(Cart->DriverEnter(AnnsBody));
	ASSERT_TRUE(Bench.StepUntil([&] { return isAtWheel(Cart); }));
	Bench.Step(Second);
	AActor* const controller = Bench.GetConnection(*Ann)->PlayerController;
	const auto hold = [&](bool hold)
	{
		Bench.HoldActor(*Ann, Cart, hold);
		Bench.HoldActor(*Ann, controller, hold);
	};
	hold(true);
	Ann->GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Cart->GetDriver(); }));
	ASSERT_TRUE(second->DriverEnter(AnnsBody));
	ASSERT_TRUE(Bench.StepUntil([&] { return isAtWheel(second); }));
	hold(false);
	Bench.Step(Second);
	Ann->GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return !second->GetDriver(); }, 2));
	EXPECT_TRUE(CanWalk(*Ann, AnnsBody));
}

TEST_F(Seats, DriversCanRespawnAfterTheirDeath)
{
	ASSERT_TRUE(Cart->DriverEnter(AnnsBody));
	ExpectAgreementOn(AnnsBody);
	AnnsBody->GetHealthComponent()->Kill();
	Bench.Step(Second);
	EXPECT_EQ(Cart->GetDriver(), nullptr);
	EXPECT_TRUE(AnnsBody->IsRagdolled());
	// The respawn key still works, and the new body can walk.
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(*Ann)->NeedRespawn(); }));
	Ann->GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return GetBody(*Ann) && GetBody(*Ann)->IsAliveAndWell() && !GetController(*Ann)->IsRespawning(); }));
	AnnsBody = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_TRUE(CanWalk(*Ann, AnnsBody));
	ExpectAgreementOn(nullptr);

	const UQPHealthComponent* const health = AnnsBody->GetHealthComponent();
	AnnsBody->GetHealthComponent()->Heal(30);
	const float before = health->GetCurrentHealth();
	EXPECT_TRUE(Cart->DriverEnter(AnnsBody));
	EXPECT_TRUE(Cart->DriverLeave());
	EXPECT_EQ(health->GetCurrentHealth(), before) << "only a respawn changes it";
}

TEST_F(Seats, DisconnectedDriversKeepTheirSeatUntilTaken)
{
	const auto comeBack = [&]
	{
		Ann = &Bench.AddClient(TEXT("?Name=Ann"));
		ASSERT_TRUE(Bench.StepUntil([&] { return GetController(*Ann)->GetPawn() && !GetController(*Ann)->IsRespawning(); }));
	};
	ASSERT_TRUE(Cart->DriverEnter(AnnsBody));
	Bench.Step(Second);
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Cart->IsPossessed(); }, 90));
	EXPECT_EQ(Cart->GetDriver(), AnnsBody);
	comeBack();
	ExpectAgreementOn(AnnsBody);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(*Ann)->GetPawn() == Bench.FindCopy(*Ann, Cart); }));

	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Cart->IsPossessed(); }, 90));
	EXPECT_TRUE(Cart->DriverEnter(BensBody));
	EXPECT_EQ(AnnsBody->GetDrivenVehicle(), nullptr);
	comeBack();
	ExpectAgreementOn(BensBody);
	EXPECT_TRUE(CanWalk(*Ann, AnnsBody));

	// The abandoned body does not prevent others from dismantling the vehicle.
	EXPECT_TRUE(Cart->DriverLeave());
	EXPECT_TRUE(Cart->DriverEnter(AnnsBody));
	Bench.Step(Second);
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Cart->IsPossessed(); }, 90));
	ASSERT_TRUE(IQPDismantleInterface::Execute_CanDismantle(Cart));
	IQPDismantleInterface::Execute_Dismantle(Cart);
	EXPECT_FALSE(AnnsBody->IsDrivingVehicle());
	comeBack();
	EXPECT_TRUE(CanWalk(*Ann, AnnsBody));
}

TEST_F(Seats, AvoidBlockedExitsAndDismantledVehicles)
{
	ASSERT_TRUE(Cart->DriverEnter(AnnsBody));
	const FVector exit = Cart->GetActorLocation() + Cart->GetDriverExitOffset();
	AActor* const wall = Bench.Server->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C")),
		FVector(exit.X, exit.Y - 150, 0), FRotator::ZeroRotator);
	wall->SetActorScale3D(FVector(1, 1, 10));
	Cart->DriverLeave();
	EXPECT_GT(AnnsBody->GetActorLocation().Y, Cart->GetActorLocation().Y) << "on the other side";

	IQPDismantleInterface::Execute_Dismantle(Cart);
	EXPECT_FALSE(Cart->DriverEnter(BensBody));
	EXPECT_EQ(BensBody->GetDrivenVehicle(), nullptr);
}

namespace
{
	class PreplacedVehicles : public FJoinedPlayersTest
	{
	protected:
		PreplacedVehicles() : FJoinedPlayersTest(TEXT("Camp"), EHost::Playing) {}
	};
}

TEST_F(PreplacedVehicles, CanBeDrivenOnAfterTheDriverRejoins)
{
	FNetMachine* ann = &Join(TEXT("Ann"));
	AQPWheeledVehicle* truck = nullptr;
	for (AQPWheeledVehicle* const vehicle : TActorRange<AQPWheeledVehicle>(Bench.Server))
	{
		truck = vehicle;
	}
	ASSERT_TRUE(truck && truck->bNetStartup);
	truck->GetFuelInventory()->AddStack(FInventoryStack(10, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))));
	const auto isAtWheel = [&]
	{ return ann->GetController()->GetPawn() && ann->GetController()->GetPawn() == Bench.FindCopy(*ann, truck); };
	const auto drive = [&]
	{
		const FVector before = truck->GetActorLocation();
		ann->GetScreen().Press(EKeys::W);
		Bench.Step(160);
		ann->GetScreen().Release(EKeys::W);
		return FVector::Dist2D(before, truck->GetActorLocation());
	};
	ASSERT_TRUE(truck->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil(isAtWheel));
	ASSERT_GT(drive(), 2000);
	Bench.RemoveClient(*ann);
	Bench.Step(10 * Second);
	const FVector place = truck->GetActorLocation();

	ann = &Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil(isAtWheel));
	Bench.Step(2 * Second);
	EXPECT_LT(FVector::Dist(truck->GetActorLocation(), place), 50);
	EXPECT_LT(FVector::Dist(Bench.FindCopy(*ann, truck)->GetActorLocation(), place), 50);
	EXPECT_GT(drive(), 2000);
}
