#include "AkAudioDevice.h"
#include "Character/QPAnimNotify.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/BrushComponent.h"
#include "Components/DecalComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "Materials/MaterialInterface.h"
#include "Perception/AISense_Hearing.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsSettings.h"
#include "PlayersGame.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/ObjectIterator.h"

#include <gtest/gtest.h>

namespace
{
	/** A player watches somebody from nearby. */
	class Footsteps : public testing::Test
	{
	protected:
		Footsteps()
		{
			Content.Write(TEXT("Feet.json"), R"({
				"Walker": {
					"parent": "/Game/Players/BP_Player.BP_Player_C",
					"mAnimInstanceClass": "QPAnimPlayer",
					"mFeetNames": ["ik_foot_l", "ik_foot_r"],
					"mFootstepAudioEvents": ["Sound_Left", "Sound_Right"],
					"mLandEvent": "Sound_Land",
					"mDefaultFootstepEffect": { "GroundDecals": ["Mat_Dust", "Mat_Dust"] },
					"mFootstepEffect": [{ "Surface": 3, "Effect": { "GroundDecals": ["Mat_Mud"] } }],
					"mFootstepWalkingNoiseClass": "Noise_Step",
					"mFootstepLandingNoiseClass": "Noise_Land"
				},
				"Sound_Left": { "type": "AkAudioEvent", "MaximumDuration": 1, "MaxAttenuationRadius": 2000 },
				"Sound_Right": { "type": "AkAudioEvent", "MaximumDuration": 1, "MaxAttenuationRadius": 2000 },
				"Sound_Land": { "type": "AkAudioEvent", "MaximumDuration": 1, "MaxAttenuationRadius": 2000 },
				"Noise_Step": { "parent": "QPNoise" },
				"Noise_Land": { "parent": "QPNoise" },
				"Mat_Dust": { "type": "Material" },
				"Mat_Mud": { "type": "Material" }
			})");
			Walker = World->SpawnActor<AQPCharacterPlayer>(LoadClass<AQPCharacterPlayer>(nullptr, TEXT("/Test/Walker.Walker_C")),
				FVector(300, 0, 500), FRotator::ZeroRotator);
			Walker->GetCharacterMovement()->bRunPhysicsWithNoController = true;
			Walker->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
		}
		/** Returns all effects of the notify, in their order. */
		FString Fire(UQPAnimNotify* notify)
		{
			FAkAudioDevice::Get()->ClearRecords();
			const int32 numNoises = UAISense_Hearing::GetReports().Num();
			notify->Notify(Walker->GetMesh3P(), nullptr, FAnimNotifyEventReference());
			FString result;
			for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
			{
				result += record.Name.ToString() +
						  (record.Kind == FAkRecord::EKind::Switch         ? TEXT("=") + record.State.ToString()
							  : record.Kind == FAkRecord::EKind::Parameter ? FString::Printf(TEXT("=%.0f"), record.Value)
																		   : FString()) +
						  TEXT(" ");
			}
			for (int32 index = numNoises; index < UAISense_Hearing::GetReports().Num(); ++index)
			{
				result += UAISense_Hearing::GetReports()[index].Tag.ToString() + TEXT(" ");
			}
			return result;
		}
		FString Step(int32 foot)
		{
			UQPAnimNotify_FootDown* const notify = NewObject<UQPAnimNotify_FootDown>();
			notify->mFootIndex = foot;
			return Fire(notify);
		}
		FString FindMarks() const
		{
			FString result;
			for (TObjectIterator<UDecalComponent> it; it; ++it)
			{
				if (it->GetWorld() == World && IsValid(*it))
				{
					result += FString::Printf(TEXT("%s %.0f "), *it->GetDecalMaterial()->GetName(), it->DecalSize.X);
				}
			}
			return result;
		}

		const FContentFolder Content{TEXT("/Test/")};
		FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FTestPlayer Player{World};
		AQPCharacterPlayer* Walker;
	};
}

TEST_F(Footsteps, SoundsAndMarksDependOnTheSurface)
{
	EXPECT_EQ(Step(0), FString()) << "in the air";
	World.Step(1.f / 64, 128);
	UQPAnimNotify* const landing = NewObject<UQPAnimNotify_Landed>();
	EXPECT_EQ(Fire(landing),
		FString(TEXT("Footstep_Surface=Surface_Default RTPC_WaterDepth=-1 RTPC_LandVelocity=-888 Sound_Land Noise_Land_C ")));
	EXPECT_EQ(Fire(landing), FString()) << "once for each fall";
	EXPECT_EQ(Step(1),
		FString(TEXT("Footstep_Surface=Surface_Default RTPC_WaterDepth=-1 MovementState=Walking Sound_Right Noise_Step_C ")));
	EXPECT_EQ(FindMarks(), FString(TEXT("Mat_Dust 20 ")));
	EXPECT_EQ(Step(2), FString()) << "it has two feet";

	// Marks that are farther away appear only where the player looks.
	Walker->SetActorLocation(Walker->GetActorLocation() + FVector(500, 0, 0));
	Player.LookFrom(FVector(0, 0, 170), FRotator(0, 180, 0));
	Step(1);
	EXPECT_EQ(FindMarks(), FString(TEXT("Mat_Dust 20 ")));
	Player.LookFrom(FVector(0, 0, 170), FRotator::ZeroRotator);
	Step(1);
	EXPECT_EQ(FindMarks(), FString(TEXT("Mat_Dust 20 Mat_Dust 20 ")));
}

TEST_F(Footsteps, DistinguishMudAndShallowWater)
{
	AActor* const actor = World.Spawn<AActor>();
	UBoxComponent* const mud = NewObject<UBoxComponent>(actor);
	mud->InitBoxExtent(FVector(200, 200, 10));
	mud->SetCollisionProfileName(TEXT("BlockAll"));
	mud->SetWorldLocation(FVector(300, 0, 0));
	UPhysicalMaterial* const material = NewObject<UPhysicalMaterial>(mud);
	material->SurfaceType = 3;
	mud->SetPhysMaterialOverride(material);
	mud->RegisterComponent();
	const FPhysicalSurfaceName name{3, TEXT("Surface_Mud")};
	TGuardValue<TArray<FPhysicalSurfaceName>> surfaces(UPhysicsSettings::Get()->PhysicalSurfaces, {name});
	World.Step(1.f / 64, 128);
	EXPECT_EQ(
		Step(0), FString(TEXT("Footstep_Surface=Surface_Mud RTPC_WaterDepth=-1 MovementState=Walking Sound_Left Noise_Step_C ")));
	EXPECT_EQ(FindMarks(), FString(TEXT("Mat_Mud -20 ")));

	FActorSpawnParameters parameters;
	parameters.bDeferConstruction = true;
	APhysicsVolume* const pool = World->SpawnActor<APhysicsVolume>(FVector(300, 0, 20), FRotator::ZeroRotator, parameters);
	UBodySetup* const setup = NewObject<UBodySetup>(pool);
	FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
	box.X = box.Y = 400;
	box.Z = 40;
	pool->GetBrushComponent()->BrushBodySetup = setup;
	pool->GetBrushComponent()->ReregisterComponent();
	pool->bWaterVolume = true;
	pool->FinishSpawning(FTransform(FVector(300, 0, 20)));
	EXPECT_EQ(Step(1),
		FString(TEXT("Footstep_Surface=Surface_Water RTPC_WaterDepth=30 MovementState=Walking Sound_Right Noise_Step_C ")));
}

TEST_F(Footsteps, AreHeardOnlyWhenWalkingOrLanding)
{
	const auto hear = [this](float seconds, const FVector& direction)
	{
		FAkAudioDevice::Get()->ClearRecords();
		for (float time = 0; time < seconds; time += 1.f / 64)
		{
			Player->GetPawn()->AddMovementInput(direction);
			World.Step();
		}
		TMap<FString, int32> sounds;
		for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
		{
			++sounds.FindOrAdd(record.Name.ToString());
		}
		return sounds;
	};
	hear(1, FVector::ZeroVector);
	EXPECT_EQ(hear(1, FVector::ZeroVector).FindRef(TEXT("Sound_Footstep")), 0);
	const int32 numNoises = UAISense_Hearing::GetReports().Num();
	EXPECT_NEAR(hear(2, FVector::RightVector).FindRef(TEXT("Sound_Footstep")), 6, 1);
	EXPECT_GE(UAISense_Hearing::GetReports().Num(), numNoises + 5) << "creatures hear them too";
	UQPCharacterMovementComponent* const movement = CastChecked<AQPCharacterPlayer>(Player->GetPawn())->GetQPMovementComponent();
	movement->SetWantsToSprintAndHoldSprint(true, true, false);
	hear(1, FVector::ForwardVector);
	EXPECT_TRUE(FAkAudioDevice::Get()->GetRecords().ContainsByPredicate(
		[](const FAkRecord& record) { return record.State == TEXT("Sprinting"); }));
	movement->SetWantsToSprintAndHoldSprint(false, false, false);
	CastChecked<ACharacter>(Player->GetPawn())->Crouch();
	hear(0.5f, FVector::RightVector);
	const int32 numBefore = UAISense_Hearing::GetReports().Num();
	EXPECT_GT(hear(2, FVector::RightVector).FindRef(TEXT("Sound_Footstep")), 0);
	EXPECT_EQ(UAISense_Hearing::GetReports().Num(), numBefore) << "but nobody who sneaks";
	CastChecked<ACharacter>(Player->GetPawn())->UnCrouch();
	hear(1, FVector::RightVector);
	CastChecked<ACharacter>(Player->GetPawn())->Jump();
	EXPECT_EQ(hear(0.25f, FVector::RightVector).FindRef(TEXT("Sound_Footstep")), 0);
	EXPECT_EQ(hear(2, FVector::ZeroVector).FindRef(TEXT("Sound_Landing")), 1);
}
