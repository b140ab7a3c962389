#pragma once

#include "Framework/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "Misc/DateTime.h"
#include "Resources/QPResourceNodeBase.h"
#include "Saving/QPSaveInterface.h"
#include "QPUnlockSubsystem.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UQPEmote;
class UQPPlayerCustomizationDesc;
class UQPRecipe;
class UQPSchematic;
class UQPTapeData;

/** What a resource scanner can look for. Without a resource it is like nothing, not even itself. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FScannableResourcePair
{
	GENERATED_BODY()

	bool operator==(const FScannableResourcePair& other) const
	{
		return ResourceDescriptor && ResourceDescriptor == other.ResourceDescriptor && ResourceNodeType == other.ResourceNodeType;
	}

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	TSubclassOf<UQPResourceDescriptor> ResourceDescriptor;
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	EResourceNodeType ResourceNodeType = EResourceNodeType::Node;
};

/** What an object scanner can look for, and which scanners can. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FScannableObjectData
{
	GENERATED_BODY()

	bool operator==(const FScannableObjectData& other) const { return ItemDescriptor && ItemDescriptor == other.ItemDescriptor; }

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	TSubclassOf<UQPItemDescriptor> ItemDescriptor;
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	TArray<TSubclassOf<AActor>> ActorsAllowedToScan;
};

USTRUCT()
struct FQPCheckmarkUnlockData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString PlayerName;
	UPROPERTY(SaveGame)
	FDateTime UnlockTime;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnUnlockedMoreSlots, int32, newUnlockedSlots);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewTapeUnlocked, TSubclassOf<UQPTapeData>, newTape);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnNewPlayerCustomizationUnlocked, TSubclassOf<UQPPlayerCustomizationDesc>, newCustomization);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewScannableObjectUnlocked, TSubclassOf<UQPItemDescriptor>, itemDescriptor);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCentralStorageUnlocked);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCustomizerUnlocked);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnMapUnlocked);

/**
 * Keeps what the players have unlocked, whatever gave it to them: schematics, messages, rules or cheats.
 *
 * Hears of each schematic that is given and unlocks its rewards (QPUnlocks.h). All that changes something is for the server; a
 * client reads what has replicated.
 */
UCLASS()
class VARNHOLT_API AQPUnlockSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPUnlockSubsystem();
	/** Once all services stand. */
	void Init();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** After loading, when the schematics that the players have were applied again: adds what came from elsewhere. */
	void RestoreLoadedAmounts();

	static AQPUnlockSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPUnlockSubsystem* Get(const UObject* worldContext);

	// What players can make.

	void UnlockRecipe(TSubclassOf<UQPRecipe> recipe);
	/** For each player, until they have looked at it. */
	void MarkRecipeAsNew(TSubclassOf<UQPRecipe> recipe);

	// What players can carry. Each unlock adds to those before it; the totals never fall.

	void UnlockInventorySlots(int32 numSlots);
	/** Tools at hand. */
	void UnlockArmEquipmentSlots(int32 numSlots);
	UFUNCTION(BlueprintPure)
	int32 GetNumTotalInventorySlots() const { return mNumTotalInventorySlots; }
	int32 GetNumTotalArmEquipmentSlots() const { return mNumTotalArmEquipmentSlots; }
	// Of older saves.
	void SetTotalNumInventorySlots(int32 slots) { mNumTotalInventorySlots = FMath::Max(mNumTotalInventorySlots, slots); }
	void SetTotalNumArmEquipmentSlots(int32 slots) { mNumTotalArmEquipmentSlots = FMath::Max(mNumTotalArmEquipmentSlots, slots); }

	/** With all slots that were unlocked so far, beside those that everybody has. */
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreInventorySlots;
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreArmsSlots;

	// What players may do.

	void UnlockMap();
	void UnlockCustomizer();
	void UnlockBlueprints() { mIsBlueprintsUnlocked = true; }
	void UnlockBuildEfficiency() { mIsBuildingEfficiencyUnlocked = true; }
	void UnlockBuildOverclock() { mIsBuildingOverclockUnlocked = true; }
	void UnlockBuildProductionBoost() { mIsBuildingProductionBoostUnlocked = true; }
	/** Never less than before, but by force. */
	void UnlockSAMIntensity(int32 intensity, bool force);
	UFUNCTION(BlueprintPure)
	bool GetIsMapUnlocked() const { return mIsMapUnlocked; }
	UFUNCTION(BlueprintPure)
	bool GetIsCustomizerUnlocked() const { return mIsCustomizerUnlocked; }
	UFUNCTION(BlueprintPure)
	bool GetIsBlueprintsUnlocked() const { return mIsBlueprintsUnlocked; }
	UFUNCTION(BlueprintPure)
	bool GetIsBuildingEfficiencyUnlocked() const { return mIsBuildingEfficiencyUnlocked; }
	UFUNCTION(BlueprintPure)
	bool GetIsBuildingOverclockUnlocked() const { return mIsBuildingOverclockUnlocked; }
	UFUNCTION(BlueprintPure)
	bool GetIsBuildingProductionBoostUnlocked() const { return mIsBuildingProductionBoostUnlocked; }
	UFUNCTION(BlueprintPure)
	int32 GetSAMIntensity() const { return mSAMIntensity; }

	/** On every machine, as the next one. */
	UPROPERTY(BlueprintAssignable)
	FOnCustomizerUnlocked OnCustomizerUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnMapUnlocked OnMapUnlocked;

	// What players can look for.

	void UnlockScannableResource(FScannableResourcePair resource);
	void UnlockScannableObject(FScannableObjectData object);
	TArray<FScannableResourcePair> GetScannableResourcePairs() const { return mScannableResourcesPairs; }
	/** Each resource once, whatever it lies in. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPResourceDescriptor>> GetScannableResources() const;
	bool IsNodeScannable(FScannableResourcePair resource) const { return mScannableResourcesPairs.Contains(resource); }
	/** What this scanner can look for. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPItemDescriptor>> GetScannableObjects(const UObject* scanner) const;
	/** Of older saves: the pairs stay. */
	UFUNCTION(BlueprintCallable)
	void RemoveAllScannableResources() { mScannableResources.Empty(); }

	/** With each unlock, whether it was known before or not. */
	UPROPERTY(BlueprintAssignable)
	FOnNewScannableObjectUnlocked mOnNewScannableObjectUnlocked;

	// What players wear, do and hear. The functions that fill an array add to it.

	void UnlockEmote(TSubclassOf<UQPEmote> emote);
	void UnlockTape(TSubclassOf<UQPTapeData> tape);
	void UnlockPlayerCustomization(TSubclassOf<UQPPlayerCustomizationDesc> customization);
	UFUNCTION(BlueprintPure)
	void GetUnlockedEmotes(TArray<TSubclassOf<UQPEmote>>& out_emotes) const { out_emotes.Append(mUnlockedEmotes); }
	UFUNCTION(BlueprintPure)
	void GetUnlockedTapes(TArray<TSubclassOf<UQPTapeData>>& out_tapes) const { out_tapes.Append(mUnlockedTapes); }
	/** Those that any schematic gives. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPPlayerCustomizationDesc>> GetAllCustomizationsAvailable() const;
	/** For the player at this machine. */
	UFUNCTION(BlueprintPure)
	bool IsCustomizationUnlockedForPlayer(
		TSubclassOf<UQPPlayerCustomizationDesc> customization, AQPPlayerController* playerController) const;

	UPROPERTY(BlueprintAssignable)
	FOnNewTapeUnlocked mOnNewTapeUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnNewPlayerCustomizationUnlocked mOnNewPlayerCustomizationUnlocked;

	// A mark beside the names of some players.

	UFUNCTION(BlueprintCallable)
	void UnlockCheckmark(const FString& playerName);
	UFUNCTION(BlueprintPure)
	bool DoesPlayerHaveCheckmarkUnlocked(const FString& playerName) const;
	void GetPlayersWithCheckmarks(TArray<FQPCheckmarkUnlockData>& out_players) const
	{
		out_players.Append(mPlayersWithCheckmark);
	}

	// The central storage. Each unlock adds to those before it.

	/** For each player. */
	void UnlockCentralStorageUploadSlots(int32 numSlots);
	int32 GetCentralStorageNumUploadSlots() const;
	void UnlockCentralStorageItemStackLimit(int32 limitIncrease);
	/** In percent of the time without any unlock. */
	void UnlockCentralStorageUploadSpeed(float percentageDecrease);
	/** Seconds for one item; not faster than the settings allow. */
	void Cheat_SetCentralStorageUploadSpeed(float timeToUpload);
	/** Stacks of each kind of item. */
	int32 GetCentralStorageItemStackLimit() const;
	/** Seconds for one item. */
	float GetCentralStorageTimeToUpload() const;

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSlotsUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageItemStackLimitUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSpeedUnlocked;

private:
	/** Server: gives what a schematic holds. */
	UFUNCTION()
	void OnSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic);
	UFUNCTION(BlueprintNativeEvent)
	void OnSchematicPurchasedByPlayer(TSubclassOf<UQPSchematic> purchasedSchematic, AQPCharacterPlayer* purchaseInstigator);
	UFUNCTION()
	void OnRep_MapUnlocked() { OnMapUnlocked.Broadcast(); }
	UFUNCTION()
	void OnRep_CustomizerUnlocked() { OnCustomizerUnlocked.Broadcast(); }
	UFUNCTION()
	void OnRep_PlayerCheckmarks() { UpdatePlayerWidgets(); }

	/** Adds to what was unlocked before, and raises the total where that is more. */
	void UnlockSlots(int32 numSlots, int32 numDefault, int32& additional, int32& total, FOnUnlockedMoreSlots& event);
	void UpdatePlayerWidgets() const;

	/** Of older saves: all of them lie in plain nodes. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPResourceDescriptor>> mScannableResources;
	UPROPERTY(SaveGame, Replicated)
	TArray<FScannableResourcePair> mScannableResourcesPairs;
	UPROPERTY(SaveGame, Replicated)
	TArray<FScannableObjectData> mScannableObjectData;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_MapUnlocked)
	bool mIsMapUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsBuildingEfficiencyUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsBuildingOverclockUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsBlueprintsUnlocked = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CustomizerUnlocked)
	bool mIsCustomizerUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsBuildingProductionBoostUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	int32 mSAMIntensity = 0;

	UPROPERTY(SaveGame, Replicated)
	int32 mNumTotalInventorySlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mNumTotalArmEquipmentSlots = 0;

	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPEmote>> mUnlockedEmotes;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPTapeData>> mUnlockedTapes;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPPlayerCustomizationDesc>> mUnlockedPlayerCustomizations;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerCheckmarks)
	TArray<FQPCheckmarkUnlockData> mPlayersWithCheckmark;

	// What adds up with each unlock. Schematics add theirs again after loading, and RestoreLoadedAmounts the rest.

	UPROPERTY(SaveGame)
	int32 mNumAdditionalInventorySlots = 0;
	UPROPERTY(SaveGame)
	int32 mNumAdditionalArmEquipmentSlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mUnlockedCentralStorageUploadSlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mUnlockedCentralStorageItemStackLimitIncrease = 0;
	/** Percent. */
	UPROPERTY(SaveGame, Replicated)
	float mUnlockedCentralStorageTimeToUploadDecrease = 0.f;

	struct
	{
		int32 InventorySlots = 0;
		int32 ArmEquipmentSlots = 0;
		int32 UploadSlots = 0;
		int32 ItemStackLimit = 0;
		float TimeToUpload = 0.f;
	} mLoaded;
};
