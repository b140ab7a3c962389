#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "QPConsoleCommandManager.generated.h"

class APlayerController;

/** Console commands for inspecting or repairing a game. Every player may use them. Each player controller has its own manager. */
UCLASS(Within = PlayerController)
class VARNHOLT_API UQPConsoleCommandManager : public UObject, public IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	UWorld* GetWorld() const override;
	TMap<FString, FString> GetFunctionCategories() const override;

	/** Logs a console command that brings the player back to the current location and viewing direction. */
	UFUNCTION(Exec, CheatBoard)
	void DumpPlayerCoordinates(FString label, bool copyToClipboard);
	UFUNCTION(Exec, CheatBoard)
	void CopyPlayerCoordinates() { DumpPlayerCoordinates(FString(), true); }
	/** Logs what was built, what it has cost, and which items are in store. */
	UFUNCTION(Exec, CheatBoard)
	void DumpFactoryStatsToLog();
	UFUNCTION(Exec, CheatBoard)
	void DumpDynamicOptionsSettings();
	/** Logs what is needed to make the products of these recipes. recipeNames is a list separated by commas. */
	UFUNCTION(Exec, CheatBoard)
	void MaterialFlowAnalysis(FString recipeNames);
	/** Logs the recipes that produce this item, and the recipes that need it. */
	UFUNCTION(Exec, CheatBoard)
	void MaterialLookup(FString itemName);
	UFUNCTION(Exec, CheatBoard)
	void TrackAkComponents(bool byClass);
	UFUNCTION(Exec, CheatBoard)
	void TrackAkComponentsWithNoPositionOrOwner();
	UFUNCTION(Exec, CheatBoard)
	void TrackAllAkStats();
	/** Shows the colors of signal blocks on the tracks, even if nobody is placing signals. */
	UFUNCTION(Exec, CheatBoard)
	void ToggleRailroadBlockVisualization(bool enabled);
	/** Records the train scheduler's decisions until trains derail or block each other. Logged in the category LogBlackBox. */
	UFUNCTION(Exec, CheatBoard)
	void EnableTrainSchedulerBlackBox(int32 numRecordsToKeep);
	UFUNCTION(Exec, CheatBoard)
	void DisableTrainSchedulerBlackBox(bool dump);
	/** Has no effect, because there are no such statistics. */
	UFUNCTION(Exec, CheatBoard)
	void ResetOnlineStats() {}

	// Commands that only work on the host

	UFUNCTION(Exec, CheatBoard)
	void SetSessionName(FString newSessionName);
	UFUNCTION(Exec, CheatBoard)
	void SaveWithNewSessionName(FString saveName, FString sessionName);
	/** Assigns a recipe to each building that was saved without one. Can also replace recipes by better matches. */
	UFUNCTION(Exec, CheatBoard)
	void FixupBuiltByRecipeInOldSave(bool reapplyRecipeIfBetterMatchFound);
	/** Dismantles vehicles that are far below the player. Their contents and refunds are put into crates near the player. */
	UFUNCTION(Exec, CheatBoard)
	void DismantleVehiclesUnderWorld();

	/** Crashes the game, to test the crash reports. */
	UFUNCTION(Exec)
	void CrashTheGame();
	/** Logs facts that are also part of crash reports, such as the build version and the command line. */
	UFUNCTION(Exec, CheatBoard)
	void DumpCrashContext();

private:
	APlayerController* GetPlayer() const;
};
