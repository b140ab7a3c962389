#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "Components/BrushComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Content/ContentClassBuilder.h"
#include "EngineUtils.h"
#include "Environment/QPDecorationActor.h"
#include "Environment/QPWaterVolume.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPDestructibleActor.h"
#include "Framework/QPGameState.h"
#include "Grove.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "JoinedDrivers.h"
#include "PhysicsEngine/BodySetup.h"
#include "RecordedSounds.h"
#include "ScreenKeys.h"
#include "Settings/QPGameUserSettings.h"
#include "Storage/QPCrate.h"
#include "TemporaryFolder.h"
#include "UseKey.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

using Trucks = FJoinedDriversTest;

TEST_F(Trucks, StayInSyncWhileDrivenDespiteLag)
{
	for (const FLineConditions& line : {FLineConditions(), FLineConditions{.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f}})
	{
		SCOPED_TRACE(line.Delay);
		Bench.Network.SetConditions(line);
		ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
		ASSERT_TRUE(Bench.StepUntil([&] { return Ann->GetController()->GetPawn() == Seen(*Ann); }));
		EXPECT_GT(Drive(EKeys::W, 4), 1000);
		EXPECT_TRUE(Truck->IsEngineOn());
		EXPECT_LT(GapTo(*Ann), 300);
		EXPECT_LT(GapTo(*Ben), 500);

		// When the driver gets out at full speed, the truck stops, and all clients agree where.
		Ann->GetScreen().Press(EKeys::W);
		Bench.Step(Second);
		Ann->GetScreen().Tap(EKeys::E);
		Ann->GetScreen().Release(EKeys::W);
		ASSERT_TRUE(Bench.StepUntil([&] { return !Truck->GetDriver(); }));
		Bench.Step(6 * Second);
		EXPECT_LT(Truck->GetVelocityVector().Size(), 5);
		EXPECT_FALSE(Truck->IsEngineOn());
		EXPECT_LT(GapTo(*Ann), 20);
		EXPECT_LT(GapTo(*Ben), 20);
	}
}

TEST_F(Trucks, EngineSoundsStartWhenTheyComeNear)
{
	AQPWheeledVehicle& seen = *Seen(*Ben);
	const auto isHeard = [&]
	{
		const UAkComponent* const engine = seen.GetVehicleMovementComponent()->GetEngineAudioComponent();
		return engine && engine->HasActiveEvents();
	};
	EXPECT_FALSE(isHeard()) << "it is parked";
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	ASSERT_TRUE(Bench.StepUntil([&] { return seen.IsEngineOn(); }));
	ASSERT_TRUE(Bench.StepUntil(isHeard));
	BensBody->SetActorLocation(FVector(0, 50000, 100));
	ASSERT_TRUE(Bench.StepUntil([&] { return !isHeard(); }));
	BensBody->SetActorLocation(FVector(-1000, 1000, 100));
	EXPECT_TRUE(Bench.StepUntil(isHeard));
	const UAkComponent* const engine = seen.GetVehicleMovementComponent()->GetEngineAudioComponent();
	const auto getSpeed = [engine]
	{ return FAkAudioDevice::Get()->GetParameter(TEXT("RTPC_Vehicles_Explorer_RPM"), engine).Get(0); };
	EXPECT_TRUE(Bench.StepUntil([&] { return getSpeed() > 0; })) << "its pitch follows the engine";
	const UAkComponent* const ownEngine = Seen(*Ann)->GetVehicleMovementComponent()->GetEngineAudioComponent();
	Ann->GetScreen().Press(EKeys::W);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return FAkAudioDevice::Get()->GetParameter(TEXT("RTPC_Vehicle_Load"), ownEngine).Get(0) > 0; }))
		<< "it roars when she speeds up";
	Ann->GetScreen().Release(EKeys::W);
	FAkAudioDevice::Get()->ClearRecords();
	Ann->GetScreen().Press(EKeys::H);
	EXPECT_TRUE(Bench.StepUntil([&] { return seen.IsHonking() && CountSounds(TEXT("Sound_Horn")) > 0; }));
	Ann->GetScreen().Release(EKeys::H);
}

TEST_F(Trucks, LateJoinersSeeThatTheirLightsAreOff)
{
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Ann->GetScreen().Tap(EKeys::L);
	const auto isDark = [&](const FNetMachine& machine)
	{
		TArray<ULightComponent*> lights;
		Seen(machine)->GetComponents(lights);
		return !lights.IsEmpty() && !lights.ContainsByPredicate([](const ULightComponent* light) { return light->IsVisible(); });
	};
	ASSERT_TRUE(Bench.StepUntil([&] { return isDark(*Ann) && isDark(*Ben); }));
	const FNetMachine& cid = Join(TEXT("Cid"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Seen(cid) && isDark(cid); }));
}

TEST_F(Trucks, TellContentOfTheirLightsOnlyWhenTheyChange)
{
	FCallRecorder changes;
	FContentClassBuilder type(TEXT("/Game/Test/Build_LitTruck"), LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")));
	type.AddFunction(TEXT("OnVehicleLightStatusChanged"), changes.Record(), nullptr);
	AQPWheeledVehicle* const truck =
		Bench.Server->SpawnActor<AQPWheeledVehicle>(type.Load(), FVector(500, 1500, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, truck) && Bench.FindCopy(*Ben, truck); }));
	Bench.Step(Second);
	EXPECT_EQ(changes.Calls.Num(), 0) << "the truck has only come into view";
	truck->Server_SetVehicleLightsOn_Implementation(false);
	EXPECT_TRUE(Bench.StepUntil([&] { return changes.Calls.Num() == 3; })) << "on the server and both clients";
}

TEST_F(Trucks, ObeyKeysHeldWhileEnteringOrLeaving)
{
	LookAtThing(Bench, *Ann, Truck);
	FTestScreen& keys = Ann->GetScreen();
	// Both keys are still held when the player sits in the truck, and when the player stands beside it again.
	keys.Press(EKeys::E);
	keys.Press(EKeys::W);
	const FVector start = Truck->GetActorLocation();
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist2D(Truck->GetActorLocation(), start) > 500; }));
	EXPECT_EQ(Truck->GetDriver(), AnnsBody);

	keys.Release(EKeys::E);
	Bench.Step();
	keys.Press(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Truck->GetDriver(); }));
	const FVector exit = AnnsBody->GetActorLocation();
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist2D(AnnsBody->GetActorLocation(), exit) > 500; }));
	EXPECT_FALSE(Truck->GetDriver());
}

TEST_F(Trucks, AreDrivenWithAGamepad)
{
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	ignoresGamepad->Set(false);
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	FTestScreen& pad = Ann->GetScreen();
	const auto getSpeed = [&] { return Truck->GetVelocityVector().Size(); };
	pad.MoveStick(EKeys::Gamepad_RightTriggerAxis, 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return getSpeed() > 600; }));
	pad.MoveStick(EKeys::Gamepad_LeftX, -1);
	EXPECT_TRUE(Bench.StepUntil([&] { return Truck->GetActorRotation().Yaw < -20; })) << "it turns left";
	pad.MoveStick(EKeys::Gamepad_LeftX, 0);
	pad.MoveStick(EKeys::Gamepad_RightTriggerAxis, 0);
	pad.MoveStick(EKeys::Gamepad_LeftTriggerAxis, 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return getSpeed() < 100; }, 4));
	pad.MoveStick(EKeys::Gamepad_LeftTriggerAxis, 0);
	ignoresGamepad->Set(true);
}

TEST_F(Trucks, HoldTheirBrakesBeforeAnybodyHasDrivenThem)
{
	Truck->GetMesh()->SetAllPhysicsLinearVelocity(FVector(800, 0, 0));
	const FVector place = Truck->GetActorLocation();
	Bench.Step(6 * Second);
	EXPECT_LT(Truck->GetVelocityVector().Size(), 5);
	EXPECT_LT(FVector::Dist(Truck->GetActorLocation(), place), 1500);
}

TEST_F(Trucks, CloseTheTrunkWindowWhenTheyDriveAway)
{
	ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
	BensBody->TeleportTo(Truck->GetActorLocation() + FVector(-450, 0, 100), FRotator::ZeroRotator, false, true);
	GetController(*Ben)->SetControlRotation(FRotator(-10, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(*Ben)->GetBestUsableActor() == Seen(*Ben); }));
	Ben->GetScreen().Tap(EKeys::E);
	ExpectOnScreen(Bench, *Ben, TEXT("Trunk: "));
	Drive(EKeys::W, 6);
	EXPECT_FALSE(ReadScreen(*Ben).Contains(TEXT("Trunk: "))) << "he could only press in vain";
}

TEST_F(Trucks, TellWhyTheirTrunkDoesNotOpen)
{
	BensBody->TeleportTo(Truck->GetActorLocation() + FVector(-450, 50, 100), FRotator::ZeroRotator, false, true);
	AnnsBody->TeleportTo(Truck->GetActorLocation() + FVector(-450, -50, 100), FRotator::ZeroRotator, false, true);
	for (const FNetMachine* const player : {Ann, Ben})
	{
		GetController(*player)->SetControlRotation(FRotator(-10, 0, 0));
		ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(*player)->GetBestUsableActor() == Seen(*player); }));
	}
	Ann->GetScreen().Tap(EKeys::E);
	ExpectOnScreen(Bench, *Ben, TEXT("Somebody has the trunk of the Truck open"));
	Ann->GetScreen().Tap(EKeys::Escape);
	ASSERT_TRUE(Bench.StepUntil([&] { return !ReadScreen(*Ben).Contains(TEXT("Somebody has the trunk")); }));
	Ben->GetScreen().Tap(EKeys::E);
	ExpectOnScreen(Bench, *Ben, TEXT("Trunk: "));
}

TEST_F(Trucks, ConsumeFuelAndObeyCameraSettings)
{
	EXPECT_EQ(
		Truck->GetFuelInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")))), 0);
	Truck->GetFuelInventory()->Empty();
	Fuel(1, TEXT("Items/Desc_DryWood"));
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	const float full = Truck->GetTotalFuelEnergy();
	EXPECT_FLOAT_EQ(full, 100);
	Drive(EKeys::W, 3);
	EXPECT_NEAR(Truck->GetTotalFuelEnergy(), full - 3 * Truck->GetFuelConsumption(), 6);
	EXPECT_TRUE(Truck->GetFuelInventory()->IsEmpty());
	EXPECT_TRUE(Seen(*Ann)->HasFuel());
	Drive(EKeys::W, 9);
	EXPECT_FALSE(Truck->HasFuel());
	EXPECT_FALSE(Truck->IsEngineOn());
	// Without fuel, the truck rolls on and its brakes work. Then nothing moves it.
	Drive(EKeys::S, 10);
	EXPECT_LT(Drive(EKeys::W, 3), 20);

	Fuel(2);
	Bench.Step(Second / 2);
	EXPECT_GT(Drive(EKeys::W, 4), 500);
	EXPECT_TRUE(Truck->IsEngineOn());
	Drive(EKeys::SpaceBar, 3);
	EXPECT_LT(Truck->GetVelocityVector().Size(), 50);

	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoFuel(true);
	const float left = Truck->GetTotalFuelEnergy();
	EXPECT_GT(Drive(EKeys::W, 4), 500);
	EXPECT_EQ(Truck->GetTotalFuelEnergy(), left);

	// Pulling the mouse back turns the view to the ground, or up again for players who like it the other way. It does nothing while the
	// camera is locked.
	const FTemporarySavedDir saved;
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	FRotator view;
	const auto getPitchAfterPulling = [&]
	{
		Ann->GetScreen().MoveMouse(FVector2D(0, 20));
		Bench.Step();
		FVector eyes;
		GetController(*Ann)->GetPlayerViewPoint(eyes, view);
		return view.Pitch;
	};
	Ann->GetScreen().Tap(EKeys::V);
	Bench.Step();
	double before = getPitchAfterPulling();
	EXPECT_NEAR(getPitchAfterPulling(), before, 5);
	Ann->GetScreen().Tap(EKeys::V);
	options->SetFloatOptionValue(TEXT("QP.FOV"), 110);
	options->ApplyChanges();
	Bench.Step(2 * Second);
	EXPECT_NEAR(GetController(*Ann)->PlayerCameraManager->GetFOVAngle(), 110, 1);
	for (const bool isTheOtherWay : {false, true})
	{
		options->SetBoolOptionValue(TEXT("QP.InvertLook"), isTheOtherWay);
		options->ApplyChanges();
		const double pitch = getPitchAfterPulling();
		EXPECT_EQ(pitch < before - 10, !isTheOtherWay) << pitch;
		before = pitch;
	}
	options->ResetAllSettingsToDefault();
	options->ApplyChanges();
	// When the camera is locked again, it returns to its place behind the truck.
	EXPECT_LT(getPitchAfterPulling(), -25);
	Ann->GetScreen().Tap(EKeys::V);
	Bench.Step(2 * Second);
	EXPECT_NEAR(getPitchAfterPulling(), -15, 5);
	// Looking straight down does not turn the view aside.
	Ann->GetScreen().Tap(EKeys::V);
	Seen(*Ann)->SetActorRotation(FRotator(0, 90, 0), ETeleportType::TeleportPhysics);
	Bench.Step(2 * Second);
	getPitchAfterPulling();
	const double yaw = view.Yaw;
	EXPECT_TRUE(Bench.StepUntil([&] { return getPitchAfterPulling() < -75; }));
	EXPECT_NEAR(view.Yaw, yaw, 5);
}

TEST_F(Trucks, StopWhenTheirDriverDisconnectsOrDies)
{
	for (const bool dies : {true, false})
	{
		SCOPED_TRACE(dies);
		ASSERT_TRUE(Truck->DriverEnter(dies ? AnnsBody : BensBody));
		FNetMachine& driver = dies ? *Ann : *Ben;
		Bench.Step(Second / 2);
		ASSERT_TRUE(Bench.StepUntil([&] { return Seen(driver)->IsLocallyControlled(); }));
		driver.GetScreen().Press(EKeys::W);
		driver.GetScreen().Press(EKeys::H);
		Bench.Step(3 * Second);
		EXPECT_GT(Truck->GetVelocityVector().Size(), 300);
		EXPECT_TRUE(Truck->IsHonking());
		dies ? AnnsBody->GetHealthComponent()->Kill() : Bench.RemoveClient(driver);
		ASSERT_TRUE(Bench.StepUntil([&] { return !Truck->IsPossessed(); }, 90));
		Bench.Step(6 * Second);
		EXPECT_LT(Truck->GetVelocityVector().Size(), 5);
		EXPECT_FALSE(Truck->IsHonking());
	}
}

TEST_F(Trucks, EjectTheirDriversInDeepWater)
{
	// Trucks can pass the first lake, which is 30 cm deep.
	for (const FVector& place : {FVector(1900, 0, -970), FVector(4000, 0, 0)})
	{
		FActorSpawnParameters parameters;
		parameters.bDeferConstruction = true;
		AQPWaterVolume* const lake = Bench.Server->SpawnActor<AQPWaterVolume>(place, FRotator::ZeroRotator, parameters);
		UBodySetup* const shape = NewObject<UBodySetup>(lake);
		FKBoxElem& box = shape->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = box.Y = box.Z = 2000;
		lake->GetBrushComponent()->BrushBodySetup = shape;
		lake->GetBrushComponent()->ReregisterComponent();
		lake->FinishSpawning(FTransform(place));
	}

	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Ann->GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Truck->GetDriver() && GetBody(*Ann); }));
	EXPECT_GT(Truck->GetActorLocation().X, 2500);
	EXPECT_TRUE(Bench.StepUntil([&] { return Seen(*Ben)->IsSubmergedInWater() && !Seen(*Ben)->IsEngineOn(); }));
	// Where the water is deeper, the truck does not sink.
	Truck->SetActorLocation(FVector(4000, 0, 500), false, nullptr, ETeleportType::TeleportPhysics);
	Bench.Step(3 * Second);
	EXPECT_GT(Truck->GetActorLocation().Z, 400);
}

TEST_F(Trucks, CannotBeTeleportedByClients)
{
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Seen(*Ann)->SetActorLocation(FVector(40000, 0, 100));
	for (int32 frame = 0; frame < 64; ++frame)
	{
		Bench.Step();
		ASSERT_LT(Truck->GetActorLocation().X, 2000);
	}

	// An altered client must not move the truck far with many small steps either.
	struct FMovement
	{
		FVector Location;
		FQuat Rotation = FQuat::Identity;
		FVector Velocity = FVector::ZeroVector;
	};
	const double before = Truck->GetInfo()->mAuthoritativeLocation.X;
	for (int32 step = 1; step <= 50; ++step)
	{
		FMovement movement{.Location = FVector(before + step * 900, 0, 100)};
		Truck->ProcessEvent(Truck->FindFunctionChecked(TEXT("ReplicateMovementClientToServer")), &movement);
	}
	EXPECT_LT(Truck->GetInfo()->mAuthoritativeLocation.X, before + 30000);
}

TEST_F(Trucks, KeepTheirMenuOpenUntilTheDriverIsOut)
{
	SeatAnn();
	Ann->GetScreen().Tap(EKeys::R);
	ExpectOnScreen(Bench, *Ann, TEXT("No route is recorded yet"));
	// If packets are lost, the client learns that the character has left the seat before it learns the same of the truck.
	AnnsBody->StopDriving(Truck);
	ASSERT_TRUE(Bench.StepUntil([&] { return !Bench.FindCopy(*Ann, AnnsBody)->IsDrivingVehicle(); }));
	PressOnScreen(Bench, *Ann, TEXT("Drain Coal"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Truck->GetFuelInventory()->IsEmpty(); }));
}

TEST_F(Trucks, StopWhenNoPacketsArriveFromTheirDriver)
{
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Ann->GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->GetVelocity().X > 1500; }, 20));
	Bench.SetUnplugged(*Ann, true);
	Bench.Step(3 * Second);
	const FVector place = Truck->GetActorLocation();
	double farthest = 0;
	for (int32 frame = 0; frame < 5 * Second; ++frame)
	{
		Bench.Step();
		farthest = FMath::Max(farthest, FVector::Dist(Truck->GetActorLocation(), place));
	}
	EXPECT_LT(farthest, 5);
}

TEST_F(Trucks, CrushTheBushesInTheirWay)
{
	// The bushes stand in a row. Removing one changes the indices of others.
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
	{
		FGrove::Plant(world, Truck->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 0));
	}
	ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->GetController()->GetPawn() == Seen(*Ann); }));
	Ann->GetScreen().Press(EKeys::W);
	const auto isGone = [](const UWorld* world) { return FGrove::Find(world, TEXT("Foliage_BerryBush")).IsEmpty(); };
	EXPECT_TRUE(Bench.StepUntil([&] { return isGone(Bench.Server) && isGone(*Ann) && isGone(*Ben); }, 20));
	Ann->GetScreen().Release(EKeys::W);
	Bench.Step(7 * Second);
	EXPECT_TRUE(isGone(*Ann) && isGone(*Ben));
	EXPECT_EQ(FGrove::Find(Bench.Server, TEXT("Foliage_Tree")).Num(), FGrove::InRow);
}

TEST_F(Trucks, DriveThroughOldFencesWhenTheyAreFastEnough)
{
	FCallRecorder sounds;
	FContentClassBuilder type(TEXT("/Game/Test/Fence_Loud"), LoadSample<AQPDestructibleActor>(TEXT("World/Fence_Old")));
	type.AddFunction(TEXT("GetDestroyAudioEvent"), sounds.Record(), nullptr);
	AQPDestructibleActor* const fence =
		Bench.Server->SpawnActor<AQPDestructibleActor>(type.Load(), FVector(2500, 0, 0), FRotator::ZeroRotator);
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Ann->GetScreen().Press(EKeys::W);
	EXPECT_TRUE(Bench.StepUntil([&] { return Truck->GetActorLocation().X > 3200; }));
	Ann->GetScreen().Release(EKeys::W);
	EXPECT_NE(fence->GetDestructibleActorState(), EDestructibleActorState::DSS_Intact);
	for (const FNetMachine* const machine : {Ann, Ben})
	{
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return Bench.FindCopy(*machine, fence)->GetDestructibleActorState() != EDestructibleActorState::DSS_Intact; }));
	}
	EXPECT_EQ(sounds.Calls.Num(), 1) << "not in each frame until the client learns that the fence is broken";
}

TEST_F(Trucks, AreNotStoppedByWhatPlayersDrop)
{
	// A player has dropped items in front of the truck, and one onto its roof.
	const double roof = Truck->GetComponentsBoundingBox().Max.Z;
	for (const FVector& place : {FVector(1400, 0, 0), FVector(1400, 0, 50), FVector(500, 0, roof)})
	{
		AQPItemPickup_Spawnable::CreateItemDrop(Bench.Server.GetWorld(),
			FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))), place, FRotator::ZeroRotator);
	}
	AQPBoomBoxPlayer* const music = Bench.Server->SpawnActor<AQPBoomBoxPlayer>(
		LoadSample<AQPBoomBoxPlayer>(TEXT("Equipment/BP_MusicBoxPlayer")), FVector(400, 0, roof), FRotator::ZeroRotator);
	music->SetMode(EBoomBoxMode::Static);
	// Two figures stand on each other. A player takes the lower one.
	const TSubclassOf<AActor> figure = LoadSample<AActor>(TEXT("Equipment/BP_ClayFigure"));
	AActor* const lower = Bench.Server->SpawnActor<AActor>(figure, FVector(600, 0, roof), FRotator::ZeroRotator);
	Bench.Server->SpawnActor<AActor>(figure, FVector(600, 0, lower->GetComponentsBoundingBox().Max.Z), FRotator::ZeroRotator);
	Bench.Step(8);
	lower->Destroy();
	AQPCrate* crate = nullptr;
	AQPItemPickup_Spawnable::SpawnInventoryCrate(Bench.Server,
		{FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal")))}, FVector(300, 0, roof), {}, crate,
		EQPCrateType::CT_DismantleCrate);
	ASSERT_GT(crate->GetActorLocation().Z, 51);
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	EXPECT_GT(Drive(EKeys::W, 4), 1000);
	for (const FNetMachine* const machine : TArray<const FNetMachine*>{&Bench.Server, Ann, Ben, &Join(TEXT("Cid"))})
	{
		int32 numFallen = 0;
		for (const AActor* const thing : TActorRange<AActor>(machine->GetWorld()))
		{
			if (thing->IsA<AQPBoomBoxPlayer>() || thing->IsA<AQPCrate>() || thing->IsA<AQPDecorationActor>() ||
				thing->IsA<AQPItemPickup_Spawnable>())
			{
				EXPECT_LT(thing->GetActorLocation().Z, 51) << thing->GetName();
				++numFallen;
			}
		}
		EXPECT_EQ(numFallen, 6);
	}
}

TEST_F(Trucks, DropTheirItemsWhenDestroyed)
{
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	Truck->GetStorageInventory()->AddStack(FInventoryStack(7, stone));
	const int32 numCoal = Truck->GetFuelInventory()->GetNumItems(coal);
	ASSERT_GT(numCoal, 0);
	Truck->GetHealthComponent()->Kill();
	Bench.Step(8);
	TMap<UClass*, int32> found;
	for (const AQPItemPickup_Spawnable* const drop : TActorRange<AQPItemPickup_Spawnable>(Bench.Server.GetWorld()))
	{
		found.FindOrAdd(drop->GetPickupItemClass().Get()) += drop->GetNumItems();
	}
	EXPECT_EQ(found.FindRef(stone.Get()), 7);
	EXPECT_EQ(found.FindRef(coal.Get()), numCoal);
}
