#include "Buildables/QPBuildableSubsystem.h"
#include "CampBuilder.h"
#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturerVariablePower.h"
#include "Machines/QPProductionStatus.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceNode.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "Storage/QPBuildableStorage.h"
#include "TestMachines.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

ATestSmelter::ATestSmelter(const FObjectInitializer& initializer) : Super(initializer)
{
	Input = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Input0"));
	Output = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Output0"));
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerInput"));
	for (USceneComponent* const component : std::initializer_list<USceneComponent*>{Input, Output, Power})
	{
		component->SetupAttachment(RootComponent);
	}
	Output->mDirection = EFactoryConnectionDirection::FCD_OUTPUT;
	mPowerConsumption = 4;
}

ATestDrill::ATestDrill(const FObjectInitializer& initializer) : Super(initializer)
{
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerInput"));
	Power->SetupAttachment(RootComponent);
	mAllowedResourceForms = {EResourceForm::RF_SOLID};
	mExtractStartupTime = 3;
	mExtractCycleTime = 0.5f;
	mPowerConsumption = 10;
	mMinimumStoppedTime = 0;
}

ATestBurner::ATestBurner(const FObjectInitializer& initializer) : Super(initializer)
{
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerOutput"));
	Power->SetupAttachment(RootComponent);
	mPowerProduction = 30;
	mMinimumStoppedTime = 0;
}

namespace
{
	/** Own recipes and items, so that changes to the sample game do not affect the expected numbers. */
	struct FWorkshop : FContentFolder
	{
		FWorkshop() : FContentFolder(TEXT("/Test/"))
		{
			Write(TEXT("Workshop.json"), R"({
				"Ore": { "parent": "QPResourceDescriptor", "mDisplayName": "Ore", "mStackSize": "SS_MEDIUM" },
				"Haste": { "parent": "Ore", "mCollectSpeedMultiplier": 0 },
				"Bar": { "parent": "QPItemDescriptor", "mDisplayName": "Bar", "mStackSize": "SS_MEDIUM" },
				"Log": { "parent": "QPItemDescriptor", "mDisplayName": "Log", "mStackSize": "SS_MEDIUM", "mEnergyValue": 100 },
				"Rod": { "parent": "QPItemDescriptorNuclearFuel", "mStackSize": "SS_MEDIUM", "mEnergyValue": 100, "mSpentFuelClass": "Ash",
					"mAmountOfWaste": 5 },
				"CleanRod": { "parent": "QPItemDescriptorNuclearFuel", "mStackSize": "SS_MEDIUM", "mEnergyValue": 100 },
				"Ash": { "parent": "QPItemDescriptor", "mStackSize": "SS_MEDIUM" },
				"Steam": { "parent": "QPItemDescriptor", "mForm": "RF_LIQUID", "mStackSize": "SS_FLUID" },
				"Reactor": { "parent": "QPBuildableGeneratorNuclear", "mPowerProduction": 90, "mIsFullBlast": true,
					"mDefaultFuelClasses": ["Rod", "CleanRod"], "mRequiresSupplementalResource": true, "mSupplementalResourceClass": "Steam",
					"mSupplementalLoadAmount": 50, "mSupplementalToPowerRatio": 0.5,
					"components": { "Power": { "class": "QPPowerConnectionComponent" } } },
				"Clock": { "parent": "QPPowerShardDescriptor", "mPowerShardType": "PST_Overclock", "mExtraPotential": 0.5, "mStackSize": "SS_SMALL" },
				"Yield": { "parent": "QPPowerShardDescriptor", "mPowerShardType": "PST_ProductionBoost", "mExtraProductionBoost": 0.5, "mStackSize": "SS_SMALL" },
				"RichSmelter": { "parent": "TestSmelter", "mMaxPotential": 0.5, "mBaseProductionBoost": 3 },
				"PlainSmelter": { "parent": "RichSmelter", "mMaxPotential": 1, "mBaseProductionBoost": 1 },
				"FranticSmelter": { "parent": "TestSmelter", "mPowerConsumption": 0, "mDefaultProductivityMeasurementDuration": 0 },
				"PatientSmelter": { "parent": "TestSmelter", "mPowerConsumption": 0, "mMinPotential": 0 },
				"Melt": { "parent": "QPRecipe", "mManufactoringDuration": 2,
					"mIngredients": [{ "ItemClass": "Ore", "Amount": 2 }], "mProduct": [{ "ItemClass": "Bar", "Amount": 1 }],
					"mProducedIn": ["TestSmelter"] },
				"Mix": { "parent": "QPRecipe", "mIngredients": [{ "ItemClass": "Ore", "Amount": 1 }, { "ItemClass": "Bar", "Amount": 1 }],
					"mProduct": [{ "ItemClass": "Bar", "Amount": 1 }] }
			})");
		}
	};

	template <typename T>
	TSubclassOf<T> Find(const TCHAR* name)
	{
		return LoadClass<T>(nullptr, *FString::Printf(TEXT("/Test/%s.%s_C"), name, name));
	}

	class Production : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;

		Production()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Ore(Find<UQPItemDescriptor>(TEXT("Ore")))
			, Bar(Find<UQPItemDescriptor>(TEXT("Bar")))
			, Smelter(World.Spawn<ATestSmelter>())
			, Source(World.Spawn<ATestSmelter>())
		{
			AQPBuildableWire* const wire = World.Spawn<AQPBuildableWire>();
			wire->Connect(Smelter->Power, Source->Power);
			Source->GetPowerInfo()->SetBaseProduction(100);
			AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(World);
			unlocks->UnlockBuildOverclock();
			unlocks->UnlockBuildProductionBoost();
		}
		template <typename T = AActor>
		T* Build(const TCHAR* path)
		{
			return CastChecked<T>(World->SpawnActor(LoadSample<AActor>(path)));
		}
		/** Builds a container with these items, which it passes to the machine `to`. */
		AQPBuildableStorage* AddSupply(const AActor* to, const FInventoryStack& content)
		{
			AQPBuildableStorage* const container = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
			container->GetStorageInventory()->AddStack(content);
			Join(container, to);
			return container;
		}
		/** Connects a free output to a free input, without a belt between them. */
		static void Join(const AActor* from, const AActor* to)
		{
			const auto find = [](const AActor* actor, EFactoryConnectionDirection direction)
			{
				TArray<UQPFactoryConnectionComponent*> connections;
				actor->GetComponents(connections);
				return *connections.FindByPredicate([direction](const UQPFactoryConnectionComponent* connection)
					{ return connection->GetDirection() == direction && !connection->IsConnected(); });
			};
			find(from, EFactoryConnectionDirection::FCD_OUTPUT)->SetConnection(find(to, EFactoryConnectionDirection::FCD_INPUT));
		}
		int32 CountBars() const { return Smelter->GetOutputInventory()->GetNumItems(Bar); }
		void Feed(int32 num) { Smelter->GetInputInventory()->AddStackToIndex(0, FInventoryStack(num, Ore), true); }

		const FWorkshop Content;
		FTestWorld World;
		const TSubclassOf<UQPItemDescriptor> Ore;
		const TSubclassOf<UQPItemDescriptor> Bar;
		ATestSmelter* const Smelter;
		/** Provides the power. */
		ATestSmelter* const Source;
	};
}

TEST_F(Production, TurnsIngredientsIntoProductsWhileThereIsPower)
{
	Smelter->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	Feed(20);
	World.Step(Frame, 64 * 10 + 4);
	EXPECT_EQ(5, CountBars());
	EXPECT_EQ(10, Smelter->GetInputInventory()->GetNumItems(Ore));
	EXPECT_TRUE(Smelter->IsProducing());
	EXPECT_EQ(EProductionStatus::IS_PRODUCING, Smelter->GetCachedProductionState());
	EXPECT_FLOAT_EQ(4, Smelter->GetPowerInfo()->GetActualConsumption());

	Source->GetPowerInfo()->SetBaseProduction(0);
	World.Step(Frame, 64 * 10);
	EXPECT_EQ(5, CountBars()) << "no power, no bars";
	EXPECT_EQ(EProductionStatus::IS_ERROR, Smelter->GetCachedProductionState());
	EXPECT_EQ(0, Smelter->GetEmissivePower());
	Source->GetPowerInfo()->SetBaseProduction(100);
	Smelter->Power->GetPowerCircuit()->ResetFuse(nullptr);
	World.Step(Frame, 64 * 30);
	EXPECT_EQ(10, CountBars());
	EXPECT_EQ(EProductionStatus::IS_STANDBY, Smelter->GetCachedProductionState());
	EXPECT_FLOAT_EQ(0.1f, Smelter->GetPowerInfo()->GetActualConsumption());
	EXPECT_NEAR(0.9, Smelter->GetProductivity(), 0.02) << "it stood still for 30 seconds of the last five minutes";

	// A recipe for which the machine lacks connections is refused. So is any recipe while the machine contains items.
	Feed(1);
	Smelter->SetRecipe(nullptr);
	EXPECT_FALSE(Smelter->IsConfigured());
	Smelter->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	EXPECT_FALSE(Smelter->IsConfigured());
	Smelter->ClearInputInventoryItems();
	Smelter->SetRecipe(Find<UQPRecipe>(TEXT("Mix")));
	EXPECT_FALSE(Smelter->IsConfigured());
}

TEST_F(Production, ShardsOverclockMachinesAndBoostOutput)
{
	Smelter->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	UQPInventoryComponent* const shards = Smelter->GetPotentialInventory();
	const TSubclassOf<UQPItemDescriptor> clock = Find<UQPItemDescriptor>(TEXT("Clock"));
	const TSubclassOf<UQPItemDescriptor> yield = Find<UQPItemDescriptor>(TEXT("Yield"));
	EXPECT_EQ(0, shards->AddStackToIndex(3, FInventoryStack(1, clock), true)) << "that slot is for the yield";
	EXPECT_EQ(0, shards->AddStackToIndex(0, FInventoryStack(1, Ore), true));
	for (const int32 slot : {0, 1})
	{
		EXPECT_EQ(1, shards->AddStackToIndex(slot, FInventoryStack(2, clock), true)) << "one for each slot";
	}
	EXPECT_EQ(1, shards->AddStackToIndex(3, FInventoryStack(1, yield), true));
	EXPECT_FLOAT_EQ(4 * 1.5f * 1.5f, Smelter->GetPowerInfo()->GetMaximumTargetConsumption())
		<< "players see this maximum when they plan their grid";
	Smelter->SetPendingPotential(5);
	EXPECT_FLOAT_EQ(2, Smelter->GetPendingPotential());
	EXPECT_FLOAT_EQ(1.5f, Smelter->GetPendingProductionBoost()) << "follows its shard by itself";

	Feed(20);
	World.Step(Frame, 64 * 10 + 4);
	EXPECT_EQ(15, CountBars()) << "twice as fast, half as much again, and the halves are saved up";
	EXPECT_NEAR(4 * FMath::Pow(2.0, 1.6) * 1.5 * 1.5, Smelter->GetProducingPowerConsumption(), 1e-3);
	shards->RemoveAllFromIndex(0);
	EXPECT_FLOAT_EQ(1.5f, Smelter->GetPendingPotential()) << "no more than the shards that are left allow";
	shards->RemoveAllFromIndex(3);
	EXPECT_FLOAT_EQ(1, Smelter->GetPendingProductionBoost());
	Smelter->SetPendingPotential(0.5f);
	const int32 before = CountBars();
	Feed(20);
	World.Step(Frame, 64 * 15);
	EXPECT_EQ(before + 2, CountBars()) << "one bar in 4 s, after a pause of 5 s";
	Smelter->SetPendingPotential(0);
	EXPECT_GT(Smelter->GetPendingPotential(), 0) << "at speed 0, the machine would never finish a cycle";
}

TEST_F(Production, NewMachinesHaveTheSpeedAndYieldOfTheirClass)
{
	const auto build = [this](const TCHAR* name)
	{ return World->SpawnActor<AQPBuildableFactory>(Find<AActor>(name), FVector::ZeroVector, FRotator::ZeroRotator); };
	const AQPBuildableFactory* const rich = build(TEXT("RichSmelter"));
	EXPECT_EQ(0.5f, rich->GetPendingPotential());
	EXPECT_EQ(3, rich->GetPendingProductionBoost());
	const AQPBuildableFactory* const plain = build(TEXT("PlainSmelter"));
	EXPECT_EQ(1, plain->GetPendingPotential()) << "not the limit of the parent class";
	EXPECT_EQ(1, plain->GetPendingProductionBoost());
}

TEST_F(Production, GoesOnAfterPlayersHaveTurnedTheSpeedDownToZero)
{
	AQPBuildableManufacturer* const machine = World->SpawnActor<AQPBuildableManufacturer>(Find<AActor>(TEXT("PatientSmelter")));
	machine->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	machine->GetInputInventory()->AddStackToIndex(0, FInventoryStack(20, Ore), true);
	World.Step(Frame, 64);
	machine->SetPendingPotential(0);
	World.Step(Frame, 64 * 10);
	EXPECT_EQ(1, machine->GetOutputInventory()->GetNumItems(Bar));
	machine->SetPendingPotential(1);
	World.Step(Frame, 64 * 3);
	EXPECT_EQ(2, machine->GetOutputInventory()->GetNumItems(Bar));
}

TEST_F(Production, ProductivityCanBeThatOfTheMoment)
{
	AQPBuildableManufacturer* const machine = World->SpawnActor<AQPBuildableManufacturer>(Find<AActor>(TEXT("FranticSmelter")));
	machine->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	machine->GetInputInventory()->AddStackToIndex(0, FInventoryStack(2, Ore), true);
	World.Step(Frame, 64);
	EXPECT_EQ(1, machine->GetProductivity());
	World.Step(Frame, 64 * 3);
	EXPECT_EQ(0, machine->GetProductivity());
}

// All of these recipes have a second ingredient or a second product.
TEST_F(Production, UsesAllIngredientsAndMakesAllProducts)
{
	const struct
	{
		const TCHAR* Machine;
		TSubclassOf<UQPRecipe> Recipe;
	} cases[] = {
		{TEXT("Build_TwoBeltPress"), LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_JoinFrame"))},
		{TEXT("Build_VariablePress"), LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_MixConcrete"))},
		{TEXT("Build_MixingPlant"), LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SplitOil"))},
		{TEXT("Build_RobotBench"), Find<UQPRecipe>(TEXT("Mix"))},
	};
	Source->GetPowerInfo()->SetBaseProduction(10'000);
	for (const auto& [name, recipe] : cases)
	{
		SCOPED_TRACE(FString(name));
		auto* const machine =
			CastChecked<AQPBuildableManufacturer>(World->SpawnActor(LoadSample<AActor>(TEXT("Machines"), name)));
		World.Spawn<AQPBuildableWire>()->Connect(machine->FindComponentByClass<UQPPowerConnectionComponent>(), Source->Power);
		machine->SetRecipe(recipe);
		machine->GetPotentialInventory()->AddStackToIndex(3, FInventoryStack(1, Find<UQPItemDescriptor>(TEXT("Yield"))), true);
		UQPInventoryComponent* const input = machine->GetInputInventory();
		UQPInventoryComponent* const output = machine->GetOutputInventory();

		// Enough for two cycles. The yield chip adds half of the products.
		constexpr int32 NumCycles = 2;
		const TArray<FItemAmount> ingredients = UQPRecipe::GetIngredients(recipe);
		const auto feed = [&](const FItemAmount& ingredient)
		{ input->AddStack(FInventoryStack(ingredient.Amount * NumCycles, ingredient.ItemClass)); };
		for (const FItemAmount& ingredient : ingredients)
		{
			EXPECT_FALSE(World.StepUntil([&] { return machine->IsProducing(); }, 1.f))
				<< "without " << GetNameSafe(ingredient.ItemClass);
			feed(ingredient);
		}
		EXPECT_TRUE(World.StepUntil([&] { return input->IsEmpty(); }, 30.f));
		const TArray<FItemAmount> products = UQPRecipe::GetProducts(recipe);
		for (const FItemAmount& product : products)
		{
			EXPECT_EQ(product.Amount * NumCycles * 1.5f, output->GetNumItems(product.ItemClass))
				<< GetNameSafe(product.ItemClass);
		}

		// The machine waits while the slot of its last product is full.
		const int32 last = products.Num() - 1;
		output->AddStackToIndex(last, FInventoryStack(100'000, products[last].ItemClass), true);
		for (const FItemAmount& ingredient : ingredients)
		{
			feed(ingredient);
		}
		World.Step(Frame, 64 * 6);
		EXPECT_EQ(ingredients[0].Amount * NumCycles, input->GetNumItems(ingredients[0].ItemClass));
		output->RemoveAllFromIndex(last);
		EXPECT_TRUE(World.StepUntil([&] { return input->IsEmpty(); }, 30.f));
	}
}

TEST_F(Production, ReportsMaximumConsumptionOfVariablePowerMachines)
{
	auto* const press = Build<AQPBuildableManufacturerVariablePower>(TEXT("Machines/Build_VariablePress"));
	World.Spawn<AQPBuildableWire>()->Connect(press->FindComponentByClass<UQPPowerConnectionComponent>(), Source->Power);
	Source->GetPowerInfo()->SetBaseProduction(1000);
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_MixConcrete"));
	press->SetPendingPotential(0.5f);
	press->SetRecipe(recipe);
	const float planned = press->GetPowerInfo()->GetMaximumTargetConsumption();
	for (int32 slot = 0; const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe))
	{
		press->GetInputInventory()->AddStackToIndex(slot++, FInventoryStack(ingredient.Amount * 3, ingredient.ItemClass));
	}
	ASSERT_TRUE(World.StepUntil([&] { return press->IsProducing(); }));
	ASSERT_GT(press->GetMaxPowerConsumption(), 30);
	EXPECT_EQ(press->GetMaxPowerConsumption(), planned) << "before it begins, too";
	float least = planned;
	float most = 0;
	for (int32 step = 0; step < 100; ++step)
	{
		World.Step(1.f / 16);
		ASSERT_EQ(press->GetMaxPowerConsumption(), press->GetPowerInfo()->GetMaximumTargetConsumption());
		least = FMath::Min(least, press->GetPowerInfo()->GetTargetConsumption());
		most = FMath::Max(most, press->GetPowerInfo()->GetTargetConsumption());
	}
	EXPECT_NEAR(planned, most, planned * 0.05f) << "the consumption reaches the planned maximum near the end of a cycle";
	EXPECT_LE(most, planned);
	EXPECT_LT(least, planned / 2);
}

TEST_F(Production, MachinesTakeFromAndDeliverToContainers)
{
	Smelter->SetRecipe(Find<UQPRecipe>(TEXT("Melt")));
	Smelter->SetIsProductionPaused(true);
	const AQPBuildableStorage* const before = AddSupply(Smelter, FInventoryStack(30, Ore));
	const AQPBuildableStorage* const after = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
	Join(Smelter, after);
	// A paused machine takes no items, and hardly any power.
	World.Step(Frame, 64);
	EXPECT_EQ(30, before->GetStorageInventory()->GetNumItems(Ore));
	Smelter->SetIsProductionPaused(false);
	EXPECT_TRUE(World.StepUntil([this] { return Smelter->GetPowerInfo()->GetActualConsumption() == 4; }));
	Smelter->SetIsProductionPaused(true);
	EXPECT_TRUE(World.StepUntil([this] { return Smelter->GetPowerInfo()->GetActualConsumption() == 0.1f; }));
	EXPECT_EQ(0, Smelter->GetProductivity());
	Smelter->SetIsProductionPaused(false);

	World.Step(Frame, 64 * 40);
	EXPECT_EQ(0, before->GetStorageInventory()->GetNumItems(Ore));
	EXPECT_EQ(15, after->GetStorageInventory()->GetNumItems(Bar));
	EXPECT_EQ(0, CountBars());

	// Each ingredient comes on a belt of its own.
	auto* const press = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_TwoBeltPress"));
	World.Spawn<AQPBuildableWire>()->Connect(press->FindComponentByClass<UQPPowerConnectionComponent>(), Source->Power);
	const TSubclassOf<UQPRecipe> frame = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_JoinFrame"));
	press->SetRecipe(frame);
	for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(frame))
	{
		AddSupply(press, FInventoryStack(ingredient.Amount, ingredient.ItemClass));
	}
	EXPECT_TRUE(World.StepUntil([&] { return !press->GetOutputInventory()->IsEmpty(); }));
}

TEST_F(Production, ContentCanSupplyMachinesWithoutABelt)
{
	FContentClassBuilder type(TEXT("/Game/Test/Build_MagicSmelter"), ATestSmelter::StaticClass());
	type.Override(TEXT("Factory_CollectInput"),
		[this](ATestSmelter* self) { self->GetInputInventory()->AddStackToIndex(0, FInventoryStack(1, Ore), true); });
	const AQPBuildableManufacturer* const magic = World->SpawnActor<AQPBuildableManufacturer>(type.Load());
	AQPGameState::Find(World)->SetCheatNoPower(true);
	World.Step(Frame, 8);
	EXPECT_GT(magic->GetInputInventory()->GetNumItems(Ore), 0);
}

TEST_F(Production, TurnsAFluidIntoAnotherBetweenTwoPipes)
{
	AQPGameState::Find(World)->SetCheatNoPower(true);
	const FCampBuilder builder(World, FTransform(FVector(0, 5000, 0)));
	auto* const well =
		builder.Build<AQPBuildableCheatFluidSpawner>(TEXT("Cheats"), TEXT("Build_FluidSource"), FVector::ZeroVector);
	well->SetResourceType(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RawOil")));
	const AActor* const plant = builder.BuildMaker(TEXT("Build_MixingPlant"), TEXT("Recipe_SplitOil"), FVector(800, 0, 0));
	const auto* const burner =
		builder.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_OilBurner"), FVector(1400, 0, 0));
	builder.AddPipe(well, plant);
	builder.AddPipe(plant, burner);
	const AQPBuildableStorage* const container = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
	Join(plant, container);
	EXPECT_TRUE(World.StepUntil([&] { return burner->HasFuel(); }, 120.f, 1.f / 16));
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	EXPECT_TRUE(World.StepUntil([&] { return container->GetStorageInventory()->GetNumItems(coal) > 0; }));
}

TEST_F(Production, BeltsSupplyGeneratorsAndRemoveTheirWaste)
{
	const auto* const booster = Build<AQPBuildablePowerBooster>(TEXT("Power/Build_GridBooster"));
	AddSupply(booster, FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_BoostCell"))));
	EXPECT_TRUE(World.StepUntil([&] { return !booster->GetFuelInventory()->IsEmpty(); }));

	const auto* const core = Build<AQPBuildableGeneratorNuclear>(TEXT("Power/Build_CoreGenerator"));
	core->GetWasteInventory()->AddStack(FInventoryStack(3, Bar));
	const AQPBuildableStorage* const dump = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
	Join(core, dump);
	EXPECT_TRUE(World.StepUntil([&] { return dump->GetStorageInventory()->GetNumItems(Bar) == 3; }));

	// A burner that still contains wood takes no coal.
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	const auto* const burner = Build<AQPBuildableGeneratorFuel>(TEXT("Power/Build_WoodBurner"));
	burner->GetFuelInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood"))));
	const AQPBuildableStorage* const bunker = AddSupply(burner, FInventoryStack(5, coal));
	World.Step(Frame, 64 * 5);
	EXPECT_EQ(5, bunker->GetStorageInventory()->GetNumItems(coal));
	burner->GetFuelInventory()->Empty();
	EXPECT_TRUE(World.StepUntil([&] { return burner->GetFuelInventory()->GetNumItems(coal) == 5; }));
	EXPECT_EQ(5, booster->GetFuelInventory()->GetNumItems(nullptr)) << "without a power line, the booster burns no cells";
}

TEST_F(Production, GeneratorsBurnFuelInProportionToTheirLoad)
{
	AQPResourceNode* const node = World.Spawn<AQPResourceNode>();
	node->InitResource(Ore.Get(), EResourceAmount::RA_Infinite, EResourcePurity::RP_Normal);
	ATestBurner* const burner = World.SpawnDeferred<ATestBurner>();
	burner->SetFuel(TEXT("/Test/Log.Log_C"));
	burner->FinishSpawning(FTransform::Identity);
	ATestDrill* const drill = World.SpawnDeferred<ATestDrill>();
	drill->SetResourceNode(node);
	drill->FinishSpawning(FTransform::Identity);
	EXPECT_TRUE(node->IsOccupied());
	World.Spawn<AQPBuildableWire>()->Connect(drill->Power, burner->Power);
	const TSubclassOf<UQPItemDescriptor> log = Find<UQPItemDescriptor>(TEXT("Log"));
	EXPECT_EQ(0, burner->GetFuelInventory()->AddStack(FInventoryStack(1, Ore), true)) << "does not burn";
	burner->GetFuelInventory()->AddStack(FInventoryStack(10, log));

	// A power of 10 for 43 seconds, and slightly more before the drill starts: 4.3 logs
	World.Step(Frame, 64 * 43);
	const double burnt = 1000 - 100. * burner->GetFuelInventory()->GetNumItems(log) - 100. * burner->GetFuelAmount();
	EXPECT_NEAR(430, burnt, 430 * 0.005);
	EXPECT_NEAR(80, drill->GetOutputInventory()->GetNumItems(Ore), 1);
	EXPECT_NEAR(120, drill->GetExtractionPerMinute(), 0.01);

	burner->GetPotentialInventory()->AddStackToIndex(0, FInventoryStack(1, Find<UQPItemDescriptor>(TEXT("Clock"))), true);
	for (const float speed : {0.5f, 1.5f, 1.f})
	{
		burner->SetPendingPotential(speed);
		EXPECT_EQ(30 * speed, burner->GetPowerInfo()->GetDynamicProductionCapacity()) << "while it burns";
	}

	// The drill stops when its slot is full. The burner then uses no more fuel.
	World.Step(Frame, 64 * 60);
	EXPECT_EQ(100, drill->GetOutputInventory()->GetNumItems(Ore));
	EXPECT_FALSE(drill->IsProducing());
	EXPECT_EQ(4, burner->GetFuelInventory()->GetNumItems(log));

	// The last log burns for 10 seconds more.
	burner->GetFuelInventory()->Empty();
	drill->GetOutputInventory()->Empty();
	EXPECT_TRUE(World.StepUntil([&] { return !drill->HasPower(); }, 12.f));
	drill->Destroy();
	EXPECT_FALSE(node->IsOccupied());
}

TEST_F(Production, DrillsDoNotMineWhatTakesNoTime)
{
	AQPResourceNode* const node = World.Spawn<AQPResourceNode>();
	node->InitResource(Find<UQPResourceDescriptor>(TEXT("Haste")), EResourceAmount::RA_Infinite, EResourcePurity::RP_Normal);
	ATestDrill* const drill = World.SpawnDeferred<ATestDrill>();
	drill->SetResourceNode(node);
	drill->FinishSpawning(FTransform::Identity);
	EXPECT_FALSE(drill->CanProduce()) << "it would never finish";
	EXPECT_EQ(node->GetNumResourcesPerExtract(), 0) << "by hand";
}

TEST_F(Production, NuclearGeneratorsLeaveWasteForEachFuelRod)
{
	AQPBuildableGeneratorNuclear* const reactor = CastChecked<AQPBuildableGeneratorNuclear>(
		World->SpawnActor<AActor>(Find<AActor>(TEXT("Reactor")), FVector(0, 3000, 0), FRotator::ZeroRotator));
	World.Spawn<AQPBuildableWire>()->Connect(reactor->FindComponentByClass<UQPPowerConnectionComponent>(), Source->Power);
	const TSubclassOf<UQPItemDescriptor> rod = Find<UQPItemDescriptor>(TEXT("Rod"));
	const TSubclassOf<UQPItemDescriptor> ash = Find<UQPItemDescriptor>(TEXT("Ash"));
	const TSubclassOf<UQPItemDescriptor> steam = Find<UQPItemDescriptor>(TEXT("Steam"));
	UQPInventoryComponent* const fuel = reactor->GetFuelInventory();
	UQPInventoryComponent* const waste = reactor->GetWasteInventory();
	EXPECT_EQ(3, fuel->AddStack(FInventoryStack(3, rod)));
	EXPECT_EQ(1000, fuel->AddStack(FInventoryStack(1000, steam)));
	const int32 before = waste->AddStack(FInventoryStack(100'000, ash), true) - 7;
	waste->Remove(ash, 7);

	// There is room for the waste of the first rod, and for a part of that of the second one.
	World.Step(Frame, 64 * 20);
	EXPECT_EQ(1, fuel->GetNumItems(rod));
	EXPECT_NEAR(900, fuel->GetNumItems(steam), 50);
	waste->Remove(ash, 50);
	World.Step(Frame, 64 * 20);
	EXPECT_EQ(0, fuel->GetNumItems(rod));
	EXPECT_NEAR(850, fuel->GetNumItems(steam), 50);
	EXPECT_EQ(before + 3 * 5 - 50, waste->GetNumItems(ash));

	// Fuel without a spent fuel class leaves no waste.
	EXPECT_EQ(3, fuel->AddStack(FInventoryStack(3, Find<UQPItemDescriptor>(TEXT("CleanRod")))));
	World.Step(Frame, 64 * 20);
	EXPECT_EQ(0, fuel->GetStackFromIndex(0).NumItems);
	EXPECT_EQ(before + 3 * 5 - 50, waste->GetNumItems(ash));
}

TEST_F(Production, WorksInMachinesWithoutInputBelts)
{
	const AQPBuildableStorage* const container = Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"));
	Join(Build(TEXT("Machines/Build_BerryBox")), container);

	AQPBuildableManufacturer* const bench = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_RobotBench"));
	World.Spawn<AQPBuildableWire>()->Connect(bench->FindComponentByClass<UQPPowerConnectionComponent>(), Source->Power);
	for (const TCHAR* const recipe : {TEXT("Recipes/Recipe_ForgeIngot"), TEXT("Recipes/Recipe_PressPlate")})
	{
		bench->SetRecipe(LoadSample<UQPRecipe>(recipe));
	}
	ASSERT_TRUE(bench->IsConfigured());
	const TSubclassOf<UQPItemDescriptor> ingot = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"));
	// Ingredients may lie in any slot.
	bench->GetInputInventory()->AddStackToIndex(2, FInventoryStack(3, ingot), true);
	World.Step(Frame, 64 * 35);
	EXPECT_EQ(3, container->GetStorageInventory()->GetNumItems(nullptr)) << "a berry every ten seconds";
	EXPECT_EQ(3, bench->GetOutputInventory()->GetNumItems(nullptr));
	EXPECT_TRUE(bench->GetInputInventory()->IsEmpty());

	// With a production boost, the machine waits until there is room for the whole output of a cycle.
	UQPInventoryComponent* const output = bench->GetOutputInventory();
	const TSubclassOf<UQPItemDescriptor> plate = output->GetStackFromIndex(0).Item.GetItemClass();
	const int32 allButOne = output->GetSlotSize(0, plate) - 1;
	output->AddStackToIndex(0, FInventoryStack(allButOne - 3, plate));
	bench->GetPotentialInventory()->AddStackToIndex(3, FInventoryStack(2, Find<UQPItemDescriptor>(TEXT("Yield"))), true);
	bench->GetInputInventory()->AddStackToIndex(0, FInventoryStack(5, ingot));
	World.Step(Frame, 64 * 35);
	EXPECT_EQ(2, bench->GetCurrentProductionBoost());
	EXPECT_EQ(allButOne, output->GetNumItems(plate));
	EXPECT_EQ(5, bench->GetInputInventory()->GetNumItems(ingot));
}

TEST_F(Production, MachinesFillOnlyTheSlotsOfTheirRecipe)
{
	// The recipe has one ingredient, but the machine has two input slots.
	const TSubclassOf<UQPItemDescriptor> ingot = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"));
	UClass* const type = LoadSample<AQPBuildableManufacturer>(TEXT("Machines/Build_TwoBeltPress"));
	AQPBuildableManufacturer* const press = CastChecked<AQPBuildableManufacturer>(World->SpawnActor(type));
	press->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate")));
	UQPInventoryComponent* const input = press->GetInputInventory();
	ASSERT_EQ(2, input->GetSizeLinear());
	input->AddStack(FInventoryStack(100, ingot), true);
	EXPECT_GT(input->GetStackFromIndex(0).NumItems, 0);
	EXPECT_TRUE(input->IsIndexEmpty(1));

	// A slot that was for a fluid before takes only one stack of solid items.
	auto* const plant = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_MixingPlant"));
	const TSubclassOf<UQPItemDescriptor> clay = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Clay"));
	plant->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SplitOil")));
	plant->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_FormHeavyBrick")));
	EXPECT_EQ(UQPItemDescriptor::GetStackSize(clay), plant->GetInputInventory()->GetSlotSize(0, clay));

	// Older saves may contain items in the second slot. They are dropped beside the machine.
	input->SetAllowedItemOnIndex(1, nullptr);
	input->AddStackToIndex(1, FInventoryStack(30, ingot), true);
	ASSERT_FALSE(input->IsIndexEmpty(1));
	const int32 before = CountEverywhere(World, {ingot});
	const TArray<uint8> savedPress = SaveObject(press);
	const TArray<uint8> savedInput = SaveObject(input);
	// The new machine needs the same name, because it finds its parts by name.
	FActorSpawnParameters parameters;
	parameters.Name = press->GetFName();
	parameters.bDeferConstruction = true;
	press->Rename(TEXT("Gone"));
	press->Destroy();
	AQPBuildableManufacturer* const loaded = World->SpawnActor<AQPBuildableManufacturer>(type, FTransform::Identity, parameters);
	FSaveReader inputReader(savedInput);
	loaded->GetInputInventory()->Serialize(inputReader);
	FSaveReader pressReader(savedPress);
	loaded->Serialize(pressReader);
	loaded->FinishSpawning(FTransform::Identity);
	EXPECT_TRUE(loaded->GetInputInventory()->IsIndexEmpty(1));
	EXPECT_EQ(before, CountEverywhere(World, {ingot}));
}
