#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "GameFramework/CheatManager.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCheatManager.generated.h"

class AQPHUD;

/** The cheats of one player. The server makes it where cheats are allowed, and the player's own machine knows it. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPCheatManager : public UCheatManager, public IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	TMap<FString, FString> GetFunctionCategories() const override { return mFunctionCategories; }
	TArray<UCheatManagerExtension*> GetCheatManagerExtensions() const;

	// What the player sees. On the player's own machine.

	/** Opens the cheat board, or closes it. */
	UFUNCTION(Exec)
	void Cheats();
	/** Nothing stands before the picture. */
	UFUNCTION(Exec, CheatBoard)
	void SelvoMode(bool enable);
	UFUNCTION(CheatBoard)
	bool SelvoMode_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void HiddenHUDMode(bool enable);
	UFUNCTION(CheatBoard)
	bool HiddenHUDMode_Get() const;

	// For all cheats with such parameters.

	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_GamePhase() const;
	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_ItemDescriptor() const;

	// What the cheat board remembers, in the defaults of this class.

	static const FCheatBoardParamSelectionData& GetBoardSelection();
	static void SetBoardSelection(const FCheatBoardParamSelectionData& selection);
	static FCheatBoardParamSelectionData GetSelection(const UFunction* cheat, FName parameter);
	/** An empty one is forgotten. */
	static void SetSelection(const UFunction* cheat, FName parameter, const FCheatBoardParamSelectionData& selection);

private:
	AQPHUD* GetHUD() const;

	UPROPERTY(Config)
	TMap<TSoftObjectPtr<UObject>, FCheatBoardFunctionSelectionData> mLastRememberedFunctionSelections;
	/** Where all cheats are listed. */
	UPROPERTY(Config)
	FCheatBoardParamSelectionData mCheatBoardLastFilterValue;
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FString> mFunctionCategories;
};
