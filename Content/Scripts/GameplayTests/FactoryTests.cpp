// Gameplay tests of basic factory functions.

#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Content/ContentLoaders.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerInfoComponent.h"
#include "SampleFactoryTest.h"

namespace
{
	/** Builds a smelter with 50 iron ore. Its output is not connected, so the ingots stay in the smelter. */
	AQPBuildableManufacturer* BuildSmelter(const FCampBuilder& site, const FVector& place)
	{
		AQPBuildableManufacturer* const smelter = site.BuildMaker(TEXT("Build_SmallSmelter"), TEXT("Recipe_SmeltIron"), place);
		FCampBuilder::Fill(smelter->GetInputInventory(), TEXT("Desc_IronOre"), 50);
		return smelter;
	}
	AQPBuildableGeneratorFuel* BuildBurner(const FCampBuilder& site, const FVector& place)
	{
		auto* const burner = site.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), place);
		FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 20);
		return burner;
	}
	int32 Count(const UQPInventoryComponent* inventory, const TCHAR* item)
	{
		return inventory->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items"), item));
	}

	const FScriptBodyRegistration SmelterLine(TEXT("Tests.SmelterLine"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				constexpr int32 NumOre = 12;
				const FCampBuilder& site = test->GetSite();
				AQPBuildableStorage* const ore = site.BuildContainer({0, 0, 0});
				const AQPBuildableManufacturer* const smelter =
					site.BuildMaker(TEXT("Build_SmallSmelter"), TEXT("Recipe_SmeltIron"), {1000, 0, 0});
				const AQPBuildableStorage* const iron = site.BuildContainer({2000, 0, 0});
				FCampBuilder::Fill(ore->GetStorageInventory(), TEXT("Desc_IronOre"), NumOre);
				site.AddBelt(ore, smelter);
				site.AddBelt(smelter, iron);
				const AActor* const pole = site.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), {1000, 500, 0});
				site.AddWires(pole, {BuildBurner(site, {1000, 1000, 0}), smelter});

				test->Expect(TEXT("the smelter works"), [smelter] { return smelter->IsProducing(); });
				test->Expect(TEXT("all ore is iron, and lies in the second container"),
					[ore, iron] {
						return ore->GetStorageInventory()->IsEmpty() &&
							   Count(iron->GetStorageInventory(), TEXT("Desc_IronIngot")) == NumOre;
					});
			}));

	/** The generator gives 30 MW, each smelter takes 4 MW. */
	const FScriptBodyRegistration PowerCut(TEXT("Tests.PowerCut"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				const FCampBuilder& site = test->GetSite();
				const AActor* const burner = BuildBurner(site, {0, 0, 0});
				const AQPBuildableManufacturer* const first = BuildSmelter(site, {0, 1000, 0});
				auto* const gate = site.Build<AQPBuildableCircuitSwitch>(TEXT("Power"), TEXT("Build_PowerSwitch"), {1000, 0, 0});
				const AActor* const pole = site.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), {500, 500, 0});
				const AActor* const farPole = site.Build<AActor>(TEXT("Power"), TEXT("Build_HighPole"), {1500, 500, 0});
				site.AddWires(pole, {burner, first, gate});
				site.AddWires(farPole, {gate});
				for (int32 index = 0; index < 8; ++index)
				{
					site.AddWires(farPole, {BuildSmelter(site, {2000. + index % 4 * 500, index / 4 * 1000., 0})});
				}
				gate->SetSwitchOn(false);

				const auto getCircuit = [first] { return first->GetPowerInfo()->GetPowerCircuit(); };
				test->Expect(TEXT("one smelter works"), [first] { return first->IsProducing(); });
				test->Then([gate] { gate->SetSwitchOn(true); });
				test->Expect(TEXT("the fuse blows, and all stand still"),
					[=] { return getCircuit()->IsFuseTriggered() && !first->HasPower() && !first->IsProducing(); });
				test->Then([gate] { gate->SetSwitchOn(false); });
				test->Expect(TEXT("the fuse can be reset once the others are off"),
					[=]
					{
						getCircuit()->ResetFuse(nullptr);
						return !getCircuit()->IsFuseTriggered();
					});
				test->Expect(TEXT("the first smelter works on"), [first] { return first->HasPower() && first->IsProducing(); });
			}));

	/** Checks that a fluid rises as high as the pressure allows, and not higher. */
	const FScriptBodyRegistration WaterRises(TEXT("Tests.WaterRises"),
		MakeScriptBody(
			[](USampleFactoryTest* test)
			{
				constexpr double TimeToRise = 25;
				const FCampBuilder& site = test->GetSite();
				auto* const source =
					site.Build<AQPBuildableCheatFluidSpawner>(TEXT("Cheats"), TEXT("Build_FluidSource"), {0, 0, 0});
				auto* const tank = site.Build<AQPBuildablePipeReservoir>(TEXT("Pipes"), TEXT("Build_Tank"), {1000, 0, 1200});
				source->SetSpawnRate(1.5f);
				source->SetPressure(6);
				site.AddPipe(source, tank);

				test->Expect(TEXT("the pipe takes water"),
					[source]
					{
						source->SetResourceType(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")));
						return source->GetFluidBox()->Content > 0;
					});
				const UWorld* const world = test->GetWorld();
				const double start = world->GetTimeSeconds();
				test->Expect(
					TEXT("the water has had time to rise"), [=] { return world->GetTimeSeconds() > start + TimeToRise; });
				test->Then(
					[=]
					{
						if (tank->GetFluidBox()->Content > 0)
						{
							test->AddError(INVTEXT("Water rises higher than it is pressed"));
						}
						source->SetPressure(30);
					});
				test->Expect(TEXT("water comes to the tank"), [tank] { return tank->GetFluidBox()->Content > 10; });
			}));
}
