// Cheats that log the state on this computer. They change nothing.

#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPCheatManager.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemPickup.h"
#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationManager.h"
#include "Particles/ParticleEmitter.h"
#include "Particles/ParticleLODLevel.h"
#include "Particles/ParticleSystemComponent.h"
#include "Particles/TypeData/ParticleModuleTypeDataGpu.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "UObject/ObjectIterator.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

// Actors

void UQPCheatManager::DumpComponentCounts()
{
	struct FCounts
	{
		int32 NumActors = 0;
		int32 Fewest = TNumericLimits<int32>::Max();
		int32 Most = 0;
		int32 Sum = 0;
	};
	TArray<const AActor*> actors;
	if (const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld()))
	{
		actors.Append(buildables->GetAllBuildablesRef());
	}
	for (const AQPVehicle* const vehicle : TActorRange<AQPVehicle>(GetWorld()))
	{
		actors.Add(vehicle);
	}

	int32 numFactories = 0;
	int32 numCosmetics = 0;
	int32 numVehicles = 0;
	TMap<FString, FCounts> byClass;
	for (const AActor* const actor : actors)
	{
		if (!IsValid(actor))
		{
			continue;
		}
		numVehicles += actor->IsA<AQPVehicle>();
		numCosmetics += actor->IsA<AQPBuildableFactoryBuilding>();
		numFactories += actor->IsA<AQPBuildableFactory>();
		FCounts& counts = byClass.FindOrAdd(actor->GetClass()->GetName());
		const int32 count = actor->GetComponents().Num();
		++counts.NumActors;
		counts.Fewest = FMath::Min(counts.Fewest, count);
		counts.Most = FMath::Max(counts.Most, count);
		counts.Sum += count;
	}
	byClass.ValueSort([](const FCounts& a, const FCounts& b) { return a.Sum > b.Sum; });

	FString report = TEXT("=========================== Component Stats ========================\n");
	report += FString::Printf(TEXT("Actors Built: %i\n"), numFactories + numCosmetics + numVehicles);
	report += FString::Printf(TEXT("Factories Built: %i\n"), numFactories);
	report += FString::Printf(TEXT("Vehicles Built: %i\n"), numVehicles);
	report += FString::Printf(TEXT("Cosmetics Built: %i\n"), numCosmetics);
	report += TEXT("----------------------------- Begin CSV-----------------------------\n");
	report += TEXT("Buildable, Built, Components Min, Components Max, Total Components\n");
	for (const auto& [name, counts] : byClass)
	{
		report += FString::Printf(TEXT("%s, %i, %i, %i, %i\n"), *name, counts.NumActors, counts.Fewest, counts.Most, counts.Sum);
	}
	report += TEXT("----------------------------- End CSV -----------------------------\n");
	UE_LOG(LogGame, Log, TEXT("%s"), *report);
}

void UQPCheatManager::DumpNonDormantActors()
{
	TMap<const UClass*, int32> counts;
	for (const AActor* const actor : TActorRange<AActor>(GetWorld()))
	{
		if (actor->GetIsReplicated() && actor->NetDormancy == DORM_Awake)
		{
			++counts.FindOrAdd(actor->GetClass());
		}
	}
	counts.ValueSort([](int32 a, int32 b) { return a > b; });
	for (const auto& [type, count] : counts)
	{
		UE_LOG(LogCheatManager, Log, TEXT("%s: %i"), *type->GetName(), count);
	}
}

void UQPCheatManager::DumpItemPickups()
{
	if (IsClient())
	{
		return;
	}
	int32 index = -1;
	for (const AActor* const actor : TActorRange<AActor>(GetWorld()))
	{
		++index;
		const AQPItemPickup* const pickup = Cast<AQPItemPickup>(actor);
		if (!pickup)
		{
			continue;
		}
		UE_LOG(LogCheatManager, Log, TEXT("%i: %s"), index, *pickup->GetName());
		const FInventoryStack items = pickup->GetPickupItems();
		if (const TSubclassOf<UQPItemDescriptor> item = items.Item.GetItemClass())
		{
			UE_LOG(LogCheatManager, Log, TEXT("    %ix %s %s"), items.NumItems, *item->GetName(),
				items.Item.HasState() ? TEXT("(has state)") : TEXT(""));
		}
		else
		{
			UE_LOG(LogCheatManager, Log, TEXT("    Invalid Item"));
		}
	}
}

void UQPCheatManager::DumpActiveGPUParticles()
{
	const UWorld* const world = GetWorld();
	check(world);
	const auto runsOnGPU = [](const UParticleEmitter* emitter)
	{
		const UParticleLODLevel* const nearest = emitter && !emitter->LODLevels.IsEmpty() ? emitter->LODLevels[0].Get() : nullptr;
		return nearest && Cast<UParticleModuleTypeDataGpu>(nearest->TypeDataModule.Get());
	};
	UE_LOG(LogCheatManager, Log, TEXT("ActiveParticles with GPU:emitters"));
	for (TObjectIterator<UParticleSystemComponent> effect; effect; ++effect)
	{
		if (effect->GetWorld() == world && IsValid(*effect) && effect->IsActive() && effect->Template &&
			effect->Template->Emitters.ContainsByPredicate(runsOnGPU))
		{
			UE_LOG(LogCheatManager, Log, TEXT("[%s]: (%s)"), *effect->Template->GetFullName(), *effect->GetFullName());
		}
	}
}

// Players

void UQPCheatManager::DumpPlayerStates()
{
	const AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	check(gameState);
	const auto dump = [](const TArray<TObjectPtr<APlayerState>>& players)
	{
		for (const APlayerState* const player : players)
		{
			if (player)
			{
				UE_LOG(LogGame, Display, TEXT("%s [%s] (Inactive: %d)"), *player->GetPlayerName(),
					*player->GetUniqueId().ToString(), player->IsInactive());
			}
		}
	};
	UE_LOG(LogGame, Display, TEXT("********** ACTIVE ************"));
	dump(gameState->PlayerArray);
	// Only the server knows the players who have left.
	if (const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>())
	{
		UE_LOG(LogGame, Display, TEXT("********** INACTIVE ************"));
		dump(gameMode->InactivePlayerArray);
	}
}

void UQPCheatManager::DumpPlayerCustomizationData()
{
	const AQPPlayerState* const player = GetOuterAPlayerController()->GetPlayerState<AQPPlayerState>();
	if (!player)
	{
		return;
	}
	// Newer messages appear above older ones, so the lines are shown from the last to the first.
	int32 key = 229485505;
	const auto show = [&key](const FColor& color, const FString& text)
	{
		constexpr float Seconds = 10.f;
		GEngine->AddOnScreenDebugMessage(key++, Seconds, color, text, true, FVector2D::UnitVector);
	};
	const auto showColor = [&show](const TCHAR* name, const FLinearColor& color)
	{
		const FColor bytes = color.ToFColor(true);
		show(bytes, FString::Printf(TEXT("- %s Color: #%02x%02x%02x"), name, bytes.R, bytes.G, bytes.B));
	};
	const FPlayerCustomizationData& looks = player->GetPlayerCustomizationData();
	show(FColor::Cyan, FString::Printf(TEXT("- Helmet class: %s"),
						   looks.HelmetCustomizationDesc ? *looks.HelmetCustomizationDesc->GetName() : TEXT("NONE")));
	showColor(TEXT("Detail"), looks.DetailColor);
	showColor(TEXT("Secondary"), looks.SecondaryColor);
	showColor(TEXT("Primary"), looks.PrimaryColor);
	show(FColor::Cyan, TEXT("Player Customization Data: "));
}

void UQPCheatManager::DumpHotbarShortcuts()
{
	if (const AQPPlayerState* const player = GetOuterAPlayerController()->GetPlayerState<AQPPlayerState>())
	{
		player->DumpHotbars();
	}
}

// Unlocked recipes and schematics. On clients, the managers may not have been replicated yet.

void UQPCheatManager::DumpUnlockedRecipesAndSchematics()
{
	const AQPRecipeManager* const recipeManager = AQPRecipeManager::Get(GetWorld());
	const AQPSchematicManager* const schematicManager = AQPSchematicManager::Get(GetWorld());
	if (!recipeManager || !schematicManager)
	{
		return;
	}
	TArray<TSubclassOf<UQPRecipe>> recipes;
	recipeManager->GetAllAvailableRecipes(recipes);
	UE_LOG(LogCheatManager, Log,
		TEXT("========================================== Recipes (%i) =========================================="),
		recipes.Num());
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		UE_LOG(
			LogCheatManager, Log, TEXT("%s '%s'"), *UQPRecipe::GetRecipeName(recipe).ToString(), *GetFullNameSafe(recipe.Get()));
	}
	TArray<TSubclassOf<UQPSchematic>> schematics;
	schematicManager->GetAllPurchasedSchematics(schematics);
	UE_LOG(LogCheatManager, Log,
		TEXT("========================================== Schematics (%i) =========================================="),
		schematics.Num());
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		UE_LOG(LogCheatManager, Log, TEXT("%s '%s'"), *UQPSchematic::GetSchematicDisplayName(schematic).ToString(),
			*GetFullNameSafe(schematic.Get()));
	}
	UE_LOG(LogCheatManager, Log, TEXT("===================================================================================="));
}

void UQPCheatManager::DumpAllAvailableRecipes()
{
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld()))
	{
		TArray<TSubclassOf<UQPRecipe>> recipes;
		manager->GetAllAvailableRecipes(recipes);
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			UE_LOG(LogGame, Display, TEXT("[%s] %s"), *GetNameSafe(recipe.Get()), *UQPRecipe::GetRecipeName(recipe).ToString());
		}
	}
}

void UQPCheatManager::DumpGamePhases()
{
	if (const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->Debug_DumpStateToLog();
	}
}

void UQPCheatManager::DumpSchematics()
{
	if (const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->Debug_DumpStateToLog();
	}
	if (const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->Debug_DumpStateToLog();
	}
}

// Subsystems

void UQPCheatManager::DumpActorRepresentations()
{
	const AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	check(gameState);
	if (const AQPActorRepresentationManager* const marks = gameState->GetActorRepresentationManager())
	{
		marks->DumpActorRepresentations();
	}
}

void UQPCheatManager::DumpSignificanceManagedObjects()
{
	if (UQPSignificanceManager* const manager = UQPBlueprintFunctionLibrary::GetSignificanceManager(GetWorld()))
	{
		manager->DumpSignificanceManagedObjects();
		UE_LOG(LogTemp, Warning, TEXT("Static entries"));
		manager->DumpSignificanceDebugData();
	}
}
