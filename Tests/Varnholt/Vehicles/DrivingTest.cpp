#include "AIController.h"
#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "GameFramework/GameModeBase.h"
#include "Particles/ParticleSystemComponent.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "RecordedSounds.h"
#include "Rooted.h"
#include "TestPlayer.h"
#include "TestTruck.h"
#include "TestWorld.h"
#include "VehicleListener.h"
#include "Vehicles/QPSimpleTransmissionSim.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"
#include "VisualRecords.h"

#include <gmock/gmock.h>

namespace
{
	constexpr uint8 Ice = 3;

	struct FDriving : testing::Test
	{
		FContentFolder Content{TEXT("/Test/")};
		FTestWorld World{{.GameMode = AGameModeBase::StaticClass()}};
		FTestPlayer Player{World};
		const TRooted<UPhysicalMaterial> Ground;
		AQPVehicle* Vehicle = nullptr;
		USkeletalMeshComponent* Mesh = nullptr;
		UQPWheeledVehicleMovementComponent* Movement = nullptr;
		const TRooted<UVehicleListener> Listener;

		FDriving()
		{
			Content.Write(TEXT("Truck.json"), R"({
				"Driving": {
					"parent": "QPWheeledVehicleMovementComponent",
					"mSurfaceWheelForceMultiplierOverrides": [{ "OverrideForceMultiplier": 0.2, "Surfaces": [3] }],
					"mVehicleSoundMap": [
						{ "PlayEvent": "Sound_Road", "StopEvent": "Sound_RoadStop", "Surfaces": [0] },
						{ "PlayEvent": "Sound_Ice", "Surfaces": [3] }
					],
					"mVehicleParticleMap": [{ "EmitterTemplate": "Dust", "Surface": 0 }],
					"mDefaultTireTrackDecal": "Mat_Track",
					"mTransmissionAudioEventGearChangeBegin": "Sound_Gear"
				},
				"Sound_Road": { "type": "AkAudioEvent", "bEndless": true },
				"Sound_RoadStop": { "type": "AkAudioEvent", "Stops": ["Sound_Road"] },
				"Sound_Ice": { "type": "AkAudioEvent", "bEndless": true },
				"Sound_Gear": { "type": "AkAudioEvent", "MaximumDuration": 1 },
				"Dust": { "type": "ParticleSystem" },
				"Mat_Track": { "type": "Material" }
			})");
			AActor* const floor = World.Spawn<AActor>();
			UBoxComponent* const box = NewObject<UBoxComponent>(floor);
			box->InitBoxExtent(FVector(100000, 100000, 50));
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetPhysMaterialOverride(Ground);
			box->SetWorldLocation(FVector(0, 0, -50));
			floor->SetRootComponent(box);
			box->RegisterComponent();

			Vehicle = World.Spawn<AQPVehicle>();
			Mesh = NewObject<USkeletalMeshComponent>(Vehicle);
			Mesh->SetSkeletalMesh(MakeTestTruckMesh());
			Mesh->SetCollisionProfileName(TEXT("Vehicle"));
			Mesh->BodyInstance.bSimulatePhysics = true;
			Mesh->SetWorldLocation(FVector(0, 0, 50));
			Vehicle->SetRootComponent(Mesh);
			Mesh->RegisterComponent();
			Movement = NewObject<UQPWheeledVehicleMovementComponent>(
				Vehicle, LoadClass<UQPWheeledVehicleMovementComponent>(nullptr, TEXT("/Test/Driving.Driving_C")));
			SetUpTestTruck(*Movement);
			Movement->RegisterComponent();
			Movement->mOnGearChangeBegin.AddDynamic(Listener, &UVehicleListener::OnBegin);
			Movement->mOnGearChangeEnd.AddDynamic(Listener, &UVehicleListener::OnEnd);
			Movement->mOnGearChangedImmediate.AddDynamic(Listener, &UVehicleListener::OnImmediate);
			Movement->mOnVehicleLanded.AddDynamic(Listener, &UVehicleListener::OnLanded);
		}
		void Enter(AController* controller)
		{
			controller->Possess(Vehicle);
			Movement->SetHasDriver(true, true);
		}
		void Drive(float seconds, float throttle, float brake = 0)
		{
			Movement->SetThrottleInput(throttle);
			Movement->SetBrakeInput(brake);
			World.Step(1.f / 60, FMath::RoundToInt(seconds * 60));
		}
		template <typename T>
		TArray<T*> GetParts() const
		{
			TArray<T*> parts;
			Vehicle->GetComponents(parts);
			return parts;
		}
		TArray<FString> TakeHeard() { return MoveTemp(Listener->Heard); }
	};
}

TEST_F(FDriving, ThrottleAndBrakeSelectTheGear)
{
	Enter(Player.Get());
	Drive(1, 0);
	EXPECT_EQ(Movement->GetCurrentGear(), 0);
	EXPECT_NEAR(Movement->GetEngineRotationSpeed(), 800 + 75, 90) << "trembles above idle";
	EXPECT_EQ(TakeHeard(), TArray<FString>({TEXT("Landed")}));

	Drive(0.2f, 1);
	EXPECT_EQ(Movement->GetCurrentGear(), 0);
	EXPECT_EQ(Movement->GetTargetGear(), 1);
	Drive(0.5f, 1);
	EXPECT_EQ(Movement->GetCurrentGear(), 1);
	EXPECT_EQ(TakeHeard(), TArray<FString>({TEXT("Begin 1"), TEXT("End 1")}));

	// Up through the gears, and down to a stop
	Drive(15, 1);
	EXPECT_GE(Movement->GetCurrentGear(), 3);
	EXPECT_GT(Movement->GetForwardSpeed(), 2000);
	EXPECT_EQ(TakeHeard()[0], TEXT("Begin 2"));
	const float fast = Movement->GetForwardSpeed();
	Drive(0.5f, 0, 1);
	EXPECT_LT(Movement->GetForwardSpeed(), fast - 200);
	EXPECT_GT(Movement->GetCurrentGear(), 0);
	Drive(8, 0, 1);
	EXPECT_EQ(Movement->GetCurrentGear(), -1);
	EXPECT_LT(Movement->GetForwardSpeed(), -200);

	// With both pedals pressed, the engine runs fast, but the truck does not move.
	Drive(1, 1, 0);
	Drive(3, 1, 1);
	EXPECT_EQ(Movement->GetCurrentGear(), 0);
	EXPECT_NEAR(Movement->GetEngineRotationSpeed(), 4000 - 115, 136) << "trembles at the limit";
	EXPECT_LT(FMath::Abs(Movement->GetForwardSpeed()), 30);
}

TEST_F(FDriving, LongFramesDoNotSlowVehiclesDown)
{
	Enter(Player.Get());
	Drive(20, 1);
	const double start = Vehicle->GetActorLocation().X;
	World.Step(1.f / 60, 120);
	const double middle = Vehicle->GetActorLocation().X;
	World.Step(0.5f, 4);
	EXPECT_NEAR((Vehicle->GetActorLocation().X - middle) / (middle - start), 1, 0.1);
}

TEST_F(FDriving, AIDriversStopBeforeReversing)
{
	Enter(World.Spawn<AAIController>());
	Drive(3, 1);
	EXPECT_EQ(Movement->GetCurrentGear(), 1);
	while (Movement->GetForwardSpeed() > 100)
	{
		ASSERT_EQ(Movement->GetTargetGear(), 1);
		Drive(1.f / 60, 0, 1);
	}
	Drive(1, 0, 1);
	EXPECT_EQ(Movement->GetTargetGear(), -1);
	EXPECT_LT(Movement->GetForwardSpeed(), 0);
}

TEST_F(FDriving, TireGripDependsOnHandbrakeAndGround)
{
	Ground->SurfaceType = Ice;
	Enter(Player.Get());
	Drive(1, 0);
	UChaosVehicleWheel& front = *Movement->Wheels[0];
	UChaosVehicleWheel& rear = *Movement->Wheels[2];
	EXPECT_FLOAT_EQ(front.FrictionForceMultiplier, 0.2f);
	EXPECT_TRUE(rear.bTractionControlEnabled);
	Drive(2, 1);
	const float onIce = Movement->GetForwardSpeed();
	Ground->SurfaceType = 0;
	Drive(2, 1);
	EXPECT_FLOAT_EQ(front.FrictionForceMultiplier, 1);
	EXPECT_GT(Movement->GetForwardSpeed() - onIce, onIce + 100);

	Movement->SetHandbrakeInput(true);
	Drive(0.1f, 0);
	EXPECT_FLOAT_EQ(rear.SideSlipModifier, 0.1f);
	EXPECT_FLOAT_EQ(front.SideSlipModifier, 1);
	// After the driver has left, the truck stands still, and its tires have grip.
	Player->UnPossess();
	Movement->SetClientInputsOnDriverLeave();
	Movement->SetHasDriver(false, false);
	EXPECT_FLOAT_EQ(rear.SideSlipModifier, 1);
	Drive(5, 1);
	EXPECT_LT(FMath::Abs(Movement->GetForwardSpeed()), 1);
	EXPECT_TRUE(Movement->IsSleeping());
}

TEST_F(FDriving, OnlySignificantVehiclesHaveSoundsAndDust)
{
	Enter(Player.Get());
	Movement->UpdateSignificance(true);
	Drive(1, 0);
	VisualRecords::Clear();
	Drive(4, 1);
	const TArray<UAkComponent*> sounds = GetParts<UAkComponent>();
	ASSERT_EQ(sounds.Num(), 2);
	const UAkComponent* const tires = sounds[0];
	const TCHAR* const speedName = TEXT("RTPC_Vehicle_Tires_Speed");
	EXPECT_NEAR(*FAkAudioDevice::Get()->GetParameter(speedName, tires), Movement->GetForwardSpeed() * 0.036f, 1);
	EXPECT_EQ(tires->GetMultiplePositions().Num(), 4);
	EXPECT_GT(CountSounds(TEXT("Sound_Gear")), 0);
	EXPECT_EQ(GetParts<UParticleSystemComponent>().Num(), 4);
	// Each wheel leaves a track mark every 15 cm, but only one per frame.
	EXPECT_GT(VisualRecords::Get(EVisualRecord::Decal).Num(), 4 * 100);

	Ground->SurfaceType = Ice;
	Drive(0.5f, 1);
	EXPECT_EQ(tires->AkAudioEvent->GetFName(), TEXT("Sound_Ice"));
	EXPECT_TRUE(CountSounds(TEXT("Sound_RoadStop")) && CountSounds(TEXT("Sound_Ice")));

	Movement->UpdateSignificance(false);
	EXPECT_TRUE(GetParts<UAkComponent>().IsEmpty());
	EXPECT_TRUE(GetParts<UParticleSystemComponent>().IsEmpty());
	VisualRecords::Clear();
	Drive(1, 1);
	EXPECT_TRUE(VisualRecords::Get(EVisualRecord::Decal).IsEmpty());
}

TEST(Gearbox, ShiftsAutomaticallyInBothDirections)
{
	Chaos::FSimpleTransmissionConfig config;
	config.ForwardRatios = {3, 2, 1};
	config.ReverseRatios = {3, 2};
	config.ChangeUpRPM = 3000;
	config.ChangeDownRPM = 1200;
	struct FCase
	{
		int32 Gear;
		float RPM;
		int32 Expected;
	};
	for (const FCase& each : {FCase{1, 3000, 2}, {3, 3000, 3}, {2, 1200, 1}, {1, 500, 1}, {2, 2000, 2}, {-1, 3000, -2},
			 {-2, 3000, -2}, {-2, 1200, -1}, {-1, 500, -1}})
	{
		FQPSimpleTransmissionSim gearbox(&config);
		gearbox.SetGear(each.Gear, true);
		gearbox.SetEngineRPM(each.RPM);
		gearbox.Simulate(0.01f);
		EXPECT_EQ(gearbox.GetTargetGear(), each.Expected) << each.Gear << " at " << each.RPM;
		EXPECT_EQ(gearbox.GetCurrentGear(), each.Gear == each.Expected ? each.Gear : 0);
	}
}
