#pragma once

#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "QPGameRulesSubsystem.generated.h"

class FVariant;
class UQPGamePhase;
class UQPGameRulesRemoteCallObject;

/**
 * The rules of this world: what is unlocked from the start, what unlocking costs, whether machines need power.
 *
 * A new world takes them from the options that its host chose, and keeps them with the save. From then on the options of each machine
 * (UQPAdvancedGameSettings) show the server's rules, and whoever changes one there changes it for everybody. A rule that is switched off
 * takes nothing back that it gave.
 */
UCLASS()
class VARNHOLT_API AQPGameRulesSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPGameRulesSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPGameRulesSubsystem* Get(const UObject* worldContext);

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	bool GetNoUnlockCost() const { return mNoUnlockCost; }
	/** Milestones of lower tiers were there from the start. */
	UFUNCTION(BlueprintPure)
	int32 GetStartingTier() const { return mStartingTier; }

	// Changing them. A client asks the server, and sees the rule change when the answer comes.

	UFUNCTION(BlueprintCallable)
	void SetArachnidCreaturesDisabled(bool disabled);
	/** By its place among the phases. There is no way back. */
	UFUNCTION(BlueprintCallable)
	void SetGamePhase(int32 phase);
	UFUNCTION(BlueprintCallable)
	void SetNoPower(bool noPower);
	UFUNCTION(BlueprintCallable)
	void SetNoUnlockCost(bool noUnlockCost);
	UFUNCTION(BlueprintCallable)
	void UnlockAllMileStoneSchematics();
	UFUNCTION(BlueprintCallable)
	void UnlockAllResearchSchematics();
	UFUNCTION(BlueprintCallable)
	void UnlockAllResourceSinkSchematics();
	/** Also those that become possible later. */
	UFUNCTION(BlueprintCallable)
	void UnlockInstantAltRecipes(bool unlock);

	/** Lets the options of this machine show the rules as they are. */
	void PushGameRulesToAdvancedGameSettings();
	void GetDebugOverlayData(TArray<FString>& out_data) const;

private:
	/** A rule that is on or off. Each has a line in QPGameRulesSubsystem.cpp. */
	struct FSwitch;

	/** Waits for the services that the rules concern. */
	void SetupGameRules();
	bool AreServicesReady() const;
	/** Takes what the host chose, once in the life of a world. */
	void InitializeGameRules();
	/** Also what has come into the content since the world was saved. */
	void UnlockPreviouslyUnlockedContent();
	void SetupBindings();
	void OnSwitchChosen(const FSwitch& rule, bool isOn);
	void PushGameRuleToAdvancedGameSettings(const TCHAR* option, const FVariant& value);
	/** The same for the machines of others. */
	void TellOfRules();
	/** True for a client, which has passed the wish on. */
	template <typename... ParamTypes, typename... ValueTypes>
	bool AskServer(void (UQPGameRulesRemoteCallObject::*call)(ParamTypes...), ValueTypes... values) const;
	UFUNCTION()
	void OnRep_GameRules();
	/** The players have reached it. */
	UFUNCTION()
	void OnGamePhaseUpdated(UQPGamePhase* phase);

	UPROPERTY(SaveGame)
	int32 mStartingTier = 0;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mHasInitialized = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mUnlockInstantAltRecipes = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mUnlockAllMilestoneSchematics = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mUnlockAllResourceSinkSchematics = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mUnlockAllResearchSchematics = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mDisableArachnidCreatures = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_GameRules)
	bool mNoUnlockCost = false;
	/** Grows with each wish, so that clients hear an answer also when the rules stay as they were. */
	UPROPERTY(ReplicatedUsing = OnRep_GameRules)
	uint8 mNumAnswers = 0;
	/** What the options show is no wish of the player. */
	bool mIsShowingRules = false;
};
