#pragma once

#include "Framework/QPSubsystem.h"
#include "Progression/QPSchematic.h"
#include "Saving/QPSaveInterface.h"
#include "Engine/TimerHandle.h"
#include "QPSchematicManager.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class AQPSchematicManager;
class UQPRecipe;
struct FAssetData;
enum class EIncludeInBuilds : uint8;

/** What players have paid for a schematic so far. */
USTRUCT(BlueprintType)
struct FSchematicCost
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPSchematic> Schematic;
	/** Each kind of item once. */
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

/** A heading of a menu with what stands below it. */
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
 * Knows every schematic, which ones the players have, and what is paid for the next. It alone gives them.
 *
 * Giving only notes the purchase and announces it: the unlock subsystem hears of it and hands out the rewards. Who takes payment
 * asks CanGive first, so that what is refused costs nothing. Schematics may also come without a buyer, many at once, and be taken
 * back.
 *
 * Milestones are paid in parts (QPSchematicManagerMilestones.cpp): one at a time is the active one, and the ship takes off with it
 * once all is paid.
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

	// Server: giving.

	/**
	 * Gives each that can be given, and skips the others.
	 * @param accessInstigator			who bought them; null where nobody did
	 * @param blockTelemetry			also for whoever counts what happens in the game
	 * @param bBypassAccessChecks		season and dependencies do not count; the highest tier does
	 */
	UFUNCTION(BlueprintCallable)
	void GiveAccessToSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematicClasses, AQPCharacterPlayer* accessInstigator,
		bool blockTelemetry = false, bool bBypassAccessChecks = false);
	UFUNCTION(BlueprintCallable)
	void GiveAccessToSchematic(TSubclassOf<UQPSchematic> schematicClass, AQPCharacterPlayer* accessInstigator,
		bool blockTelemetry = false, bool bBypassAccessChecks = false);
	/** Whether it would be given now. Ask before you take what it costs. */
	bool CanGive(TSubclassOf<UQPSchematic> schematicClass, const AQPCharacterPlayer* accessInstigator) const;

	// Server, for rules and cheats: many at once, without messages that are heard.

	void UnlockAllSchematicsOfType(ESchematicType type, bool onlyWithDependenciesMet = false);
	/** The milestones below the tier. */
	void UnlockSchematicsUpToTier(int32 tier);
	/** Forgets that they were bought, and what was paid for them. Nobody is told, and what they unlocked stays. */
	void ResetSchematicsOfType(ESchematicType type);

	// Which there are. Where nothing else is said, out-arrays are added to.

	/** Replaces what the array held, as the next one. */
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
	/** Season and dependencies allow them. Replaces what the array held, as the next one. */
	UFUNCTION(BlueprintCallable)
	void GetAvailableSchematicsOfTypes(TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetAvailableNonPurchasedSchematicsOfTypes(
		TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetPurchasedSchematicsOfTypes(TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/** What a menu shows, sorted. Called again with the same array, it adds only what is missing. */
	UFUNCTION(BlueprintCallable)
	void GetVisibleSchematicCategoryData(
		ESchematicType schematicType, TArray<FSchematicCategoryData>& out_schematicCategoryData) const;

	/** With a player, also those that belong to that player only. */
	UFUNCTION(BlueprintPure)
	bool IsSchematicPurchased(
		TSubclassOf<UQPSchematic> schematicClass, const APlayerController* owningPlayerController = nullptr) const;
	/** Season and dependencies: see CanGive for all that counts. */
	UFUNCTION(BlueprintPure)
	bool CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCostFor(TSubclassOf<UQPSchematic> schematic) const { return UQPSchematic::GetCost(schematic); }

	// Tiers.

	UFUNCTION(BlueprintPure)
	ETechTierState GetTechTierState(int32 tier) const;
	/** The same answer as above for less. */
	bool IsTechTierLocked(int32 tier) const;
	/** Of the upgrades of the trading post and the milestones, whoever has them. */
	UFUNCTION(BlueprintPure)
	int32 GetHighestAvailableTechTier() const;
	/** Replaces what the array held. */
	UFUNCTION(BlueprintCallable)
	void GetHubSchematicsForTier(int32 tier, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/** Nothing above it is given. */
	UFUNCTION(BlueprintPure)
	int32 GetMaxAllowedTechTier() const { return mMaxAllowedTechTier; }
	/** As content has it, without a world. */
	static int32 GetDefaultMaxAllowedTechTier();

	// Milestones (QPSchematicManagerMilestones.cpp).

	/**
	 * Server: notes what a player gave, who has already lost it. More than the cost is noted, too.
	 * @return False when there was nothing to note.
	 */
	UFUNCTION(BlueprintCallable)
	bool PayOffOnSchematic(TSubclassOf<UQPSchematic> schematic, TArray<FItemAmount> amount);
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetPaidOffCostFor(TSubclassOf<UQPSchematic> schematic) const;
	/** Not more than 0 for what is paid. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetRemainingCostFor(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool IsSchematicPaidOff(TSubclassOf<UQPSchematic> schematic) const;

	UFUNCTION(BlueprintPure)
	bool CanSetAsActiveSchematic(TSubclassOf<UQPSchematic> inSchematic) const;
	/** Server. Null takes the active one away. */
	UFUNCTION(BlueprintCallable)
	bool SetActiveSchematic(TSubclassOf<UQPSchematic> newActiveSchematic);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetActiveSchematic() const { return mActiveSchematic; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetLastActiveSchematic() const { return mLastActiveSchematic; }

	/** Server: gives the active milestone once it is paid. Callers see to it that the ship is there. */
	UFUNCTION(BlueprintCallable)
	void LaunchShip(AQPCharacterPlayer* accessInstigator);
	UFUNCTION(BlueprintPure)
	bool IsShipAtTradingPost() const;
	/** Below 0 once it is back. */
	UFUNCTION(BlueprintPure)
	float GetTimeUntilShipReturn() const;
	/** On every machine. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnShipReturned();

	// For saves without recipes, tools and the log.

	/** The last recipe that makes exactly this kind of building. */
	TSubclassOf<UQPRecipe> FixupSave_FindBuiltByRecipe(const AActor* actor) const;
	TArray<TSubclassOf<UQPRecipe>> Debug_GetAllRecipes() const;
	void Debug_DumpStateToLog() const;
	/** Without loading the schematic. */
	static int32 GetTechTier(const FAssetData& assetData);
	static EIncludeInBuilds GetIncludedInBuild(const FAssetData& assetData);

	// Clients hear these too. A client is not told who bought.

	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicDelegate PurchasedSchematicDelegate;
	UPROPERTY(BlueprintAssignable)
	FPaidOffOnSchematicDelegate PaidOffOnSchematicDelegate;
	/** The buyer may be null. */
	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicInstigatorDelegate PurchasedSchematicInstigatorDelegate;
	/** Once for all that were given together, maybe none. A client hears it only for what belongs to one player. */
	UPROPERTY(BlueprintAssignable)
	FPurchasedSchematicsInstigatorDelegate PurchasedSchematicsInstigatorDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnActiveSchematicChanged mOnActiveSchematicChanged;

private:
	/** By all players. Whoever changes the list otherwise than by adding to it resets the index. */
	bool IsOwned(TSubclassOf<UQPSchematic> schematic) const;
	void PopulateSchematicsLists();
	int32 FindHighestAvailableTechTier() const;
	/** Rules may say that a purchase brings others, one frame later. */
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
	/** Of older saves; nobody adds to it. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPSchematic>> mAvailableSchematics;
	/** In the order in which they were given, each once. Those of content are the players' from the start. */
	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_PurchasedSchematic)
	TArray<TSubclassOf<UQPSchematic>> mPurchasedSchematics;
	/** What IsOwned has seen of them. */
	mutable TSet<const UClass*> mOwnedIndex;
	mutable int32 mNumIndexed = 0;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PaidOffOnSchematic)
	TArray<FSchematicCost> mPaidOffSchematic;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveSchematic)
	TSubclassOf<UQPSchematic> mActiveSchematic;
	UPROPERTY(SaveGame)
	TSubclassOf<UQPSchematic> mLastActiveSchematic;

	/** By the server's clock; -1 while it never left. */
	UPROPERTY(Replicated)
	float mShipLandTimeStamp = -1.f;
	/** From the moment of saving on; below 0 when it is there. */
	UPROPERTY(SaveGame)
	float mShipLandTimeStampSave = -1.f;
	bool mWasShipAtTradingPost = true;

	FTimerHandle mUnlockAlternatesTimerHandle;
	FTimerHandle mUnlockSinkSchematicsTimerHandle;

	UPROPERTY(EditDefaultsOnly)
	bool mHasTechTierLimit = false;
	/** Counts with the limit; without one it is the highest tier of all. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxAllowedTechTier = 6;
};
