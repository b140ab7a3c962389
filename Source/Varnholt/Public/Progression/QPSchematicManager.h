#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "Progression/QPSchematic.h"
#include "QPSchematicManager.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class AQPSchematicManager;
class UQPRecipe;
struct FAssetData;
enum class EIncludeInBuilds : uint8;

/** Items that players have paid for a schematic so far. */
USTRUCT(BlueprintType)
struct FSchematicCost
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPSchematic> Schematic;
	/** Items that have been paid, with one entry for each item class. */
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadOnly)
	TArray<FItemAmount> ItemCost;
};

USTRUCT(BlueprintType)
struct FSchematicSubCategoryData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly, Transient)
	TSubclassOf<UQPSchematicCategory> SchematicSubCategory;
	UPROPERTY(BlueprintReadOnly, Transient)
	TArray<TSubclassOf<UQPSchematic>> Schematics;
};

/** A menu heading and the sub-headings below it. */
USTRUCT(BlueprintType)
struct FSchematicCategoryData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly, Transient)
	TSubclassOf<UQPSchematicCategory> SchematicCategory;
	UPROPERTY(BlueprintReadOnly, Transient)
	TArray<FSchematicSubCategoryData> SchematicSubCategoryData;
};

UENUM(BlueprintType)
enum class ETechTierState : uint8
{
	ETTS_Locked,
	ETTS_Available,
	ETTS_FullyPurchased,
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FPurchasedSchematicDelegate, TSubclassOf<UQPSchematic>, purchasedSchematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FPurchasedSchematicInstigatorDelegate, TSubclassOf<UQPSchematic>, purchasedSchematic,
	AQPCharacterPlayer*, purchaseInstigator);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FPurchasedSchematicsInstigatorDelegate, const TArray<TSubclassOf<UQPSchematic>>&,
	purchasedSchematic, AQPCharacterPlayer*, purchaseInstigator);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FPaidOffOnSchematicDelegate, AQPSchematicManager*, schematicManager);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnActiveSchematicChanged, TSubclassOf<UQPSchematic>, activeSchematic);

/**
 * Stores all schematics, and records which of them players own. Only this manager unlocks schematics.
 *
 * Unlocking only records and announces the purchase. The unlock subsystem then gives the rewards. Callers that take payment call CanGive()
 * first, so that players do not pay in vain. Game rules and cheats can also unlock many schematics together, and lock them again.
 *
 * Milestones can be paid in parts (QPSchematicManagerMilestones.cpp). One milestone at a time is active. When it is fully paid, a player
 * launches the ship at the trading post, and the milestone is unlocked.
 */
UCLASS()
class VARNHOLT_API AQPSchematicManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPSchematicManager();

	static AQPSchematicManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPSchematicManager* Get(const UObject* worldContext);

	void PreInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Unlocking schematics for the players (server only)

	/**
	 * Gives each schematic that can be given, and skips the others.
	 * @param accessInstigator   player who bought the schematics, or null
	 * @param blockTelemetry   if true, sends neither telemetry nor the gameplay event of the schematic
	 * @param bBypassAccessChecks   if true, ignores season and dependencies, but not the highest allowed tier
	 */
	UFUNCTION(BlueprintCallable)
	void GiveAccessToSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematicClasses, AQPCharacterPlayer* accessInstigator,
		bool blockTelemetry = false, bool bBypassAccessChecks = false);
	UFUNCTION(BlueprintCallable)
	void GiveAccessToSchematic(TSubclassOf<UQPSchematic> schematicClass, AQPCharacterPlayer* accessInstigator,
		bool blockTelemetry = false, bool bBypassAccessChecks = false);
	/** Returns true if the schematic could be unlocked now. Call this before you take payment. */
	bool CanGive(TSubclassOf<UQPSchematic> schematicClass, const AQPCharacterPlayer* accessInstigator) const;

	// For game rules and cheats, server only: unlock many schematics together, without playing their audio messages

	void UnlockAllSchematicsOfType(ESchematicType type, bool onlyWithDependenciesMet = false);
	/** Unlocks the milestones of all lower tiers. The milestones of `tier` itself stay locked. */
	void UnlockSchematicsUpToTier(int32 tier);
	/** Removes the purchases and payments of all schematics of this type. Keeps unlocked rewards. Does not call purchase delegates. */
	void ResetSchematicsOfType(ESchematicType type);

	// Lists of schematics. Functions append to their out-arrays unless the comment says otherwise

	/** This function and the next one replace the contents of the array. */
	UFUNCTION(BlueprintCallable)
	void GetAllSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const { out_schematics = mAllSchematics; }
	UFUNCTION(BlueprintCallable)
	void GetAllPurchasedSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
	{
		out_schematics = mPurchasedSchematics;
	}
	UFUNCTION(BlueprintCallable)
	void GetAllSchematicsOfType(ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetAllSchematicsOfTypeFilteredOnDependency(ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetAllVisibleSchematicsOfType(ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/**
	 * Finds the schematics whose dependencies are met, except those of seasonal events that are not active. This and the next function
	 * clear the array first.
	 */
	UFUNCTION(BlueprintCallable)
	void GetAvailableSchematicsOfTypes(TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetAvailableNonPurchasedSchematicsOfTypes(
		TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetPurchasedSchematicsOfTypes(TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/**
	 * Groups the visible schematics by category and subcategory, sorted by menu priority. Only adds entries that are missing in the array.
	 */
	UFUNCTION(BlueprintCallable)
	void GetVisibleSchematicCategoryData(
		ESchematicType schematicType, TArray<FSchematicCategoryData>& out_schematicCategoryData) const;

	/**
	 * Returns true if the schematic was purchased. For player-specific schematics, checks only owningPlayerController, and returns false
	 * without one.
	 */
	UFUNCTION(BlueprintPure)
	bool IsSchematicPurchased(
		TSubclassOf<UQPSchematic> schematicClass, const APlayerController* owningPlayerController = nullptr) const;
	/** Checks only the season and the dependencies. CanGive() checks everything. */
	UFUNCTION(BlueprintPure)
	bool CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCostFor(TSubclassOf<UQPSchematic> schematic) const { return UQPSchematic::GetCost(schematic); }

	UFUNCTION(BlueprintPure)
	ETechTierState GetTechTierState(int32 tier) const;
	/** Same as GetTechTierState(tier) == ETechTierState::ETTS_Locked, but faster. */
	bool IsTechTierLocked(int32 tier) const;
	/** Highest tier of all trading post upgrades and milestones, including those that players have not unlocked yet. */
	UFUNCTION(BlueprintPure)
	int32 GetHighestAvailableTechTier() const;
	/** Replaces the contents of the array. */
	UFUNCTION(BlueprintCallable)
	void GetHubSchematicsForTier(int32 tier, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/** Schematics above this tier are never unlocked. */
	UFUNCTION(BlueprintPure)
	int32 GetMaxAllowedTechTier() const { return mMaxAllowedTechTier; }
	/** Value of the class defaults, for callers without a world. */
	static int32 GetDefaultMaxAllowedTechTier();

	// Milestones (QPSchematicManagerMilestones.cpp)

	/**
	 * Server only. Records a payment, even above the cost. The caller has already taken the items.
	 * @return False if there was nothing to record.
	 */
	UFUNCTION(BlueprintCallable)
	bool PayOffOnSchematic(TSubclassOf<UQPSchematic> schematic, TArray<FItemAmount> amount);
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetPaidOffCostFor(TSubclassOf<UQPSchematic> schematic) const;
	/** Items that are fully paid have an amount of 0 or less. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetRemainingCostFor(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool IsSchematicPaidOff(TSubclassOf<UQPSchematic> schematic) const;

	UFUNCTION(BlueprintPure)
	bool CanSetAsActiveSchematic(TSubclassOf<UQPSchematic> inSchematic) const;
	/** Server only. Null clears the active schematic. */
	UFUNCTION(BlueprintCallable)
	bool SetActiveSchematic(TSubclassOf<UQPSchematic> newActiveSchematic);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetActiveSchematic() const { return mActiveSchematic; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetLastActiveSchematic() const { return mLastActiveSchematic; }

	/**
	 * Server only. If the active milestone is paid, sends the ship away and unlocks the milestone. Callers check that the ship is there.
	 */
	UFUNCTION(BlueprintCallable)
	void LaunchShip(AQPCharacterPlayer* accessInstigator);
	UFUNCTION(BlueprintPure)
	bool IsShipAtTradingPost() const;
	/** In seconds; below 0 if the ship is back. */
	UFUNCTION(BlueprintPure)
	float GetTimeUntilShipReturn() const;
	/** Called on the server and all clients when the ship is back at the trading post. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnShipReturned();

	// Functions for loading older saves, for tools and for debugging

	/**
	 * Returns a recipe for exactly the class of the actor. If there are several, returns the one whose schematic is last in mAllSchematics.
	 */
	TSubclassOf<UQPRecipe> FixupSave_FindBuiltByRecipe(const AActor* actor) const;
	TArray<TSubclassOf<UQPRecipe>> Debug_GetAllRecipes() const;
	void Debug_DumpStateToLog() const;
	/** Reads the asset data, without loading the schematic. */
	static int32 GetTechTier(const FAssetData& assetData);
	static EIncludeInBuilds GetIncludedInBuild(const FAssetData& assetData);

	// These delegates are called on the server and on clients. On clients, the buyer is unknown

	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicDelegate PurchasedSchematicDelegate;
	UPROPERTY(BlueprintAssignable)
	FPaidOffOnSchematicDelegate PaidOffOnSchematicDelegate;
	/** Like PurchasedSchematicDelegate, but also passes the player who bought the schematic, or null if nobody bought it. */
	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicInstigatorDelegate PurchasedSchematicInstigatorDelegate;
	/**
	 * Passes all schematics that one call of GiveAccessToSchematics has unlocked. Empty if none could be unlocked. On clients, called only
	 * for player-specific schematics.
	 */
	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicsInstigatorDelegate PurchasedSchematicsInstigatorDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnActiveSchematicChanged mOnActiveSchematicChanged;

private:
	/**
	 * Returns true if the schematic belongs to all players.
	 *
	 * Uses an index of mPurchasedSchematics. Code that removes or replaces entries there has to set mNumIndexed to 0.
	 */
	bool IsOwned(TSubclassOf<UQPSchematic> schematic) const;
	void PopulateSchematicsLists();
	int32 FindHighestAvailableTechTier() const;
	/** Called after a purchase. If the game rule is on, unlocks all available schematics of this type in the next tick. */
	void TryUnlockNewSchematicsOfType(const TCHAR* gameRule, FTimerHandle& timer, ESchematicType type);
	void Internal_TryUnlockNewSchematicsOfType(ESchematicType type);
	void SubmitUnlockSchematicTelemetry(TSubclassOf<UQPSchematic> schematic) const;

	const FSchematicCost* FindSchematicPayOff(TSubclassOf<UQPSchematic> schematic) const;
	void RemoveSchematicPayOff(TSubclassOf<UQPSchematic> schematic);
	void ClearActiveSchematic();
	void RestoreShip();
	UFUNCTION()
	void SubmitMilestoneTelemetry(TSubclassOf<UQPSchematic> activeSchematic);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_OnShipReturned();

	UFUNCTION()
	void OnRep_PurchasedSchematic(const TArray<TSubclassOf<UQPSchematic>>& lastPurchasedSchematics);
	UFUNCTION()
	void OnRep_PaidOffOnSchematic();
	UFUNCTION()
	void OnRep_ActiveSchematic();

	UPROPERTY()
	TArray<TSubclassOf<UQPSchematic>> mAllSchematics;
	/** Loaded from older saves, but not used any more. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPSchematic>> mAvailableSchematics;
	/** Unlocked schematics, in the order of unlocking. In the class defaults, those that players have from the start. */
	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_PurchasedSchematic)
	TArray<TSubclassOf<UQPSchematic>> mPurchasedSchematics;
	/** The first mNumIndexed entries of mPurchasedSchematics, as a set for IsOwned(). */
	mutable TSet<const UClass*> mOwnedIndex;
	mutable int32 mNumIndexed = 0;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PaidOffOnSchematic)
	TArray<FSchematicCost> mPaidOffSchematic;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveSchematic)
	TSubclassOf<UQPSchematic> mActiveSchematic;
	UPROPERTY(SaveGame)
	TSubclassOf<UQPSchematic> mLastActiveSchematic;

	/** Server time at which the ship returns, in seconds; -1 if the ship has never left. */
	UPROPERTY(Replicated)
	double mShipLandTimeStamp = -1.;
	/** In a save, the seconds until the ship returns. Below 0 if the ship is at the trading post. */
	UPROPERTY(SaveGame)
	float mShipLandTimeStampSave = -1.f;
	bool mWasShipAtTradingPost = true;

	FTimerHandle mUnlockAlternatesTimerHandle;
	FTimerHandle mUnlockSinkSchematicsTimerHandle;

	UPROPERTY(EditDefaultsOnly)
	bool mHasTechTierLimit = false;
	/** Highest tier that players can reach. Without mHasTechTierLimit, set to the highest tier of all schematics when the game starts. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxAllowedTechTier = 6;
};
