#include "Buildables/QPDismantleInterface.h"
#include "Content/ContentClassBuilder.h"
#include "Content/ContentLoaders.h"
#include "ContentBench.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipmentZipline.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPHookshot.h"
#include "Equipment/QPJetPack.h"
#include "EquippedPlayers.h"
#include "Framework/QPGameState.h"
#include "ScreenKeys.h"
#include "Vehicles/QPVehicle.h"

// Equipment that moves the player gives the same result on the client and on the server, however bad the connection is

using MovingTools = FEquippedPlayersTest;

TEST_F(MovingTools, StiltsMakeTheirWearerFastJumpHighAndLandSoftly)
{
	Wear(TEXT("Equipment/Desc_SpringBoots"));
	SetBadLine();
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Play(1, FVector::ForwardVector);
	EXPECT_NEAR(OnServer->GetVelocity().X, 900 * 1.5, 1);
	Own->Jump();
	Play(0.1f, FVector::ForwardVector);
	EXPECT_GT(Own->GetVelocity().Z, 420);
	ExpectAgreement();

	OnServer->TeleportTo(OnServer->GetActorLocation() + FVector(0, 0, 1000), FRotator::ZeroRotator);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetVelocity().Z < -1000; }));
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }));
	EXPECT_EQ(OnServer->GetHealthComponent()->GetCurrentHealth(), 100);

	OnServer->GetEquipmentSlot(EEquipmentSlot::ES_LEGS)->Empty();
	Play(1.5f, FVector::ForwardVector);
	EXPECT_NEAR(OnServer->GetVelocity().X, 900, 1) << "without the stilts";
}

TEST_F(MovingTools, RocketPacksLiftAsLongAsThereIsFuel)
{
	Give(TEXT("Items/Desc_Coal"), 3);
	AQPJetPack* const pack = Wear<AQPJetPack>(TEXT("Equipment/Desc_RocketPack"));
	ASSERT_TRUE(pack);
	const AQPJetPack* const ownPack = Bench.FindCopy(*Ann, pack);
	SetBadLine();
	ASSERT_TRUE(PlayUntil([&] { return ownPack->GetCurrentFuel() >= 0.5f; }));
	EXPECT_EQ(Count(OnServer, TEXT("Items/Desc_Coal")), 2);

	const auto fly = [&](float seconds)
	{
		Own->GetQPMovementComponent()->SetIsPressingJump(true);
		Own->Jump();
		Play(seconds);
		Own->StopJumping();
		Own->GetQPMovementComponent()->SetIsPressingJump(false);
	};
	fly(1.3f);
	EXPECT_GT(Own->GetActorLocation().Z, 500);
	EXPECT_NEAR(pack->GetCurrentFuel(), 0.3f, 0.05f);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 30));
	ExpectAgreement();

	// A full tank lasts for 2.5 seconds, even if the key is held for longer.
	fly(3);
	Play(0.2f);
	EXPECT_NEAR(pack->GetCurrentFuel(), 0, 0.01);
	EXPECT_TRUE(PlayUntil([&] { return !pack->IsThrusting() && !ownPack->IsThrusting(); }, 1));
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 30));
	ASSERT_TRUE(PlayUntil([&] { return pack->GetCurrentFuel() >= 0.5f; }));
	ExpectAgreement();
	for (const AQPCharacterPlayer* const copy : {Own, OnServer})
	{
		EXPECT_TRUE(PlayUntil([&] { return Count(copy, TEXT("Items/Desc_Coal")) == 0; }));
	}
	EXPECT_TRUE(PlayUntil([&] { return FMath::IsNearlyEqual(ownPack->GetCurrentFuel(), pack->GetCurrentFuel()); }));

	// Without coal, the pack burns wood. The client has to simulate the thrust of the same fuel.
	Give(TEXT("Items/Desc_DryWood"), 1);
	const TSubclassOf<UQPItemDescriptor> wood = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood"));
	EXPECT_TRUE(PlayUntil([&] { return ownPack->GetCurrentFuelParameters()->mFuelTypeDesc == wood; }));
	fly(3);
	EXPECT_TRUE(PlayUntil([&] { return Count(OnServer, TEXT("Items/Desc_DryWood")) == 0; }, 30));
}

TEST_F(MovingTools, RocketPacksLiftNoHigherInLongFrames)
{
	Give(TEXT("Items/Desc_Coal"), 3);
	const AQPJetPack* const pack = Wear<AQPJetPack>(TEXT("Equipment/Desc_RocketPack"));
	ASSERT_TRUE(pack);
	TArray<double> heights;
	for (const float frame : {Frame, 0.25f})
	{
		ASSERT_TRUE(PlayUntil([&] { return pack->GetCurrentFuel() >= 0.5f; }));
		Own->GetQPMovementComponent()->SetIsPressingJump(true);
		Own->Jump();
		Bench.Step(FMath::RoundToInt(2 / frame), frame);
		heights.Add(OnServer->GetActorLocation().Z);
		Own->StopJumping();
		Own->GetQPMovementComponent()->SetIsPressingJump(false);
		ASSERT_TRUE(PlayUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 30));
	}
	EXPECT_LT(heights[1], heights[0] + 50);
	// The pack starts up to two frames later.
	EXPECT_GT(heights[1], heights[0] - 250);
}

TEST_F(MovingTools, ClientsCannotFakeFuelOrPassObstacles)
{
	AQPJetPack* const pack = Wear<AQPJetPack>(TEXT("Equipment/Desc_RocketPack"));
	const FQPJetPackItemState full{1.f, 0.f, 0, 0};
	Bench.FindCopy(*Ann, pack)->LoadFromItemState(FQPDynamicStruct(FQPJetPackItemState::StaticStruct(), &full));
	SetBadLine();
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	Own->Jump();
	double highest = 0;
	PlayUntil([&] { return (highest = FMath::Max(highest, OnServer->GetActorLocation().Z)) > 300; }, 2);
	EXPECT_LT(highest, 250) << "its tank is empty";
	Own->StopJumping();
	Own->GetQPMovementComponent()->SetIsPressingJump(false);
	Play(1);

	// This wall exists only on the server.
	AddBox(Bench.Server->SpawnActor<AActor>(), FVector(800, 0, 300), FVector(20, 1000, 300));
	Give(TEXT("Items/Desc_IronScrew"), 1);
	Wear(TEXT("Equipment/Desc_Grapple"));
	Build([&](AActor* actor) { AddBox(actor, FVector(3000, 0, 500), FVector(100, 1000, 500)); });
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(3);
	EXPECT_LT(OnServer->GetActorLocation().X, 800);
}

TEST_F(MovingTools, GrapplesPullWhereNothingIsInTheWay)
{
	Give(TEXT("Items/Desc_IronScrew"), 2);
	Build([&](AActor* actor) { AddBox(actor, FVector(2500, 0, 500), FVector(100, 1000, 500)); });
	Build([&](AActor* actor) { AddBox(actor, FVector(2000, 1500, 500), FVector(1000, 100, 500)); });
	Wear(TEXT("Equipment/Desc_Grapple"));
	SetBadLine();
	Own->GetController()->SetControlRotation(FRotator(15, 0, 0));
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetActorLocation().X > 800; }));
	EXPECT_GT(OnServer->GetActorLocation().Z, 200);
	Press(EDefaultEquipmentAction::SecondaryFire);
	EXPECT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->GetHookLocation().IsZero(); }));
	EXPECT_LT(OnServer->GetActorLocation().X, 2000) << "Ann has let go before she reaches the wall";
	Play(2);
	ExpectAgreement();
	EXPECT_EQ(Count(OnServer, TEXT("Items/Desc_IronScrew")), 1);

	// Ann aims at the sky.
	Own->GetController()->SetControlRotation(FRotator(80, 180, 0));
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(0.5f);
	EXPECT_TRUE(OnServer->GetCharacterMovement()->IsWalking());
	EXPECT_EQ(Count(OnServer, TEXT("Items/Desc_IronScrew")), 1);
	ExpectAgreement();

	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	Own->GetController()->SetControlRotation(FRotator(15, 90, 0));
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	EXPECT_TRUE(PlayUntil([&] { return !OnServer->GetQPMovementComponent()->GetHookLocation().IsZero(); }));
	EXPECT_EQ(Count(OnServer, TEXT("Items/Desc_IronScrew")), 1) << "nothing has a price";

	// Ann throws the hook at another place while it is still out.
	Own->GetController()->SetControlRotation(FRotator(15, 120, 0));
	Play(0.1f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	const auto getHook = [&] { return OnServer->GetQPMovementComponent()->GetHookLocation(); };
	EXPECT_TRUE(PlayUntil([&] { return !getHook().IsZero() && getHook().X < 2000; }, 1)) << getHook().ToString();
	EXPECT_TRUE(PlayUntil([&] { return getHook().IsZero(); })) << "the hook comes back when Ann arrives";

	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	OnServer->GetInventory()->Empty();
	Play(0.5f);
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(0.5f);
	EXPECT_TRUE(Own->GetQPMovementComponent()->GetHookLocation().IsZero()) << "there is no screw left";
}

TEST_F(MovingTools, WireGlidersFollowWiresFromPoleToPole)
{
	// Three poles in a row, and a fourth one to the side
	const TArray<AQPBuildableWire*> wires = BuildWires(
		*Bench.Server.GetWorld(), {{-500, 0, 0}, {3000, 0, 0}, {6500, 500, 0}, {3000, -4000, 0}}, {{0, 1}, {2, 1}, {1, 3}});
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, wires[2]) && Bench.FindCopy(*Ann, wires[1]); }));
	EXPECT_FALSE(
		Wear<AQPEquipmentZipline>(TEXT("Equipment/Desc_WireGlider"))->CanGrab(wires[0], FVector::ZeroVector, FVector(0, 0, 1000)))
		<< "nobody glides up a mast";
	SetBadLine();
	Own->GetController()->SetControlRotation(FRotator(45, 0, 0));
	Play(0.5f);
	const auto getEyes = [&] { return Own->GetCameraComponentWorldLocation().Z - Own->GetActorLocation().Z; };
	const double eyes = getEyes();
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsOnZipline(); }))
		<< wires[0]->GetActorLocation().ToString();
	// The second wire begins at the third pole. Ann passes on to it without letting go.
	PlayUntil([&] { return OnServer->GetActorLocation().X > 4500 || !OnServer->GetQPMovementComponent()->IsOnZipline(); }, 15);
	ASSERT_GT(OnServer->GetActorLocation().X, 4500);
	EXPECT_TRUE(Own->GetQPMovementComponent()->IsOnZipline());
	EXPECT_TRUE(Seen->GetQPMovementComponent()->IsOnZipline());
	const auto* const glider = CastChecked<AQPEquipmentZipline>(Seen->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	EXPECT_TRUE(glider->GetWantToGrab());
	EXPECT_GT(OnServer->GetActorLocation().Y, 100);
	EXPECT_LT(Gap(), 300);

	// Releasing the wire makes the player jump.
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	Play(0.1f);
	EXPECT_GT(Own->GetVelocity().Z, 300);
	Play(2);
	EXPECT_TRUE(OnServer->GetCharacterMovement()->IsWalking());
	EXPECT_FALSE(glider->GetWantToGrab());
	EXPECT_NEAR(getEyes(), eyes, 1);
	ExpectAgreement();

	// Ann toggles sprinting before she grabs the wire, and again on the wire.
	Own->GetQPMovementComponent()->ToggleWantsToSprintAndSetAutoRelease(false, false);
	OnServer->SetActorLocation(FVector(0, 0, 100));
	Play(1);
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsOnZipline(); }));
	Play(0.2f);
	EXPECT_FALSE(OnServer->GetQPMovementComponent()->GetIsSprinting()) << "was only toggled for walking";
	Own->GetQPMovementComponent()->ToggleWantsToSprintAndSetAutoRelease(false, false);
	EXPECT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->GetIsSprinting(); }, 1));
	// Jumping and crouching take the player off the wire for a moment, even while the key is held.
	for (const bool isJump : {true, false})
	{
		isJump ? Own->Jump() : Own->Crouch();
		EXPECT_TRUE(PlayUntil([&] { return !OnServer->GetQPMovementComponent()->IsOnZipline(); }, 1)) << isJump;
		isJump ? Own->StopJumping() : Own->UnCrouch();
		ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsOnZipline(); }));
	}

	// Dismantling the wire ends the ride, too.
	IQPDismantleInterface::Execute_Dismantle(OnServer->GetQPMovementComponent()->GetZiplineDataRef().AttachActor.Get());
	for (const AQPCharacterPlayer* const body : {OnServer, Own})
	{
		EXPECT_TRUE(PlayUntil([&] { return !body->GetQPMovementComponent()->IsOnZipline(); }, 1));
	}
	Play(0.5f);
	OnServer->SetActorLocation(FVector(5000, 280, 100));
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsOnZipline(); }));
	// The other key need not be held: it lets go, and grabs the wire again.
	for (const bool isOn : {false, true})
	{
		Press(EDefaultEquipmentAction::SecondaryFire);
		Play(0.5f);
		OnServer->SetActorLocation(FVector(5000, 280, 100));
		Play(0.5f);
		EXPECT_EQ(OnServer->GetQPMovementComponent()->IsOnZipline(), isOn);
	}

	// A body without a player does not stay on the wire.
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer->IsPossessed(); }, 200));
	EXPECT_TRUE(Bench.StepUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 5));
}

TEST_F(MovingTools, WireGlidersTurnWhereTheirPlayerWantsIfItIsNotTooSharp)
{
	// A fork behind the first wire. After the right branch, the wires turn back.
	const TArray<AQPBuildableWire*> wires = BuildWires(*Bench.Server.GetWorld(),
		{{-500, 0, 0}, {2500, 0, 0}, {5500, 1500, 0}, {5500, -1500, 0}, {2500, -3000, 0}}, {{1, 0}, {1, 2}, {3, 1}, {3, 4}});
	Wear(TEXT("Equipment/Desc_WireGlider"));
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ann, wires[2]) && Bench.FindCopy(*Ann, wires[3]); }));
	SetBadLine();
	const auto isOnWire = [this] { return OnServer->GetQPMovementComponent()->IsOnZipline(); };
	const struct
	{
		double Yaw;
		FVector Keys;
		/** Y coordinate of the pole where the ride ends */
		double EndY;
	} rides[] = {{10, FVector::ZeroVector, 1500}, {-10, FVector::ZeroVector, -1500}, {-10, FVector(1, 1, 0), 1500}};
	for (const auto& ride : rides)
	{
		OnServer->SetActorLocation(FVector(0, 0, 100));
		Own->GetController()->SetControlRotation(FRotator(45, ride.Yaw, 0));
		Play(0.5f);
		Press(EDefaultEquipmentAction::PrimaryFire);
		ASSERT_TRUE(PlayUntil(isOnWire));
		EXPECT_TRUE(GoUntil([&] { return !isOnWire(); }, ride.Keys, 15));
		EXPECT_GT(OnServer->GetActorLocation().X, 5000);
		EXPECT_NEAR(OnServer->GetActorLocation().Y, ride.EndY, 200) << ride.Yaw;
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		Play(1);
	}
}

TEST_F(MovingTools, WireGlidersAreFasterDownhillAndWithTheKeyForSprinting)
{
	const FVector ends[] = {{-500, 0, 0}, {8500, 0, 3000}};
	BuildWires(*Bench.Server.GetWorld(), {ends[0], ends[1]}, {{0, 1}});
	Wear(TEXT("Equipment/Desc_WireGlider"));
	Play(0.5f);
	UQPCharacterMovementComponent* const movement = Own->GetQPMovementComponent();
	const double slope = (ends[1] - ends[0]).GetSafeNormal().Z;
	const double levelSpeed = movement->GetZiplineSpeed();
	const struct
	{
		double X;
		double Yaw;
		double Speed;
	} rides[] = {{0, 0, levelSpeed * (1 - 0.6 * slope)}, {8000, 180, levelSpeed * (1 + slope)}};
	for (const auto& ride : rides)
	{
		Own->GetController()->SetControlRotation(FRotator(45, ride.Yaw, 0));
		Press(EDefaultEquipmentAction::PrimaryFire);
		// The wire rises by 1 m in 3 m. Ann starts as far below this wire as a player on the ground is below a level wire.
		OnServer->SetActorLocation(FVector(ride.X, 0, 100 + (ride.X + 500) / 3));
		ASSERT_TRUE(PlayUntil([&] { return OnServer->GetQPMovementComponent()->IsOnZipline(); }));
		Play(4);
		const double speed = OnServer->GetVelocity().Size();
		EXPECT_NEAR(speed, ride.Speed, 100);
		movement->ToggleWantsToSprintAndSetAutoRelease(false, false);
		Play(1);
		EXPECT_GT(OnServer->GetVelocity().Size(), speed + 200);
		movement->ToggleWantsToSprintAndSetAutoRelease(false, false);
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		ASSERT_TRUE(PlayUntil([&] { return !OnServer->GetQPMovementComponent()->IsOnZipline(); }));
		OnServer->SetActorLocation(FVector(0, 3000, 100));
		Play(1);
	}
}

namespace
{
	/** Number of worlds in which the effects of a tool are active. */
	int32 NumEffects = 0;
	const FScriptBodyRegistration Start(TEXT("MovingTools.Start"), MakeScriptBody([](AQPEquipment*) { ++NumEffects; }));
	const FScriptBodyRegistration Throw(
		TEXT("MovingTools.Throw"), MakeScriptBody([](AQPHookshot*, bool holds, const FHitResult&) { NumEffects += holds; }));
	const FScriptBodyRegistration Stop(TEXT("MovingTools.Stop"), MakeScriptBody([](AQPEquipment*) { --NumEffects; }));
	/** Number of sparks on the clients' screens. */
	int32 NumSparks = 0;
	const FScriptBodyRegistration Spark(TEXT("MovingTools.Spark"),
		MakeScriptBody([](AQPEquipment* self, const FVector&) { NumSparks += self->GetNetMode() == NM_Client; }));
}

TEST_F(MovingTools, StopEffectsWhenPutAwayOrTheirPlayerDies)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Tools.json"), R"({
		"BP_Glider": {
			"parent": "/Game/Equipment/BP_WireGlider",
			"events": { "StartZiplineEffects": "MovingTools.Start", "StopZiplineEffects": "MovingTools.Stop",
				"PlayZiplineEffects": "MovingTools.Spark" }
		},
		"BP_Hook": {
			"parent": "/Game/Equipment/BP_Grapple",
			"events": { "OnFire": "MovingTools.Throw", "OnWireDetach": "MovingTools.Stop" }
		},
		"Desc_Glider": { "parent": "/Game/Equipment/Desc_WireGlider", "mEquipmentClass": "BP_Glider" },
		"Desc_Hook": { "parent": "/Game/Equipment/Desc_Grapple", "mEquipmentClass": "BP_Hook" }
	})");
	AQPBuildableWire* const wire = BuildWires(*Bench.Server.GetWorld(), {{-500, 0, 0}, {5500, 0, 0}}, {{0, 1}})[0];
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, wire) && Bench.FindCopy(*Ben, wire); }));
	Build([&](AActor* actor) { AddBox(actor, FVector(2500, 0, 2000), FVector(100, 1000, 2000)); });
	Give(TEXT("Items/Desc_IronScrew"), 2);
	Own->GetController()->SetControlRotation(FRotator(45, 0, 0));

	UQPInventoryComponentEquipment* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const auto useUntil = [&](const TCHAR* item, int32 numWorlds, TFunctionRef<void()> end)
	{
		hands->Empty();
		hands->AddStack(FInventoryStack(1, LoadClass<UQPItemDescriptor>(nullptr, item)));
		ASSERT_TRUE(PlayUntil(
			[&]
			{
				const AQPEquipment* const held = Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
				return held && held->IsEquipped();
			}));
		Play(0.5f);
		Press(EDefaultEquipmentAction::PrimaryFire);
		EXPECT_TRUE(PlayUntil([&] { return NumEffects == numWorlds; })) << NumEffects;
		end();
		EXPECT_TRUE(PlayUntil([&] { return NumEffects == 0; })) << NumEffects;
	};
	NumEffects = 0;
	useUntil(TEXT("/Test/Desc_Glider.Desc_Glider_C"), 3,
		[&]
		{
			NumSparks = 0;
			Play(Frame);
			EXPECT_EQ(NumSparks, 2) << "one for Ann and one for Ben";
			// Ben's client receives a single update, in which the glider is put away and Ann is no longer on the wire.
			Bench.HoldActor(*Ben, OnServer);
			OnServer->UnequipEquipment(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
			Play(0.5f);
			Bench.HoldActor(*Ben, OnServer, false);
		});
	// Ben's computer does not show the hook.
	const TCHAR* const hook = TEXT("/Test/Desc_Hook.Desc_Hook_C");
	useUntil(hook, 2, [&] { hands->Empty(); });
	useUntil(hook, 2, [&] { OnServer->GetHealthComponent()->Kill(); });
}

TEST_F(MovingTools, ParachutesOpenOnceDespiteCorrections)
{
	FCallRecorder openings;
	const FString parachute =
		FContentClassBuilder(TEXT("/Game/Test/BP_Canopy"), TEXT("/Game/Equipment/BP_Parachute.BP_Parachute_C"))
			.AddFunction(TEXT("OnDeployed"), openings.Record(), nullptr)
			.Declare();
	FContentClassBuilder(TEXT("/Game/Test/Desc_Canopy"), TEXT("/Game/Equipment/Desc_Parachute.Desc_Parachute_C"))
		.Value(TEXT("mEquipmentClass"), *parachute)
		.Declare();
	AQPEquipment* const worn = Wear(TEXT("Test/Desc_Canopy"));
	ASSERT_TRUE(PlayUntil([&] { return Bench.FindCopy(*Ben, worn); }));
	// A client may receive the parachute before its player, and then does not know the owner yet.
	Bench.FindCopy(*Ben, worn)->SetOwner(nullptr);
	Bench.Network.SetConditions({.Delay = 0.15f});
	OnServer->TeleportTo(OnServer->GetActorLocation() + FVector(0, 0, 9000), FRotator::ZeroRotator);
	Play(2.5f);
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	Play(0.1f);
	EXPECT_EQ(openings.Calls.Num(), 1) << "the server does not know yet";
	OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(500, 0, 0));
	Play(1);
	EXPECT_TRUE(OnServer->GetQPMovementComponent()->IsParachuting());
	EXPECT_EQ(openings.Calls.Num(), 3) << "once for each player and the server";
}

TEST_F(MovingTools, CartsCannotBePlacedInsideOtherCarts)
{
	Wear(TEXT("Equipment/Desc_CartCase"));
	const auto unfold = [&]
	{
		Press(EDefaultEquipmentAction::PrimaryFire);
		Play(0.5f);
		Bench.Settle(0);
		TArray<AQPVehicle*> carts;
		for (AQPVehicle* const cart : TActorRange<AQPVehicle>(Bench.Server.GetWorld()))
		{
			carts.Add(cart);
		}
		return carts;
	};
	const UQPInventoryComponentEquipment* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	// The player looks up a little, so the cart falls to the ground first.
	Own->GetQPPlayerController()->SetControlRotation(FRotator(10, 0, 0));
	ASSERT_EQ(unfold().Num(), 1);
	EXPECT_EQ(hands->GetNumItems(nullptr), 0) << "the case has become the cart";
	Wear(TEXT("Equipment/Desc_CartCase"));
	const TArray<AQPVehicle*> carts = unfold();
	ASSERT_EQ(carts.Num(), 1) << "one in the other";
	Play(2);
	EXPECT_EQ(unfold().Num(), 1) << "one on the other";
	EXPECT_EQ(hands->GetNumItems(nullptr), 1);
	carts[0]->Destroy();
	EXPECT_EQ(unfold().Num(), 1);
	EXPECT_EQ(hands->GetNumItems(nullptr), 0);
}

TEST_F(MovingTools, LetPlayersEnterTheirOwnCartOnABadLine)
{
	Wear(TEXT("Equipment/Desc_CartCase"));
	Own->GetQPPlayerController()->SetControlRotation(FRotator(10, 0, 0));
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(1);
	const TActorIterator<AQPVehicle> cart(Bench.Server.GetWorld());
	ASSERT_TRUE(cart);
	Wear(TEXT("Equipment/Desc_DrillCase"));
	// The client learns that the cart owns the player before it learns that the player does not own the cart any more.
	Bench.HoldActor(*Ann, *cart);
	ASSERT_TRUE(cart->DriverEnter(OnServer));
	Play(0.5f);
	Bench.HoldActor(*Ann, *cart, false);
	Play(0.5f);
	EXPECT_EQ(Bench.FindCopy(*Ann, *cart), Ann->GetController()->GetPawn());
}

TEST_F(MovingTools, AreStillShownOnScreenAfterRespawn)
{
	Wear(TEXT("Equipment/Desc_WireGlider"));
	ExpectOnScreen(Bench, *Ann, TEXT("Wire Glider"));
	OnServer->GetHealthComponent()->Kill();
	ExpectOnScreen(Bench, *Ann, TEXT("You have died"));
	Ann->GetScreen().Tap(EKeys::E);
	// Each frame is long enough to update the screen, including the one in which the new body has arrived without equipment.
	constexpr float LongFrame = 0.125f;
	const auto isBack = [&] { return GetBody(*Ann) && GetBody(*Ann)->IsAliveAndWell(); };
	for (int32 frame = 0; frame < 16 || (frame < 80 && !isBack()); ++frame)
	{
		Bench.Step(1, LongFrame);
	}
	EXPECT_TRUE(isBack());
	ExpectOnScreen(Bench, *Ann, TEXT("Wire Glider"));
}
