// Cheats for buildings: visibility, ticks and costs

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPCheatManager.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "GameFramework/Info.h"
#include "Misc/Variant.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPWorkBench.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameRulesSubsystem.h"

// Values of two cheats that are only stored. The game does not use them yet.
static bool GCheatTurboBuildMode = false;
static bool GFactoryDetailReplication = false;

// Hiding actors

namespace
{
	// Object flags that mark the actors which a cheat has hidden.
	constexpr EObjectFlags HiddenWithEnvironment = EObjectFlags(1u << 27);
	constexpr EObjectFlags HiddenWithFactory = EObjectFlags(1u << 28);

	TArray<AActor*> FindFactory(const UWorld* world)
	{
		TArray<AActor*> actors;
		if (const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(world))
		{
			buildables->DebugGetFactoryActors(actors);
		}
		return actors;
	}

	/** Returns all actors outside the factory, without subsystems. Some subsystems draw parts of the factory, such as items on belts. */
	TArray<AActor*> FindEnvironment(const UWorld* world)
	{
		const TSet<AActor*> factory(FindFactory(world));
		TArray<AActor*> actors;
		for (AActor* const actor : TActorRange<AActor>(world))
		{
			if (!factory.Contains(actor) && !actor->IsA<AInfo>())
			{
				actors.Add(actor);
			}
		}
		return actors;
	}

	void Hide(const TArray<AActor*>& actors, bool isHidden, EObjectFlags mark)
	{
		for (AActor* const actor : actors)
		{
			if (actor->IsHidden() == isHidden || (!isHidden && !actor->HasAnyFlags(mark)))
			{
				continue;
			}
			actor->FlushNetDormancy();
			actor->SetActorHiddenInGame(isHidden);
			isHidden ? actor->SetFlags(mark) : actor->ClearFlags(mark);
		}
	}

	/** Returns true if the actors with this object flag are hidden. Checks only the first one, because this runs in each frame. */
	bool AreHidden(const UWorld* world, EObjectFlags mark)
	{
		for (const AActor* const actor : TActorRange<AActor>(world))
		{
			if (actor->HasAnyFlags(mark))
			{
				return actor->IsHidden();
			}
		}
		return false;
	}
}

// HideAllBuildings also runs on the client that uses the cheat, for an immediate effect. The server hides the buildings for the other
// clients.

static void HideBuildings(const UWorld* world, bool isHidden)
{
	for (AActor* const actor : FindFactory(world))
	{
		actor->FlushNetDormancy();
		AQPBuildable* const building = Cast<AQPBuildable>(actor);
		building ? building->SetBuildableHiddenInGame(isHidden) : actor->SetActorHiddenInGame(isHidden);
	}
}

void UQPCheatManager::HideAllBuildings(bool inVisibility)
{
	if (IsClient())
	{
		HideBuildings(GetWorld(), inVisibility);
	}
	Server_HideAllBuildings(inVisibility);
}

void UQPCheatManager::Server_HideAllBuildings_Implementation(bool inVisibility)
{
	HideBuildings(GetWorld(), inVisibility);
}

bool UQPCheatManager::HideAllBuildings_Get() const
{
	const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	return !buildables || !buildables->GetAllBuildablesRef().ContainsByPredicate(
							  [](const AQPBuildable* building) { return !building->IsHidden(); });
}

void UQPCheatManager::HideFactoryOnly(bool factoryHidden)
{
	if (IsClient())
	{
		Hide(FindFactory(GetWorld()), factoryHidden, HiddenWithFactory);
	}
	Server_HideFactoryOnly(factoryHidden);
}

void UQPCheatManager::Server_HideFactoryOnly_Implementation(bool factoryHidden)
{
	Hide(FindFactory(GetWorld()), factoryHidden, HiddenWithFactory);
}

bool UQPCheatManager::HideFactoryOnly_Get() const
{
	return AreHidden(GetWorld(), HiddenWithFactory);
}

void UQPCheatManager::ShowFactoryOnly(bool environmentHidden)
{
	if (IsClient())
	{
		Hide(FindEnvironment(GetWorld()), environmentHidden, HiddenWithEnvironment);
	}
	Server_ShowFactoryOnly(environmentHidden);
}

void UQPCheatManager::Server_ShowFactoryOnly_Implementation(bool environmentHidden)
{
	Hide(FindEnvironment(GetWorld()), environmentHidden, HiddenWithEnvironment);
}

bool UQPCheatManager::ShowFactoryOnly_Get() const
{
	return AreHidden(GetWorld(), HiddenWithEnvironment);
}

// Ticks

/** Actors and components that ticked until EnableBuildableTick stopped them. Only their ticks are started again. */
static TArray<TWeakObjectPtr<UObject>> StoppedTicks;

void UQPCheatManager::Server_EnableBuildableTick_Implementation(bool enable)
{
	GBuildableTickDisabled = !enable;
	if (enable)
	{
		for (const TWeakObjectPtr<UObject>& stopped : StoppedTicks)
		{
			if (AActor* const building = Cast<AActor>(stopped.Get()))
			{
				building->SetActorTickEnabled(true);
			}
			else if (UActorComponent* const component = Cast<UActorComponent>(stopped.Get()))
			{
				component->SetComponentTickEnabled(true);
			}
		}
		StoppedTicks.Empty();
		return;
	}
	for (AQPBuildable* const building : TActorRange<AQPBuildable>(GetWorld()))
	{
		if (building->IsActorTickEnabled())
		{
			StoppedTicks.Add(building);
		}
		for (UActorComponent* const component : building->GetComponents())
		{
			if (component->IsComponentTickEnabled())
			{
				StoppedTicks.Add(component);
			}
		}
		building->EnablePrimaryTickFunctions(false);
	}
}

bool UQPCheatManager::EnableBuildableTick_Get() const
{
	return !GBuildableTickDisabled;
}

// Belts. Clients only have copies of the belts, so these cheats do nothing there.

static TArray<AQPBuildableConveyorBelt*> FindBelts(const UWorld* world)
{
	TArray<AQPBuildableConveyorBelt*> belts;
	if (!world->IsNetMode(NM_Client))
	{
		for (AQPBuildableConveyorBelt* const belt : TActorRange<AQPBuildableConveyorBelt>(world))
		{
			belts.Add(belt);
		}
	}
	return belts;
}

void UQPCheatManager::MergeAllConveyors()
{
	TArray<AQPBuildableConveyorBelt*> lines;
	TSet<const AQPBuildableConveyorBelt*> gathered;
	for (AQPBuildableConveyorBelt* belt : FindBelts(GetWorld()))
	{
		// Skips belts that continue another belt. The loop below reaches them from the first belt of their line.
		if (belt->GetConnection0()->IsConnected())
		{
			continue;
		}
		while (belt && !gathered.Contains(belt))
		{
			gathered.Add(belt);
			lines.Add(belt);
			const UQPFactoryConnectionComponent* const next = belt->GetConnection1()->GetConnection();
			belt = next ? Cast<AQPBuildableConveyorBelt>(next->GetOwner()) : nullptr;
		}
	}
	if (lines.Num() >= 2)
	{
		AQPBuildableConveyorBelt::Merge(lines);
	}
}

void UQPCheatManager::SplitAllConveyors()
{
	for (AQPBuildableConveyorBelt* const belt : FindBelts(GetWorld()))
	{
		AQPBuildableConveyorBelt::Split(belt, belt->GetLength() * 0.5f, true);
	}
}

void UQPCheatManager::RandomizeBuildingsColorSlot(uint8 slotIndex)
{
	constexpr uint8 LastSlot = 17;
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->Server_SetBuildingColorDataForSlot(FMath::Min(slotIndex, LastSlot),
			{FColor::MakeRandomColor().ReinterpretAsLinear(), FColor::MakeRandomColor().ReinterpretAsLinear()});
	}
}

// Faster production, and no costs for building, power, fuel and unlocks

void UQPCheatManager::TurboBuildMode(bool enabled)
{
	GCheatTurboBuildMode = enabled;
}

bool UQPCheatManager::TurboBuildMode_Get() const
{
	return GCheatTurboBuildMode;
}

void UQPCheatManager::TurboProductionMode(bool enabled)
{
	GCheatTurboProductionMode = enabled;
}

bool UQPCheatManager::TurboProductionMode_Get() const
{
	return GCheatTurboProductionMode;
}

void UQPCheatManager::SetFactoryDetailReplication(bool enable)
{
	GFactoryDetailReplication = enable;
}

bool UQPCheatManager::SetFactoryDetailReplication_Get() const
{
	return GFactoryDetailReplication;
}

void UQPCheatManager::Server_NoCost_Implementation(bool enabled)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetCheatNoCost(enabled);
	}
}

bool UQPCheatManager::NoCost_Get() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState && gameState->GetCheatNoCost();
}

void UQPCheatManager::Server_NoPower_Implementation(bool enabled)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetCheatNoPower(enabled);
	}
}

bool UQPCheatManager::NoPower_Get() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState && gameState->GetCheatNoPower();
}

void UQPCheatManager::Server_NoFuel_Implementation(bool enabled)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetCheatNoFuel(enabled);
	}
}

bool UQPCheatManager::NoFuel_Get() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState && gameState->GetCheatNoFuel();
}

void UQPCheatManager::NoUnlockCost(bool enabled)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(GetWorld()))
	{
		rules->SetNoUnlockCost(enabled);
		IQPOptionInterface* const options = CastChecked<IQPOptionInterface>(GetWorld()->GetSubsystem<UQPAdvancedGameSettings>());
		options->ForceSetOptionValue(TEXT("QP.GameRules.NoUnlockCost"), FVariant(enabled), this);
	}
}

bool UQPCheatManager::NoUnlockCost_Get() const
{
	const AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(GetWorld());
	return rules && rules->GetNoUnlockCost();
}

void UQPCheatManager::Server_SetCentralStorageUploadSpeed_Implementation(float seconds)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (unlocks && FMath::IsFinite(seconds))
	{
		unlocks->Cheat_SetCentralStorageUploadSpeed(seconds);
	}
}
