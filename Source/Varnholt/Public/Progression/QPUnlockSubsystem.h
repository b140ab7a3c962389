#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "Misc/DateTime.h"
#include "Resources/QPResourceNodeBase.h"
#include "QPUnlockSubsystem.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UQPEmote;
class UQPPlayerCustomizationDesc;
class UQPRecipe;
class UQPSchematic;
class UQPTapeData;

/** A resource and its node type, for resource scanners. If no resource is set, operator== always returns false. */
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

/** An item that object scanners can look for, and the scanners that can do so. */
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
 * Keeps what the players have unlocked, and gives them the rewards of schematics (QPUnlocks.h).
 *
 * Only the server changes the state. Clients read the replicated values.
 */
UCLASS()
class VARNHOLT_API AQPUnlockSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPUnlockSubsystem();
	/** Has to be called after all other subsystems were created. */
	void Init();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Raises unlocked slots and storage limits to the saved values. Called after loading, when all schematics have been applied again. */
	void RestoreLoadedAmounts();

	static AQPUnlockSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPUnlockSubsystem* Get(const UObject* worldContext);

	void UnlockRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Marks the recipe as new for each player, until that player has looked at it. */
	void MarkRecipeAsNew(TSubclassOf<UQPRecipe> recipe);

	// Inventory slots. Each unlock adds slots to the earlier ones, and the total numbers never decrease

	void UnlockInventorySlots(int32 numSlots);
	void UnlockArmEquipmentSlots(int32 numSlots);
	UFUNCTION(BlueprintPure)
	int32 GetNumTotalInventorySlots() const { return mNumTotalInventorySlots; }
	int32 GetNumTotalArmEquipmentSlots() const { return mNumTotalArmEquipmentSlots; }
	// Used only to load older saves
	void SetTotalNumInventorySlots(int32 slots) { mNumTotalInventorySlots = FMath::Max(mNumTotalInventorySlots, slots); }
	void SetTotalNumArmEquipmentSlots(int32 slots) { mNumTotalArmEquipmentSlots = FMath::Max(mNumTotalArmEquipmentSlots, slots); }

	/** Passes the number of slots unlocked so far, without the default slots. */
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreInventorySlots;
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreArmsSlots;

	// Features of the game, such as the map

	void UnlockMap();
	void UnlockCustomizer();
	void UnlockBlueprints() { mIsBlueprintsUnlocked = true; }
	void UnlockBuildEfficiency() { mIsBuildingEfficiencyUnlocked = true; }
	void UnlockBuildOverclock() { mIsBuildingOverclockUnlocked = true; }
	void UnlockBuildProductionBoost() { mIsBuildingProductionBoostUnlocked = true; }
	/** Never lowers the intensity, unless `force` is true. */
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

	/** These two delegates are called on the server when the feature is unlocked, and on clients when they receive the change. */
	UPROPERTY(BlueprintAssignable)
	FOnCustomizerUnlocked OnCustomizerUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnMapUnlocked OnMapUnlocked;

	void UnlockScannableResource(FScannableResourcePair resource);
	void UnlockScannableObject(FScannableObjectData object);
	TArray<FScannableResourcePair> GetScannableResourcePairs() const { return mScannableResourcesPairs; }
	/** Returns each resource once, even if several of its node types can be scanned. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPResourceDescriptor>> GetScannableResources() const;
	bool IsNodeScannable(FScannableResourcePair resource) const { return mScannableResourcesPairs.Contains(resource); }
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPItemDescriptor>> GetScannableObjects(const UObject* scanner) const;
	/** Despite the name, only clears a list from older saves. Scanners use mScannableResourcesPairs. */
	UFUNCTION(BlueprintCallable)
	void RemoveAllScannableResources() { mScannableResources.Empty(); }

	/** Called for each unlock, even if the item was unlocked before. */
	UPROPERTY(BlueprintAssignable)
	FOnNewScannableObjectUnlocked mOnNewScannableObjectUnlocked;

	// Emotes, tapes and player customizations. Functions with an out-array append to it

	void UnlockEmote(TSubclassOf<UQPEmote> emote);
	void UnlockTape(TSubclassOf<UQPTapeData> tape);
	void UnlockPlayerCustomization(TSubclassOf<UQPPlayerCustomizationDesc> customization);
	UFUNCTION(BlueprintPure)
	void GetUnlockedEmotes(TArray<TSubclassOf<UQPEmote>>& out_emotes) const { out_emotes.Append(mUnlockedEmotes); }
	UFUNCTION(BlueprintPure)
	void GetUnlockedTapes(TArray<TSubclassOf<UQPTapeData>>& out_tapes) const { out_tapes.Append(mUnlockedTapes); }
	/** All customizations that schematics can give, sorted by menu priority. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPPlayerCustomizationDesc>> GetAllCustomizationsAvailable() const;
	/** The player controller has to be local. */
	UFUNCTION(BlueprintPure)
	bool IsCustomizationUnlockedForPlayer(
		TSubclassOf<UQPPlayerCustomizationDesc> customization, AQPPlayerController* playerController) const;

	UPROPERTY(BlueprintAssignable)
	FOnNewTapeUnlocked mOnNewTapeUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnNewPlayerCustomizationUnlocked mOnNewPlayerCustomizationUnlocked;

	// Checkmarks beside player names

	UFUNCTION(BlueprintCallable)
	void UnlockCheckmark(const FString& playerName);
	UFUNCTION(BlueprintPure)
	bool DoesPlayerHaveCheckmarkUnlocked(const FString& playerName) const;
	void GetPlayersWithCheckmarks(TArray<FQPCheckmarkUnlockData>& out_players) const
	{
		out_players.Append(mPlayersWithCheckmark);
	}

	// Central storage. The effects of several unlocks add up

	/** Increases the number of upload slots that each player has. */
	void UnlockCentralStorageUploadSlots(int32 numSlots);
	int32 GetCentralStorageNumUploadSlots() const;
	void UnlockCentralStorageItemStackLimit(int32 limitIncrease);
	/** Shortens the upload time by a percentage of the default upload time. */
	void UnlockCentralStorageUploadSpeed(float percentageDecrease);
	/** Sets the time to upload one item, in seconds. UQPCentralStorageSettings limits how short it can be. */
	void Cheat_SetCentralStorageUploadSpeed(float timeToUpload);
	/** Maximum number of stacks of each item class that the central storage can hold. */
	int32 GetCentralStorageItemStackLimit() const;
	/** Time to upload one item, in seconds. */
	float GetCentralStorageTimeToUpload() const;

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSlotsUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageItemStackLimitUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSpeedUnlocked;

private:
	/** Server only. Gives the rewards of a schematic. */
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

	/** Adds numSlots to `additional`. Raises `total` if it is now too low. */
	void UnlockSlots(int32 numSlots, int32 numDefault, int32& additional, int32& total, FOnUnlockedMoreSlots& event);
	void UpdatePlayerWidgets() const;

	/** Used only to load older saves. Newer saves contain mScannableResourcesPairs. */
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

	// Sums of all unlocks. After loading, they are calculated again, and RestoreLoadedAmounts() raises them to at least the saved values.

	UPROPERTY(SaveGame)
	int32 mNumAdditionalInventorySlots = 0;
	UPROPERTY(SaveGame)
	int32 mNumAdditionalArmEquipmentSlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mUnlockedCentralStorageUploadSlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mUnlockedCentralStorageItemStackLimitIncrease = 0;
	/** Total reduction of the upload time, in percent. */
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
