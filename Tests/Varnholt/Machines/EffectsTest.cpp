#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Character/QPAnimNotify_AutoAkEvent.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPProductionIndicatorComponent.h"
#include "Machines/QPProductionIndicatorInstanceComponent.h"
#include "Machines/QPProductionIndicatorInstanceManager.h"
#include "Materials/MaterialInterface.h"
#include "Particles/ParticleSystemComponent.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "RecordedSounds.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/ObjectIterator.h"

#include <gtest/gtest.h>

namespace
{
	class MachineEffects : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;

		MachineEffects()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
		{
			Content.Write(TEXT("Show.json"), R"({
				"Rattle": { "type": "AkAudioEvent", "MaximumDuration": 10 },
				"RattleNotify": { "type": "QPAnimNotify_AutoAkEvent", "AudioEvent": "Rattle" },
				"Anim_Show": { "parent": "QPFAnimInstanceFactory", "mDefaultCycleTime": 2, "mSoundSpeedRTPC": "Speed" },
				"Build_Show": { "parent": "/Game/Machines/Build_SmallSmelter", "mPowerConsumption": 0, "mMinimumStoppedTime": 0,
					"mMinimumProducingTime": 0, "mAddToSignificanceManager": false,
					"components": { "Arm": { "class": "SkeletalMeshComponent", "AnimClass": "Anim_Show" },
						"Hum": { "class": "AkComponent", "attachTo": "Arm" },
						"Indicator": { "StaticMesh": "/Game/Machines/Mesh_Socket" } } },
				"Melt": { "parent": "QPRecipe", "mManufactoringDuration": 2, "mProducedIn": ["Build_Show"],
					"mIngredients": [{ "ItemClass": "/Game/Items/Desc_IronOre", "Amount": 1 }],
					"mProduct": [{ "ItemClass": "/Game/Items/Desc_IronIngot", "Amount": 1 }] }
			})");
			Machine = World->SpawnActor<AQPBuildableManufacturer>(
				LoadClass<AActor>(nullptr, TEXT("/Test/Build_Show.Build_Show_C")), FVector::ZeroVector, FRotator::ZeroRotator);
			Machine->SetRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Test/Melt.Melt_C")));
		}
		void Feed(int32 num)
		{
			Machine->GetInputInventory()->AddStack(
				FInventoryStack(num, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))));
		}
		USkeletalMeshComponent* GetArm() const { return Machine->FindComponentByClass<USkeletalMeshComponent>(); }
		int32 CountParticles() const
		{
			int32 count = 0;
			for (TObjectIterator<UParticleSystemComponent> particles; particles; ++particles)
			{
				count += particles->GetWorld() == World && particles->IsActive();
			}
			return count;
		}

		const FContentFolder Content{TEXT("/Test/")};
		FTestWorld World;
		AQPBuildableManufacturer* Machine;
	};
}

TEST_F(MachineEffects, SoundsPauseWhileTheMachineIsIdle)
{
	Feed(2);
	World.Step(Frame, 64);
	EXPECT_FALSE(GetArm()->bPauseAnims);
	EXPECT_TRUE(FAkAudioDevice::Get()->GetRecords().ContainsByPredicate(
		[](const FAkRecord& record) { return record.Name == TEXT("Speed") && FMath::Abs(record.Value - 212.5f) < 1; }))
		<< "as fast as its animation";

	const USceneComponent* const hum = GetArm()->GetChildComponent(0);
	ASSERT_TRUE(hum);
	LoadObject<UQPAnimNotify_AutoAkEvent>(nullptr, TEXT("/Test/RattleNotify.RattleNotify"))->Notify(GetArm(), nullptr);
	const auto isSounding = [this]
	{
		bool any = false;
		Machine->ForEachComponent<UAkComponent>(false, [&any](const UAkComponent* audio) { any |= audio->HasActiveEvents(); });
		return any;
	};
	EXPECT_TRUE(isSounding());
	// Both ores are finished after three more seconds.
	World.Step(Frame, 64 * 5);
	EXPECT_FALSE(Machine->IsProducing());
	EXPECT_TRUE(GetArm()->bPauseAnims);
	EXPECT_FALSE(isSounding());
	Feed(20);
	World.Step(Frame, 64 * 6);
	EXPECT_TRUE(isSounding()) << "goes on where it was";
	World.Step(Frame, 64 * 2);
	EXPECT_FALSE(isSounding()) << "and ends after ten seconds of its own";
	EXPECT_TRUE(IsValid(hum)) << "which takes nothing with it";
}

TEST_F(MachineEffects, ParticlesShowABoostedYield)
{
	AQPUnlockSubsystem::Get(World)->UnlockBuildProductionBoost();
	Feed(50);
	World.Step(Frame, 64);
	EXPECT_EQ(0, CountParticles());
	UQPInventoryComponent* const chips = Machine->GetPotentialInventory();
	const TSubclassOf<UQPItemDescriptor> chip = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_YieldChip"));
	chips->AddStackToIndex(3, FInventoryStack(1, chip), true);
	World.Step(Frame, 64 * 3);
	EXPECT_EQ(2, CountParticles()) << "at the sockets with a number that there is something for";
	EXPECT_TRUE(IsHeardIn(World, TEXT("Sound_Boost")));
	EXPECT_FALSE(IsHeardIn(World, TEXT("Sound_BoostEnds")));
	Machine->SetIsProductionPaused(true);
	World.Step(Frame, 4);
	EXPECT_EQ(0, CountParticles());
	EXPECT_TRUE(IsHeardIn(World, TEXT("Sound_BoostEnds")));
	Machine->SetIsProductionPaused(false);
	World.Step(Frame, 4);
	EXPECT_EQ(2, CountParticles());
	chips->RemoveAllFromIndex(3);
	EXPECT_TRUE(World.StepUntil([this] { return CountParticles() == 0; })) << "the effect ends with the cycle";
	chips->AddStackToIndex(3, FInventoryStack(1, chip), true);
	EXPECT_TRUE(World.StepUntil([this] { return CountParticles() == 2; }));
	Machine->Destroy();
	World.Step(Frame, 4);
	EXPECT_EQ(0, CountParticles());
}

TEST_F(MachineEffects, IndicatorLightShowsTheStatus)
{
	const UStaticMesh* const light = Machine->FindComponentByClass<UQPProductionIndicatorInstanceComponent>()->GetStaticMesh();
	// The first value is the pattern, followed by red, green and blue.
	const auto getData = [&]() -> TArray<float>
	{
		for (TObjectIterator<UHierarchicalInstancedStaticMeshComponent> lights; lights; ++lights)
		{
			if (lights->GetWorld() == World && lights->GetStaticMesh() == light)
			{
				return lights->PerInstanceSMCustomData;
			}
		}
		return {};
	};
	World.Step(Frame, 4);
	EXPECT_EQ(TArray<float>({2, 1, 0, 0}), getData()) << "no power line, nothing to do";
	FFactoryCustomizationData paint;
	paint.OverrideColorData.PrimaryColor = FLinearColor::White;
	Machine->SetCustomizationData_Native(paint, true);
	EXPECT_EQ(TArray<float>({2, 1, 0, 0}), getData()) << "painted with its machine";
	Feed(50);
	World.Step(Frame, 4);
	EXPECT_EQ(TArray<float>({0, 0, 1, 0}), getData());

	const auto expectSoon = [&](const TArray<float>& data, const char* when)
	{ EXPECT_TRUE(World.StepUntil([&] { return getData() == data; })) << when; };
	UQPInventoryComponent* const chips = Machine->GetPotentialInventory();
	const TSubclassOf<UQPItemDescriptor> chip = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_SpeedChip"));
	AQPUnlockSubsystem::Get(World)->UnlockBuildOverclock();
	chips->AddStackToIndex(0, FInventoryStack(1, chip), true);
	Machine->SetPendingPotential(1.5f);
	expectSoon({0, 0.15f, 0.225f, 0.75f}, "faster than normal: blue");
	chips->RemoveAllFromIndex(0);
	expectSoon({0, 0, 1, 0}, "without the chip: green");
	AQPGameState::Find(World)->SetCheatNoPower(true);
	Machine->SetIsProductionPaused(true);
	expectSoon({1, 1, 1, 0}, "paused: yellow, with the second pattern");
}

TEST_F(MachineEffects, LegacyIndicatorsShowTheStatus)
{
	auto* const indicator = NewObject<UQPProductionIndicatorComponent>(Machine);
	indicator->PrimaryComponentTick.bCanEverTick = true;
	indicator->RegisterComponent();
	Feed(1);
	World.Step(Frame, 4);
	FLinearColor color;
	EXPECT_TRUE(Machine->GetMainMeshes()[0]->GetMaterial(0)->GetVectorParameterValue(FName(TEXT("ProductionIndicator")), color));
	EXPECT_EQ(FLinearColor(0, 1, 0), color);

	auto* const lights = NewObject<UQPProductionIndicatorInstanceManager>(Machine);
	lights->RegisterComponent();
	lights->SetupInstanceLists(Machine->FindComponentByClass<UStaticMeshComponent>()->GetStaticMesh());
	UQPProductionIndicatorInstanceManager::InstanceHandle handles[3];
	for (auto& handle : handles)
	{
		lights->AddInstance(FTransform::Identity, handle, EProductionStatus::IS_PRODUCING);
	}
	lights->MoveInstance(FTransform::Identity, handles[0], EProductionStatus::IS_ERROR);
	EXPECT_EQ(0, handles[0].HandleID);
	EXPECT_EQ(1, handles[1].HandleID);
	EXPECT_EQ(0, handles[2].HandleID) << "the last one fills the gap";
}

TEST_F(MachineEffects, AnimationsUpdateLessOftenFarFromPlayers)
{
	const AActor* const press = World->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_TwoBeltPress")), FVector::ZeroVector, FRotator::ZeroRotator);
	const USkeletalMeshComponent* const hammer = press->FindComponentByClass<USkeletalMeshComponent>();
	const auto look = [&](double distance)
	{
		const FTransform viewpoint(FVector(distance, 0, 0));
		UQPBlueprintFunctionLibrary::GetSignificanceManager(World)->Update(MakeArrayView(&viewpoint, 1));
	};
	look(100000);
	EXPECT_FALSE(hammer->IsComponentTickEnabled());
	look(17900);
	EXPECT_TRUE(hammer->IsComponentTickEnabled());
	EXPECT_EQ(0.5f, hammer->PrimaryComponentTick.TickInterval);
	look(9000);
	EXPECT_EQ(0.f, hammer->PrimaryComponentTick.TickInterval);
}
