#pragma once

#include "Cheats/QPCheatBoardTypes.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/CheatManager.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "UObject/WeakObjectPtr.h"
#include "QPCheatManager.generated.h"

class AActor;
class APawn;
class AQPCharacterPlayer;
class AQPCreature;
class AQPHUD;
class AQPItemPickup;
class AQPPlayerController;
class AQPVehicle;
class AQPWeatherReaction;
class AQPWheeledVehicle;
class IQPFluidIntegrantInterface;
class UPrimitiveComponent;
class UQPCineCameraComponent;
class UQPEmote;
class UQPGamePhase;
class UQPGameplayTest;
class UQPItemDescriptor;
class UQPPlayerHelmetCustomizationDesc;
class UQPRecipe;
class UQPResourceDescriptor;
class UQPSchematic;
class UQPTapeData;
struct FHitResult;
enum class EPlayerHostilityMode : uint8;

/**
 * The cheats of one player, by name: on the console and on the cheat board.
 *
 * There is none unless the host was started with -QPAllowCheats; then its own player and its admins have one each, on the server and on
 * the player's own machine. What changes the world is done by the server: such a cheat only calls its `Server_` function, which runs at
 * once on a machine with authority and else travels there. All others act where they are typed. A cheat whose target is missing does
 * nothing. The bodies stand by subject in files of their own (QPCheatManager*.cpp).
 */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPCheatManager : public UCheatManager, public IQPCheatBoardFunctionCategoryProvider
{
	GENERATED_BODY()
public:
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	bool IsSupportedForNetworking() const override { return true; }
	TMap<FString, FString> GetFunctionCategories() const override { return mFunctionCategories; }
	TArray<UCheatManagerExtension*> GetCheatManagerExtensions() const;
	/**
	 * Server: the player's rights are gone, or the player leaves. Ends what only they allowed: flight, bodies that nothing hurts, and being
	 * in those of others, who get them back. What was changed in the world stays.
	 */
	void TakeBack();

	/** What the player aims at within 100 metres, and where. Without anything there, the place is left alone. */
	AActor* GetOuterPlayersAimedAtActor(FVector& out_hitLocation) const;
	/** What the player could use now. */
	UPrimitiveComponent* GetOuterPlayersUseComponent() const;
	AActor* GetOuterPlayersUseActor() const;

	/** Opens the cheat board, or closes it. */
	UFUNCTION(Exec)
	void Cheats();
	/** Kept for scripts that hosts have; there is nothing to show. */
	UFUNCTION(Exec, CheatBoard)
	void Audio_ToggleLandingDebug() {}
	UFUNCTION(Exec, CheatBoard)
	void RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest) { Server_RunGameplayTest(gameplayTest); }
	UFUNCTION(Server, Reliable)
	void Server_RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest);

	// For all cheats with such parameters.

	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_GamePhase() const;
	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_GameplayTest() const;
	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_ItemDescriptor() const;

	// What the cheat board remembers, in the defaults of this class.

	static const FCheatBoardParamSelectionData& GetBoardSelection();
	static void SetBoardSelection(const FCheatBoardParamSelectionData& selection);
	static FCheatBoardParamSelectionData GetSelection(const UFunction* cheat, FName parameter);
	/** An empty one is forgotten. */
	static void SetSelection(const UFunction* cheat, FName parameter, const FCheatBoardParamSelectionData& selection);

	// The player's body (QPCheatManagerPlayer.cpp).

	UFUNCTION(Exec, CheatBoard)
	void GodMode(bool enabled) { Server_GodMode(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_GodMode(bool enabled);
	UFUNCTION(CheatBoard)
	bool GodMode_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void Heal() { Server_Heal(); }
	UFUNCTION(Server, Reliable)
	void Server_Heal();
	UFUNCTION(Exec, CheatBoard)
	void Die() { Server_Die(); }
	UFUNCTION(Server, Reliable)
	void Server_Die();
	UFUNCTION(Exec, CheatBoard)
	void DamageSelf(float damage) { Server_DamageSelf(damage); }
	UFUNCTION(Server, Reliable)
	void Server_DamageSelf(float damage);
	UFUNCTION(Exec, CheatBoard)
	void RagdollSelf() { Server_RagdollSelf(); }
	UFUNCTION(Server, Reliable)
	void Server_RagdollSelf();
	UFUNCTION(Exec, CheatBoard)
	void ReviveSelf() { Server_ReviveSelf(); }
	UFUNCTION(Server, Reliable)
	void Server_ReviveSelf();
	UFUNCTION(Exec, CheatBoard)
	void SetMaxHealth(float newMaxHealth) { Server_SetMaxHealth(newMaxHealth); }
	UFUNCTION(Server, Reliable)
	void Server_SetMaxHealth(float newMaxHealth);
	/** On this machine only. */
	UFUNCTION(Exec)
	void DestroyPawn();
	UFUNCTION(Exec, CheatBoard)
	void PlayerFly(bool flyModeEnabled);
	UFUNCTION(CheatBoard)
	bool PlayerFly_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void PlayerAllFly(bool flyModeEnabled) { Server_PlayerAllFly(flyModeEnabled); }
	UFUNCTION(Server, Reliable)
	void Server_PlayerAllFly(bool flyModeEnabled);
	/** What this machine last told others as their host. */
	UFUNCTION(CheatBoard)
	bool PlayerAllFly_Get() const;
	/** Kept for scripts that hosts have: those who fly stay solid. */
	UFUNCTION(Exec, CheatBoard)
	void PlayerNoClipModeOnFly(bool ghostMode) {}
	UFUNCTION(CheatBoard)
	bool PlayerNoClipModeOnFly_Get() const { return false; }

	/** Of all players' bodies, whoever is in them. */
	UFUNCTION(Exec, CheatBoard)
	void PossessCharacterAtIndex(int32 characterIndex) { Server_PossessCharacterAtIndex(characterIndex); }
	UFUNCTION(Server, Reliable)
	void Server_PossessCharacterAtIndex(int32 characterIndex);
	UFUNCTION(Exec, CheatBoard)
	void StopPossessingCharacter() { Server_StopPossessingCharacter(); }
	UFUNCTION(Server, Reliable)
	void Server_StopPossessingCharacter();
	UFUNCTION(Exec, CheatBoard)
	void BringAllUnpossessedPawnsHere() { Server_BringAllUnpossessedPawnsHere(); }
	UFUNCTION(Server, Reliable)
	void Server_BringAllUnpossessedPawnsHere();
	/** Nobody becomes an admin like this, or stops being one: the player is told so. */
	UFUNCTION(Exec, CheatBoard)
	void PromoteToServerAdmin() { Server_PromoteToServerAdmin(true); }
	UFUNCTION(Exec, CheatBoard)
	void DemoteToServerPlayer() { Server_PromoteToServerAdmin(false); }
	UFUNCTION(Server, Reliable)
	void Server_PromoteToServerAdmin(bool isAdminNow);

	// What the player sees (QPCheatManagerView.cpp). On the player's own machine.

	/** Nothing stands before the picture. */
	UFUNCTION(Exec, CheatBoard)
	void SelvoMode(bool enable);
	UFUNCTION(CheatBoard)
	bool SelvoMode_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void HiddenHUDMode(bool enable);
	UFUNCTION(CheatBoard)
	bool HiddenHUDMode_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void ToggleCameraMode();
	UFUNCTION(Exec, CheatBoard)
	void UpdatePlayerNametags();
	UFUNCTION(Exec, CheatBoard)
	void FastForwardIntroSequence(float SecondsToFastForward);

	// The lens needs the advanced photo mode, and says so.

	UFUNCTION(Exec, CheatBoard)
	void Photo_ToggleAdvancedPhotoMode();
	UFUNCTION(Exec, CheatBoard)
	void Photo_PlaySequence();
	UFUNCTION(Exec, CheatBoard)
	void Photo_ToggleDebug();
	/** Kept for scripts that hosts have: the sequencer adds places to its sequence. */
	UFUNCTION(Exec, CheatBoard)
	void Photo_AddCurrentPlayerPosAndRot() {}
	UFUNCTION(Exec, CheatBoard)
	void Photo_FocusTrackLookedAtObject();
	UFUNCTION(Exec, CheatBoard)
	void Photo_ResetToDefault();
	UFUNCTION(Exec, CheatBoard)
	void Photo_SetAperture(float aperture);
	UFUNCTION(Exec, CheatBoard)
	void Photo_SetManualFocusDistance(float manualFocusDistance);
	UFUNCTION(Exec, CheatBoard)
	void Photo_ToggleSequencer();
	UFUNCTION(Exec)
	void ShowSequenceList();

	/** Marks all pickups of a class until it is called again. */
	UFUNCTION(Exec, CheatBoard)
	void HighlightPickupable(TSubclassOf<AQPItemPickup> pickupClass);
	UFUNCTION(Exec, CheatBoard)
	void HighlightCrashSites();
	UFUNCTION(Exec, CheatBoard)
	void ClearHighlightedActors() { mHighlightedActorClasses.Empty(); }
	/** Shows the marks for a frame, and goes on while there are any. */
	UFUNCTION(Exec)
	void Internal_HighlightPickupables();

	/** Kept for scripts that hosts have: players uncover the map by walking. */
	UFUNCTION(Exec, CheatBoard)
	void Map_Reveal() { Server_Map_Reveal(); }
	UFUNCTION(Server, Reliable)
	void Server_Map_Reveal();
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_Map_Reveal();
	UFUNCTION(Exec, CheatBoard)
	void Map_Hide() { Server_Map_Hide(); }
	UFUNCTION(Server, Reliable)
	void Server_Map_Hide();
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_Map_Hide();
	UFUNCTION(Exec, CheatBoard)
	void Map_RemoveMarker(int32 index);

	// The world (QPCheatManagerWorld.cpp).

	UFUNCTION(Exec, CheatBoard)
	void SetTimeOfDay(int32 hour, int32 minute) { Server_SetTimeOfDay(hour, minute); }
	UFUNCTION(Server, Reliable)
	void Server_SetTimeOfDay(int32 hour, int32 minute);
	UFUNCTION(CheatBoard)
	int32 SetTimeOfDay_hour_Get() const;
	UFUNCTION(CheatBoard)
	int32 SetTimeOfDay_minute_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void SetTimeSpeedMultiplier(float speed) { Server_SetTimeSpeedMultiplier(speed); }
	UFUNCTION(Server, Reliable)
	void Server_SetTimeSpeedMultiplier(float speed);
	/** On the player's own machine as well. */
	UFUNCTION(Exec, CheatBoard)
	void SetTimeSpeedMultiplierResetTime(int32 resetHour);
	UFUNCTION(Server, Reliable)
	void Server_SetTimeSpeedMultiplierResetTime(int32 resetHour);
	UFUNCTION(Exec, CheatBoard)
	void SetNumberOfDaysSinceLastDeath(int32 newNumberOfDaysSinceLastDeath)
	{
		Server_SetNumberOfDaysSinceLastDeath(newNumberOfDaysSinceLastDeath);
	}
	UFUNCTION(Server, Reliable)
	void Server_SetNumberOfDaysSinceLastDeath(int32 newNumberOfDaysSinceLastDeath);
	UFUNCTION(Exec, CheatBoard)
	void SetSlomo(float slomo) { Server_SetSlomo(slomo); }
	UFUNCTION(Server, Reliable)
	void Server_SetSlomo(float slomo);

	/** Start places by their tags, for new games. */
	UFUNCTION(Exec)
	void ListDebugStartingPoint();
	UFUNCTION(Exec)
	void SetDebugStartingPoint(FName startingPoint);
	UFUNCTION(Exec)
	void SetRandomDebugStartingPoint();
	/** Stops the game for so many milliseconds. */
	UFUNCTION(Exec)
	void HitchNow(float ms);
	UFUNCTION(Exec)
	void RunHardwareBenchmark(int32 WorkScale, float CPUMultiplier, float GPUMultiplier);

	/** Into the log. Those who run a session have no string to show. */
	UFUNCTION(Exec)
	void Online_DumpConnectionString();
	UFUNCTION(Exec)
	void Online_TriggerPresenceUpdate();
	/** Kept for scripts that hosts have: sessions tell of their changes by themselves. */
	UFUNCTION(Exec)
	void Online_UpdateGameSession() {}

	// The sky (QPCheatManagerSky.cpp).

	// Only a host's counts.
	UFUNCTION(Exec, CheatBoard)
	void ForceSetWeatherType(TSubclassOf<AQPWeatherReaction> Reaction);
	/** The weather stays until somebody changes it. */
	UFUNCTION(Exec, CheatBoard)
	void LockWeather(bool bState);
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetMovementEnabled(bool enabled) { Server_SetPlanetMovementEnabled(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetMovementEnabled(bool enabled);
	/** 0 to 1 along its path. */
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetPosition(float value) { Server_SetPlanetPosition(value); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetPosition(float value);
	/** The same place, as an angle. */
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetPositionDeg(int32 value) { Server_SetPlanetPositionDeg(value); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetPositionDeg(int32 value);
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetSpeedMultiplier(float multiplier) { Server_SetPlanetSpeedMultiplier(multiplier); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetSpeedMultiplier(float multiplier);
	UFUNCTION(Exec, CheatBoard)
	void TriggerRandomWorldEvent() { Server_TriggerRandomWorldEvent(); }
	UFUNCTION(Server, Reliable)
	void Server_TriggerRandomWorldEvent();

	// What players have unlocked (QPCheatManagerProgression.cpp).

	/** Kept for scripts that hosts have: the rules of the world do that. */
	UFUNCTION(Exec, CheatBoard)
	void GiveAllSchematics() { Server_GiveAllSchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveAllSchematics();
	UFUNCTION(Exec, CheatBoard)
	void GiveAllSchematicsAndPhases() { Server_GiveAllSchematicsAndPhases(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveAllSchematicsAndPhases();
	UFUNCTION(Exec, CheatBoard)
	void GiveActiveMilestoneSchematic() { Server_GiveActiveMilestoneSchematic(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveActiveMilestoneSchematic();
	UFUNCTION(Exec, CheatBoard)
	void GiveAvailableSchematics() { Server_GiveAvailableSchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveAvailableSchematics();
	UFUNCTION(Exec, CheatBoard)
	void GiveCheatSchematics() { Server_GiveCheatSchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveCheatSchematics();
	UFUNCTION(Exec, CheatBoard)
	void GivePrototypeSchematics() { Server_GivePrototypeSchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_GivePrototypeSchematics();
	UFUNCTION(Exec, CheatBoard)
	void GiveStorySchematics() { Server_GiveStorySchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveStorySchematics();
	UFUNCTION(Exec, CheatBoard)
	void GiveSchematicsOfTier(int32 tier) { Server_GiveSchematicsOfTier(tier); }
	UFUNCTION(Server, Reliable)
	void Server_GiveSchematicsOfTier(int32 tier);
	UFUNCTION(Exec, CheatBoard)
	void ResetSchematics() { Server_ResetSchematics(); }
	UFUNCTION(Server, Reliable)
	void Server_ResetSchematics();
	UFUNCTION(Exec, CheatBoard)
	void UnlockSpecificSchematic(TSubclassOf<UQPSchematic> Schematic) { Server_UnlockSpecificSchematic(Schematic); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockSpecificSchematic(TSubclassOf<UQPSchematic> Schematic);
	UFUNCTION(Exec, CheatBoard)
	void CompleteResearch() { Server_CompleteResearch(); }
	UFUNCTION(Server, Reliable)
	void Server_CompleteResearch();
	UFUNCTION(Exec, CheatBoard)
	void GiveAllResearchTrees() { Server_GiveAllResearchTrees(); }
	UFUNCTION(Server, Reliable)
	void Server_GiveAllResearchTrees();
	UFUNCTION(Exec, CheatBoard)
	void SetGamePhase(UQPGamePhase* gamePhase) { Server_SetGamePhase(gamePhase); }
	UFUNCTION(Server, Reliable)
	void Server_SetGamePhase(UQPGamePhase* gamePhase);
	UFUNCTION(Exec, CheatBoard)
	void SetNextGamePhase() { Server_SetNextGamePhase(); }
	UFUNCTION(Server, Reliable)
	void Server_SetNextGamePhase();
	UFUNCTION(Exec, CheatBoard)
	void ResetGamePhases() { Server_ResetGamePhases(); }
	UFUNCTION(Server, Reliable)
	void Server_ResetGamePhases();
	UFUNCTION(Exec, CheatBoard)
	void ResetRecipes() { Server_ResetRecipes(); }
	UFUNCTION(Server, Reliable)
	void Server_ResetRecipes();
	UFUNCTION(Exec, CheatBoard)
	void UnlockSpecificRecipe(TSubclassOf<UQPRecipe> recipe) { Server_UnlockSpecificRecipe(recipe); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockSpecificRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(Exec, CheatBoard)
	void UnlockSpecificEmote(TSubclassOf<UQPEmote> emote) { Server_UnlockSpecificEmote(emote); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockSpecificEmote(TSubclassOf<UQPEmote> emote);
	UFUNCTION(Exec, CheatBoard)
	void UnlockSpecificTape(TSubclassOf<UQPTapeData> tapeData) { Server_UnlockSpecificTape(tapeData); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockSpecificTape(TSubclassOf<UQPTapeData> tapeData);
	/** As ordinary nodes, also what comes out of others. */
	UFUNCTION(Exec, CheatBoard)
	void UnlockScannableResource(TSubclassOf<UQPResourceDescriptor> resourceDescriptor)
	{
		Server_UnlockScannableResource(resourceDescriptor);
	}
	UFUNCTION(Server, Reliable)
	void Server_UnlockScannableResource(TSubclassOf<UQPResourceDescriptor> resourceDescriptor);
	UFUNCTION(Exec, CheatBoard)
	void UnlockArmSlots(int32 numSlots) { Server_UnlockArmSlots(numSlots); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockArmSlots(int32 numSlots);
	UFUNCTION(Exec, CheatBoard)
	void UnlockInventorySlots(int32 numSlots) { Server_UnlockInventorySlots(numSlots); }
	UFUNCTION(Server, Reliable)
	void Server_UnlockInventorySlots(int32 numSlots);
	UFUNCTION(Exec, CheatBoard)
	void GiveResourceSinkCoupons(int32 numCoupons) { Server_GiveResourceSinkCoupons(numCoupons); }
	UFUNCTION(Server, Reliable)
	void Server_GiveResourceSinkCoupons(int32 numCoupons);
	UFUNCTION(Exec, CheatBoard)
	void SetSAMIntensity(int32 newSAMIntensity) { Server_SetSAMIntensity(newSAMIntensity); }
	UFUNCTION(Server, Reliable)
	void Server_SetSAMIntensity(int32 newSAMIntensity);
	UFUNCTION(Exec, CheatBoard)
	void SetTradingPostLevel(int32 inLevel) { Server_SetTradingPostLevel(inLevel); }
	UFUNCTION(Server, Reliable)
	void Server_SetTradingPostLevel(int32 inLevel);

	UFUNCTION(Exec, CheatBoard)
	void GoToNextOnboardingStep() { Server_GoToNextOnboardingStep(); }
	UFUNCTION(Server, Reliable)
	void Server_GoToNextOnboardingStep();
	UFUNCTION(Exec, CheatBoard)
	void SkipOnboarding() { Server_SkipOnboarding(); }
	UFUNCTION(Server, Reliable)
	void Server_SkipOnboarding();
	UFUNCTION(Exec, CheatBoard)
	void ResetHubTutorial() { Server_ResetHubTutorial(); }
	UFUNCTION(Server, Reliable)
	void Server_ResetHubTutorial();
	/** For good, and for everybody; each player may do it without cheats. */
	UFUNCTION(Exec, CheatBoard)
	void EnableCreativeMode();

	// Items and looks (QPCheatManagerItems.cpp).

	/** Makes room where there is none. */
	UFUNCTION(Exec, CheatBoard)
	void GiveItemStacks(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemStacks(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks);
	/** All of them, or none where they do not fit. */
	UFUNCTION(Exec, CheatBoard)
	void GiveItemsSingle(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemsSingle(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems);
	/** On its way to the central storage. */
	UFUNCTION(Exec, CheatBoard)
	void GiveUploadItemStack(TSubclassOf<UQPItemDescriptor> resource);
	UFUNCTION(Server, Reliable)
	void Server_GiveUploadItemStack(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource);
	UFUNCTION(Exec, CheatBoard)
	void ClearInventory() { Server_ClearInventory(); }
	UFUNCTION(Server, Reliable)
	void Server_ClearInventory();
	/** What is in them; they stay. */
	UFUNCTION(Exec, CheatBoard)
	void CollectAllCrates() { Server_CollectAllCrates(); }
	UFUNCTION(Server, Reliable)
	void Server_CollectAllCrates();

	UFUNCTION(Exec, CheatBoard)
	void SetPlayerCustomizationHelmetDesc(TSubclassOf<UQPPlayerHelmetCustomizationDesc> NewHelmetDesc);
	UFUNCTION(Exec, CheatBoard)
	void SetPlayerPrimaryCustomizationColor(const FString& NewColorHex);
	UFUNCTION(Exec, CheatBoard)
	void SetPlayerSecondaryCustomizationColor(const FString& NewColorHex);
	UFUNCTION(Exec, CheatBoard)
	void SetPlayerDetailCustomizationColor(const FString& NewColorHex);

	/** Nobody speaks to the player at this machine. */
	UFUNCTION(Exec, CheatBoard)
	void NoMessages(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoMessages_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void ClearMessageCooldown();

	// Creatures (QPCheatManagerCreatures.cpp).

	/** Around the place that the player aims at. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_SpawnNew(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn);
	UFUNCTION(Server, Reliable)
	void Server_Creature_SpawnNew(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn);
	UFUNCTION(Exec, CheatBoard)
	void Creature_KillAllCreatures() { Server_Creature_KillAllCreatures(); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_KillAllCreatures();
	/** However high they are. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_KillAllCreaturesInRadius(float radius);
	UFUNCTION(Server, Reliable)
	void Server_Creature_KillAllCreaturesInRadius(float radius);
	UFUNCTION(Exec, CheatBoard)
	void Creature_ForceSpawnCreatures() { Server_Creature_ForceSpawnCreatures(); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_ForceSpawnCreatures();
	/** Those that are there go, and others come in their place from now on. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_AddCreatureOverride(
		TSubclassOf<AQPCreature> creatureClassToReplace, TSubclassOf<AQPCreature> creatureClassOverride)
	{
		Server_Creature_AddCreatureOverride(creatureClassToReplace, creatureClassOverride);
	}
	UFUNCTION(Server, Reliable)
	void Server_Creature_AddCreatureOverride(
		TSubclassOf<AQPCreature> creatureClassToReplace, TSubclassOf<AQPCreature> creatureClassOverride);
	UFUNCTION(Exec, CheatBoard)
	void Creature_SetArachnidCreaturesDisabled(bool disabled) { Server_Creature_SetArachnidCreaturesDisabled(disabled); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_SetArachnidCreaturesDisabled(bool disabled);
	UFUNCTION(Exec, CheatBoard)
	void Creature_CanAttackEachother(bool canAttack) { Server_Creature_CanAttackEachother(canAttack); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_CanAttackEachother(bool canAttack);
	/** On this machine; only a host's counts. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_SetStressEnabled(bool enable);
	UFUNCTION(Exec, CheatBoard)
	void SetCreatureHostility(EPlayerHostilityMode hostility);

	// Plants (QPCheatManagerFoliage.cpp).

	/** Around the place that the player aims at. */
	UFUNCTION(Exec)
	void Foliage_RemoveByTarget(float radius) { Server_Foliage_RemoveByTarget(radius); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveByTarget(float radius);
	/** Of each kind that many and two more, or all for 0. At once, the oldest first. */
	UFUNCTION(Exec)
	void Foliage_RemoveInBulk(int32 maxNumInstances) { Server_Foliage_RemoveInBulk(maxNumInstances); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveInBulk(int32 maxNumInstances);
	/** The same by single removals, the newest first. */
	UFUNCTION(Exec)
	void Foliage_RemoveOneByOne(int32 maxNumInstances) { Server_Foliage_RemoveOneByOne(maxNumInstances); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveOneByOne(int32 maxNumInstances);

	// The factory (QPCheatManagerFactory.cpp).

	UFUNCTION(Exec, CheatBoard)
	void HideAllBuildings(bool inVisibility);
	UFUNCTION(Server, Reliable)
	void Server_HideAllBuildings(bool inVisibility);
	UFUNCTION()
	bool HideAllBuildings_Get() const;
	/** Shows only what it has hidden itself. */
	UFUNCTION(Exec, CheatBoard)
	void HideFactoryOnly(bool factoryHidden);
	UFUNCTION(Server, Reliable)
	void Server_HideFactoryOnly(bool factoryHidden);
	UFUNCTION()
	bool HideFactoryOnly_Get() const;
	/** Hides all that is no factory, and shows it again. */
	UFUNCTION(Exec, CheatBoard)
	void ShowFactoryOnly(bool environmentHidden);
	UFUNCTION(Server, Reliable)
	void Server_ShowFactoryOnly(bool environmentHidden);
	UFUNCTION()
	bool ShowFactoryOnly_Get() const;
	/** What buildings do by themselves, beside the factory's steps. */
	UFUNCTION(Exec, CheatBoard)
	void EnableBuildableTick(bool enable) { Server_EnableBuildableTick(enable); }
	UFUNCTION(Server, Reliable)
	void Server_EnableBuildableTick(bool enable);
	UFUNCTION()
	bool EnableBuildableTick_Get() const;
	/** If all belts are one line. Server. */
	UFUNCTION(Exec)
	void MergeAllConveyors();
	/** In the middle. Server. */
	UFUNCTION(Exec)
	void SplitAllConveyors();
	UFUNCTION(Exec)
	void RandomizeBuildingsColorSlot(uint8 slotIndex);
	// Kept for scripts that hosts have: buildings are drawn in no such buckets.
	UFUNCTION(Exec, CheatBoard)
	void ReplayBuildingEffects(int32 bucketId, bool playBuildEffect) {}
	UFUNCTION(Exec, CheatBoard)
	void SetBuildingBucketHidden(int32 bucketId, bool hidden) {}
	UFUNCTION(Exec, CheatBoard)
	void TurboBuildMode(bool enabled);
	UFUNCTION(CheatBoard)
	bool TurboBuildMode_Get() const;
	/** Crafting by hand goes faster. */
	UFUNCTION(Exec, CheatBoard)
	void TurboProductionMode(bool enabled);
	UFUNCTION(CheatBoard)
	bool TurboProductionMode_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void NoCost(bool enabled) { Server_NoCost(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_NoCost(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoCost_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void NoPower(bool enabled) { Server_NoPower(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_NoPower(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoPower_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void NoFuel(bool enabled) { Server_NoFuel(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_NoFuel(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoFuel_Get() const;
	/** A rule of the world, which each player may set without cheats. */
	UFUNCTION(Exec, CheatBoard)
	void NoUnlockCost(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoUnlockCost_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void SetFactoryDetailReplication(bool enable);
	UFUNCTION()
	bool SetFactoryDetailReplication_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void SetCentralStorageUploadSpeed(float seconds) { Server_SetCentralStorageUploadSpeed(seconds); }
	UFUNCTION(Server, Reliable)
	void Server_SetCentralStorageUploadSpeed(float seconds);

	// Pipes (QPCheatManagerPipes.cpp). But for three, they count on a host only: fluids flow there.

	UFUNCTION(Exec)
	void Pipe_EmptyAll() { Server_Pipe_EmptyAll(); }
	UFUNCTION(Server, Reliable)
	void Server_Pipe_EmptyAll();
	UFUNCTION(Exec)
	void Pipe_FillFirstInEachNetwork() { Server_Pipe_FillFirstInEachNetwork(); }
	UFUNCTION(Server, Reliable)
	void Server_Pipe_FillFirstInEachNetwork();
	UFUNCTION(Exec)
	void Pipe_ResetAll() { Server_Pipe_ResetAll(); }
	UFUNCTION(Server, Reliable)
	void Server_Pipe_ResetAll();
	UFUNCTION(Exec)
	void Pipe_AddSelectedNetworkToDisplayDebugList();
	UFUNCTION(Exec)
	void Pipe_ClearDisplayDebugList();
	UFUNCTION(Exec)
	void Pipe_EnableProbingOnAimedIntegrant();
	UFUNCTION(Exec)
	void Pipe_DisableProbingOnAimedIntegrant();
	UFUNCTION(Exec)
	void Pipe_ClearProbingOnAllPipe();
	UFUNCTION(Exec)
	void Pipe_SetVerboseLoggingOnAimedFluidBox(bool enabled);
	UFUNCTION(Exec)
	void Pipe_PrintTweakables();
	UFUNCTION(Exec)
	void Pipe_PrintMinSizes();
	// What is no number is ignored.
	UFUNCTION(Exec)
	void Pipe_TweakGravity(float gravity);
	UFUNCTION(Exec)
	void Pipe_TweakFluidFriction(float fluidFriction);
	UFUNCTION(Exec)
	void Pipe_TweakFluidDensity(float fluidDensity);
	UFUNCTION(Exec)
	void Pipe_TweakFluidViscosity(float fluidViscosity);
	/** Cubic metres a second, of every box. */
	UFUNCTION(Exec)
	void Pipe_TweakMaximumFlow(float rate);
	/** Smaller boxes grow, and keep their content or how full they are. */
	UFUNCTION(Exec)
	void Pipe_TweakMinimumMaxContent(float minimumMaxContent, bool keepRelativeContent);
	/** Of boxes that can be overfilled, as shares. */
	UFUNCTION(Exec)
	void Pipe_TweakOverfill(float maxOverfillPct, float maxOverfillForPressure);
	UFUNCTION(Exec)
	void Pipe_TweakPressureLoss(float pressureLoss);

	// Trains (QPCheatManagerTrains.cpp).

	UFUNCTION(Exec)
	void Trains_DisableSelfDriving();
	UFUNCTION(Exec)
	void Trains_EnableSelfDriving(bool requireValidTimeTable);
	/** Turns it around for all trains with that in their names. */
	UFUNCTION(Exec)
	void Trains_EnableSelfDrivingForTestCase(const FString& trainNameTag);
	/** Empties the wagons that carry items. */
	UFUNCTION(Exec)
	void Trains_EmptyAllFreightCars() { Server_Trains_EmptyAllFreightCars(); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_EmptyAllFreightCars();
	/** Puts that share of a stack into each slot. */
	UFUNCTION(Exec)
	void Trains_FillAllFreightCars(float pct) { Server_Trains_FillAllFreightCars(pct); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_FillAllFreightCars(float pct);
	UFUNCTION(Exec)
	void Trains_RerailAll() { Server_Trains_RerailAll(); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_RerailAll();
	UFUNCTION(Exec)
	void Trains_MarkTrackGraphsAsChanged() { Server_Trains_MarkTrackGraphsAsChanged(); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_MarkTrackGraphsAsChanged();
	UFUNCTION(Exec)
	void Trains_MarkTrackGraphsForRebuild() { Server_Trains_MarkTrackGraphsForRebuild(); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_MarkTrackGraphsForRebuild();
	/** Trains, time tables and the names of stations; vehicles and buildings stay. */
	UFUNCTION(Exec)
	void PurgeAllTrainState() { Server_PurgeAllTrainState(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeAllTrainState();

	// Other vehicles (QPCheatManagerVehicles.cpp).

	/** Drones without a port. */
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_BringIdleDrones() { Server_Vehicle_BringIdleDrones(); }
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_BringIdleDrones();
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_FlipDrivenVehicle();
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_FlipDrivenVehicle(AQPWheeledVehicle* vehicle);
	UFUNCTION(Exec)
	void Vehicle_ResetDeadlocks() { Server_Vehicle_ResetDeadlocks(); }
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_ResetDeadlocks();
	UFUNCTION(Exec)
	void Vehicle_ResetTheChosenVehicle() { Server_Vehicle_ResetTheChosenVehicle(); }
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_ResetTheChosenVehicle();
	/** Around the place that the player aims at. */
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_SpawnNew(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn);
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_SpawnNew(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn);
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_DumpInfoAboutLookedAtVehicle();

	// Into the log: how things stand on this machine (QPCheatManagerDumps.cpp).

	UFUNCTION(Exec, CheatBoard)
	void DumpActiveGPUParticles();
	UFUNCTION(Exec, CheatBoard)
	void DumpActorRepresentations();
	UFUNCTION(Exec, CheatBoard)
	void DumpAllAvailableRecipes();
	UFUNCTION(Exec, CheatBoard)
	void DumpComponentCounts();
	UFUNCTION(Exec, CheatBoard)
	void DumpGamePhases();
	UFUNCTION(Exec, CheatBoard)
	void DumpHotbarShortcuts();
	/** Not on clients. */
	UFUNCTION(Exec, CheatBoard)
	void DumpItemPickups();
	UFUNCTION(Exec, CheatBoard)
	void DumpNonDormantActors();
	/** Onto the screen. */
	UFUNCTION(Exec, CheatBoard)
	void DumpPlayerCustomizationData();
	UFUNCTION(Exec, CheatBoard)
	void DumpPlayerStates();
	UFUNCTION(Exec, CheatBoard)
	void DumpSchematics();
	UFUNCTION(Exec, CheatBoard)
	void DumpSignificanceManagedObjects();
	UFUNCTION(Exec, CheatBoard)
	void DumpUnlockedRecipesAndSchematics();

	// Circuits (QPCheatManagerCircuits.cpp).

	UFUNCTION(Exec)
	void Circuit_DumpCircuitsToLog();
	/** Looks anew what hangs together. */
	UFUNCTION(Exec)
	void Circuit_RebuildAll() { Server_Circuit_RebuildAll(); }
	UFUNCTION(Server, Reliable)
	void Server_Circuit_RebuildAll();
	/** Of the circuits 0 to 99. */
	UFUNCTION(Exec)
	void Circuit_ResetFuses() { Server_Circuit_ResetFuses(); }
	UFUNCTION(Server, Reliable)
	void Server_Circuit_ResetFuses();
	/** Breaks a circuit on purpose: the last connection of one is listed in another, too. Until the next save or rebuild. */
	UFUNCTION(Exec)
	void Circuit_Bug_InsertDupeComponentIntoAnotherCircuit(int32 source, int32 target);
	UFUNCTION(Exec)
	void Circuit_Bug_InsertDupeComponentIntoCircuit(int32 target)
	{
		Circuit_Bug_InsertDupeComponentIntoAnotherCircuit(target, target);
	}

	// What piles up in old saves (QPCheatManagerPurge.cpp). It is gone from the world at once.

	UFUNCTION(Exec, CheatBoard)
	void PurgeAllBeaconsFromSave() { Server_PurgeAllBeaconsFromSave(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeAllBeaconsFromSave();
	UFUNCTION(Exec, CheatBoard)
	void PurgeDeathMarkersFromSave() { Server_PurgeDeathMarkersFromSave(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeDeathMarkersFromSave();
	/** The bodies of players who are away. Their equipment can come to the player at this machine. */
	UFUNCTION(Exec, CheatBoard)
	void PurgeInactiveClientsFromSave(bool fetchInventories);
	UFUNCTION(Server, Reliable)
	void Server_PurgeInactiveClientsFromSave(AQPCharacterPlayer* characterToReceiveInventories, bool fetchInventories);

private:
	bool IsClient() const;
	AQPPlayerController* GetPlayer() const;
	/** Null while the player has none, or drives something. */
	AQPCharacterPlayer* GetBody() const;
	AQPHUD* GetHUD() const;
	/** Whoever lent this player a body goes on in it, once it is free. */
	void ReturnBodies();
	/** Null, and a word on the screen, without one that works. */
	UQPCineCameraComponent* GetPhotoCamera() const;
	/** What the player looks at within a kilometre, through the body's eyes. */
	bool TraceFromEyes(FHitResult& out_hit) const;
	/**
	 * Spawns them around what the player looks at, apart from each other where there is room.
	 * @param adjust	puts a place where such a thing can stand
	 */
	void SpawnAround(TSubclassOf<AActor> type, int32 count, double radius, TFunctionRef<void(FVector&)> adjust) const;
	void ToggleHighlight(TSubclassOf<AActor> type);
	IQPFluidIntegrantInterface* GetOuterPlayerAimedAtFluidInterface() const;

	UPROPERTY(Config)
	TMap<TSoftObjectPtr<UObject>, FCheatBoardFunctionSelectionData> mLastRememberedFunctionSelections;
	/** Where all cheats are listed. */
	UPROPERTY(Config)
	FCheatBoardParamSelectionData mCheatBoardLastFilterValue;
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FString> mFunctionCategories;
	/** What is marked on this machine. */
	UPROPERTY(Transient)
	TArray<TSubclassOf<AActor>> mHighlightedActorClasses;
	FTimerHandle mNextHighlight;

	// Server: what has to be taken back.

	/** Nothing hurts them, or they stand more than others. */
	TSet<TWeakObjectPtr<APawn>> mHardenedPawns;
	/** Players who were in the bodies that this one went over into. */
	TArray<TWeakObjectPtr<AQPPlayerController>> mLenders;
	bool mHasLeftOwnBody = false;
	bool mLetsAllFly = false;
};
