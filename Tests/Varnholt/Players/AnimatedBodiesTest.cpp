#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "Animation/AnimInstance.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "JoinedPlayers.h"
#include "Perception/AISense_Hearing.h"
#include "SampleContent.h"
#include "TestConditions.h"
#include "UObject/Property.h"
#include "Vehicles/QPVehicle.h"

// Properties that drive the animation of a player's body. Content reads them by name, and so do these tests.

namespace
{
	template <typename T>
	T Read(const USkeletalMeshComponent* body, const TCHAR* name)
	{
		const UAnimInstance* const animation = body->GetAnimInstance();
		return *animation->GetClass()->FindPropertyByName(name)->ContainerPtrToValuePtr<T>(animation);
	}

	/** Ann moves, and others watch her. */
	class AnimatedBodies : public FJoinedPlayersTest
	{
	protected:
		static constexpr float Frame = 1.f / 60;

		void SetUp() override
		{
			Ann = &Join(TEXT("Ann"));
			Own = GetBody(*Ann);
			OnServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
			Ben = &Join(TEXT("Ben"));
			ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, OnServer); }));
			Seen = Bench.FindCopy(*Ben, OnServer);
		}
		void Go(float seconds, const FVector& direction = FVector::ForwardVector)
		{
			for (float time = 0; time < seconds; time += Frame)
			{
				Own->AddMovementInput(direction);
				Bench.Step(1, Frame);
			}
		}
		void Look(const FRotator& rotation) { Ann->GetController()->SetControlRotation(rotation); }
		/** Switches to the third-person camera, in which Ann sees the same body as everybody else. */
		void LookFromBehind()
		{
			Own->ToggleCameraMode(true);
			Go(0.5f, FVector::ZeroVector);
		}
		/** Adds a slope that begins at `place` and rises to the north. */
		static void AddSlope(UWorld* world, const FVector& place)
		{
			UBoxComponent* const box = NewObject<UBoxComponent>(world->SpawnActor<AActor>());
			box->InitBoxExtent(FVector(1000, 1000, 50));
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocationAndRotation(place + FVector(1100, 0, 200), FRotator(20, 0, 0));
			box->RegisterComponent();
		}
		void ExpectTheSame(const AQPCharacterPlayer* watched, const char* when) const
		{
			for (const auto& [name, tolerance] :
				std::initializer_list<TPair<const TCHAR*, float>>{{TEXT("mSpeed"), 5.f}, {TEXT("mDirection"), 1.f},
					{TEXT("mAccelerationVectorLength"), 0.01f}, {TEXT("mAimPitch"), 1.5f}, {TEXT("mAimYaw"), 1.f}})
			{
				const float own = Read<float>(Own->GetMesh3P(), name);
				EXPECT_NEAR(Read<float>(OnServer->GetMesh3P(), name), own, tolerance) << when << FString(name);
				EXPECT_NEAR(Read<float>(watched->GetMesh3P(), name), own, tolerance) << when << FString(name);
			}
			EXPECT_TRUE(Read<FRotator>(watched->GetMesh3P(), TEXT("mRootRotation"))
							.Equals(Read<FRotator>(Own->GetMesh3P(), TEXT("mRootRotation")), 1))
				<< when;
			EXPECT_EQ(Read<bool>(watched->GetMesh3P(), TEXT("mPreLand")), Read<bool>(Own->GetMesh3P(), TEXT("mPreLand"))) << when;
		}

		FNetMachine* Ann = nullptr;
		FNetMachine* Ben = nullptr;
		AQPCharacterPlayer* Own = nullptr;
		AQPCharacterPlayer* OnServer = nullptr;
		AQPCharacterPlayer* Seen = nullptr;
	};
}

TEST_F(AnimatedBodies, AnimationsAreTheSameOnAllClients)
{
	LookFromBehind();
	const FVector start = Own->GetActorLocation();
	Go(1);
	EXPECT_NEAR(Read<float>(Own->GetMesh3P(), TEXT("mAccelerationVectorLength")), 1, 0.01f);
	ExpectTheSame(Seen, "who walks: ");

	// In the middle of a jump, everybody can see the same only without any delay.
	Bench.Network.SetConditions({});
	Look(FRotator(-40, 30, 0));
	Own->Jump();
	Go(0.6f);
	EXPECT_TRUE(Read<bool>(Own->GetMesh3P(), TEXT("mPreLand"))) << "the ground comes near";
	ExpectTheSame(Seen, "who falls: ");
	Bench.Network.SetConditions(FTestConditions::Get().Line);

	const auto addSlope = [&](UWorld* world) { AddSlope(world, start + FVector(1000, 0, -100)); };
	addSlope(Bench.Server);
	addSlope(*Ann);
	addSlope(*Ben);
	Go(3);
	Go(1, FVector::ZeroVector);
	EXPECT_GT(Read<FRotator>(Own->GetMesh3P(), TEXT("mRootRotation")).Pitch, 10) << "feet lie on the slope";
	ExpectTheSame(Seen, "who stands on a slope: ");
	FNetMachine& cid = Join(TEXT("Cid"));
	addSlope(cid);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(cid, OnServer); }));
	Go(1, FVector::ZeroVector);
	ExpectTheSame(Bench.FindCopy(cid, OnServer), "for who comes later: ");

	const auto isIdling = [this] { return Read<bool>(Seen->GetMesh3P(), TEXT("mIsIdling")); };
	EXPECT_FALSE(isIdling());
	Bench.RemoveClient(*Ann);
	EXPECT_TRUE(Bench.StepUntil(isIdling)) << "who is left by their player";
	AQPVehicle* const truck = Bench.Server->SpawnActor<AQPVehicle>(
		LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Truck")), start + FVector(0, 1500, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(truck->DriverEnter(OnServer));
	EXPECT_TRUE(Bench.StepUntil([&] { return !isIdling(); })) << "who sits in a vehicle";
}

TEST_F(AnimatedBodies, PlayersOnABeltStandStillInTheirOwnView)
{
	UClass* const type = LoadSample<AQPBuildableConveyorBelt>(TEXT("Conveyors/Build_SlowBelt"));
	const FTransform place(FVector(OnServer->GetActorLocation().X - 50, OnServer->GetActorLocation().Y, -14));
	auto* const belt = Bench.Server.GetWorld()->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, place);
	const FVector tangent(2000, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, tangent, tangent}, {tangent, tangent, tangent}};
	belt->FinishSpawning(place);
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	const auto expectSpeeds = [&](const USkeletalMeshComponent* own, float ownSpeed, float shownSpeed)
	{
		EXPECT_NEAR(Read<float>(own, TEXT("mSpeed")), ownSpeed, 5);
		EXPECT_NEAR(Read<float>(OnServer->GetMesh3P(), TEXT("mSpeed")), shownSpeed, 5);
		EXPECT_NEAR(Read<float>(Seen->GetMesh3P(), TEXT("mSpeed")), shownSpeed, 5);
	};
	Go(3, FVector::ZeroVector);
	expectSpeeds(Own->GetMesh1P(), 0, belt->GetSpeed());
	EXPECT_TRUE(Read<bool>(Own->GetMesh1P(), TEXT("mStandingStill")));
	LookFromBehind();
	expectSpeeds(Own->GetMesh3P(), 0, belt->GetSpeed());
	Go(1);
	expectSpeeds(Own->GetMesh3P(), 600, 600 + belt->GetSpeed());
}

TEST_F(AnimatedBodies, FootstepsAreHeardOnClientsButNotOnTheServer)
{
	const int32 numNoises = UAISense_Hearing::GetReports().Num();
	TMap<const UWorld*, int32> steps;
	for (int32 part = 0; part < 20; ++part)
	{
		FAkAudioDevice::Get()->ClearRecords();
		Go(0.1f);
		for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
		{
			if (record.Name == TEXT("Sound_Footstep"))
			{
				++steps.FindOrAdd(record.Object->GetWorld());
			}
		}
	}
	EXPECT_NEAR(steps.FindRef(*Ann), 6, 1);
	EXPECT_NEAR(steps.FindRef(*Ben), 6, 1);
	EXPECT_EQ(steps.FindRef(Bench.Server), 0) << "nobody sits there";
	EXPECT_NEAR(UAISense_Hearing::GetReports().Num(), numNoises + 6, 1) << "but creatures live there";
}

TEST_F(AnimatedBodies, TurnTheirFeetAfterTheView)
{
	// Ann has not walked yet.
	Look(FRotator(0, 30, 0));
	Go(1, FVector::ZeroVector);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return FMath::IsNearlyEqual(Read<float>(Seen->GetMesh3P(), TEXT("mAimYaw")), 30.f, 1.f); }));
	EXPECT_FALSE(Read<bool>(Seen->GetMesh3P(), TEXT("mTurnInPlaceRight")));
	Look(FRotator(0, -60, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Read<bool>(Seen->GetMesh3P(), TEXT("mTurnInPlaceRight")); }));
	EXPECT_TRUE(Read<bool>(Seen->GetMesh3P(), TEXT("mTurnInPlaceLeft")));
	Go(1, FVector::ZeroVector);
	EXPECT_FALSE(Read<bool>(Seen->GetMesh3P(), TEXT("mTurnInPlaceRight")));
	EXPECT_NEAR(Read<float>(Seen->GetMesh3P(), TEXT("mAimYaw")), 0, 1);

	UAnimInstance* const animation = Seen->GetMesh3P()->GetAnimInstance();
	const FProperty* const duration = animation->GetClass()->FindPropertyByName(TEXT("mTurnInPlaceDefaultTime"));
	*duration->ContainerPtrToValuePtr<float>(animation) = 0.f;
	Look(FRotator(0, 60, 0));
	Go(1, FVector::ZeroVector);
	EXPECT_NEAR(Read<float>(Seen->GetMesh3P(), TEXT("mAimYaw")), 0, 1) << "a turn may take no time";

	*FindFProperty<FProperty>(animation->GetClass(), TEXT("mYawRotationStrength"))->ContainerPtrToValuePtr<float>(animation) = 0;
	Look(FRotator::ZeroRotator);
	Go(2, FVector::ZeroVector);
	EXPECT_NEAR(Read<float>(Seen->GetMesh3P(), TEXT("mYawDelta")), 0, 0.01);
}

TEST_F(AnimatedBodies, ArmPoseMatchesTheHeldEquipment)
{
	const auto holds = [this](EArmEquipment kind)
	{
		return Bench.StepUntil(
			[&]
			{
				return Read<EArmEquipment>(Own->GetMesh1P(), TEXT("mArmSlotType")) == kind &&
					   Read<EArmEquipment>(Seen->GetMesh3P(), TEXT("mArmSlotType")) == kind;
			});
	};
	Own->SetOverrideEquipment(Own->GetBuildGun());
	EXPECT_TRUE(holds(EArmEquipment::AE_BuildGun));
	Own->ClearOverrideEquipment(Own->GetBuildGun());
	EXPECT_TRUE(holds(EArmEquipment::AE_None));
}

TEST_F(AnimatedBodies, FeetAdaptToUnevenGround)
{
	// The left foot stands on a plank.
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld()})
	{
		UBoxComponent* const plank = NewObject<UBoxComponent>(world->SpawnActor<AActor>());
		plank->InitBoxExtent(FVector(100, 55, 15));
		plank->SetCollisionProfileName(TEXT("BlockAll"));
		plank->SetWorldLocation(FVector(Own->GetActorLocation().X, Own->GetActorLocation().Y - 45, 15));
		plank->RegisterComponent();
	}
	OnServer->TeleportTo(OnServer->GetActorLocation() + FVector(0, 0, 100), FRotator::ZeroRotator);
	Go(2, FVector::ZeroVector);
	EXPECT_EQ(Read<float>(Own->GetMesh1P(), TEXT("mIKFootLOffset")), -2);
	EXPECT_EQ(Read<float>(Own->GetMesh1P(), TEXT("mIKFootROffset")), -32);
}
