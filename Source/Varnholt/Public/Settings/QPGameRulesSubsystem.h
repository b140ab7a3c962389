#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "QPGameRulesSubsystem.generated.h"

class FVariant;
class UQPGamePhase;
class UQPGameRulesRemoteCallObject;

/**
 * The rules of this world: what is unlocked from the start, what unlocking costs, whether machines need power.
 *
 * A new world takes the rules from the options that its host has chosen, and keeps them in the save. From then on, the options on each
 * computer (UQPAdvancedGameSettings) show the server's rules. If one player changes a rule, it changes for everybody. Switching a rule off
 * does not lock again what the rule has unlocked.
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
	/** Milestones of tiers below this one were unlocked from the start. */
	UFUNCTION(BlueprintPure)
	int32 GetStartingTier() const { return mStartingTier; }

	// Changing rules. Clients send a request to the server. Their own copy changes when the server replicates the new value.

	UFUNCTION(BlueprintCallable)
	void SetArachnidCreaturesDisabled(bool disabled);
	/** Sets the phase by its index. Has no effect if the phase does not come after the current one. */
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
	/** Sets whether all alternate recipes are unlocked as soon as they become available. */
	UFUNCTION(BlueprintCallable)
	void UnlockInstantAltRecipes(bool unlock);

	/** Copies the current rules to UQPAdvancedGameSettings on this computer. */
	void PushGameRulesToAdvancedGameSettings();
	void GetDebugOverlayData(TArray<FString>& out_data) const;

private:
	/** A rule that is on or off. FSwitch::All lists these rules. */
	struct FSwitch;

	/** Initializes the rules as soon as the subsystems that they affect exist. */
	void SetupGameRules();
	bool AreServicesReady() const;
	/** Sets the rules that the host has chosen. Only the first call in a world has an effect. */
	void InitializeGameRules();
	/** Called after loading. Applies the rules that unlock content again, because the game may have new content. */
	void UnlockPreviouslyUnlockedContent();
	void SetupBindings();
	void OnSwitchChosen(const FSwitch& rule, bool isOn);
	void PushGameRuleToAdvancedGameSettings(const TCHAR* option, const FVariant& value);
	/** Makes the options on the server and on all clients show the current rules. */
	void TellOfRules();
	/** Forwards the call to the server if this is a client. Returns true on clients. */
	template <typename... ParamTypes, typename... ValueTypes>
	bool AskServer(void (UQPGameRulesRemoteCallObject::*call)(ParamTypes...), ValueTypes... values) const;
	UFUNCTION()
	void OnRep_GameRules();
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
	/** Incremented after each client request, so that clients show the current rules again even if the server has refused the request. */
	UPROPERTY(ReplicatedUsing = OnRep_GameRules)
	uint8 mNumAnswers = 0;
	/** True while the options are updated. Their callbacks must not treat this as the player's choice. */
	bool mIsShowingRules = false;
};
