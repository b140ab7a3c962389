// Round of a simulated player (SampleRound.h) for the camp's factory: refuels its generator, sets up the smelter, and overloads the
// circuit once.

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SampleRound.h"
#include "Storage/QPBuildableStorage.h"

namespace
{
	/** Clock speed and production boost with which the smelter needs more power than the small generator supplies. */
	constexpr float TooFast = 2.5f;
	constexpr float Boost = 2;
	/** Location of the workshop. Used to tell its generator from those that players have built. */
	const FVector Workshop(3000, 0, 0);

	/** Returns the power circuit of the building, or null. */
	const UQPPowerCircuit* GetGrid(const AActor* building)
	{
		const UQPPowerConnectionComponent* const connection = building->FindComponentByClass<UQPPowerConnectionComponent>();
		return connection ? connection->GetPowerCircuit() : nullptr;
	}
	bool IsFuseBlown(const AActor* building)
	{
		const UQPPowerCircuit* const grid = GetGrid(building);
		return grid && grid->IsFuseTriggered();
	}
	FPowerGraphPoint GetLastPoint(const AActor* building)
	{
		FPowerCircuitStats stats;
		FPowerGraphPoint point;
		if (const UQPPowerCircuit* const grid = GetGrid(building))
		{
			grid->GetStats(stats);
			stats.GetLastGraphPoint(point);
		}
		return point;
	}

	class FFactoryRound : public FSampleRound
	{
	public:
		explicit FFactoryRound(AQPPlayerController* player);

	private:
		void PlanFire();
		void PlanSmelting();
		void PlanBlownFuse();
		void PlanSorting();
	};

	const TSampleRoundCommand<FFactoryRound> PlayFactory(
		TEXT("PlayFactoryRound"), TEXT("Lets your character refuel, set recipes and clock speeds, reset a fuse, and use a "
									   "sorter. For one player at a time."));
}

FFactoryRound::FFactoryRound(AQPPlayerController* player) : FSampleRound(player)
{
	PlanFire();
	PlanSmelting();
	PlanBlownFuse();
	PlanSorting();
}

void FFactoryRound::PlanFire()
{
	const auto burner = [this]
	{
		return static_cast<AQPBuildableGeneratorFuel*>(FindNearest(LoadSample<AActor>(TEXT("Power/Build_WoodBurner")),
			[](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), Workshop) < 2000; }));
	};
	Steps.Add({TEXT("finds the supplies"),
		[this, burner]
		{
			// Opens the container beside the generator.
			const AActor* const fire = burner();
			return fire && Open(FindNearest<AQPBuildableStorage>(
							   [fire](const AActor* thing) { return thing->GetDistanceTo(fire) < 1000; }));
		},
		[this] { return FString::Printf(TEXT("finds the supplies: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();

	Steps.Add({TEXT("opens the burner"), [this, burner] { return Open(burner()); }});
	Steps.Add({TEXT("makes a fire"),
		[this, burner]
		{
			const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Desc_DryWood"));
			UQPInventoryComponent* const fuel = burner()->GetFuelInventory();
			if (IsTimeToTry())
			{
				Click(TEXT("Put Dry Wood"));
			}
			return Count(fuel, wood) > 0 && burner()->IsProducing();
		},
		[burner] { return FString::Printf(TEXT("makes a fire, with %s beside it"), *List(burner()->GetFuelInventory())); }});
}

void FFactoryRound::PlanSmelting()
{
	const auto smelter = [this] { return FindMachine<AQPBuildableManufacturer>(TEXT("Machines"), TEXT("Build_SmallSmelter")); };
	Steps.Add({TEXT("opens the smelter"), [this, smelter] { return Open(smelter()); }});
	Steps.Add({TEXT("lets it melt iron"), [this, smelter]
		{
			const TSubclassOf<UQPRecipe> smelt = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
			if (IsTimeToTry())
			{
				Choose(TEXT("Make"), UQPRecipe::GetRecipeName(smelt).ToString());
			}
			return smelter()->GetCurrentRecipe() == smelt && smelter()->IsProducing();
		}});
	Steps.Add({TEXT("puts the chips into it"),
		[this, smelter]
		{
			if (IsTimeToTry())
			{
				Click(TEXT("Put Speed Chip"));
				Click(TEXT("Put Yield Chip"));
			}
			return smelter()->GetCurrentMaxPotential() >= TooFast && smelter()->GetCurrentMaxProductionBoost() >= Boost;
		},
		[smelter] { return FString::Printf(TEXT("puts %s into it"), *List(smelter()->GetPotentialInventory())); }});
	Steps.Add({TEXT("makes it faster"),
		[this, smelter]
		{
			if (IsTimeToTry())
			{
				WriteBeside(TEXT("Set speed"), FString::FromInt(FMath::RoundToInt(TooFast * 100)));
				WriteBeside(TEXT("Set yield"), FString::FromInt(FMath::RoundToInt(Boost * 100)));
			}
			return smelter()->GetCurrentPotential() == TooFast && smelter()->GetCurrentProductionBoost() == Boost;
		},
		[smelter]
		{
			return FString::Printf(TEXT("sets it to %d%% speed and %d%% yield: it wants %.1f now"),
				FMath::RoundToInt(smelter()->GetCurrentPotential() * 100),
				FMath::RoundToInt(smelter()->GetCurrentProductionBoost() * 100), smelter()->GetProducingPowerConsumption());
		}});
}

void FFactoryRound::PlanBlownFuse()
{
	const auto smelter = [this] { return FindMachine<AQPBuildableManufacturer>(TEXT("Machines"), TEXT("Build_SmallSmelter")); };
	const auto gate = [this] { return FindMachine<AQPBuildableCircuitSwitch>(TEXT("Power"), TEXT("Build_PowerSwitch")); };
	// Opens the window of the power switch, which the next step turns off.
	Steps.Add({TEXT("opens the switch"), [this, gate] { return Open(gate()); },
		[gate]
		{
			return FString::Printf(TEXT("reads at the switch that %.1f are used of %.1f"), GetLastPoint(gate()).Consumed,
				GetLastPoint(gate()).ProductionCapacity);
		}});
	Steps.Add({TEXT("turns the big generators off: the fuse blows"), [this, gate, smelter]
		{
			if (IsTimeToTry())
			{
				Click(TEXT("Turn off"));
			}
			return !gate()->IsSwitchOn() && IsFuseBlown(smelter()) && !smelter()->HasPower();
		}});

	Steps.Add({TEXT("goes back to the smelter, which is dark"), [this, smelter] { return Open(smelter()); }});
	Steps.Add({TEXT("makes it slower and resets the fuse: it works again"), [this, smelter]
		{
			if (IsTimeToTry())
			{
				WriteBeside(TEXT("Set speed"), TEXT("100"));
				Click(TEXT("Reset fuse"));
			}
			return !IsFuseBlown(smelter()) && smelter()->IsProducing() && smelter()->GetCurrentPotential() == 1;
		}});
	Steps.Add({TEXT("turns the big generators on again"), [this, gate]
		{
			if (!Open(gate()))
			{
				return false;
			}
			if (IsTimeToTry())
			{
				Click(TEXT("Turn on"));
			}
			return gate()->IsSwitchOn();
		}});
}

void FFactoryRound::PlanSorting()
{
	Steps.Add({TEXT("lets the sorter send dry wood to the right"), [this]
		{
			constexpr int32 ToTheRight = 1;
			const auto* const sorter = FindNearest<AQPBuildableSplitterSmart>();
			const bool isSet = sorter->GetSortRules().ContainsByPredicate([](const FSplitterSortRule& rule)
				{ return rule.ItemClass == FindItem(TEXT("Desc_DryWood")) && rule.OutputIndex == ToTheRight; });
			if (!isSet && Open(sorter) && IsTimeToTry() && !Click(TEXT("Send to the right")))
			{
				Choose(TEXT("Sort"), TEXT("Dry Wood"));
			}
			return isSet && CloseWindow();
		}});
}
