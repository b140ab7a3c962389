#include "Cheats/QPConsoleCommandManager.h"

#include "AkDebugging.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/World.h"
#include "FactoryTick/QPFactoryStats.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformApplicationMisc.h"
#include "HAL/PlatformProcess.h"
#include "Items/QPItemDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Progression/QPMaterialFlowAnalysisFunctionLibrary.h"
#include "Progression/QPSchematicManager.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrainScheduler.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Saving/QPSaveSession.h"
#include "Settings/QPGameUserSettings.h"
#include "Storage/QPCrate.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPVehicleSubsystem.h"

UWorld* UQPConsoleCommandManager::GetWorld() const
{
	return IsTemplate() ? nullptr : GetOuter()->GetWorld();
}

TMap<FString, FString> UQPConsoleCommandManager::GetFunctionCategories() const
{
	TMap<FString, FString> categories;
	for (const UFunction* const function : TFieldIterator<UFunction>(GetClass()))
	{
		categories.Add(function->GetName(), TEXT("Utilities"));
	}
	return categories;
}

APlayerController* UQPConsoleCommandManager::GetPlayer() const
{
	return CastChecked<APlayerController>(GetOuter());
}

void UQPConsoleCommandManager::DumpPlayerCoordinates(FString label, bool copyToClipboard)
{
	FVector location;
	FRotator rotation;
	GetPlayer()->GetPlayerViewPoint(location, rotation);
	if (const APawn* const pawn = GetPlayer()->GetPawn())
	{
		location = pawn->GetActorLocation();
	}
	const FString line = FString::Printf(
		TEXT("BugItGo %f %f %f %f %f %f"), location.X, location.Y, location.Z, rotation.Pitch, rotation.Yaw, rotation.Roll);
	if (copyToClipboard)
	{
		FPlatformApplicationMisc::ClipboardCopy(*line);
	}
	UE_LOG(LogGame, Log, TEXT("==BUGIT: [%s] ==\n%s"), *label, *line);
}

// Statistics and repairs of the players' factory

/** Returns one line for each class, or a dash if there are none. */
static FString ListCounts(const TMap<UClass*, int32>& counts)
{
	FString lines;
	for (const auto& [type, count] : counts)
	{
		UObject* const defaults = type->GetDefaultObject();
		const AQPBuildable* const building = Cast<AQPBuildable>(defaults);
		const FText shownName =
			building ? building->mDisplayName : IQPDismantleInterface::Execute_GetDismantleDisplayName(defaults, nullptr);
		const FString name = shownName.ToString();
		lines +=
			FString::Printf(TEXT("  %i %s\n"), count, name.IsEmpty() ? *FString::Printf(TEXT("<%s>"), *type->GetName()) : *name);
	}
	return lines.IsEmpty() ? TEXT("  -\n") : lines;
}

static FString ListItems(const TArray<FItemAmount>& items)
{
	FString lines;
	for (const FItemAmount& item : items)
	{
		const FString name = UQPItemDescriptor::GetItemName(item.ItemClass).ToString();
		lines += FString::Printf(TEXT("  %i %s\n"), item.Amount,
			name.IsEmpty() ? *FString::Printf(TEXT("<%s>"), *GetNameSafe(item.ItemClass.Get())) : *name);
	}
	return lines.IsEmpty() ? TEXT("  -\n") : lines;
}

void UQPConsoleCommandManager::DumpFactoryStatsToLog()
{
	FFactoryStats stats;
	FFactoryStatHelpers::GetFactoryStats(GetWorld(), stats);
	const TCHAR* const rule = TEXT("-------------------------------------------------------------------\n");
	FString text(TEXT("========================== Factory Stats ==========================\n"));
	text += FString::Printf(TEXT("Buildables Built: %i\n"), stats.NumBuildables) + ListCounts(stats.BuildableClassCounts) + rule;
	text += FString::Printf(TEXT("Vehicles Built: %i\n"), stats.NumVehicles) + ListCounts(stats.VehicleClassCounts) + rule;
	const TPair<const TCHAR*, float> lengths[] = {{TEXT("Conveyors Built"), stats.ConveyorBeltLength},
		{TEXT("Conveyors Lifts Built"), stats.ConveyorLiftLength}, {TEXT("Pipelines Built"), stats.PipelineLength},
		{TEXT("Railroads Built"), stats.RailroadTrackLength}, {TEXT("Wires Connected"), stats.WireLength},
		{TEXT("HyperTubes Built"), stats.HypertubeLength}};
	for (const auto& [name, length] : lengths)
	{
		text += FString::Printf(TEXT("%s: %.0f m\n"), name, length * 0.01f);
	}
	text += rule + FString(TEXT("Spent On Building:\n")) + ListItems(stats.TotalCost);
	text += rule + FString(TEXT("Stock Inventory:\n")) + ListItems(stats.StockInventory);
	text += rule + FString::Printf(TEXT("Picked up plants and trees: %i\n"), stats.NumRemovedFoliage);
	UE_LOG(LogGame, Log, TEXT("%s==================================================================="), *text);
}

void UQPConsoleCommandManager::FixupBuiltByRecipeInOldSave(bool reapplyRecipeIfBetterMatchFound)
{
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (!buildings || !schematics || !GetPlayer()->HasAuthority())
	{
		return;
	}
	UE_LOG(LogGame, Log, TEXT("=============================== FixupBuiltByRecipeInOldSave ==============================="));
	int32 numFixed = 0;
	int32 numUpdated = 0;
	int32 numFailed = 0;
	for (AQPBuildable* const building : buildings->GetAllBuildablesRef())
	{
		const TSubclassOf<UQPRecipe> present = IsValid(building) ? building->GetBuiltWithRecipe() : nullptr;
		if (!IsValid(building) || (present && !reapplyRecipeIfBetterMatchFound))
		{
			continue;
		}
		const TSubclassOf<UQPRecipe> found = schematics->FixupSave_FindBuiltByRecipe(building);
		if (!found)
		{
			++numFailed;
			UE_LOG(LogGame, Warning, TEXT("FAILED:  '%s': Current '%s'"), *building->GetName(), *GetFullNameSafe(present.Get()));
		}
		else if (found != present)
		{
			++(present ? numUpdated : numFixed);
			building->SetBuiltWithRecipe(found);
			UE_CLOG(present, LogGame, Log, TEXT("SUCCESS: '%s': Updated '%s' -> '%s'"), *building->GetName(),
				*GetNameSafe(present.Get()), *found->GetName());
			UE_CLOG(!present, LogGame, Log, TEXT("SUCCESS: '%s': Found '%s'"), *building->GetName(), *found->GetName());
		}
	}
	UE_LOG(LogGame, Log, TEXT("========================== %i fixed, %i updated, %i failed =========================="), numFixed,
		numUpdated, numFailed);
}

void UQPConsoleCommandManager::DismantleVehiclesUnderWorld()
{
	constexpr double Below = 5000;
	constexpr double Around = 10000;
	constexpr double CrateDistance = 200;
	APawn* const pawn = GetPlayer()->GetPawn();
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!pawn || !vehicles)
	{
		return;
	}
	if (!pawn->HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("Failed, this must be run on the host."));
		return;
	}
	const FVector place = pawn->GetActorLocation();
	// Copied, because dismantled vehicles are removed from the list.
	for (AQPVehicle* const vehicle : TArray<TObjectPtr<AQPVehicle>>(vehicles->GetVehicles()))
	{
		const FVector location = vehicle->GetActorLocation();
		const bool isThere = location.Z < place.Z - Below && FVector::DistSquared2D(location, place) < FMath::Square(Around);
		// CanDismantle returns false for a vehicle that is already being dismantled.
		if (!isThere || !IQPDismantleInterface::Execute_CanDismantle(vehicle))
		{
			continue;
		}
		UE_LOG(LogGame, Log, TEXT("Dismantling '%s'."), *vehicle->GetName());
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(vehicle, refund, false);
		AQPCrate* crate = nullptr;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(GetWorld(), refund, place + CrateDistance * pawn->GetActorForwardVector(),
			{pawn}, crate, EQPCrateType::CT_DismantleCrate);
		IQPDismantleInterface::Execute_Dismantle(vehicle);
	}
}

// Other commands

void UQPConsoleCommandManager::SetSessionName(FString newSessionName)
{
	if (AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>())
	{
		gameMode->SetSaveSessionName(newSessionName);
	}
}

void UQPConsoleCommandManager::SaveWithNewSessionName(FString saveName, FString sessionName)
{
	AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	if (gameMode && gameMode->GetSaveSession())
	{
		gameMode->SetSaveSessionName(sessionName);
		gameMode->GetSaveSession()->SaveGame(saveName);
	}
}

void UQPConsoleCommandManager::DumpDynamicOptionsSettings()
{
	if (const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->DumpDynamicOptionsSettings();
	}
}

void UQPConsoleCommandManager::MaterialFlowAnalysis(FString recipeNames)
{
	// The recipe manager is null on a client that is still joining.
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		TArray<FString> names;
		recipeNames.ParseIntoArray(names, TEXT(","));
		UQPMaterialFlowAnalysisFunctionLibrary::MaterialFlowAnalysisToLog(names, recipes);
	}
}

void UQPConsoleCommandManager::MaterialLookup(FString itemName)
{
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		UQPMaterialFlowAnalysisFunctionLibrary::MaterialLookupToLog(itemName, recipes);
	}
}

void UQPConsoleCommandManager::TrackAkComponents(bool byClass)
{
	UAkDebugging::TrackAkComponents(this, byClass);
}

void UQPConsoleCommandManager::TrackAkComponentsWithNoPositionOrOwner()
{
	UAkDebugging::TrackAkComponentsWithNoPositionOrOwner(this);
}

void UQPConsoleCommandManager::TrackAllAkStats()
{
	TrackAkComponents(true);
	TrackAkComponents(false);
	TrackAkComponentsWithNoPositionOrOwner();
}

static AQPTrainScheduler* FindTrainScheduler(const UWorld* world)
{
	const AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(world);
	return railways ? railways->GetTrainScheduler() : nullptr;
}

void UQPConsoleCommandManager::EnableTrainSchedulerBlackBox(int32 numRecordsToKeep)
{
	if (AQPTrainScheduler* const scheduler = FindTrainScheduler(GetWorld()))
	{
		scheduler->Debug_EnableBlackBox(true, numRecordsToKeep);
	}
}

void UQPConsoleCommandManager::DisableTrainSchedulerBlackBox(bool dump)
{
	AQPTrainScheduler* const scheduler = FindTrainScheduler(GetWorld());
	if (scheduler && dump)
	{
		scheduler->Debug_DumpBlackBox();
	}
	if (scheduler)
	{
		scheduler->Debug_EnableBlackBox(false, 0);
	}
}

void UQPConsoleCommandManager::ToggleRailroadBlockVisualization(bool enabled)
{
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->ToggleBlockVisualizationAlways(enabled);
	}
}

void UQPConsoleCommandManager::CrashTheGame()
{
	checkf(false, TEXT("Crashing the game from a console command."));
}

/** Returns the name of the CMake preset with which the program was built. */
static const TCHAR* GetBuildConfiguration()
{
#if __has_feature(address_sanitizer)
	return TEXT("test");
#elif __has_feature(thread_sanitizer)
	return TEXT("tsan");
#else
	return TEXT("release");
#endif
}

void UQPConsoleCommandManager::DumpCrashContext()
{
	const FProcessFacts& facts = FProcessFacts::Get();
	// The values 0, 0 and "None" stand for facts about a launcher program. They are constants, because the game has no launcher.
	UE_LOG(LogGame, Log, TEXT("%d\n%d\n%d\n%d\n%s\n%s\n%s\n%s\n%s\n%d\n%d\n%s\n%d"), facts.IsInternalBuild,
		facts.IsSourceControlBuild, facts.IsSourceDistribution, facts.IsEngineInstalled, GetBuildConfiguration(),
		FApp::GetProjectName(), *FPlatformProcess::ExecutableName(), *facts.PlatformName, *FCommandLine::GetForLogging(), 0, 0,
		TEXT("None"), int32(GetWorld()->GetNetMode()));
}
