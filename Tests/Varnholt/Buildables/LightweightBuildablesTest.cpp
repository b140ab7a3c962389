#include "AkAudioDevice.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "HAL/IConsoleManager.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Buildings without actors, in a world without players

class FLightweightBuildables : public testing::Test
{
protected:
	AQPLightweightBuildableSubsystem& Get() { return *AQPLightweightBuildableSubsystem::Get(World); }
	/** Builds floors beside each other. The first one stands at the origin. */
	void Build(int32 count, AActor* builder = nullptr)
	{
		for (int32 index = 0; index < count; ++index)
		{
			AQPBuildable* const floor =
				AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(Floor, FTransform(FVector(800 * Built++, 0, 0)));
			floor->SetBuiltWithRecipe(Recipe);
			if (builder)
			{
				floor->PlayBuildEffectActor(builder);
			}
			floor->FinishSpawning(floor->GetActorTransform());
		}
	}
	const FRuntimeBuildableInstanceData& GetRecord(int32 index)
	{
		return *Get().GetRuntimeDataForBuildableClassAndIndex(Floor, index);
	}

	FTestWorld World;
	const TSubclassOf<AQPBuildable> Floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	const TSubclassOf<UQPRecipe> Recipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	int32 Built = 0;
};

TEST_F(FLightweightBuildables, ReplaceTheActorsOfNewFloors)
{
	Build(3);
	World.Step();
	EXPECT_EQ(Get().GetRecords(Floor).Num(), 3);
	TArray<AQPBuildable*> actors;
	AQPBuildableSubsystem::Get(World)->GetTypedBuildable(Floor, actors);
	EXPECT_TRUE(actors.IsEmpty());

	FHitResult hit;
	FInstanceHandle instance;
	ASSERT_TRUE(World->LineTraceSingleByChannel(hit, FVector(800, 100, 500), FVector(800, 100, -500), ECC_Visibility));
	ASSERT_TRUE(AProxmeshManager::GetInstanceManager(World)->ResolveHit(hit, instance));
	EXPECT_EQ(Get().GetRuntimeDataForHandle(instance), &GetRecord(1));

	Get().RemoveByInstanceIndex(Floor, 1);
	EXPECT_FALSE(GetRecord(1).IsValid());
	Build(1);
	EXPECT_TRUE(GetRecord(3).IsValid()) << "nobody gets the number of one that is gone";
}

TEST_F(FLightweightBuildables, RemainAfterTheirTemporaryActorsDisappear)
{
	Build(1);
	World.Step();
	IConsoleVariable* const isAllowed = IConsoleManager::Get().FindConsoleVariable(TEXT("QP.AllowLightweightManagement"));
	isAllowed->Set(0);
	EXPECT_TRUE(Get().FindOrSpawnBuildableForRuntimeData(Floor, 0));
	isAllowed->Set(1);
	World.Step(0.5f, 10);
	EXPECT_FALSE(Get().FindTemporaryByBuildableClassAndIndex(Floor, 0));
	FHitResult hit;
	EXPECT_TRUE(World->LineTraceSingleByChannel(hit, FVector(0, 100, 500), FVector(0, 100, -500), ECC_Visibility));
}

TEST_F(FLightweightBuildables, AreHiddenDuringTheirBuildEffect)
{
	const auto isHidden = [this](int32 index) { return GetRecord(index).Handles[0]->IsHidden(); };
	AActor* const builder = World.Spawn<AActor>();
	FAkAudioDevice::Get()->ClearRecords();
	Build(2, builder);
	EXPECT_TRUE(isHidden(0) && isHidden(1));
	EXPECT_EQ(FAkAudioDevice::Get()->GetRecords().Num(), 1) << "heard once";
	EXPECT_TRUE(World.StepUntil([&] { return !isHidden(0) && !isHidden(1); }));
	EXPECT_TRUE(World.StepUntil([&] { return !TActorIterator<AQPBuildEffectActor>(World); }));

	// A floor may be removed during the effect.
	Build(2, builder);
	World.Step(0.25f);
	FAkAudioDevice::Get()->ClearRecords();
	Get().RemoveByInstanceIndex(Floor, 2);
	EXPECT_EQ(FAkAudioDevice::Get()->GetRecords().Num(), 1) << "the sound of dismantling";
	World.Step();
	EXPECT_TRUE(isHidden(3)) << "the others go on";
	(*TActorIterator<AQPBuildEffectActor>(World))->Destroy();
	EXPECT_FALSE(isHidden(3));
}

TEST_F(FLightweightBuildables, BuildEffectTakesNoLongerInLongFrames)
{
	AActor* const builder = World.Spawn<AActor>();
	TArray<double> seconds;
	for (const float frame : {1.f / 60, 0.25f})
	{
		// The price of ten floors flies in.
		Build(10, builder);
		const double start = World->GetTimeSeconds();
		while (GetRecord(Built - 1).Handles[0]->IsHidden() && World->GetTimeSeconds() < start + 20)
		{
			World.Step(frame);
		}
		seconds.Add(World->GetTimeSeconds() - start);
	}
	EXPECT_NEAR(seconds[1], seconds[0], 0.5);
}

TEST_F(FLightweightBuildables, HaveTemporaryActorsOnlyNearPlayers)
{
	Build(40);
	const auto find = [this](int32 index) { return Get().FindTemporaryByBuildableClassAndIndex(Floor, index); };
	AActor* const worker = Get().AddInstanceConverterInstigator(1000, nullptr, FTransform(FVector(800 * 4, 0, 0)));
	World.Step();
	ASSERT_TRUE(find(3) && find(4) && find(5));
	EXPECT_FALSE(find(6));
	EXPECT_EQ(find(4)->GetBuiltWithRecipe(), Recipe);
	EXPECT_FALSE(IQPSaveInterface::Execute_ShouldSave(find(4)));

	// Changes to a temporary actor apply to the building.
	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Own"));
	paint.OverrideColorData.PrimaryColor = FLinearColor(0.25f, 0.5f, 0.75f);
	find(3)->SetTemporaryHasModifiedCustomizationData();
	find(3)->SetCustomizationData_Native(paint, false);
	EXPECT_EQ(GetRecord(3).CustomizationData.OverrideColorData.PrimaryColor.G, 0.5f);
	EXPECT_EQ(GetRecord(3).Handles[0]->GetCustomData()[1], 0.5f);
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(find(4), refund, false);
	ASSERT_EQ(refund.Num(), 1);
	EXPECT_EQ(refund[0].NumItems, 2);
	IQPDismantleInterface::Execute_Dismantle(find(4));
	EXPECT_FALSE(GetRecord(4).IsValid());

	// Temporary actors follow the worker, and disappear gradually where nobody works any more.
	Get().SetInstanceInstigatorLocation(worker, FVector(800 * 30, 0, 0));
	World.Step();
	EXPECT_TRUE(find(30));
	EXPECT_TRUE(World.StepUntil([&] { return !find(3) && !find(5); }));
	EXPECT_TRUE(find(30));
	EXPECT_EQ(GetRecord(3).Handles[0]->GetOwner(), &Get());
	Get().RemoveInstanceConverterInstigator(worker);

	AActor* const giant = Get().AddInstanceConverterInstigator(50000, nullptr, FTransform());
	World.Step(1.f / 64, 4);
	EXPECT_TRUE(find(12));
	EXPECT_FALSE(find(13)) << "more than 100 m away";
	Get().RemoveInstanceConverterInstigator(giant);
	EXPECT_TRUE(World.StepUntil([this] { return !TActorIterator<AQPBuildable>(World); }));
}
