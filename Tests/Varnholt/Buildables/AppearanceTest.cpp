#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Core/TestHooks.h"
#include "Decor/QPBuildableRoad.h"
#include "EngineUtils.h"
#include "FactoryTick/QPFactoryStats.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Materials/Material.h"
#include "NetBench.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadBridge.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// The look of buildings that keep their actors

class FAppearance : public testing::Test
{
protected:
	FAppearance()
	{
		Content.Write(TEXT("Towers.json"), R"({
			"Build_Tower": { "parent": "QPBuildable", "components": {
				"MainMesh": { "class": "QPColoredInstanceMeshProxy", "StaticMesh": "/Game/Building/Mesh_HallFloor" } } }
		})");
	}
	AQPBuildable* Build(AActor* builder = nullptr)
	{
		AQPBuildable* const tower = AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(
			LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Tower.Build_Tower_C")), FTransform(FVector(1000 * Built++, 0, 0)));
		tower->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
		if (builder)
		{
			tower->PlayBuildEffectActor(builder);
		}
		tower->FinishSpawning(tower->GetActorTransform());
		return tower;
	}
	static UQPColoredInstanceMeshProxy* GetMesh(const AQPBuildable* tower)
	{
		return tower->FindComponentByClass<UQPColoredInstanceMeshProxy>();
	}
	int32 CountInstances(const AQPBuildable* like)
	{
		return AQPBuildableSubsystem::Get(World)
			->GetColoredInstanceManager(GetMesh(like))
			->GetInstanceComponent()
			->GetInstanceCount();
	}

	const FContentFolder Content{TEXT("/Test/")};
	FTestWorld World;
	int32 Built = 0;
};

TEST_F(FAppearance, OneComponentDrawsAllMeshesThatAreAlike)
{
	AQPBuildable* const first = Build();
	AQPBuildable* const second = Build();
	AQPBuildable* const third = Build();
	EXPECT_EQ(CountInstances(first), 3);
	EXPECT_FALSE(GetMesh(first)->IsVisible()) << "an instance stands for it";

	first->SetActorHiddenInGame(true);
	EXPECT_EQ(CountInstances(first), 2);
	FTransform place;
	AQPBuildableSubsystem::Get(World)
		->GetColoredInstanceManager(GetMesh(third))
		->GetInstanceComponent()
		->GetInstanceTransform(0, place);
	EXPECT_EQ(place.GetLocation(), third->GetActorLocation()) << "the last one took over the gap";
	first->SetActorHiddenInGame(false);
	second->Destroy();
	EXPECT_EQ(CountInstances(first), 2);
	EXPECT_TRUE(GetMesh(first)->IsInstanced() && GetMesh(third)->IsInstanced());
}

/** These buildings create their meshes last. The paint has to reach those meshes, too. */
TEST(Appearance, PaintReachesWiresRoadsAndBridges)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	const auto expectPaint = [](AQPBuildable* line)
	{
		const TArray<float>& shown = line->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
		ASSERT_FALSE(shown.IsEmpty()) << line->GetName();
		EXPECT_GT(shown[0], 0) << line->GetName();
		EXPECT_EQ(shown[0], line->GetCustomizationData_Native().Data[0]) << line->GetName();
	};
	UQPPowerConnectionComponent* ends[2];
	for (int32 index = 0; index < 2; ++index)
	{
		const FTransform place(FVector(1000 * index, 0, 0));
		ends[index] = world->SpawnActor(LoadSample<AActor>(TEXT("Power/Build_LowPole")), &place)
						  ->FindComponentByClass<UQPPowerConnectionComponent>();
	}
	AQPBuildableWire* const wire =
		world->SpawnActorDeferred<AQPBuildableWire>(LoadSample<AQPBuildableWire>(TEXT("Power/Build_PowerLine")), FTransform());
	wire->Connect(ends[0], ends[1]);
	wire->FinishSpawning(FTransform());
	expectPaint(wire);
	const TArray<float>& shown = wire->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	EXPECT_FLOAT_EQ(shown[CustomizationValue::Extra], 10) << "the length in m, because longer wires sag more";

	const auto lay = [&expectPaint](auto* line)
	{
		const FVector way(1600, 0, 0);
		line->SetSplineData({{FVector::ZeroVector, way, way}, {way, way, way}});
		line->FinishSpawning(FTransform());
		expectPaint(line);
	};
	lay(world->SpawnActorDeferred<AQPBuildableRoad>(LoadSample<AQPBuildableRoad>(TEXT("Building/Build_Road")), FTransform()));
	lay(world->SpawnActorDeferred<AQPBuildableRailroadBridge>(
		LoadSample<AQPBuildableRailroadBridge>(TEXT("Railways/Build_TrackBridge")), FTransform()));
}

TEST(Appearance, LightsUpWithPower)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	const AActor* const smelter = world->SpawnActor(LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")));
	const TArray<float>& shown = smelter->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	world.Step(1.f / 32, 8);
	for (const bool hasPower : {true, false})
	{
		AQPGameState::Find(world)->SetCheatNoPower(hasPower);
		EXPECT_TRUE(world.StepUntil([&] { return shown[CustomizationValue::HasPower] == float(hasPower); }));
	}
}

TEST(Appearance, IsTheSameOnClients)
{
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	FNetMachine& ann = bench.AddClient();
	AActor* const smelter =
		bench.Server->SpawnActorDeferred<AActor>(LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), FTransform());
	smelter->bDeferBeginPlay = true;
	smelter->FinishSpawning(FTransform());
	FFeetOffset foot(TEXT("foot_02"));
	foot.OffsetZ = -80;
	smelter->FindComponentByClass<UQPFactoryLegsComponent>()->SetFeetOffsets({foot});
	smelter->DeferredBeginPlay();
	AActor* const battery = bench.Server->SpawnActor(LoadSample<AActor>(TEXT("Power/Build_Battery")));
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, battery); }));
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, smelter); }));
	EXPECT_EQ(CastChecked<AQPBuildable>(bench.FindCopy(ann, smelter))->GetLightweightInstanceHandles().Handles.Num(), 2)
		<< "a leg and its foot";
	const auto* const mesh = bench.FindCopy(ann, battery)->FindComponentByClass<UQPColoredInstanceMeshProxy>();
	EXPECT_TRUE(mesh->IsInstanced());
	// Keeps the battery relevant, because clients would not be told otherwise that it is hidden.
	battery->bAlwaysRelevant = true;
	for (const bool isHidden : {true, false})
	{
		battery->SetActorHiddenInGame(isHidden);
		battery->FlushNetDormancy();
		EXPECT_TRUE(bench.StepUntil([&] { return mesh->GetOwner()->IsHidden() == isHidden; }));
		EXPECT_EQ(mesh->IsInstanced(), !isHidden);
	}
}

TEST(Appearance, BatteriesNeedNoMaterialThatShowsTheirCharge)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Battery.json"), R"({
		"Build_PlainBattery": { "parent": "Build_Battery", "mPowerStore": 50, "mChargePrimitiveID": -1 } })");
	const FTestWorld world({.Map = TEXT("FlatGround")});
	const AActor* const battery =
		world->SpawnActor(LoadClass<AActor>(nullptr, TEXT("/Test/Build_PlainBattery.Build_PlainBattery_C")));
	EXPECT_TRUE(battery && battery->HasActorBegunPlay());
}

TEST_F(FAppearance, BuildingsOfOnePlayerShareABuildEffect)
{
	AActor* const builder = World.Spawn<AActor>();
	AQPBuildable* const first = Build(builder);
	AQPBuildable* const second = Build(builder);
	EXPECT_EQ(first->GetBuildEffectActor(), second->GetBuildEffectActor());
	EXPECT_TRUE(first->IsHidden() && first->IsPlayingBuildEffect());
	// Two more are dismantled before the effects have copied the buildings. One of them was the only building of its effect.
	IQPDismantleInterface::Execute_Dismantle(Build(builder));
	IQPDismantleInterface::Execute_Dismantle(Build(World.Spawn<AActor>()));
	const FLogCapture log;
	World.Step(1.f / 32, 8);
	for (const FLogLine& line : log.GetLines())
	{
		EXPECT_GT(line.Verbosity, ELogVerbosity::Error) << line.Text;
	}
	const AQPBuildEffectActor* const effect = first->GetBuildEffectActor();
	TArray<UStaticMeshComponent*> copies;
	effect->GetComponents(copies);
	EXPECT_EQ(copies.Num(), 2 * 2 + 1) << "each with a shadow, and the plane between";
	EXPECT_EQ(copies.Last()->GetMaterial(0)->GetBaseMaterial()->GetName(), TEXT("Mat_TakingShape"));

	IQPDismantleInterface::Execute_Dismantle(second);
	World.Step();
	effect->GetComponents(copies);
	EXPECT_EQ(copies.Num(), 2 + 1) << "the effect goes on for the first building only";
	EXPECT_TRUE(World.StepUntil([&] { return !first->IsPlayingBuildEffect(); }));
	EXPECT_FALSE(first->IsHidden());
	EXPECT_TRUE(GetMesh(first)->IsInstanced());

	AQPBuildable* const third = Build(builder);
	World.Step(1.f / 32, 8);
	third->GetBuildEffectActor()->Destroy();
	EXPECT_FALSE(third->IsHidden() || third->IsPlayingBuildEffect());

	IQPDismantleInterface::Execute_Dismantle(first);
	ASSERT_TRUE(first->GetActiveBuildEffect());
	World.Step();
	EXPECT_FALSE(first->IsHidden());
	EXPECT_FALSE(GetMesh(first)->IsInstanced());
	EXPECT_EQ(GetMesh(first)->GetMaterial(0)->GetBaseMaterial()->GetName(), TEXT("Mat_Dissolving"));
	const TWeakObjectPtr<AQPBuildable> gone = first;
	EXPECT_TRUE(World.StepUntil([&] { return !gone.IsValid(); }));

	FFactoryStats stats;
	FFactoryStatHelpers::GetFactoryStats(World, stats);
	EXPECT_EQ(stats.NumBuildables, 1);
	ASSERT_EQ(stats.TotalCost.Num(), 1);
	EXPECT_EQ(stats.TotalCost[0].Amount, 2);
}

TEST_F(FAppearance, BeltsAppearEvenIfTheirBuildEffectHasNoSpeed)
{
	Content.Write(TEXT("Belts.json"), R"({
		"Effect_Plain": { "parent": "QPBuildEffectActor", "mEndStageSpeed": 0 },
		"Build_PlainBelt": { "parent": "/Game/Conveyors/Build_FastBelt",
			"mBuildableSparseDataCDO": { "mSparseBuildEffectActorTemplate": "Effect_Plain" } }
	})");
	AQPBuildableConveyorBelt* const belt = World->SpawnActorDeferred<AQPBuildableConveyorBelt>(
		LoadClass<AActor>(nullptr, TEXT("/Test/Build_PlainBelt.Build_PlainBelt_C")), FTransform());
	const FVector way(1600, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	belt->PlayBuildEffectActor(World.Spawn<AActor>());
	belt->FinishSpawning(FTransform());
	EXPECT_TRUE(belt->IsHidden());
	EXPECT_TRUE(World.StepUntil([belt] { return !belt->IsHidden(); }));
}

TEST(MaterialEffects, StartAgainOnlyWhenTheyAreActivated)
{
	FTestWorld world;
	UQPMaterialEffectComponent* const effect = NewObject<UQPMaterialEffectComponent>(world.Spawn<AActor>());
	int32 numStarted = 0;
	effect->mOnEffectStarted.AddLambda([&numStarted] { ++numStarted; });
	effect->SetAutoDestroy(false);
	effect->RegisterComponent();
	for (const int32 expected : {1, 2})
	{
		effect->Activate();
		world.Step();
		effect->Stop();
		world.Step();
		EXPECT_EQ(numStarted, expected);
	}
}

TEST(MaterialEffects, WithoutAMaterialKeepThoseOfTheMeshes)
{
	FTestWorld world;
	UStaticMeshComponent* const mesh = NewObject<UStaticMeshComponent>(world.Spawn<AActor>());
	mesh->SetStaticMesh(MakeTestMesh(FBox(ForceInit), {nullptr}));
	UMaterial* const paint = NewObject<UMaterial>(mesh);
	mesh->SetMaterial(0, paint);
	UQPMaterialEffectComponent* const effect = NewObject<UQPMaterialEffectComponent>(mesh->GetOwner());
	effect->SetMeshes({mesh});
	effect->RegisterComponent();
	world.Step();
	effect->Stop();
	EXPECT_EQ(mesh->GetMaterial(0), paint);
}
