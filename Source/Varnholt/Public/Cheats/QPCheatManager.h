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
 * The cheats of one player. They are called on the console or on the cheat board.
 *
 * Cheat managers only exist if the host was started with -QPAllowCheats. The host's own player and all admins then have one each, which is
 * replicated to the player's computer.
 *
 * Cheats that change the world run on the server, through their `Server_` functions. All other cheats run where they are called. The
 * functions are implemented by subject in QPCheatManager*.cpp.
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
	 * Server only. Called when the player loses the right to cheat, or leaves. Ends flight, invulnerability and the control of other
	 * characters.
	 */
	void TakeBack();

	/** Returns the actor that the player aims at within 100 m, and the hit location. Leaves out_hitLocation unchanged if there is none. */
	AActor* GetOuterPlayersAimedAtActor(FVector& out_hitLocation) const;
	// Both functions return what the use key would use now, or null.
	UPrimitiveComponent* GetOuterPlayersUseComponent() const;
	AActor* GetOuterPlayersUseActor() const;

	/** Opens or closes the cheat board. */
	UFUNCTION(Exec)
	void Cheats();
	/** Has no effect. The command still exists so that old scripts can call it. */
	UFUNCTION(Exec, CheatBoard)
	void Audio_ToggleLandingDebug() {}
	UFUNCTION(Exec, CheatBoard)
	void RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest) { Server_RunGameplayTest(gameplayTest); }
	UFUNCTION(Server, Reliable)
	void Server_RunGameplayTest(TSubclassOf<UQPGameplayTest> gameplayTest);

	// Filters for the values that the cheat board offers for a parameter

	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_GamePhase() const;
	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_GameplayTest() const;
	UFUNCTION(CheatBoard)
	FQPCheatBoardGlobalParameterFilter GlobalParameterFilter_ItemDescriptor() const;

	// Last inputs on the cheat board, stored in the class default object

	static const FCheatBoardParamSelectionData& GetBoardSelection();
	static void SetBoardSelection(const FCheatBoardParamSelectionData& selection);
	static FCheatBoardParamSelectionData GetSelection(const UFunction* cheat, FName parameter);
	/** Removes the stored selection if the new one is empty. */
	static void SetSelection(const UFunction* cheat, FName parameter, const FCheatBoardParamSelectionData& selection);

	// Character of the player (QPCheatManagerPlayer.cpp)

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
	/** Destroys the player's character on this computer only. */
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
	/** Returns the value that was last set. Only valid on the server. */
	UFUNCTION(CheatBoard)
	bool PlayerAllFly_Get() const;
	/** Has no effect: flying players keep their collision. The command still exists so that old scripts can call it. */
	UFUNCTION(Exec, CheatBoard)
	void PlayerNoClipModeOnFly(bool ghostMode) {}
	UFUNCTION(CheatBoard)
	bool PlayerNoClipModeOnFly_Get() const { return false; }

	/** Takes over a character, even that of another player. The index refers to the list of all characters in the world. */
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
	// Not available. Both cheats only show a message to the player.
	UFUNCTION(Exec, CheatBoard)
	void PromoteToServerAdmin() { Server_PromoteToServerAdmin(true); }
	UFUNCTION(Exec, CheatBoard)
	void DemoteToServerPlayer() { Server_PromoteToServerAdmin(false); }
	UFUNCTION(Server, Reliable)
	void Server_PromoteToServerAdmin(bool isAdminNow);

	// View (QPCheatManagerView.cpp). These cheats run on the player's own computer.

	/** Hides the whole HUD. */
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

	// Photo mode. Changing the lens requires the advanced photo mode; otherwise, only a message is shown.

	UFUNCTION(Exec, CheatBoard)
	void Photo_ToggleAdvancedPhotoMode();
	UFUNCTION(Exec, CheatBoard)
	void Photo_PlaySequence();
	UFUNCTION(Exec, CheatBoard)
	void Photo_ToggleDebug();
	/** Has no effect, because camera positions are added in the sequencer. Kept for old scripts. */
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

	/** Highlights all pickups of a class. If they are highlighted already, removes the highlights. */
	UFUNCTION(Exec, CheatBoard)
	void HighlightPickupable(TSubclassOf<AQPItemPickup> pickupClass);
	UFUNCTION(Exec, CheatBoard)
	void HighlightCrashSites();
	UFUNCTION(Exec, CheatBoard)
	void ClearHighlightedActors() { mHighlightedActorClasses.Empty(); }
	/** Draws the highlights for one frame, and schedules itself for the next frame as long as anything is highlighted. */
	UFUNCTION(Exec)
	void Internal_HighlightPickupables();

	// Map_Reveal and Map_Hide have no effect. The commands still exist so that old scripts can call them.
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

	// World (QPCheatManagerWorld.cpp)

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
	/** Sets the hour at which the speed of time is reset. Implemented by the time of day subsystem's Blueprint class. */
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

	/** Logs the tags of all starting points for new games. SetDebugStartingPoint selects one by its tag. */
	UFUNCTION(Exec)
	void ListDebugStartingPoint();
	UFUNCTION(Exec)
	void SetDebugStartingPoint(FName startingPoint);
	UFUNCTION(Exec)
	void SetRandomDebugStartingPoint();
	/** Blocks the game for this number of milliseconds. */
	UFUNCTION(Exec)
	void HitchNow(float ms);
	UFUNCTION(Exec)
	void RunHardwareBenchmark(int32 WorkScale, float CPUMultiplier, float GPUMultiplier);

	/** Logs an empty connection string, because sessions have none. */
	UFUNCTION(Exec)
	void Online_DumpConnectionString();
	UFUNCTION(Exec)
	void Online_TriggerPresenceUpdate();
	/** Has no effect, because sessions report their changes themselves. The command still exists so that old scripts can call it. */
	UFUNCTION(Exec)
	void Online_UpdateGameSession() {}

	// Sky (QPCheatManagerSky.cpp)

	// ForceSetWeatherType and LockWeather only have an effect on a host.
	UFUNCTION(Exec, CheatBoard)
	void ForceSetWeatherType(TSubclassOf<AQPWeatherReaction> Reaction);
	/** Locked weather does not change by itself. */
	UFUNCTION(Exec, CheatBoard)
	void LockWeather(bool bState);
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetMovementEnabled(bool enabled) { Server_SetPlanetMovementEnabled(enabled); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetMovementEnabled(bool enabled);
	/** Moves the planet along its path. `value` is the position on the path, from 0 to 1. */
	UFUNCTION(Exec, CheatBoard)
	void SetPlanetPosition(float value) { Server_SetPlanetPosition(value); }
	UFUNCTION(Server, Reliable)
	void Server_SetPlanetPosition(float value);
	/** Like SetPlanetPosition, but in degrees. */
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

	// Progress and unlocks (QPCheatManagerProgression.cpp)

	/** Has no effect, because a game rule unlocks all schematics instead. Kept for old scripts. */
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
	/** Makes the resource scanner find the ordinary nodes of this resource, but not its wells or geysers. */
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
	/** Enables creative mode permanently and for all players. Players can also do this without cheats. */
	UFUNCTION(Exec, CheatBoard)
	void EnableCreativeMode();

	// Items and appearance (QPCheatManagerItems.cpp)

	/** Adds full stacks, and enlarges the inventory if necessary. */
	UFUNCTION(Exec, CheatBoard)
	void GiveItemStacks(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemStacks(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks);
	/** Adds all of the items, or none if they do not fit. */
	UFUNCTION(Exec, CheatBoard)
	void GiveItemsSingle(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemsSingle(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems);
	/** Adds a stack to the items that are being uploaded to the central storage. */
	UFUNCTION(Exec, CheatBoard)
	void GiveUploadItemStack(TSubclassOf<UQPItemDescriptor> resource);
	UFUNCTION(Server, Reliable)
	void Server_GiveUploadItemStack(AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource);
	UFUNCTION(Exec, CheatBoard)
	void ClearInventory() { Server_ClearInventory(); }
	UFUNCTION(Server, Reliable)
	void Server_ClearInventory();
	/** Moves the contents of all crates to the player's inventory. The empty crates stay. */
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

	/** Suppresses story messages on this computer. */
	UFUNCTION(Exec, CheatBoard)
	void NoMessages(bool enabled);
	UFUNCTION(CheatBoard)
	bool NoMessages_Get() const;
	UFUNCTION(Exec, CheatBoard)
	void ClearMessageCooldown();

	// Creatures (QPCheatManagerCreatures.cpp)

	/** Spawns creatures around the location that the player aims at. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_SpawnNew(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn);
	UFUNCTION(Server, Reliable)
	void Server_Creature_SpawnNew(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn);
	UFUNCTION(Exec, CheatBoard)
	void Creature_KillAllCreatures() { Server_Creature_KillAllCreatures(); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_KillAllCreatures();
	/** Kills all creatures within this horizontal distance from the player, in cm. Their height does not matter. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_KillAllCreaturesInRadius(float radius);
	UFUNCTION(Server, Reliable)
	void Server_Creature_KillAllCreaturesInRadius(float radius);
	UFUNCTION(Exec, CheatBoard)
	void Creature_ForceSpawnCreatures() { Server_Creature_ForceSpawnCreatures(); }
	UFUNCTION(Server, Reliable)
	void Server_Creature_ForceSpawnCreatures();
	/** Destroys all creatures of the first class. From now on, creatures of the second class are spawned instead. */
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
	/** Only works on the host. */
	UFUNCTION(Exec, CheatBoard)
	void Creature_SetStressEnabled(bool enable);
	UFUNCTION(Exec, CheatBoard)
	void SetCreatureHostility(EPlayerHostilityMode hostility);

	// Foliage (QPCheatManagerFoliage.cpp)

	/** Removes foliage around the location that the player aims at. */
	UFUNCTION(Exec)
	void Foliage_RemoveByTarget(float radius) { Server_Foliage_RemoveByTarget(radius); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveByTarget(float radius);
	/** Removes the oldest maxNumInstances + 2 instances of each kind of foliage, in a single step. 0 removes all. */
	UFUNCTION(Exec)
	void Foliage_RemoveInBulk(int32 maxNumInstances) { Server_Foliage_RemoveInBulk(maxNumInstances); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveInBulk(int32 maxNumInstances);
	/** Like Foliage_RemoveInBulk, but removes the instances one by one, the newest first. */
	UFUNCTION(Exec)
	void Foliage_RemoveOneByOne(int32 maxNumInstances) { Server_Foliage_RemoveOneByOne(maxNumInstances); }
	UFUNCTION(Server, Reliable)
	void Server_Foliage_RemoveOneByOne(int32 maxNumInstances);

	// Factory (QPCheatManagerFactory.cpp)

	UFUNCTION(Exec, CheatBoard)
	void HideAllBuildings(bool inVisibility);
	UFUNCTION(Server, Reliable)
	void Server_HideAllBuildings(bool inVisibility);
	UFUNCTION()
	bool HideAllBuildings_Get() const;
	/** Hides the factory. If factoryHidden is false, shows the buildings that this cheat has hidden before, and no others. */
	UFUNCTION(Exec, CheatBoard)
	void HideFactoryOnly(bool factoryHidden);
	UFUNCTION(Server, Reliable)
	void Server_HideFactoryOnly(bool factoryHidden);
	UFUNCTION()
	bool HideFactoryOnly_Get() const;
	/** Hides everything that does not belong to the factory, or shows it again. */
	UFUNCTION(Exec, CheatBoard)
	void ShowFactoryOnly(bool environmentHidden);
	UFUNCTION(Server, Reliable)
	void Server_ShowFactoryOnly(bool environmentHidden);
	UFUNCTION()
	bool ShowFactoryOnly_Get() const;
	/** Enables or disables the ordinary ticks of buildings. The factory tick continues. */
	UFUNCTION(Exec, CheatBoard)
	void EnableBuildableTick(bool enable) { Server_EnableBuildableTick(enable); }
	UFUNCTION(Server, Reliable)
	void Server_EnableBuildableTick(bool enable);
	UFUNCTION()
	bool EnableBuildableTick_Get() const;
	/** Merges all belts of the world into one. Has no effect unless they form a single line. Server only. */
	UFUNCTION(Exec)
	void MergeAllConveyors();
	/** Splits each belt in the middle. Server only. */
	UFUNCTION(Exec)
	void SplitAllConveyors();
	UFUNCTION(Exec)
	void RandomizeBuildingsColorSlot(uint8 slotIndex);
	// ReplayBuildingEffects and SetBuildingBucketHidden have no effect, because buildings are not drawn in buckets. Kept for old scripts.
	UFUNCTION(Exec, CheatBoard)
	void ReplayBuildingEffects(int32 bucketId, bool playBuildEffect) {}
	UFUNCTION(Exec, CheatBoard)
	void SetBuildingBucketHidden(int32 bucketId, bool hidden) {}
	UFUNCTION(Exec, CheatBoard)
	void TurboBuildMode(bool enabled);
	UFUNCTION(CheatBoard)
	bool TurboBuildMode_Get() const;
	/** Speeds up crafting by hand. */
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
	/** Sets the game rule that makes unlocking free. Players can also change this rule without cheats. */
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

	// Pipes (QPCheatManagerPipes.cpp). Cheats without a `Server_` function only have an effect on a host, because fluids are simulated
	// there.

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
	// All cheats whose names begin with Pipe_Tweak ignore numbers that are not finite.
	UFUNCTION(Exec)
	void Pipe_TweakGravity(float gravity);
	UFUNCTION(Exec)
	void Pipe_TweakFluidFriction(float fluidFriction);
	UFUNCTION(Exec)
	void Pipe_TweakFluidDensity(float fluidDensity);
	UFUNCTION(Exec)
	void Pipe_TweakFluidViscosity(float fluidViscosity);
	/** Sets the flow limit of all fluid boxes, in cubic meters per second. */
	UFUNCTION(Exec)
	void Pipe_TweakMaximumFlow(float rate);
	/**
	 * Enlarges smaller fluid boxes to minimumMaxContent, in cubic meters. keepRelativeContent keeps their fill level instead of the fluid
	 * volume.
	 */
	UFUNCTION(Exec)
	void Pipe_TweakMinimumMaxContent(float minimumMaxContent, bool keepRelativeContent);
	/**
	 * @param maxOverfillPct   additional space of a fluid box, as a fraction of its maximum content
	 * @param maxOverfillForPressure   how full the additional space is at maximum pressure, from 0 to 1
	 */
	UFUNCTION(Exec)
	void Pipe_TweakOverfill(float maxOverfillPct, float maxOverfillForPressure);
	UFUNCTION(Exec)
	void Pipe_TweakPressureLoss(float pressureLoss);

	// Trains (QPCheatManagerTrains.cpp)

	UFUNCTION(Exec)
	void Trains_DisableSelfDriving();
	UFUNCTION(Exec)
	void Trains_EnableSelfDriving(bool requireValidTimeTable);
	/** Toggles self-driving for all trains whose names contain this text. */
	UFUNCTION(Exec)
	void Trains_EnableSelfDrivingForTestCase(const FString& trainNameTag);
	/** Empties all wagons with solid items. Wagons with fluids keep their contents. */
	UFUNCTION(Exec)
	void Trains_EmptyAllFreightCars() { Server_Trains_EmptyAllFreightCars(); }
	UFUNCTION(Server, Reliable)
	void Server_Trains_EmptyAllFreightCars();
	/** Fills each slot to the fraction `pct` of a full stack, from 0 to 1. */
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
	/** Destroys the actors that store trains, timetables and the names of stations. The vehicles and buildings stay. */
	UFUNCTION(Exec)
	void PurgeAllTrainState() { Server_PurgeAllTrainState(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeAllTrainState();

	// Other vehicles (QPCheatManagerVehicles.cpp)

	/** Makes idle drones without a home station fly to the player. */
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
	/** Spawns vehicles around the location that the player aims at. */
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_SpawnNew(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn);
	/** Leaves out railway vehicles, because they need a track. */
	UFUNCTION()
	FQPCheatBoardParameterFilter Vehicle_SpawnNew_ParamFilter(FName parameter) const;
	UFUNCTION(Server, Reliable)
	void Server_Vehicle_SpawnNew(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn);
	UFUNCTION(Exec, CheatBoard)
	void Vehicle_DumpInfoAboutLookedAtVehicle();

	// Logging the state on this computer (QPCheatManagerDumps.cpp)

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
	/** Has no effect on clients. */
	UFUNCTION(Exec, CheatBoard)
	void DumpItemPickups();
	UFUNCTION(Exec, CheatBoard)
	void DumpNonDormantActors();
	/** Shows the data on the screen. */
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

	// Circuits (QPCheatManagerCircuits.cpp)

	UFUNCTION(Exec)
	void Circuit_DumpCircuitsToLog();
	/** Rebuilds all circuits from the existing connections. */
	UFUNCTION(Exec)
	void Circuit_RebuildAll() { Server_Circuit_RebuildAll(); }
	UFUNCTION(Server, Reliable)
	void Server_Circuit_RebuildAll();
	/** Resets the fuses of the circuits with the IDs 0 to 99. Other circuits are not reset. */
	UFUNCTION(Exec)
	void Circuit_ResetFuses() { Server_Circuit_ResetFuses(); }
	UFUNCTION(Server, Reliable)
	void Server_Circuit_ResetFuses();
	/** Damages the circuit `target` for tests: adds the last connection of `source`. Saving or rebuilding `target` repairs it. */
	UFUNCTION(Exec)
	void Circuit_Bug_InsertDupeComponentIntoAnotherCircuit(int32 source, int32 target);
	UFUNCTION(Exec)
	void Circuit_Bug_InsertDupeComponentIntoCircuit(int32 target)
	{
		Circuit_Bug_InsertDupeComponentIntoAnotherCircuit(target, target);
	}

	// Removing objects of older versions (QPCheatManagerPurge.cpp). They disappear from the running world, and are missing in all later
	// saves.

	UFUNCTION(Exec, CheatBoard)
	void PurgeAllBeaconsFromSave() { Server_PurgeAllBeaconsFromSave(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeAllBeaconsFromSave();
	UFUNCTION(Exec, CheatBoard)
	void PurgeDeathMarkersFromSave() { Server_PurgeDeathMarkersFromSave(); }
	UFUNCTION(Server, Reliable)
	void Server_PurgeDeathMarkersFromSave();
	/**
	 * Removes the characters of offline players. With fetchInventories, the local player gets their equipment, but not their other items.
	 */
	UFUNCTION(Exec, CheatBoard)
	void PurgeInactiveClientsFromSave(bool fetchInventories);
	UFUNCTION(Server, Reliable)
	void Server_PurgeInactiveClientsFromSave(AQPCharacterPlayer* characterToReceiveInventories, bool fetchInventories);

private:
	bool IsClient() const;
	AQPPlayerController* GetPlayer() const;
	/** Returns the player's character. Null if there is none, or if it drives a vehicle. */
	AQPCharacterPlayer* GetBody() const;
	AQPHUD* GetHUD() const;
	/**
	 * Gives back the characters that PossessCharacterAtIndex has taken from other players, except for the one that this player controls
	 * now.
	 */
	void ReturnBodies();
	/** Returns the camera of photo mode. If it is missing or inactive, returns null and shows a message. */
	UQPCineCameraComponent* GetPhotoCamera() const;
	/** Traces from the eyes of the player's character, up to 1 km. */
	bool TraceFromEyes(FHitResult& out_hit) const;
	/**
	 * Spawns actors around the location that the player looks at.
	 * @param radius   distance to keep between the actors, if there is enough room
	 * @param adjust   moves a location to where such an actor can stand
	 */
	void SpawnAround(TSubclassOf<AActor> type, int32 count, double radius, TFunctionRef<void(FVector&)> adjust) const;
	void ToggleHighlight(TSubclassOf<AActor> type);
	IQPFluidIntegrantInterface* GetOuterPlayerAimedAtFluidInterface() const;

	UPROPERTY(Config)
	TMap<TSoftObjectPtr<UObject>, FCheatBoardFunctionSelectionData> mLastRememberedFunctionSelections;
	/** Text that was last entered to filter the list of all cheats. */
	UPROPERTY(Config)
	FCheatBoardParamSelectionData mCheatBoardLastFilterValue;
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, FString> mFunctionCategories;
	UPROPERTY(Transient)
	TArray<TSubclassOf<AActor>> mHighlightedActorClasses;
	FTimerHandle mNextHighlight;

	// Server only: effects of cheats that end when the player loses the right to cheat (see TakeBack)

	/** Pawns that were made invulnerable, or got another maximum health. */
	TSet<TWeakObjectPtr<APawn>> mHardenedPawns;
	/** Players whose characters this player has taken over. */
	TArray<TWeakObjectPtr<AQPPlayerController>> mLenders;
	bool mHasLeftOwnBody = false;
	bool mLetsAllFly = false;
};
