#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "QPConsoleCommandManager.generated.h"

class APlayerController;

/** Console lines for those who look into a game or mend one, and that are no cheats. Each player controller has its own. */
UCLASS(Within = PlayerController)
class VARNHOLT_API UQPConsoleCommandManager : public UObject, public IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	UWorld* GetWorld() const override;
	TMap<FString, FString> GetFunctionCategories() const override;

	/** Into the log: a console line that leads back to where the player is and looks. */
	UFUNCTION(Exec, CheatBoard)
	void DumpPlayerCoordinates(FString label, bool copyToClipboard);
	UFUNCTION(Exec, CheatBoard)
	void CopyPlayerCoordinates() { DumpPlayerCoordinates(FString(), true); }
	/** What was built, what it cost and what lies in store. */
	UFUNCTION(Exec, CheatBoard)
	void DumpFactoryStatsToLog();
	UFUNCTION(Exec, CheatBoard)
	void DumpDynamicOptionsSettings();
	/** What it takes to make them: recipes by their names, with commas between. */
	UFUNCTION(Exec, CheatBoard)
	void MaterialFlowAnalysis(FString recipeNames);
	/** Which recipes make it, and which need it. */
	UFUNCTION(Exec, CheatBoard)
	void MaterialLookup(FString itemName);
	UFUNCTION(Exec, CheatBoard)
	void TrackAkComponents(bool byClass);
	UFUNCTION(Exec, CheatBoard)
	void TrackAkComponentsWithNoPositionOrOwner();
	UFUNCTION(Exec, CheatBoard)
	void TrackAllAkStats();
	/** The colours of signal blocks on the tracks, also while nobody places signals. */
	UFUNCTION(Exec, CheatBoard)
	void ToggleRailroadBlockVisualization(bool enabled);
	/** Keeps what the scheduler of trains does, until a train derails or two wait for each other: see LogBlackBox. */
	UFUNCTION(Exec, CheatBoard)
	void EnableTrainSchedulerBlackBox(int32 numRecordsToKeep);
	UFUNCTION(Exec, CheatBoard)
	void DisableTrainSchedulerBlackBox(bool dump);
	/** There are none that could be reset. */
	UFUNCTION(Exec, CheatBoard)
	void ResetOnlineStats() {}

	// Only where the game is hosted.

	UFUNCTION(Exec, CheatBoard)
	void SetSessionName(FString newSessionName);
	UFUNCTION(Exec, CheatBoard)
	void SaveWithNewSessionName(FString saveName, FString sessionName);
	/** Finds out by which recipes buildings were built that do not know it; if asked, also for those that do. */
	UFUNCTION(Exec, CheatBoard)
	void FixupBuiltByRecipeInOldSave(bool reapplyRecipeIfBetterMatchFound);
	/** Those that lie far below the player, who finds what they held and cost in crates. */
	UFUNCTION(Exec, CheatBoard)
	void DismantleVehiclesUnderWorld();

	/** To try what is reported of a crash. */
	UFUNCTION(Exec)
	void CrashTheGame();
	/** What a report of a crash says of the build and how it was started, a line for each, as tools read it. */
	UFUNCTION(Exec, CheatBoard)
	void DumpCrashContext();

private:
	APlayerController* GetPlayer() const;
};
