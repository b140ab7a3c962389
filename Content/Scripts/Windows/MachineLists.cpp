// List entries that all machines share: work, speed and power. Also the entries of switches and batteries.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Machines/QPBuildableGeneratorNuclear.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Power/QPBuildablePowerStorage.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPriorityPowerSwitchInfo.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"
#include "Troubles.h"

namespace
{
	constexpr float Percent = 100.f;

	USampleMachineRequests* Ask(const USampleListWindow& window)
	{
		return window.Ask<USampleMachineRequests>();
	}

	bool IsSolid(TSubclassOf<UQPItemDescriptor> item)
	{
		return UQPItemDescriptor::GetForm(item) == EResourceForm::RF_SOLID;
	}

	/** Returns what is wrong with the machine's pipes: an unusable fluid or a missing connection. Empty if nothing is wrong. */
	FString TellWrongFluid(const AQPBuildableFactory& machine, TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isRight)
	{
		TSubclassOf<UQPItemDescriptor> wrong;
		bool isLoose = false;
		machine.ForEachComponent<UQPPipeConnectionComponent>(false,
			[&](const UQPPipeConnectionComponent* end)
			{
				const TSubclassOf<UQPItemDescriptor> fluid = end->GetFluidDescriptor();
				wrong = fluid && !isRight(fluid) ? fluid : wrong;
				isLoose |= FindLoosePipe(*end) != nullptr;
			});
		return wrong     ? FString::Printf(TEXT(", but its pipe contains %s"), *GetItemName(wrong))
			   : isLoose ? FString(TEXT(", but the pipe that ends here is not connected. Rebuild that pipe"))
						 : FString();
	}

	/** Returns why pipes do not bring what the machine needs. */
	FString TellWhyPipesWait(const AQPBuildableFactory& machine, TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isRight)
	{
		bool hasPipe = false;
		machine.ForEachComponent<UQPPipeConnectionComponent>(false, [&hasPipe](const UQPPipeConnectionComponent* end)
			{ hasPipe |= end->IsConnected() && end->GetPipeConnectionType() != EPipeConnectionType::PCT_PRODUCER; });
		const FString wrongFluid = TellWrongFluid(machine, isRight);
		return !wrongFluid.IsEmpty() ? wrongFluid
			   : hasPipe             ? TEXT(". A new pipe has to fill first. Look at the pipe to see how full it is")
									 : TEXT(", but no pipe is connected");
	}

	/**
	 * Returns why belts do not bring what the machine needs: a wrong first item, no room for it, or a missing connection. Empty if no belt
	 * is the cause.
	 */
	FString TellWhyBeltsWait(const AQPBuildableFactory& machine, UQPInventoryComponent* input,
		TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isRight)
	{
		FString reason;
		// Text for a belt whose next item does not fit into the machine. Returned only if all belts have this problem.
		FString tooMuch;
		bool isOtherFree = false;
		ForEachBeltTo(machine,
			[&](const UQPFactoryConnectionComponent& inlet, const UQPFactoryConnectionComponent& end)
			{
				TArray<FInventoryItem> items;
				const bool brings = end.Factory_PeekOutput(items);
				if (!inlet.IsConnected())
				{
					// Happens if the belt was built before the machine.
					reason = TEXT(", but the belt that ends at the inlet is not connected. Rebuild that belt");
				}
				else if (brings && !isRight(items[0].GetItemClass()))
				{
					reason = FString::Printf(
						TEXT(", but the belt brings %s. Remove that from the belt, or make something that uses it"),
						*GetItemName(items[0].GetItemClass()));
				}
				else if (brings && input && !input->HasEnoughSpaceForItem(items[0]))
				{
					tooMuch =
						FString::Printf(TEXT(", but the belt brings more %s than fits in. Remove that from the belt, or use "
											 "a separate belt for each item"),
							*GetItemName(items[0].GetItemClass()));
				}
				else
				{
					isOtherFree = true;
				}
			});
		return reason.IsEmpty() && !isOtherFree ? tooMuch : reason;
	}

	/** Returns how the machine can continue without help although it is full. Empty if belts and pipes take its products already. */
	FString TellOfFreeOutlet(const AQPBuildableManufacturer& machine)
	{
		bool isBeltFree = false;
		machine.ForEachComponent<UQPFactoryConnectionComponent>(false, [&](const UQPFactoryConnectionComponent* end)
			{ isBeltFree |= end->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT && !end->IsConnected(); });
		bool isPipeFree = false;
		machine.ForEachComponent<UQPPipeConnectionComponent>(false, [&](const UQPPipeConnectionComponent* end)
			{ isPipeFree |= end->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER && !end->IsConnected(); });
		// Players cannot take out fluids, so the pipe is more important than the belt.
		const TArray<FItemAmount> products = UQPRecipe::GetProducts(machine.GetCurrentRecipe());
		const FItemAmount* const fluid =
			products.FindByPredicate([](const FItemAmount& product) { return !IsSolid(product.ItemClass); });
		return fluid && isPipeFree ? TEXT(", and build a pipe for the ") + GetItemName(fluid->ItemClass)
			   : isBeltFree        ? FString(TEXT(", or build a belt that carries them away"))
								   : FString();
	}

	/** Returns why the machine does not work although it has power, such as "Waits for 2 Iron Ore". */
	FString TellWhatMakerLacks(const AQPBuildableManufacturer& machine)
	{
		const TSubclassOf<UQPRecipe> recipe = machine.GetCurrentRecipe();
		UQPInventoryComponent* const input = machine.GetInputInventory();
		if (!recipe || !input)
		{
			return TEXT("Stopped: choose a product first");
		}
		TArray<FItemAmount> missing;
		for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe))
		{
			const int32 left = ingredient.Amount - input->GetNumItems(ingredient.ItemClass);
			if (left > 0)
			{
				missing.Emplace(ingredient.ItemClass, left);
			}
		}
		const UQPInventoryComponent* const output = machine.GetOutputInventory();
		const bool lacksFluid = missing.ContainsByPredicate([](const FItemAmount& item) { return !IsSolid(item.ItemClass); });
		const auto isIn = [](const TArray<FItemAmount>& items, TSubclassOf<UQPItemDescriptor> kind)
		{ return items.ContainsByPredicate([kind](const FItemAmount& item) { return item.ItemClass == kind; }); };
		const auto isIngredient = [&](TSubclassOf<UQPItemDescriptor> kind)
		{ return isIn(UQPRecipe::GetIngredients(recipe), kind); };
		const auto isRight = [&](TSubclassOf<UQPItemDescriptor> fluid)
		{ return isIngredient(fluid) || isIn(UQPRecipe::GetProducts(recipe), fluid); };
		return !missing.IsEmpty()
				   ? TEXT("Waits for ") + TellItems(missing) +
						 (lacksFluid ? TellWhyPipesWait(machine, isRight) : TellWhyBeltsWait(machine, input, isIngredient))
			   : output && !output->IsEmpty() && !machine.HasOutputSpace()
				   ? TEXT("Full: take out the products") + TellOfFreeOutlet(machine) + TellWrongFluid(machine, isRight)
				   : FString(TEXT("Starting"));
	}

	/** Returns what a drill, pump or well extractor waits for. */
	FString TellWhatExtractorLacks(const AQPBuildableResourceExtractor& extractor)
	{
		const auto resource = extractor.GetExtractableResource();
		UQPInventoryComponent* const output = extractor.GetOutputInventory();
		const bool isFull = resource && output &&
							!output->HasEnoughSpaceForStack(
								FInventoryStack(extractor.GetNumExtractedItemsPerCycle(), resource->GetResourceClass()));
		// Extractors at a resource well have no power until the well head works.
		return !extractor.HasPower() ? FString(TEXT("Waits for the well head, which has to work first"))
			   : isFull              ? FString(TEXT("Full: take out what it has mined"))
									 : FString(TEXT("Waits"));
	}

	FString TellFuels(const AQPBuildableGeneratorFuel& generator)
	{
		return FString::JoinBy(generator.GetDefaultFuelClasses(), TEXT(" or "),
			[](const TSoftClassPtr<UQPItemDescriptor>& fuel) { return GetItemName(fuel.LoadSynchronous()); });
	}

	FString TellWhatGeneratorLacks(const AQPBuildableGeneratorFuel& generator)
	{
		const AQPBuildableGeneratorNuclear* const core = Cast<AQPBuildableGeneratorNuclear>(&generator);
		const EGeneratorNuclearWarning warning =
			core ? core->GetCurrentGeneratorNuclearWarning() : EGeneratorNuclearWarning::GNW_None;
		if (warning != EGeneratorNuclearWarning::GNW_None)
		{
			return warning == EGeneratorNuclearWarning::GNW_WasteFull
					   ? TEXT("Stopped: it is full of waste. Take out the waste")
					   : TEXT("Stopped: take out the waste before you use another fuel");
		}
		const auto isRight = [&generator](TSubclassOf<UQPItemDescriptor> kind)
		{ return generator.IsValidFuel(kind) || generator.IsValidSupplementalResource(kind); };
		if (!generator.HasFuel())
		{
			const bool burnsFluid = generator.GetDefaultFuelClasses().ContainsByPredicate(
				[](const TSoftClassPtr<UQPItemDescriptor>& fuel) { return !IsSolid(fuel.LoadSynchronous()); });
			return TEXT("No fuel: it needs ") + TellFuels(generator) +
				   (burnsFluid ? TellWhyPipesWait(generator, isRight)
							   : TellWrongFluid(generator, isRight) + TellWhyBeltsWait(generator, nullptr, isRight));
		}
		if (generator.GetRequiresSupplementalResource() && !generator.HasSupplementalResource())
		{
			return TEXT("Stopped: it also needs ") + GetItemName(generator.GetSupplementalResourceClass()) +
				   TellWhyPipesWait(generator, isRight);
		}
		return TEXT("Ready: it has fuel, and starts when power is needed");
	}

	FString TellWhatPortalLacks(const AQPBuildablePortal& portal)
	{
		const AQPBuildablePortalBase* const other = portal.GetLinkedPortal();
		const bool isReady = other && other->HasPower();
		// Clients assume that the portal has run before if the linked portal has power.
		if (portal.GetFuelInventory()->GetNumItems(portal.GetFuelItemClass()) < portal.GetMinFuelToStart(isReady))
		{
			return FString::Printf(TEXT("Waits for %s: it needs %d to start, or %d to start again after a stop"),
				*GetItemName(portal.GetFuelItemClass()), portal.GetMinFuelToStart(false), portal.GetMinFuelToStart(true));
		}
		return isReady ? TEXT("Starting")
			   : other ? TEXT("Waits: the far portal has no power")
					   : TEXT("Waits: link it to a far portal");
	}

	/** Returns why the machine has no power: a missing power line, a blown fuse, or a circuit without power. */
	FString TellWhyNoPower(const AQPBuildableFactory& machine)
	{
		const UQPPowerConnectionComponent* const connection = machine.FindComponentByClass<UQPPowerConnectionComponent>();
		return !connection || !connection->IsConnected() ? TEXT("No power: no power line is connected")
			   : connection->GetPowerCircuit() && connection->GetPowerCircuit()->IsFuseTriggered()
				   ? TEXT("No power: the fuse has blown")
				   : TEXT("No power: no connected generator makes any");
	}

	/** Returns the text for a paused machine. A paused train platform stops its belts and pipes, but still serves trains. */
	FString TellRest(const AQPBuildableFactory& machine)
	{
		return machine.IsA<AQPBuildableTrainPlatform>()
				   ? TEXT("Paused: belts and pipes do not fill or empty it. Trains are still loaded and unloaded")
				   : TEXT("Paused");
	}

	FString TellState(const AQPBuildableFactory& machine)
	{
		const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&machine);
		const AQPBuildableGeneratorFuel* const generator = Cast<AQPBuildableGeneratorFuel>(&machine);
		const AQPBuildablePortal* const portal = Cast<AQPBuildablePortal>(&machine);
		const AQPBuildableResourceExtractor* const extractor = Cast<AQPBuildableResourceExtractor>(&machine);
		return machine.IsProductionPaused() ? TellRest(machine)
			   : machine.IsProducing()      ? FString(TEXT("Works"))
			   : LacksPower(machine)        ? TellWhyNoPower(machine)
			   // Machines in drafting rooms do not work.
			   : machine.RunsOnPower() && !machine.HasPower() ? FString(TEXT("Waits"))
			   : maker                                        ? TellWhatMakerLacks(*maker)
			   : generator                                    ? TellWhatGeneratorLacks(*generator)
			   : portal                                       ? TellWhatPortalLacks(*portal)
			   : extractor                                    ? TellWhatExtractorLacks(*extractor)
															  : FString(TEXT("Waits"));
	}

	/** Returns the output at the current speed setting, such as ". Makes up to 12 Iron Plate per minute". */
	FString TellRate(const AQPBuildableFactory& machine)
	{
		const AQPBuildableResourceExtractor* const extractor = Cast<AQPBuildableResourceExtractor>(&machine);
		if (extractor && extractor->GetExtractionPerMinute() > 0)
		{
			const auto resource = extractor->GetExtractableResource();
			const float speed =
				extractor->GetCurrentPotential() > 0 ? extractor->GetPendingPotential() / extractor->GetCurrentPotential() : 1.f;
			return FString::Printf(TEXT(". Mines %.0f%s per minute"), extractor->GetExtractionPerMinute() * speed,
				!resource || IsSolid(resource->GetResourceClass()) ? TEXT("") : TEXT(" m³"));
		}
		const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&machine);
		const TSubclassOf<UQPRecipe> recipe = maker ? maker->GetCurrentRecipe() : nullptr;
		const float seconds = recipe ? maker->GetDefaultProductionCycleTime() / maker->GetPendingPotential() : 0.f;
		if (seconds <= 0)
		{
			return FString();
		}
		const float timesAMinute = maker->GetPendingProductionBoost() * 60.f / seconds;
		return TEXT(". Makes up to ") +
			   FString::JoinBy(UQPRecipe::GetProducts(recipe), TEXT(" and "),
				   [timesAMinute](const FItemAmount& product)
				   {
					   const bool isSolid = IsSolid(product.ItemClass);
					   const float amount = float(product.Amount) * timesAMinute / (isSolid ? 1.f : 1000.f);
					   return FString::Printf(isSolid ? TEXT("%g %s") : TEXT("%g m³ %s"), FMath::RoundToFloat(amount * 100) / 100,
						   *GetItemName(product.ItemClass));
				   }) +
			   TEXT(" per minute");
	}

	/** Returns the machine's power consumption, or its maximum if the consumption varies. Empty if machines need no power in this game. */
	FString TellPower(const AQPBuildableFactory& machine)
	{
		if (NeedsNoPower(machine))
		{
			return FString();
		}
		const float highest = machine.GetHighestPowerConsumption();
		const float steady = machine.GetProducingPowerConsumptionBase() *
							 machine.CalcPowerScale(machine.GetPendingPotential(), machine.GetPendingProductionBoost());
		return FString::Printf(TEXT(". Needs %s%.1f MW while it works"),
			highest > FMath::Max(machine.GetIdlePowerConsumption(), steady) ? TEXT("up to ") : TEXT(""), highest);
	}

	/** Example: ". The fuel lasts for 17 minutes at the current load" */
	FString TellFuelTime(const AQPBuildableGenerator& generator)
	{
		const AQPBuildableGeneratorFuel* const burner = Cast<AQPBuildableGeneratorFuel>(&generator);
		const UQPInventoryComponent* const fuel = burner ? burner->GetFuelInventory() : nullptr;
		const float capacity = generator.GetPowerProductionCapacity();
		if (!fuel || capacity <= 0)
		{
			return FString();
		}
		const TSubclassOf<UQPItemDescriptor> lit = burner->GetCurrentFuelClass();
		float energy = lit && IsSolid(lit) ? burner->GetFuelAmount() * UQPItemDescriptor::GetEnergyValue(lit) : 0.f;
		FInventoryStack stack;
		if (fuel->GetStackFromIndex(0, stack) && stack.HasItems() && IsSolid(stack.Item.GetItemClass()))
		{
			energy += float(stack.NumItems) * UQPItemDescriptor::GetEnergyValue(stack.Item.GetItemClass());
		}
		// Below this load, the text shows how long the fuel lasts at full power.
		constexpr float Idle = 0.01f;
		const bool isWanted = generator.IsProducing() && generator.GetLoadPercentage() > Idle;
		return energy <= 0 ? FString()
						   : FString::Printf(TEXT(". The fuel lasts for %.1f minutes %s"),
								 energy / (capacity * (isWanted ? generator.GetLoadPercentage() : 1.f)) / 60.f,
								 isWanted ? TEXT("at the current load") : TEXT("at full load"));
	}

	/** Example: ". The fuel lasts for 0.7 minutes, but heating up takes 1.0 minutes". Empty without fuel. */
	FString TellFuelTime(const AQPBuildablePortal& portal)
	{
		const float fuel = portal.GetFuelTimeLeft();
		const float heating = portal.GetHeatUpTimeLeft();
		return fuel <= 0 ? FString()
						 : FString::Printf(TEXT(". The fuel lasts for %.1f minutes"), fuel / 60.f) +
							   (heating <= 0 ? FString()
											 : FString::Printf(TEXT(", %s heating up takes %.1f minutes"),
												   fuel > heating ? TEXT("and") : TEXT("but"), heating / 60.f));
	}

	void ListSpeed(USampleListWindow& window, AQPBuildableFactory& machine)
	{
		AQPBuildableFactory* const self = &machine;
		if (machine.GetCanChangePotential())
		{
			AddShare(window,
				FString::Printf(TEXT("Speed: %g%%. The maximum is %.0f%%. Speed chips increase it"),
					machine.GetPendingPotential() * Percent, machine.GetCurrentMaxPotential() * Percent),
				TEXT("Set speed"), machine.GetPendingPotential(),
				[=, &window](float speed) { Ask(window)->Server_SetClock(self, speed); });
		}
		if (machine.CanChangeProductionBoost() && machine.GetCurrentMaxProductionBoost() > machine.GetMinProductionBoost())
		{
			AddShare(window,
				FString::Printf(TEXT("Yield: %g%%. The maximum is %.0f%%"), machine.GetPendingProductionBoost() * Percent,
					machine.GetCurrentMaxProductionBoost() * Percent),
				TEXT("Set yield"), machine.GetPendingProductionBoost(),
				[=, &window](float boost) { Ask(window)->Server_SetBoost(self, boost); });
		}
	}
}

void ListWork(USampleListWindow& window, AQPBuildableFactory& machine)
{
	AQPBuildableFactory* const self = &machine;
	const bool isPaused = machine.IsProductionPaused();
	const USampleListWindow::FButton pause{
		isPaused ? TEXT("Start") : TEXT("Pause"), [=, &window] { Ask(window)->Server_SetPaused(self, !isPaused); }};
	const AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(&machine);
	if (const AQPBuildablePowerBooster* const booster = Cast<AQPBuildablePowerBooster>(&machine))
	{
		const float power = booster->GetBasePowerProduction();
		window.Add(isPaused ? FString::Printf(TEXT("Paused: makes %.0f MW, and uses no boost cells"), power)
							: FString::Printf(TEXT("Makes %.0f MW, and increases the power of the grid by %.0f%%%s"), power,
								  booster->GetBoostPercentage() * Percent,
								  booster->HasFuel() ? TEXT("") : TEXT(". Boost cells increase it further")),
			{pause});
		return;
	}
	if (!machine.RunsOnPower() && !generator && !machine.IsA<AQPBuildableResourceExtractor>() &&
		!machine.IsA<AQPBuildableManufacturer>())
	{
		return;
	}
	FString state = TellState(machine) + TellRate(machine);
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(&machine);
	if (unlocks && unlocks->GetIsBuildingEfficiencyUnlocked() && machine.GetProductivity() > 0)
	{
		state += FString::Printf(TEXT(". Worked %.0f%% of the time in the last %.0f minutes"),
			machine.GetProductivity() * Percent, machine.GetProductivityMeasurementDuration() / 60.f);
	}
	if (generator)
	{
		state +=
			FString::Printf(TEXT(". Makes up to %.0f MW"), generator->GetPowerProductionCapacity()) + TellFuelTime(*generator);
	}
	else if (machine.RunsOnPower())
	{
		const AQPBuildablePortal* const portal = Cast<AQPBuildablePortal>(&machine);
		state += (portal ? TellFuelTime(*portal) : FString()) + TellPower(machine);
	}
	window.Add(state, {pause});
	ListSpeed(window, machine);
}

FString TellGrid(const UQPPowerCircuit& grid)
{
	return NeedsNoPower(grid) ? FString(TEXT("Machines need no power in this game"))
							  : FString::Printf(TEXT("The generators can make %.0f MW, and the machines need up to %.0f MW"),
									grid.GetPowerProductionCapacity(), grid.GetMaximumPowerConsumption());
}

static void ListOneGrid(USampleListWindow& window, const UQPPowerCircuit* grid)
{
	if (NeedsNoPower(*grid))
	{
		window.Add(TellGrid(*grid));
	}
	else if (grid->IsFuseTriggered())
	{
		window.Add(TEXT("The fuse has blown, because the machines needed more power than there was. ") + TellGrid(*grid),
			{{TEXT("Reset fuse"), [&window] { Ask(window)->Server_ResetFuse(); }}});
	}
	else
	{
		FPowerCircuitStats stats;
		grid->GetStats(stats);
		FPowerGraphPoint now;
		stats.GetLastGraphPoint(now);
		// On clients, the graph is empty for a moment after joining.
		const bool hasGraph = now.ProductionCapacity > 0 || now.MaximumConsumption > 0;
		// The number shows players which machines share their power.
		window.Add(FString::Printf(TEXT("Power grid %d. "), grid->GetCircuitID() + 1) +
				   (hasGraph ? FString::Printf(TEXT("Current power use: %.0f MW. "), now.Consumed) : FString()) +
				   TellGrid(*grid) + TEXT(". The fuse is intact"));
	}
	if (grid->HasBatteries())
	{
		window.Add(FString::Printf(TEXT("The batteries are %.0f%% full"), grid->GetBatterySumPowerStorePercent() * Percent));
	}
}

void ListGrid(USampleListWindow& window, const AActor& thing)
{
	// While a switch is on, the two circuits that it connects work as one, so only one of them is listed.
	const AQPBuildableCircuitBridge* const bridge = Cast<AQPBuildableCircuitBridge>(&thing);
	const bool isOneGrid = bridge && bridge->IsBridgeActive();
	TArray<const UQPPowerCircuit*> grids;
	bool hasSocket = false;
	thing.ForEachComponent<UQPPowerConnectionComponent>(false,
		[&](const UQPPowerConnectionComponent* connection)
		{
			hasSocket = true;
			const UQPPowerCircuit* const grid = connection->GetPowerCircuit();
			if (grid && (!isOneGrid || grids.IsEmpty()))
			{
				grids.AddUnique(grid);
			}
		});
	for (const UQPPowerCircuit* const grid : grids)
	{
		ListOneGrid(window, grid);
	}
	// A valve inherits the pump's power connection, but does not use it.
	const AQPBuildablePipelinePump* const pump = Cast<AQPBuildablePipelinePump>(&thing);
	if (hasSocket && grids.IsEmpty() && (!pump || pump->RunsOnPower()) && !NeedsNoPower(thing))
	{
		window.Add(TEXT("No power line is connected"));
	}
}

void ListName(USampleListWindow& window, AActor& thing)
{
	const AActor* const named = USampleMachineRequests::FindNamed(&thing);
	if (named)
	{
		const FString name = IQPBuildingTagInterface::Execute_GetBuildingTag(named);
		AActor* const self = &thing;
		window.AddLine(name.IsEmpty() ? FString(TEXT("No name")) : TEXT("Name: ") + name,
			{TEXT("Rename"), name, [=, &window](const FString& line) { Ask(window)->Server_SetName(self, line); }});
	}
}

namespace
{
	void ListSwitch(AQPBuildableCircuitSwitch* gate, USampleListWindow* window)
	{
		const bool isOn = gate->IsSwitchOn();
		window->Add(isOn ? TEXT("On") : TEXT("Off"),
			{{isOn ? TEXT("Turn off") : TEXT("Turn on"), [=] { Ask(*window)->Server_SetSwitchOn(gate, !isOn); }}});
		ListName(*window, *gate);
	}

	FString TellTurn(int32 turn)
	{
		return turn == 0 ? FString(TEXT("never")) : FString::Printf(TEXT("in group %d"), turn);
	}

	void ListPrioritySwitch(AQPBuildablePriorityPowerSwitch* gate, USampleListWindow* window)
	{
		ListSwitch(gate, window);
		USampleListWindow::FChoice choice;
		choice.Caption = TEXT("Goes off");
		const auto swap = &USampleMachineRequests::SwapTurnAndPriority;
		for (int32 turn = 0; turn <= USampleMachineRequests::LowestPriority; ++turn)
		{
			choice.Options.Add(TellTurn(turn));
		}
		choice.Chosen = swap(gate->GetPriority());
		choice.Choose = [=](int32 turn) { Ask(*window)->Server_SetPriority(gate, swap(turn)); };
		window->AddChoice(TEXT("When there is not enough power. Group 1 is turned off first"), MoveTemp(choice));
		const AQPCircuitSubsystem* const power = AQPCircuitSubsystem::Get(gate->GetWorld());
		if (!power)
		{
			return;
		}
		TArray<AQPPriorityPowerSwitchInfo*> others = power->PowerCircuit_GetPriorityPowerSwitchInfos();
		others.Remove(gate->GetInfo());
		power->PowerCircuit_SortPriorityPowerSwitchInfos(others);
		if (gate->GetPriority() > 0 && others.ContainsByPredicate([gate](const AQPPriorityPowerSwitchInfo* other)
										   { return other->GetPriority() == gate->GetPriority(); }))
		{
			window->Add(TEXT("All switches ") + TellTurn(swap(gate->GetPriority())),
				{{TEXT("Turn all on"), [=] { Ask(*window)->Server_SetTurnOn(gate, true); }},
					{TEXT("Turn all off"), [=] { Ask(*window)->Server_SetTurnOn(gate, false); }}});
		}
		for (const AQPPriorityPowerSwitchInfo* const other : others)
		{
			window->Add(FString::Printf(TEXT("%s is %s, goes off %s"),
				other->GetSwitchName().IsEmpty() ? TEXT("Another switch") : *other->GetSwitchName(),
				other->IsSwitchOn() ? TEXT("on") : TEXT("off"), *TellTurn(swap(other->GetPriority()))));
		}
	}

	void ListBattery(AQPBuildablePowerStorage* battery, USampleListWindow* window)
	{
		const float flow = battery->GetPowerInput() - battery->GetPowerOutput();
		const FString state =
			FString::Printf(TEXT("Stores %.0f of %.0f MWh"), battery->GetPowerStore(), battery->GetPowerStoreCapacity());
		window->Add(flow > 0   ? FString::Printf(TEXT("%s. Charging with %.0f MW, full in %.0f minutes"), *state, flow,
									 battery->GetTimeUntilFull() / 60.f)
					: flow < 0 ? FString::Printf(TEXT("%s. Giving %.0f MW, empty in %.0f minutes"), *state, -flow,
									 battery->GetTimeUntilEmpty() / 60.f)
					: battery->GetPowerStore() < battery->GetPowerStoreCapacity()
						? state + TEXT(". It charges while wind wheels, vents or steam burners make more power than is needed. "
									   "Other generators only make what is needed")
						: state);
	}

	const FScriptBodyRegistration Switches(TEXT("Switch.ListSettings"), MakeScriptBody(&ListSwitch));
	const FScriptBodyRegistration PrioritySwitches(TEXT("PrioritySwitch.ListSettings"), MakeScriptBody(&ListPrioritySwitch));
	const FScriptBodyRegistration Batteries(TEXT("Battery.ListSettings"), MakeScriptBody(&ListBattery));
}
